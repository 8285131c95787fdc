/*
 * Opens an edit in the current cell, closes it, and decides where the selection goes afterwards.
 * The edit itself lives in d->editing.session, which the other methods ask or tell to end. The
 * reason for the end steers editHasEnded: Return and Tab may move on, Program and Escape stay.
 */
#include "view/VQTagLibTableContentView_Private.h"
#include "windows/SheetRegistry.h"

namespace lorimel {

void VQTagLibTableContentView::startEditing(const EditStart& start) {
    const Cell cell = d->table.selection().current();
    if (!isRowIndexValid(cell.row) || !isColumnIndexValid(cell.column) ||
        SheetRegistry::sheetOf(d->table.page()))
        return;
    if (!isCellVisibleAtRow(cell.row, cell.column)) {
        scrollRowToVisibleSafe(cell.row);
        scrollColumnToVisibleSafe(cell.column);
    }
    d->editing.start(cell, start);
}

void VQTagLibTableContentView::editHasEnded(VQEditEnd reason, bool isCommitted) {
    // Taken before the moves below, so that the last test can tell whether the current cell stayed
    // the same.
    const QModelIndex edited = currentIndex();
    d->records->announceNow();
    viewport()->update();
    // In the last row the shift is clamped and ends on the same cell, which is then told of again
    // below.
    if (reason == VQEditEnd::Return && isCommitted && isSingleSelection()) shiftSelectionByRows(1, 0, false);
    if (reason == VQEditEnd::Tab || reason == VQEditEnd::Backtab) moveToNextCell(reason == VQEditEnd::Tab);
    if (reason == VQEditEnd::Return || reason == VQEditEnd::Escape) d->editing.explainRenaming();
    if (currentIndex() == edited && edited.isValid() && hasFocus())
        d->teller.tellOfCell(QAccessible::Focus, edited);
}

void VQTagLibTableContentView::endEditing() {
    d->editing.session.end(VQEditEnd::Program);
}

void VQTagLibTableContentView::discardEditing() {
    d->editing.session.end(VQEditEnd::Escape);
}

bool VQTagLibTableContentView::editingInProgress() const {
    return openEdit() != nullptr;
}

CellEdit* VQTagLibTableContentView::openEdit() const {
    return d->editing.session.edit();
}

void VQTagLibTableContentView::addActionsOfCell(QMenu* menu, int column, int row) {
    if (isColumnIndexRegularValid(column) && isRowIndexValid(row)) d->editing.addActions(menu, {row, column});
}

void VQTagLibTableContentView::makeFirstResponder() {
    setFocus();
}

} // namespace lorimel
