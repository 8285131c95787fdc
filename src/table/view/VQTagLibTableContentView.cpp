/*
 * Sets up the table widget, connects it to the records, columns, selection and open edit, and
 * keeps row and column numbers within bounds. Changes to the columns run through
 * columnsHaveChanged, which renews cells, model, header and selection in that order. The scrolling
 * methods work with positions relative to the viewport, so a negative one lies before its left or
 * top edge. Much of the state is in the private object, which has to exist before anything is
 * connected.
 */
#include <QScrollBar>
#include <algorithm>

#include "view/VQTagLibTableContentView_Private.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

bool isColumnInSight(const QTableView& view, int column) {
    const int left = view.columnViewportPosition(column);
    // Both edges must be inside; a column that is partly cut off does not count.
    return left >= 0 && left + view.columnWidth(column) <= view.viewport()->width();
}

// With all between them.
bool doColumnsFit(const QTableView& view, int first, int last) {
    // The distance between two columns does not depend on how far the view is scrolled. A span
    // exactly as wide as the viewport does not count as fitting.
    return view.columnViewportPosition(last) + view.columnWidth(last) - view.columnViewportPosition(first) <
           view.viewport()->width();
}

} // namespace

VQTagLibTableContentView::VQTagLibTableContentView(Table& table, QWidget* parent)
    : QTableView(parent), d(std::make_unique<Private>(table, *this)) {
    setModel(d->model);
    connect(d->records, &VQTagLibRecordArrayController::changed, this,
            &VQTagLibTableContentView::recordsHaveChanged);
    connect(&table, &Table::selectionChanged, this, &VQTagLibTableContentView::selectionHasChanged);
    // Ends an open edit with a commit when a command begins, so that what was typed is not left
    // out.
    connect(&table, &Table::commandBegins, this, &VQTagLibTableContentView::endEditing);
    connect(&table, &Table::matchesHaveChanged, this, &VQTagLibTableContentView::refreshCells);
    connect(&d->editing.session, &EditSession::ended, this, &VQTagLibTableContentView::editHasEnded);
    connect(&d->drag, &SelectionDrag::reached, this, &VQTagLibTableContentView::selectionWasDragged);
    d->records->setArtworkCache(d->thumbnails);
    // Asked by the cache about a record: one without a row of cells needs no image.
    d->thumbnails->isWanted = [this](const VQTagLibRecord& record) { return d->cells.hasRowOf(record); };
    connect(d->thumbnails.get(), &VQTagLibTableArtworkCache::imageHasCome, this,
            [this](const VQTagLibRecord* record) {
                // An image can come after its record has left the table or its column was hidden.
                // There is nothing to repaint then.
                const int row = d->records->indexOfObject(record), column = columnWithIdentifier(u"image"_s);
                if (row >= 0 && column >= 0) viewport()->update(cellRect(row, column));
            });

    setAccessibleName(u"Songs"_s);
    // Selecting, editing and scrolling to what is selected are done here, not by the base class.
    setSelectionMode(NoSelection);
    setEditTriggers(NoEditTriggers);
    setAutoScroll(false);
    setFrameShape(NoFrame);
    viewport()->setAttribute(Qt::WA_OpaquePaintEvent); // every pixel is painted, so that none is erased first
    setHorizontalScrollMode(ScrollPerPixel);
    setVerticalScrollMode(ScrollPerPixel);
    verticalHeader()->hide();
    // Keeps all rows at the default height, which numberOfRowsInScreen divides by.
    verticalHeader()->setSectionResizeMode(QHeaderView::Fixed);
    setupRows();
    // Comes after setModel, because it ends by showing the columns for the first time.
    setupHeader();
    table.columns.setFont(font());
}

VQTagLibTableContentView::~VQTagLibTableContentView() {
    cleanup();
}

void VQTagLibTableContentView::cleanup() {
    // The edit is dropped without a commit while the private object and the callbacks still exist,
    // since its end is signalled to this view.
    discardEditing();
    d->cells.release();
    deleteBlock = mouseDownBlock = cornerClickBlock = nullptr;
    keyHandlerBlock = nullptr;
    headerClickBlock = nullptr;
    contextMenuBlock = nullptr;
}

// Rows are as high as the cells are designed, or higher for those who read large letters.
void VQTagLibTableContentView::setupRows() {
    constexpr int designedHeight = 20, roomAroundText = 4;
    // A font 14 pixels high keeps the designed 20; one of 22 pixels makes rows of 26.
    const int height = std::max(designedHeight, fontMetrics().height() + roomAroundText);
    verticalHeader()->setMinimumSectionSize(height);
    verticalHeader()->setDefaultSectionSize(height);
}

void VQTagLibTableContentView::changeEvent(QEvent* event) {
    QTableView::changeEvent(event);
    // The row height is derived from the font, so it is worked out again.
    if (event->type() == QEvent::FontChange) {
        setupRows();
        d->table.columns.setFont(font());
        d->cells.clear();
    }
}

void VQTagLibTableContentView::setupHeader() {
    d->header = std::make_unique<ColumnHeader>(d->table, *horizontalHeader());
    const ColumnHeader* header = d->header.get();
    connect(header, &ColumnHeader::columnsHaveMoved, &d->editing, &CellEditing::place);
    connect(header, &ColumnHeader::cornerClicked, this, [this] {
        if (cornerClickBlock) cornerClickBlock();
    });
    connect(header, &ColumnHeader::borderDoubleClicked, this, [this](int column) {
        // Column 0 holds the row numbers and is left out.
        if (headerClickBlock && isColumnIndexRegularValid(column)) headerClickBlock(column);
    });
    connect(header, &ColumnHeader::menuWanted, this, [this](const QPoint& position, int column) {
        // Row -1 says that the menu belongs to the header and not to a row.
        if (contextMenuBlock) contextMenuBlock(position, -1, column, true);
    });
    connect(&d->table.columns, &ColumnSet::changed, this, &VQTagLibTableContentView::columnsHaveChanged);
    // The signal tells of later changes only, so the first columns are shown by hand.
    columnsHaveChanged();
}

void VQTagLibTableContentView::columnsHaveChanged() {
    d->cells.release();
    d->model->columnsHaveChanged();
    // Follows the model, from which the header gets its sections.
    d->header->showColumns();
    // The selection is held by column number, and a number may stand for another column now.
    selectionHasChanged();
}

// ---- Which columns there are

const Columns& VQTagLibTableContentView::tableColumns() const {
    return d->table.columns.displayed();
}

int VQTagLibTableContentView::numberOfColumns() const {
    return d->table.columns.count();
}

int VQTagLibTableContentView::columnWithIdentifier(const QString& identifier) const {
    const auto column = std::ranges::find(tableColumns(), identifier, &VQTagLibTableColumn::identifier);
    return column == tableColumns().end() ? -1 : int(column - tableColumns().begin());
}

int VQTagLibTableContentView::numberOfRows() const {
    return d->model->rowCount();
}

// ---- Indexes

bool VQTagLibTableContentView::isRowIndexValid(int row) const {
    return row >= 0 && row < numberOfRows();
}

bool VQTagLibTableContentView::isColumnIndexValid(int column) const {
    return column >= 0 && column < numberOfColumns();
}

bool VQTagLibTableContentView::isColumnIndexRegularValid(int column) const {
    return column > 0 && isColumnIndexValid(column);
}

int VQTagLibTableContentView::adjustRowIndex(int row) const {
    // Of 100 rows, 120 becomes 99 and -3 becomes 0. Without rows the result is still 0, which
    // isRowIndexValid refuses.
    return std::clamp(row, 0, std::max(numberOfRows() - 1, 0));
}

int VQTagLibTableContentView::adjustColumnIndex(int column, int minimum) const {
    const int last = numberOfColumns() - 1;
    // No column from the minimum on exists, so the 1 returned is not a valid index either. Callers
    // still have to check it.
    if (last < minimum) return 1;
    // A negative number means the last column, not the first: with 6 columns both -1 and 9 become
    // 5, while 0 with a minimum of 1 becomes 1.
    if (column < 0 || column > last) return last;
    return std::max(column, minimum);
}

int VQTagLibTableContentView::numberOfRowsInScreen() const {
    // One row less than fits, so that a jump by a screen keeps a row in common: 400 pixels with
    // rows of 20 give 19. A view too low for two rows, as before it is laid out, gives 10.
    const int rows = viewport()->height() / verticalHeader()->defaultSectionSize() - 1;
    return rows > 0 ? rows : 10;
}

// ---- Scrolling

// As little as shows the whole part from start to end, or else its start.
void VQTagLibTableContentView::scrollIntoView(QScrollBar* bar, int start, int end, int room) {
    if (start >= 0 && end <= room) return;
    updateGeometries(); // rows and columns that are new may still be missing in the bars
    // With a room of 200, a part from 190 to 210 moves the view by 10. One from 50 to 350 cannot
    // fit and moves it by 50, which puts its start at the edge.
    bar->setValue(bar->value() + (start < 0 ? start : std::min(start, end - room)));
}

void VQTagLibTableContentView::scrollRowToVisibleSafe(int row) {
    if (!isRowIndexValid(row)) return;
    const int top = rowViewportPosition(row);
    scrollIntoView(verticalScrollBar(), top, top + rowHeight(row), viewport()->height());
}

// Shows the row numbers as well when there is room for them.
bool VQTagLibTableContentView::scrollColumnToVisibleSafe(int column) {
    // False also for a column that does not exist.
    if (!isColumnIndexValid(column) || isColumnInSight(*this, column)) return false;
    // Aiming at column 0 is enough here, because all columns up to the wanted one fit beside it.
    if (doColumnsFit(*this, 0, column)) column = 0;
    const int left = columnViewportPosition(column);
    scrollIntoView(horizontalScrollBar(), left, left + columnWidth(column), viewport()->width());
    return true;
}

// As much of the range as fits, beginning with its first column.
bool VQTagLibTableContentView::scrollColumnToVisibleSafeFromIndex(int fromIndex, int toIndex) {
    if (!isColumnIndexValid(fromIndex)) return false;
    bool needsScrolling = false;
    for (int column = fromIndex; column <= toIndex; ++column)
        needsScrolling |= isColumnIndexValid(column) && !isColumnInSight(*this, column);
    if (!needsScrolling) return false;
    int farthest = fromIndex;
    while (farthest <= toIndex && isColumnIndexValid(farthest + 1) &&
           doColumnsFit(*this, fromIndex, farthest + 1))
        ++farthest;
    // The farthest column is brought in after the first, which can push the first out by a little.
    // The last call gives the first column the final say.
    for (const int column : {fromIndex, farthest, fromIndex}) scrollColumnToVisibleSafe(column);
    return true;
}

} // namespace lorimel
