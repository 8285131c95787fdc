/*
 * Connects a header view with the columns and the sort order of a table, in both directions. What
 * the user drags or clicks goes to the column set or to the records, and the header is then set
 * from them by showWidth() and showSortIndicator(). Sections stay in their original order, so a
 * section's logical index is also the place of its column, which the methods here rely on.
 */
#include "view/ColumnHeader.h"

#include <QHeaderView>
#include <QScopedValueRollback>

namespace lorimel {

ColumnHeader::ColumnHeader(Table& table, QHeaderView& header) : m_table(table), m_header(header) {
    setup();
    connect(&header, &QHeaderView::sectionClicked, this, &ColumnHeader::wasClicked);
    connect(&header, &QHeaderView::sectionMoved, this, [this](int, int from, int to) { wasMoved(from, to); });
    connect(&header, &QHeaderView::sectionResized, this,
            [this](int column, int, int width) { wasResized(column, width); });
    connect(&header, &QHeaderView::sectionHandleDoubleClicked, this, &ColumnHeader::borderDoubleClicked);
    connect(&header, &QWidget::customContextMenuRequested, this, [this](const QPoint& position) {
        Q_EMIT menuWanted(m_header.mapToGlobal(position), m_header.logicalIndexAt(position));
    });
    connect(&table.columns, &ColumnSet::widthChanged, this, &ColumnHeader::showWidth);
}

void ColumnHeader::setup() {
    m_header.setSectionsMovable(true);
    m_header.setFirstSectionMovable(false);
    m_header.setSectionsClickable(true);
    m_header.setHighlightSections(false);
    // It would look at all rows to find out whether a column is selected, each time it is painted.
    m_header.setSelectionModel(new QItemSelectionModel(m_header.model(), &m_header));
    m_header.setMinimumSectionSize(10);
    m_header.setSortIndicatorShown(true);
    m_header.setSortIndicator(-1, Qt::AscendingOrder);
    m_header.setContextMenuPolicy(Qt::CustomContextMenu);
}

void ColumnHeader::showColumns() {
    for (const VQTagLibTableColumn* column : m_table.columns.displayed()) showWidth(*column);
    showSortIndicator();
}

void ColumnHeader::showWidth(const VQTagLibTableColumn& column) {
    const int place = m_table.columns.placeOf(column);
    // A column that is not displayed has no section to resize.
    if (place < 0) return;
    // resizeSection() sends sectionResized at once, which calls wasResized(). The flag keeps this
    // width from being taken for a drag and sent back to the columns.
    const QScopedValueRollback sizing(m_isProgramSizing, true);
    m_header.resizeSection(place, m_table.columns.width(column));
    Q_EMIT columnsHaveMoved();
}

void ColumnHeader::wasMoved(int fromIndex, int toIndex) {
    {
        // Moving the section back would send sectionMoved again and call this method anew. A
        // section dragged from 2 to 5 is moved from 5 to 2 unseen, and then the column set moves
        // its column from 2 to 5.
        const QSignalBlocker blocker(m_header);
        m_header.moveSection(toIndex, fromIndex);
    }
    m_table.columns.move(fromIndex, toIndex);
}

// The border of a selected column moves all of them.
void ColumnHeader::wasResized(int column, int width) {
    if (m_isProgramSizing || !m_table.columns.at(column)) return;
    const CellRange range = m_table.selection().range();
    const bool isSelected = range.containsColumn(column);
    // With columns 2 to 4 selected, dragging the border of column 3 gives all three the same
    // width. Dragging that of column 5 changes only column 5.
    for (int index = isSelected ? range.firstColumn : column;
         index <= (isSelected ? range.lastColumn : column); ++index)
        m_table.columns.dragTo(*m_table.columns.at(index), width);
}

// ---- Sorting

// The clicked column comes first, the earlier ones decide between equal rows.
void ColumnHeader::wasClicked(int column) {
    if (column == 0) {
        showSortIndicator(); // the header has moved its arrow there
        Q_EMIT cornerClicked();
        return;
    }
    const VQTagLibTableColumn* tableColumn = m_table.columns.at(column);
    if (!tableColumn) return;
    Q_EMIT m_table.commandBegins(); // the value of an open edit has a say in the order
    SortDescriptor descriptor = tableColumn->sortDescriptor();
    QList<SortDescriptor> descriptors = m_table.records.sortDescriptors();
    // A click on the column that already comes first turns its order round. Any other column
    // starts in the direction of its own descriptor.
    if (!descriptors.isEmpty() && descriptors.first().key == descriptor.key)
        descriptor.ascending = !descriptors.first().ascending;
    // Each click leaves a key in the list once. After title, a click on album gives album, title,
    // and a second click gives album reversed, title.
    descriptors.removeIf([&](const SortDescriptor& other) { return other.key == descriptor.key; });
    descriptors.prepend(descriptor);
    m_table.records.setSortDescriptors(descriptors);
    showSortIndicator();
    Q_EMIT m_table.focusWanted();
}

void ColumnHeader::showSortIndicator() {
    const SortDescriptor first = m_table.records.sortDescriptors().value(0);
    // Without any descriptors this is a default one, whose empty key matches no column, so sorted
    // stays -1 and no section has the arrow.
    int sorted = -1;
    for (int column = 1; column < m_table.columns.count(); ++column)
        if (!first.key.isEmpty() && QLatin1String(m_table.columns.at(column)->row.sortKey) == first.key)
            sorted = column;
    m_header.setSortIndicator(sorted, first.ascending ? Qt::AscendingOrder : Qt::DescendingOrder);
}

} // namespace lorimel
