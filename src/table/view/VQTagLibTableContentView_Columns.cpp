#include <QScopedValueRollback>
#include <algorithm>

#include "view/VQTagLibTableContentView_Private.h"

namespace lorimel {

// The header shows the columns and passes on what the user does to them. It never decides: a moved section
// goes back to its place, and the columns of the table change instead.
void VQTagLibTableContentView::setupHeader() {
    QHeaderView* header = horizontalHeader();
    header->setSectionsMovable(true);
    header->setFirstSectionMovable(false);
    header->setSectionsClickable(true);
    header->setHighlightSections(false);
    // It would look at all rows to find out whether a column is selected, each time it is painted.
    header->setSelectionModel(new QItemSelectionModel(d->model, this));
    header->setMinimumSectionSize(10);
    header->setSortIndicatorShown(true);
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
    connect(&d->table.columns, &ColumnSet::changed, this, &View::columnsHaveChanged);
    connect(&d->table.columns, &ColumnSet::widthChanged, this, &View::showWidth);
    columnsHaveChanged();
}

// The selection keeps its place, and takes the columns that now stand there.
void VQTagLibTableContentView::headerWasMoved(int fromIndex, int toIndex) {
    {
        const QSignalBlocker blocker(horizontalHeader());
        horizontalHeader()->moveSection(toIndex, fromIndex);
    }
    const CellSelection selection = d->table.selection();
    d->table.columns.move(fromIndex, toIndex);
    d->table.select(selection);
}

// The border of a selected column moves all of them.
void VQTagLibTableContentView::headerWasResized(int column, int width) {
    if (d->isProgramSizing || !isColumnIndexValid(column)) return;
    const CellRange range = getValidSelectedRange();
    const bool isSelected = range.containsColumn(column);
    for (int index = isSelected ? range.firstColumn : column;
         index <= (isSelected ? range.lastColumn : column); ++index)
        d->table.columns.dragTo(*tableColumns()[index], width);
}

void VQTagLibTableContentView::showWidth(const VQTagLibTableColumn& tableColumn) {
    const int column = d->table.columns.placeOf(tableColumn);
    if (column < 0) return;
    const QScopedValueRollback sizing(d->isProgramSizing, true);
    horizontalHeader()->resizeSection(column, d->table.columns.width(tableColumn));
    placeEdit();
}

void VQTagLibTableContentView::columnsHaveChanged() {
    d->cells.release();
    d->model->columnsHaveChanged();
    for (const VQTagLibTableColumn* column : tableColumns()) showWidth(*column);
    showSortIndicator();
    selectionHasChanged();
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
    endEditing(); // its value has a say in the order
    SortDescriptor descriptor = tableColumn->sortDescriptor();
    QList<SortDescriptor> descriptors = d->records->sortDescriptors();
    if (!descriptors.isEmpty() && descriptors.first().key == descriptor.key)
        descriptor.ascending = !descriptors.first().ascending;
    descriptors.removeIf([&](const SortDescriptor& other) { return other.key == descriptor.key; });
    descriptors.prepend(descriptor);
    d->records->setSortDescriptors(descriptors);
    showSortIndicator();
    makeFirstResponder();
}

void VQTagLibTableContentView::showSortIndicator() {
    const SortDescriptor first = d->records->sortDescriptors().value(0);
    int sorted = -1;
    for (int column = 1; column < numberOfColumns(); ++column)
        if (!first.key.isEmpty() && QLatin1String(tableColumns()[column]->row.sortKey) == first.key)
            sorted = column;
    horizontalHeader()->setSortIndicator(sorted, first.ascending ? Qt::AscendingOrder : Qt::DescendingOrder);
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

const VQTagLibTableColumn* VQTagLibTableContentView::tableColumnAtIndexSafe(int column) const {
    return d->table.columns.at(column);
}

} // namespace lorimel
