/*
 * Sets up the table view and keeps its indexes, scrolling, current cell and editing state in
 * order. Indexes that come in from callers are first brought into range by the adjust functions,
 * then storeCurrentCell either accepts the cell or clears the current one. Painting goes from Qt
 * through the delegate to paintCell, which makes cell views on demand, so a reload only has to
 * drop them and ask for a repaint. The private data d is shared by all of this, and the scrolling
 * arithmetic relies on the per-pixel scroll modes set in the constructor.
 */
#include <QApplication>
#include <QScrollBar>

#include "table/core/VQTagLibTableContentView_Private.h"

namespace {

// Row headers, the size hint and numberOfRowsInScreen share this height in pixels, so they stay in
// step when it changes.
constexpr int cellHeight = 20;

// The cells paint themselves; this only passes the request on.
class CellDelegate : public QAbstractItemDelegate {
  public:
    // The view is also the QObject parent, so it deletes the delegate and m_view needs no
    // ownership of its own.
    explicit CellDelegate(VQTagLibTableContentView* view) : QAbstractItemDelegate(view), m_view(view) {}

    void paint(QPainter* painter, const QStyleOptionViewItem& option,
               const QModelIndex& index) const override {
        m_view->paintCell(*painter, option.rect, index.row(), index.column());
    }
    QSize sizeHint(const QStyleOptionViewItem&, const QModelIndex&) const override {
        return {100, cellHeight};
    }

  private:
    VQTagLibTableContentView* m_view;
};

} // namespace

VQTagLibTableContentView::VQTagLibTableContentView(VQTagLibRecordArrayController* records, QWidget* parent)
    : QTableView(parent), d(std::make_unique<Private>()) {
    d->records = records;
    d->model = new VQTagLibTableModel(records, this);
    setModel(d->model);
    setItemDelegate(new CellDelegate(this));

    // Qt's own selection and edit triggers are off because this class keeps its own selected range
    // and starts editing itself.
    setSelectionMode(NoSelection);
    setEditTriggers(NoEditTriggers);
    setShowGrid(false);
    setWordWrap(false);
    setFrameShape(NoFrame);
    setHorizontalScrollMode(ScrollPerPixel);
    setVerticalScrollMode(ScrollPerPixel);
    setContextMenuPolicy(Qt::DefaultContextMenu);
    // Without tracking, Qt sends mouse moves only while a button is held.
    viewport()->setMouseTracking(true);
    verticalHeader()->hide();
    verticalHeader()->setSectionResizeMode(QHeaderView::Fixed);
    verticalHeader()->setMinimumSectionSize(cellHeight);
    verticalHeader()->setDefaultSectionSize(cellHeight);
    setupHeader();
}

VQTagLibTableContentView::~VQTagLibTableContentView() {
    cleanup();
}

// The destructor runs this too, so it has to bear a second call: by then the row map is empty and
// the callbacks are null. Callbacks may therefore be null at any time after cleanup, and code that
// calls one must test it first, as selectionUpdateCells does.
void VQTagLibTableContentView::cleanup() {
    releaseCellViews();
    d->editingCellView = nullptr;
    clearLastSelectedCellIndexPath();
    deleteBlock = selectAllBlock = deselectAllBlock = nullptr;
    keyHandlerBlock = nullptr;
    mouseDownBlock = selectionChangedBlock = cornerClickBlock = nullptr;
    headerClickBlock = columnResizedBlock = nullptr;
    columnMovedBlock = nullptr;
    sortDescriptorsChangedBlock = nullptr;
    contextMenuBlock = nullptr;
}

int VQTagLibTableContentView::numberOfRows() const {
    return d->model->rowCount();
}

// The old cell views go before the row count changes, since they were made for the old rows. The
// repaint makes new ones through makeCellAtRow.
void VQTagLibTableContentView::reloadData() {
    releaseCellViews();
    d->model->updateRowCount();
    viewport()->update();
}

// ---- Indexes
// ------------------------------------------------------------------------------------------------

bool VQTagLibTableContentView::isRowIndexValid(int row) const {
    return row >= 0 && row < numberOfRows();
}

bool VQTagLibTableContentView::isColumnIndexValid(int column) const {
    return column >= 0 && column < numberOfColumns();
}

bool VQTagLibTableContentView::isColumnIndexRegularValid(int column) const {
    return column > 0 && isColumnIndexValid(column);
}

// With 10 rows and minimum 0, -1 and VQNotFound both give 0, and 50 gives 9. An empty table also
// gives 0, which is no valid row, so callers must still check the result.
int VQTagLibTableContentView::adjustRowIndex(int row, int minimum) const {
    const int last = numberOfRows() - 1;
    if (last < 0) return 0;
    if (row == VQNotFound || row < 0) row = minimum;
    return std::min(row, last);
}

// Unlike rows, a negative column means the last one. With 8 columns and minimum 1, VQNotFound and
// 0 give 1, while -1 and 12 give 7. If column 0 is the only one, the result 1 names no shown
// column.
int VQTagLibTableContentView::adjustColumnIndex(int column, int minimum) const {
    const int last = numberOfColumns() - 1;
    if (last < minimum) return 1;
    if (column == VQNotFound) return minimum;
    if (column < 0 || column > last) return last;
    return std::max(column, minimum);
}

// One row less than fits: a height of 410 gives 19.5, cut to 19. Below 40 pixels the result would
// be 0 or less, so 10 stands in, as for a view not yet laid out.
int VQTagLibTableContentView::numberOfRowsInScreen() const {
    const int rows = int(double(viewport()->height()) / cellHeight - 1);
    return rows > 0 ? rows : 10;
}

// ---- Scrolling
// ----------------------------------------------------------------------------------------------

bool VQTagLibTableContentView::scrollRowToVisibleSafe(int row) {
    if (!isRowIndexValid(row)) return true;
    const int top = rowViewportPosition(row), bottom = top + this->rowHeight(row);
    QScrollBar* bar = verticalScrollBar();
    // The scroll bar counts pixels, so viewport positions can be added to its value. In a viewport
    // 400 high, a row from 390 to 410 scrolls by min(390, 10) = 10. The min keeps the top of a row
    // taller than the viewport from being pushed out.
    if (top < 0)
        bar->setValue(bar->value() + top);
    else if (bottom > viewport()->height())
        bar->setValue(bar->value() + std::min(top, bottom - viewport()->height()));
    return true;
}

bool VQTagLibTableContentView::needScrollColumnToVisible(int column) const {
    if (!isColumnIndexValid(column)) return false;
    const int left = columnViewportPosition(column);
    return left < 0 || left + columnWidth(column) > viewport()->width();
}

bool VQTagLibTableContentView::columnsFitOnScreen(int column1, int column2) const {
    if (!isColumnIndexValid(column1) || !isColumnIndexValid(column2)) return false;
    const int first = std::min(column1, column2), last = std::max(column1, column2);
    // The difference of two viewport positions doesn't depend on how far the table is scrolled. A
    // range exactly as wide as the viewport counts as not fitting.
    return columnViewportPosition(last) + columnWidth(last) - columnViewportPosition(first) <
           viewport()->width();
}

// Shows the row numbers as well when there is room for them.
bool VQTagLibTableContentView::scrollColumnToVisibleSafe(int column) {
    if (!needScrollColumnToVisible(column)) return false;
    // If columns 0 to this one fit together but this one is out of view, the table must be
    // scrolled to the right. Going back to column 0 then brings both into view.
    if (columnsFitOnScreen(0, column)) column = 0;
    const int left = columnViewportPosition(column), right = left + columnWidth(column);
    QScrollBar* bar = horizontalScrollBar();
    if (left < 0)
        bar->setValue(bar->value() + left);
    else if (right > viewport()->width())
        bar->setValue(bar->value() + std::min(left, right - viewport()->width()));
    return true;
}

// As much of the range as fits, beginning with its first column.
bool VQTagLibTableContentView::scrollColumnToVisibleSafeFromIndex(int fromIndex, int toIndex) {
    bool needsScrolling = false;
    for (int column = fromIndex; column <= toIndex; ++column)
        needsScrolling |= needScrollColumnToVisible(column);
    if (!needsScrolling) return false;
    // An index past the last column never fits, which also ends this search.
    int farthest = fromIndex;
    while (farthest <= toIndex && columnsFitOnScreen(fromIndex, farthest + 1)) ++farthest;
    // A call for a column already in view does nothing. The first column is asked for again at the
    // end so that it has the last word over the farthest one.
    for (const int column : {fromIndex, farthest, fromIndex}) scrollColumnToVisibleSafe(column);
    return true;
}

// ---- The current cell
// ---------------------------------------------------------------------------------------

std::optional<VQTagLibTableCellIndexPath> VQTagLibTableContentView::lastSelectedCellIndexPath() const {
    return d->currentCell;
}

// Both setters end here. A bad cell clears the current one instead of leaving the old one in
// place, while lastRow and lastColumn keep the last valid position because clearing resets only
// currentCell.
bool VQTagLibTableContentView::storeCurrentCell(int row, int column) {
    const VQTagLibTableColumn* tableColumn = tableColumnAtIndexSafe(column);
    if (!isRowIndexValid(row) || column < 1 || !tableColumn || tableColumn->identifier().isEmpty()) {
        clearLastSelectedCellIndexPath();
        return false;
    }
    d->currentCell = {row, tableColumn->identifier(), column};
    d->lastRow = row;
    d->lastColumn = column;
    return true;
}

int VQTagLibTableContentView::currentRowOr(int row) const {
    // A negative row means the current one. VQNotFound is positive, so it skips this and becomes
    // the first row.
    if (row < 0 && d->currentCell) row = d->currentCell->row;
    return adjustRowIndex(row);
}

bool VQTagLibTableContentView::setLastSelectedCellIndexPathRow(int row, int column) {
    // Column 0 can't be current, so it too means "keep the column". With no current cell, 0
    // becomes 1 and -1 the last column.
    if (column < 1 && d->currentCell) column = d->currentCell->column;
    return storeCurrentCell(currentRowOr(row), adjustColumnIndexRegular(column));
}

bool VQTagLibTableContentView::setLastSelectedCellIndexPathRow(int row, const QString& identifier) {
    const QString wanted = identifier.isEmpty() && d->currentCell ? d->currentCell->identifier : identifier;
    // An identifier that isn't shown gives column -1, so the current cell is cleared.
    return storeCurrentCell(currentRowOr(row), columnWithIdentifier(wanted));
}

void VQTagLibTableContentView::clearLastSelectedCellIndexPath() {
    d->currentCell.reset();
}

// ---- Editing
// ------------------------------------------------------------------------------------------------

void VQTagLibTableContentView::startEditing(QInputEvent* event) {
    startEditingAtRow(lastSelectedRowIndex(), lastSelectedColumnIndex(), event);
}

// Only a cell whose centre is on screen is edited. Otherwise the table scrolls to it and beeps,
// the event is dropped, and editing has to be requested again.
void VQTagLibTableContentView::startEditingAtRow(int row, int column, QInputEvent* event) {
    if (isCellVisibleAtRow(row, column)) {
        if (VQTagLibTableCellView* cellView = makeCellAtRow(row, column)) cellView->startEditing(event);
        return;
    }
    scrollRowToVisibleSafe(row);
    scrollColumnToVisibleSafe(column);
    QApplication::beep();
}

void VQTagLibTableContentView::endEditing() {
    if (VQTagLibTableCellView* cellView = d->editingCellView) cellView->stopEditing();
    d->editingCellView = nullptr;
}

void VQTagLibTableContentView::discardEditing() {
    if (VQTagLibTableCellView* cellView = d->editingCellView) cellView->cancelEditing();
    d->editingCellView = nullptr;
}

bool VQTagLibTableContentView::editingInProgress() const {
    return d->editingCellView;
}

VQTagLibTableCellView* VQTagLibTableContentView::editingCellView() const {
    return d->editingCellView;
}

void VQTagLibTableContentView::setEditingCellView(VQTagLibTableCellView* cellView) {
    d->editingCellView = cellView;
}

void VQTagLibTableContentView::makeFirstResponder() {
    setFocus();
}

void VQTagLibTableContentView::makeFirstResponderIfNeeded() {
    const QWidget* focus = QApplication::focusWidget();
    // isAncestorOf is false for the widget itself, hence the separate test. Focus inside a child,
    // such as an editor in a cell, is left alone.
    if (focus && focus != this && !isAncestorOf(focus)) makeFirstResponder();
    if (!focus) makeFirstResponder();
}
