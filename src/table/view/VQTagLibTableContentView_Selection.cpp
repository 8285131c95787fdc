#include <QAccessible>
#include <algorithm>

#include "view/VQTagLibTableContentView_Private.h"

namespace lorimel {

// The selection is the table's. The view moves it, ends the open edit before, and scrolls to where it is.

void VQTagLibTableContentView::changeSelection(const std::function<void(CellSelection&)>& change) {
    endEditing();
    CellSelection selection = d->table.selection();
    change(selection);
    d->table.select(selection);
}

void VQTagLibTableContentView::selectionHasChanged() {
    const Cell current = d->table.selection().current();
    d->shownRow = current.row;
    // For screen readers and input methods.
    if (current.isValid() && current.row < d->model->rowCount())
        selectionModel()->setCurrentIndex(d->model->index(current.row, current.column),
                                          QItemSelectionModel::NoUpdate);
    viewport()->update();
}

// Whoever hears the program is in the cell, not in the table.
void VQTagLibTableContentView::focusInEvent(QFocusEvent* event) {
    QTableView::focusInEvent(event);
    const auto tell = [this] { currentChanged(currentIndex(), {}); }; // after Qt has told of the table
    if (QAccessible::isActive()) QMetaObject::invokeMethod(this, tell, Qt::QueuedConnection);
}

void VQTagLibTableContentView::selectCellAtRow(int row, int column, bool fullRow, bool extendSelection,
                                               bool scrollRow, bool scrollColumn) {
    row = adjustRowIndex(row);
    column = fullRow ? 0 : adjustColumnIndexRegular(column);
    if (!isRowIndexValid(row) || !isColumnIndexValid(column)) return;
    endEditing();
    if (scrollRow) scrollRowToVisibleSafe(row);
    if (scrollColumn && !fullRow) scrollColumnToVisibleSafe(column);
    changeSelection([&](CellSelection& selection) {
        selection.select({row, column}, extendSelection ? CellSelection::Extend : CellSelection::Alone);
    });
}

void VQTagLibTableContentView::selectCellAtRow(int row, int column, bool extendSelection) {
    selectCellAtRow(row, column, false, extendSelection, true, true);
}

void VQTagLibTableContentView::selectFullRow(int row, bool extendSelection) {
    selectCellAtRow(row, 0, true, extendSelection, true, true);
}

// The range stays when the cell lies in it.
void VQTagLibTableContentView::selectCellAndPreserveSelectionAtRow(int row, int column) {
    if (!isColumnIndexRegularValid(column) || !isRowIndexValid(row)) return;
    changeSelection([&](CellSelection& selection) {
        selection.select({row, column}, CellSelection::Within);
    });
    if (isCellVisibleAtRow(row, column)) return;
    scrollRowToVisibleSafe(row);
    scrollColumnToVisibleSafe(column);
}

void VQTagLibTableContentView::setupSelectionSafe(int startRow, int endRow, int startColumn, int endColumn,
                                                  int activeRow, int activeColumn) {
    changeSelection([&](CellSelection& selection) {
        selection.select({startColumn, startRow, endColumn, endRow}, {activeRow, activeColumn});
    });
}

// Without `moveLastSelectedCell` only the range grows or shrinks.
void VQTagLibTableContentView::shiftSelectionByRows(int rows, int columns, bool extendSelection,
                                                    bool moveLastSelectedCell) {
    if (!hasSelection()) return;
    const Cell current = d->table.selection().current();
    const Cell target{std::clamp(current.row + rows, 0, numberOfRows() - 1),
                      std::clamp(current.column + columns, 1, numberOfColumns() - 1)};
    if (extendSelection && target == current) return;
    selectCellAtRow(target.row, target.column, false, extendSelection, moveLastSelectedCell,
                    moveLastSelectedCell);
    if (moveLastSelectedCell) return;

    changeSelection([&](CellSelection& selection) { selection.select(selection.range(), current); });
    scrollColumnToVisibleSafe(current.column);
    scrollRowToVisibleSafe(current.row);
}

// ---- Asking for it

CellRange VQTagLibTableContentView::getValidSelectedRange() const {
    return d->table.selection().range();
}

bool VQTagLibTableContentView::hasSelection() const {
    return !d->table.selection().isEmpty();
}

bool VQTagLibTableContentView::isSingleSelection() const {
    return d->table.selection().isSingle();
}

int VQTagLibTableContentView::lastSelectedRowIndex() const {
    return d->table.selection().current().row;
}

int VQTagLibTableContentView::lastSelectedColumnIndex() const {
    return d->table.selection().current().column;
}

const VQTagLibTableColumn* VQTagLibTableContentView::lastSelectedColumn() const {
    return tableColumnAtIndexSafe(lastSelectedColumnIndex());
}

// ---- What changes rows, columns or values

// The table itself sees to it that the selection goes along.
void VQTagLibTableContentView::performOperationAndRestoreSelection(const std::function<void()>& operation,
                                                                   unsigned flags) {
    endEditing();
    const CellRange before = getValidSelectedRange();
    const bool hadAllRows = flags & KeepAllRowsSelected && numberOfRows() > 1 && before.firstRow == 0 &&
                            before.lastRow == numberOfRows() - 1;
    try {
        operation();
    } catch (const std::exception& exception) {
        qWarning("A change of the table failed: %s", exception.what());
    }
    d->records->announceNow();
    if (hadAllRows)
        changeSelection([&](CellSelection& selection) {
            selection.select({before.firstColumn, 0, before.lastColumn, numberOfRows() - 1},
                             selection.current());
        });
    if (!(flags & KeepFirstResponder)) makeFirstResponder();
}

void VQTagLibTableContentView::recordsHaveChanged(const RecordsChange& change) {
    if (change.rows == RecordsChange::Changed) d->cells.release();
    if (change.rows != RecordsChange::Stay) d->model->rowsHaveChanged();
    if (change.rows != RecordsChange::Added) d->model->valuesHaveChanged();
    refreshCells();
    placeEdit();
    const int row = lastSelectedRowIndex();
    if (row != d->shownRow) scrollRowToVisibleSafe(row);
    selectionHasChanged();
}

} // namespace lorimel
