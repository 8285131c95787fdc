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
    d->shownRow = d->table.selection().current().row;
    d->teller.tell();
    letInputMethodIn();
    viewport()->update();
}

void VQTagLibTableContentView::selectionChanged(const QItemSelection& selected,
                                                const QItemSelection& deselected) {
    d->teller.hasChanged(selected, deselected);
}

// The base class does it for each current cell, but is mistaken when the table gets the keyboard. Where it is
// right nothing changes: an input method forgets what it composes each time it is shut out.
void VQTagLibTableContentView::letInputMethodIn() {
    setAttribute(Qt::WA_InputMethodEnabled, currentIndex().flags().testFlag(Qt::ItemIsEditable));
}

// Whoever hears the program is in the cell, not in the table.
void VQTagLibTableContentView::focusInEvent(QFocusEvent* event) {
    QTableView::focusInEvent(event);
    letInputMethodIn();
    const auto tell = [this] { currentChanged(currentIndex(), {}); }; // after Qt has told of the table
    if (QAccessible::isActive()) QMetaObject::invokeMethod(this, tell, Qt::QueuedConnection);
}

void VQTagLibTableContentView::selectCellAtRow(int row, int column, bool extendSelection) {
    row = adjustRowIndex(row);
    column = adjustColumnIndexRegular(column);
    if (!isRowIndexValid(row) || !isColumnIndexValid(column)) return;
    endEditing();
    scrollRowToVisibleSafe(row);
    scrollColumnToVisibleSafe(column);
    changeSelection([&](CellSelection& selection) {
        selection.select({row, column}, extendSelection ? CellSelection::Extend : CellSelection::Alone);
    });
}

void VQTagLibTableContentView::selectFullRow(int row, bool extendSelection) {
    row = adjustRowIndex(row);
    if (!isRowIndexValid(row)) return;
    endEditing();
    scrollRowToVisibleSafe(row);
    changeSelection([&](CellSelection& selection) {
        selection.select({row, 0}, extendSelection ? CellSelection::Extend : CellSelection::Alone);
    });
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

void VQTagLibTableContentView::shiftSelectionByRows(int rows, int columns, bool extendSelection) {
    if (!hasSelection()) return;
    const Cell current = d->table.selection().current();
    const Cell target{std::clamp(current.row + rows, 0, numberOfRows() - 1),
                      std::clamp(current.column + columns, 1, numberOfColumns() - 1)};
    if (!extendSelection || target != current) selectCellAtRow(target.row, target.column, extendSelection);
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

void VQTagLibTableContentView::recordsHaveChanged(const RecordsChange& change) {
    if (change.rows == RecordsChange::Changed) d->cells.release();
    if (change.rows != RecordsChange::Stay) d->model->rowsHaveChanged();
    if (change.rows != RecordsChange::Added) d->model->valuesHaveChanged();
    refreshCells();
    d->editing.place();
    const int row = lastSelectedRowIndex();
    if (row != d->shownRow) scrollRowToVisibleSafe(row);
    selectionHasChanged();
}

} // namespace lorimel
