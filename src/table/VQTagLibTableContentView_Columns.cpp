/*
 * Keeps the list of columns, the index from identifier to place, the model and the header sections
 * in step. What the user does to the header arrives through Qt signals, changes the list or the
 * sort descriptors here, and is then reported through blocks. Adding, removing and moving run
 * inside changeColumns, which rebuilds the index, and that runs inside changeColumnsTogether,
 * which refreshes the display when the outermost change ends. Column 0 is the corner column and is
 * left out of the identifier lists.
 */
#include <QScopedValueRollback>

#include "table/VQTagLibTableContentView_Private.h"

using Range = VQTagLibContentViewSelectedRange;

// The header shows the columns and passes on what the user does to them. It never decides: a moved section
// goes back to its place, and the list of columns changes instead.
void VQTagLibTableContentView::setupHeader() {
    QHeaderView* header = horizontalHeader();
    header->setSectionsMovable(true);
    header->setFirstSectionMovable(false);
    header->setSectionsClickable(true);
    header->setHighlightSections(false);
    header->setMinimumSectionSize(10);
    header->setSortIndicatorShown(true);
    // A section of -1 means no arrow is shown until a column is sorted.
    header->setSortIndicator(-1, Qt::AscendingOrder);
    header->setContextMenuPolicy(Qt::CustomContextMenu);

    using View = VQTagLibTableContentView;
    connect(header, &QHeaderView::sectionClicked, this, &View::headerWasClicked);
    connect(header, &QHeaderView::sectionMoved, this,
            [this](int, int from, int to) { headerWasMoved(from, to); });
    connect(header, &QHeaderView::sectionResized, this,
            [this](int column, int, int width) { headerWasResized(column, width); });
    connect(header, &QHeaderView::sectionHandleDoubleClicked, this, [this](int column) {
        if (headerClickBlock && isColumnIndexRegularValid(column)) headerClickBlock(column);
    });
    connect(header, &QWidget::customContextMenuRequested, this, [this, header](const QPoint& position) {
        if (contextMenuBlock)
            contextMenuBlock(header->mapToGlobal(position), -1, header->logicalIndexAt(position), true);
    });
}

// The header has already moved the section when this is called. Moving it back keeps its visual
// and logical order equal, so one number serves as section and as list index. Dragging column 2 to
// place 4 gives moveSection(4, 2) and then a move from 2 to 4 in the list.
void VQTagLibTableContentView::headerWasMoved(int fromIndex, int toIndex) {
    {
        // Without the blocker the move back would emit sectionMoved and call this method again.
        const QSignalBlocker blocker(horizontalHeader());
        horizontalHeader()->moveSection(toIndex, fromIndex);
    }
    moveColumn(fromIndex, toIndex);
    if (columnMovedBlock) columnMovedBlock(fromIndex, toIndex);
}

void VQTagLibTableContentView::headerWasResized(int column, int width) {
    // While isProgramSizing is set, the sizes come from this class and not from a drag, so they
    // must not be written back to the column or reported.
    if (d->isProgramSizing || !isColumnIndexValid(column)) return;
    tableColumns()[column]->setWidth(width); // brings the section back within the limits
    if (columnResizedBlock) columnResizedBlock(column);
}

void VQTagLibTableContentView::columnWidthDidChange(const VQTagLibTableColumn& column) {
    const int index = columnWithIdentifier(column.identifier());
    // Within a group of changes the index may already know a column for which the model has no
    // section yet. Its width is applied later by showColumns.
    if (index < 0 || index >= d->model->columnCount()) return;
    const QScopedValueRollback sizing(d->isProgramSizing, true);
    horizontalHeader()->resizeSection(index, column.width());
    placeEdit();
}

// ---- Sorting

// The clicked column comes first, the earlier ones decide between equal rows.
void VQTagLibTableContentView::headerWasClicked(int column) {
    if (column == 0) {
        showSortIndicator(); // the header has moved its arrow there
        if (cornerClickBlock) cornerClickBlock();
        return;
    }
    const VQTagLibTableColumn* tableColumn = tableColumnAtIndexSafe(column);
    if (!tableColumn) return;
    VQTagLibSortDescriptor descriptor = tableColumn->sortDescriptor();
    auto& descriptors = d->sortDescriptors;
    // A click on the leading key turns its direction; a key further back starts again with the
    // column's own direction. If both start ascending, clicking year in [title up, year up] gives
    // [year up, title up], and a second click gives [year down, title up].
    if (!descriptors.isEmpty() && descriptors.first().key == descriptor.key)
        descriptor.ascending = !descriptors.first().ascending;
    // The old entry goes before the new one is put in front, so the clicked key stands in the list
    // once.
    descriptors.removeIf([&](const VQTagLibSortDescriptor& other) { return other.key == descriptor.key; });
    descriptors.prepend(descriptor);
    showSortIndicator();
    if (sortDescriptorsChangedBlock) sortDescriptorsChangedBlock(descriptors);
}

void VQTagLibTableContentView::showSortIndicator() {
    // An empty list yields a default descriptor with an empty key, which matches no column and so
    // clears the arrow. The loop runs to the end: when two columns share the key, the later one
    // gets the arrow.
    const VQTagLibSortDescriptor first = d->sortDescriptors.value(0);
    int sorted = -1;
    for (int column = 1; column < numberOfColumns(); ++column)
        if (!first.key.isEmpty() && QLatin1String(tableColumns()[column]->row.sortKey) == first.key)
            sorted = column;
    horizontalHeader()->setSortIndicator(sorted, first.ascending ? Qt::AscendingOrder : Qt::DescendingOrder);
}

QList<VQTagLibSortDescriptor> VQTagLibTableContentView::sortDescriptors() const {
    return d->sortDescriptors;
}

// ---- The list of columns

const QList<VQTagLibTableColumn*>& VQTagLibTableContentView::tableColumns() const {
    return d->columns;
}

int VQTagLibTableContentView::numberOfColumns() const {
    return int(d->columns.size());
}

void VQTagLibTableContentView::showColumns() {
    const QScopedValueRollback sizing(d->isProgramSizing, true);
    // The model has to announce the new columns first, as resizeSection needs sections that exist.
    d->model->columnsHaveChanged();
    for (int column = 0; column < numberOfColumns(); ++column)
        horizontalHeader()->resizeSection(column, tableColumns()[column]->width());
    showSortIndicator();
    viewport()->update();
}

// Groups may be nested: the count makes inner calls skip the refresh, so several additions in one
// group cause a single showColumns. The function passed in has to return normally, because the
// count comes down after it; restoreSelection wraps its operation in invoke for that.
void VQTagLibTableContentView::changeColumnsTogether(const std::function<void()>& changes) {
    endEditing();
    ++d->openColumnChanges;
    changes();
    if (--d->openColumnChanges > 0) return;
    showColumns();
    // The current cell keeps its position and takes the column that now stands there.
    if (d->currentCell) setLastSelectedCellIndexPathRow(d->currentCell->row, d->currentCell->column);
}

// The index is rebuilt after each single change, even inside a group. Lookups by identifier are
// therefore right between two changes, although the header still shows the old columns until the
// group ends.
void VQTagLibTableContentView::changeColumns(const std::function<void()>& change) {
    changeColumnsTogether([&] {
        releaseCellViews();
        change();
        d->columnIndexes.clear();
        for (int column = 0; column < numberOfColumns(); ++column)
            d->columnIndexes[tableColumns()[column]->identifier()] = column;
    });
}

void VQTagLibTableContentView::addTableColumn(VQTagLibTableColumn* column) {
    // A null column or one already in the list is ignored, so no pointer is added twice.
    if (!column || tableColumns().contains(column)) return;
    column->setTableView(this);
    changeColumns([&] { d->columns.append(column); });
}

// Takes the pointer out of the list and does not delete the column.
void VQTagLibTableContentView::removeTableColumn(VQTagLibTableColumn* column) {
    if (tableColumns().contains(column)) changeColumns([&] { d->columns.removeOne(column); });
}

void VQTagLibTableContentView::moveColumn(int fromIndex, int toIndex) {
    if (fromIndex != toIndex && isColumnIndexRegularValid(fromIndex) && isColumnIndexRegularValid(toIndex))
        changeColumns([&] { d->columns.move(fromIndex, toIndex); });
}

// Gives -1 for an unknown identifier; callers such as followRecord use that to notice that a
// column has gone.
int VQTagLibTableContentView::columnWithIdentifier(const QString& identifier) const {
    return d->columnIndexes.value(identifier, -1);
}

VQTagLibTableColumn* VQTagLibTableContentView::tableColumnAtIndexSafe(int column) const {
    return isColumnIndexValid(column) ? tableColumns()[column] : nullptr;
}

// ---- Identifiers in display order

namespace {

using Columns = QList<VQTagLibTableColumn*>;

template <typename Test>
QStringList identifiersOf(const Columns& columns, Test test) {
    QStringList identifiers;
    for (const VQTagLibTableColumn* column : columns)
        if (test(*column)) identifiers.append(column->identifier());
    return identifiers;
}

bool isAny(const VQTagLibTableColumn&) {
    return true;
}

bool isText(const VQTagLibTableColumn& column) {
    return column.isText();
}

} // namespace

QStringList VQTagLibTableContentView::columnIdentifiers() const {
    return identifiersOf(tableColumns().mid(1), isAny);
}

QStringList VQTagLibTableContentView::columnIdentifiersText() const {
    return identifiersOf(tableColumns().mid(1), isText);
}

QList<VQTagLibTableColumn*> VQTagLibTableContentView::selectedColumns() const {
    const Range range = getValidSelectedRange();
    if (!range.isValid()) return {};
    // Both ends belong to the range, hence the 1: columns 2 to 4 give mid(2, 3).
    return tableColumns().mid(range.m_StartColumn, range.m_EndColumn - range.m_StartColumn + 1);
}

QStringList VQTagLibTableContentView::selectedColumnIdentifiers() const {
    return identifiersOf(selectedColumns(), isAny);
}

QStringList VQTagLibTableContentView::selectedColumnIdentifiersBlankingReadOnly() const {
    QStringList identifiers;
    // A read-only column leaves an empty string in its place, so the result keeps the length and
    // order of selectedColumns. With the middle one of three read-only, the list has a name, an
    // empty string and a name.
    for (const VQTagLibTableColumn* column : selectedColumns())
        identifiers.append(column->readOnly ? QString() : column->identifier());
    return identifiers;
}

QStringList VQTagLibTableContentView::columnIdentifiersSelectedText() const {
    return identifiersOf(selectedColumns(), isText);
}
