/*
 * Copies the table's own selection into Qt's selection model and sends accessibility events about
 * it. tell goes from the table to Qt; hasChanged reports the first cell added and removed, then
 * the size of the range as a description of the current cell. The table stays the source: nothing
 * here writes back to it.
 */
#include "view/SelectionTeller.h"

#include <QTableView>

#include "text/Phrases.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

// Both ends count, so rows 2 to 4 are 3 rows.
QString sizeOf(const CellRange& range) {
    return countPhrase(range.lastRow - range.firstRow + 1, u"row"_s) + " and "_L1 +
           countPhrase(range.lastColumn - range.firstColumn + 1, u"column"_s) + " selected"_L1;
}

} // namespace

void SelectionTeller::tell() const {
    const Cell current = m_table.selection().current();
    const CellRange range = m_table.selection().range();
    QItemSelectionModel& told = *m_view.selectionModel();
    const auto select = [&] {
        QItemSelection cells;
        // A range that the model does not have, perhaps because rows have gone, leaves the list
        // empty, and ClearAndSelect then clears what was told before.
        if (range.isValid() && m_model.hasIndex(range.lastRow, range.lastColumn))
            cells.select(m_model.index(range.firstRow, range.firstColumn),
                         m_model.index(range.lastRow, range.lastColumn));
        told.select(cells, QItemSelectionModel::ClearAndSelect);
    };
    if (range.isSingle()) select(); // else one hears first where one is
    // NoUpdate moves the current index alone; the selection is set by select.
    if (m_model.hasIndex(current.row, current.column))
        told.setCurrentIndex(m_model.index(current.row, current.column), QItemSelectionModel::NoUpdate);
    if (!range.isSingle()) select();
}

// Qt would look at each cell of a range to tell of its first one.
void SelectionTeller::hasChanged(const QItemSelection& selected, const QItemSelection& deselected) const {
    // Spares the work when no assistive technology is listening.
    if (!QAccessible::isActive()) return;
    for (const auto& [cells, event] : {std::pair(&selected, QAccessible::SelectionAdd),
                                       std::pair(&deselected, QAccessible::SelectionRemove)})
        if (!cells->isEmpty()) tellOfCell(event, cells->first().topLeft());
    const CellRange range = m_table.selection().range();
    const QModelIndex current = m_view.currentIndex();
    // The description is in the model before the event goes out, because a listener may ask for it
    // at once. A single cell gets an empty one, which removes the size of an earlier range.
    m_model.describe(current, range.isSingle() ? QString() : sizeOf(range));
    if (current.isValid()) tellOfCell(QAccessible::DescriptionChanged, current);
}

// Children are numbered from 0 along the rows, headers included. With 5 columns the cell in row 2,
// column 3 is 3 * 6 + 3 + 1 = 22.
void SelectionTeller::tellOfCell(QAccessible::Event what, const QModelIndex& cell) const {
    if (!QAccessible::isActive()) return;
    QAccessibleEvent event(&m_view, what);
    // The headers count as a row and a column.
    event.setChild((cell.row() + 1) * (m_model.columnCount() + 1) + cell.column() + 1);
    QAccessible::updateAccessibility(&event);
}

} // namespace lorimel
