/*
 * Follows a drag over the cells, marks the one cell that would take it, and gives that cell the
 * data on a drop. dragOver chooses the cell and keeps it in d->dropTarget, dropAt asks it once
 * more for the last position, and endDrag forgets the cell and repaints it.
 */
#include "view/VQTagLibTableContentView_Private.h"

namespace lorimel {

// Beside several selected cells it would be unclear which of them were meant.
bool VQTagLibTableContentView::dragOver(const QPoint& position, const QMimeData& data) {
    const Cell cell{rowAt(position.y()), columnAt(position.x())};
    const auto isTaken = [&] {
        if (!isRowIndexValid(cell.row) || !isColumnIndexRegularValid(cell.column)) return false;
        const VQTagLibTableCellView& cellView = d->cells.at(cell.row, cell.column);
        const CellState state = stateOfCell(cell.row, cell.column);
        return !cellView.readOnly() &&
               (state.isSelected || state.isCurrent || !hasSelection() || isSingleSelection()) &&
               cellView.takesDrop(data);
    };
    const Cell target = isTaken() ? cell : Cell();
    // A move from a target in column 3 to one in column 4 repaints both; a move within one cell
    // repaints nothing.
    if (target != d->dropTarget) {
        endDrag();
        d->dropTarget = target;
        if (target.isValid()) viewport()->update(cellRect(target.row, target.column));
    }
    return target.isValid();
}

void VQTagLibTableContentView::endDrag() {
    const Cell target = std::exchange(d->dropTarget, {});
    if (target.isValid()) viewport()->update(cellRect(target.row, target.column));
}

bool VQTagLibTableContentView::dropAt(const QPoint& position, const QMimeData& data) {
    const bool isTaken = dragOver(position, data);
    // Copied first, because endDrag resets d->dropTarget.
    const Cell target = d->dropTarget;
    endDrag();
    if (isTaken) d->cells.at(target.row, target.column).drop(data, d->editing.cellsOfColumn(target));
    return isTaken;
}

} // namespace lorimel
