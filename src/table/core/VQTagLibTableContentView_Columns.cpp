/*
 * Connects the table's horizontal header to the list of columns that the model holds. Clicks,
 * drags and resizes in the header become changes of the sort descriptors, the column order or a
 * column's width, and a block then tells the owner. Adding, removing and moving a column go
 * through changeColumns, which drops the cell views first and brings widths and sort indicator up
 * to date afterwards. The flags settingWidth and movingSection mark changes made by the program,
 * so that the header's own signals do not come back as actions of the user.
 */
#include "table/core/VQTagLibTableContentView_Private.h"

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
    header->setSortIndicator(-1, Qt::AscendingOrder);
    header->setContextMenuPolicy(Qt::CustomContextMenu);

    connect(header, &QHeaderView::sectionClicked, this, &VQTagLibTableContentView::headerWasClicked);
    connect(header, &QHeaderView::sectionMoved, this, [this](int, int from, int to) {
        // Putting the section back emits sectionMoved again, and without the flag the handler
        // would answer its own signal. Because the section returns to its place, visual and
        // logical positions stay equal, and from and to can serve as column indexes.
        if (d->movingSection) return;
        d->movingSection = true;
        horizontalHeader()->moveSection(to, from);
        d->movingSection = false;
        moveColumn(from, to);
        if (columnMovedBlock) columnMovedBlock(from, to);
    });
    connect(header, &QHeaderView::sectionResized, this, [this](int column, int, int width) {
        // The resizes made in changeColumns and columnWidthDidChange arrive here too and stop at
        // settingWidth; a width dragged by the user passes.
        if (d->settingWidth || !isColumnIndexValid(column)) return;
        tableColumns()[column]->setWidth(width); // brings the section back within the limits
        if (columnResizedBlock) columnResizedBlock(column);
    });
    connect(header, &QHeaderView::sectionHandleDoubleClicked, this, [this](int column) {
        if (headerClickBlock && isColumnIndexRegularValid(column)) headerClickBlock(column);
    });
    connect(header, &QWidget::customContextMenuRequested, this, [this](const QPoint& position) {
        // Row -1 and the final true mark a menu of the header; contextMenuEvent passes false for
        // the cells. The column is -1 when the pointer is beside the last section.
        if (contextMenuBlock)
            contextMenuBlock(horizontalHeader()->mapToGlobal(position), -1,
                             horizontalHeader()->logicalIndexAt(position), true);
    });
}

void VQTagLibTableContentView::headerWasClicked(int column) {
    if (column == 0) {
        if (cornerClickBlock) cornerClickBlock();
        return;
    }
    const VQTagLibTableColumn* tableColumn = tableColumnAtIndexSafe(column);
    // A column whose prototype has no key cannot be sorted by, so a click on it leaves the order
    // alone.
    if (!tableColumn || tableColumn->sortDescriptorPrototype.key.isEmpty()) return;

    // The clicked column comes first, the earlier ones decide between equal rows.
    VQTagLibSortDescriptor descriptor = tableColumn->sortDescriptorPrototype;
    auto& descriptors = d->sortDescriptors;
    // A column that was not leading starts with the direction of its prototype; a click on the
    // leading one turns its direction round. With [A, B], a click on B gives [B, A], and a second
    // click flips B while A stays second.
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
    const VQTagLibSortDescriptor first = d->sortDescriptors.value(0);
    // Stays -1, which shows no indicator, when the list is empty or no column carries the leading
    // key.
    int sorted = -1;
    for (int column = 1; column < numberOfColumns(); ++column)
        if (!first.key.isEmpty() && tableColumns()[column]->sortDescriptorPrototype.key == first.key)
            sorted = column;
    horizontalHeader()->setSortIndicator(sorted, first.ascending ? Qt::AscendingOrder : Qt::DescendingOrder);
}

QList<VQTagLibSortDescriptor> VQTagLibTableContentView::sortDescriptors() const {
    return d->sortDescriptors;
}

const QList<VQTagLibTableColumn*>& VQTagLibTableContentView::tableColumns() const {
    return d->model->columns();
}

int VQTagLibTableContentView::numberOfColumns() const {
    return int(tableColumns().size());
}

// Adding, removing and moving meet here. The edit ends and the cell views go before the change,
// because the views are kept by display column and would otherwise stand under the wrong one. The
// header keeps widths by section, so each section then gets the width of the column that now has
// its index. The earlier value of settingWidth is put back rather than false, so a call inside
// another one does not clear the flag too early.
void VQTagLibTableContentView::changeColumns(const std::function<void(VQTagLibTableModel&)>& change) {
    endEditing();
    releaseCellViews();
    const bool wasSettingWidth = std::exchange(d->settingWidth, true);
    change(*d->model);
    for (int column = 0; column < numberOfColumns(); ++column)
        horizontalHeader()->resizeSection(column, tableColumns()[column]->width());
    d->settingWidth = wasSettingWidth;
    showSortIndicator();
    // The current cell keeps its position and takes the column that now stands there.
    if (d->currentCell) setLastSelectedCellIndexPathRow(-1, -1);
    viewport()->update();
}

// Null and a column that is already in the list are ignored.
void VQTagLibTableContentView::addTableColumn(VQTagLibTableColumn* column) {
    if (!column || tableColumns().contains(column)) return;
    column->setTableView(this);
    changeColumns([&](VQTagLibTableModel& model) { model.appendColumn(column); });
}

void VQTagLibTableContentView::removeTableColumn(VQTagLibTableColumn* column) {
    // The index is -1 for a column that is not in the list, and nothing changes then.
    const int index = int(tableColumns().indexOf(column));
    if (index < 0) return;
    changeColumns([&](VQTagLibTableModel& model) { model.removeColumnAt(index); });
}

void VQTagLibTableContentView::moveColumn(int fromIndex, int toIndex) {
    if (fromIndex == toIndex || !isColumnIndexRegularValid(fromIndex) || !isColumnIndexRegularValid(toIndex))
        return;
    changeColumns([&](VQTagLibTableModel& model) { model.moveColumnTo(fromIndex, toIndex); });
}

// A section that already has the width is left alone. Otherwise settingWidth keeps the resize from
// being reported through columnResizedBlock as if the user had done it.
void VQTagLibTableContentView::columnWidthDidChange(const VQTagLibTableColumn& column) {
    const int index = columnWithIdentifier(column.identifier());
    if (index < 0 || horizontalHeader()->sectionSize(index) == column.width()) return;
    const bool wasSettingWidth = std::exchange(d->settingWidth, true);
    horizontalHeader()->resizeSection(index, column.width());
    d->settingWidth = wasSettingWidth;
}

// Returns the first match or -1, and restoring a selection relies on the -1 to learn that a column
// is gone.
int VQTagLibTableContentView::columnWithIdentifier(const QString& identifier) const {
    for (int column = 0; column < numberOfColumns(); ++column)
        if (tableColumns()[column]->identifier() == identifier) return column;
    return -1;
}

VQTagLibTableColumn* VQTagLibTableContentView::tableColumnAtIndexSafe(int column) const {
    return isColumnIndexValid(column) ? tableColumns()[column] : nullptr;
}

// ---- Identifiers in display order
// -----------------------------------------------------------------------------

QStringList VQTagLibTableContentView::columnIdentifiers() const {
    // Column 0 is left out, so entry i of the list belongs to column i + 1.
    QStringList identifiers;
    for (int column = 1; column < numberOfColumns(); ++column)
        identifiers.append(tableColumns()[column]->identifier());
    return identifiers;
}

QStringList VQTagLibTableContentView::columnIdentifiersText() const {
    QStringList identifiers;
    for (int column = 1; column < numberOfColumns(); ++column)
        if (tableColumns()[column]->isText()) identifiers.append(tableColumns()[column]->identifier());
    return identifiers;
}

QStringList VQTagLibTableContentView::selectedColumnIdentifiers() const {
    QStringList identifiers;
    // A single cell can be selected without a stored range; the identifier of the current cell is
    // the answer then.
    if (!hasSelection()) return identifiers;
    if (d->selectedRange.isValid())
        for (int column = d->selectedRange.m_StartColumn; column <= d->selectedRange.m_EndColumn; ++column)
            if (isColumnIndexRegularValid(column)) identifiers.append(tableColumns()[column]->identifier());
    if (identifiers.isEmpty()) identifiers.append(lastSelectedColumnIdentifier());
    return identifiers;
}

// Blanks instead of removing, so the list keeps its length and each entry its place: B, C, D with
// C read-only becomes B, an empty string, D.
QStringList VQTagLibTableContentView::selectedColumnIdentifiersBlankingReadOnly() const {
    QStringList identifiers = selectedColumnIdentifiers();
    for (QString& identifier : identifiers)
        if (tableColumns()[columnWithIdentifier(identifier)]->readOnly) identifier = QString();
    return identifiers;
}

QStringList VQTagLibTableContentView::selectedEditableTextColumnIdentifiers() const {
    // Read-only columns drop out here instead of being blanked, so the list can be shorter than
    // the selection, or empty.
    QStringList identifiers = columnIdentifiersSelectedText();
    identifiers.removeIf([&](const QString& identifier) {
        return tableColumns()[columnWithIdentifier(identifier)]->readOnly;
    });
    return identifiers;
}

QStringList VQTagLibTableContentView::columnIdentifiersSelectedText() const {
    QStringList identifiers = selectedColumnIdentifiers();
    identifiers.removeIf([&](const QString& identifier) {
        return !tableColumns()[columnWithIdentifier(identifier)]->isText();
    });
    return identifiers;
}
