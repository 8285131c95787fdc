/*
 * Follows a drag over the table and keeps the cell that would take its data in m_target,
 * repainting the old and the new cell when that changes. A drop goes through moveTo() as well, so
 * it is checked at its own position and needs no move before it.
 */
#include "view/CellDrop.h"

#include "view/CellPlaces.h"

namespace lorimel {

// Beside several selected cells it would be unclear which of them were meant.
bool CellDrop::isTakenBy(Cell cell, const QMimeData& data) const {
    // No row or column lies under the position when these are -1, and column 0 has no field.
    if (cell.row < 0 || cell.column < 1) return false;
    const VQTagLibTableCellView& cellView = m_cells.at(cell.row, cell.column);
    const CellSelection& selection = m_table.selection();
    const bool isMeant = selection.range().contains(cell) || selection.current() == cell ||
                         selection.isEmpty() || selection.isSingle();
    return isMeant && !cellView.readOnly() && cellView.takesDrop(data);
}

bool CellDrop::moveTo(const QPoint& position, const QMimeData& data) {
    const Cell cell = cellAt(m_view, position);
    const Cell target = isTakenBy(cell, data) ? cell : Cell();
    if (target != m_target) {
        leave();
        m_target = target;
        if (target.isValid()) m_view.viewport()->update(rectOfCell(m_view, target));
    }
    return target.isValid();
}

void CellDrop::leave() {
    const Cell target = std::exchange(m_target, {});
    if (target.isValid()) m_view.viewport()->update(rectOfCell(m_view, target));
}

bool CellDrop::drop(const QPoint& position, const QMimeData& data) {
    const bool isTaken = moveTo(position, data);
    // leave() resets m_target, so the cell is copied first for the drop below.
    const Cell target = m_target;
    leave();
    if (isTaken) m_cells.at(target.row, target.column).drop(data, m_editing.cellsOfColumn(target));
    return isTaken;
}

} // namespace lorimel
