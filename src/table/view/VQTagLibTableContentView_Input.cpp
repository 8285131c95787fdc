#include <QApplication>
#include <QContextMenuEvent>
#include <QKeyEvent>
#include <QMouseEvent>
#include <QScopedValueRollback>
#include <algorithm>

#include "view/VQTagLibTableContentView_Private.h"

namespace lorimel {

// ---- Keyboard

namespace {

// Held with a double click or Return.
constexpr Qt::KeyboardModifiers forButton =
    Qt::ShiftModifier | Qt::ControlModifier | Qt::AltModifier | Qt::MetaModifier;

// A letter with Alt was meant for a menu.
bool startsAnEdit(const QKeyEvent& event) {
    const QString text = event.text();
    if (text.isEmpty() || event.modifiers() & Qt::AltModifier) return false;
    return std::all_of(text.begin(), text.end(),
                       [](QChar character) { return character.isPrint() || character.isSurrogate(); });
}

} // namespace

// A held key counts here, where it passes even when it belongs to a menu.
bool VQTagLibTableContentView::event(QEvent* event) {
    static constexpr QEvent::Type typing[] = {QEvent::ShortcutOverride, QEvent::KeyPress, QEvent::KeyRelease,
                                              QEvent::InputMethod};
    if (std::ranges::find(typing, event->type()) != std::end(typing) && d->editing.session.takes(*event))
        return true;
    if (event->type() == QEvent::ShortcutOverride)
        d->keyRepeatCount = static_cast<QKeyEvent*>(event)->isAutoRepeat() ? d->keyRepeatCount + 1 : 0;
    return QTableView::event(event);
}

int VQTagLibTableContentView::keyDownPositions() const {
    return std::clamp(d->keyRepeatCount / 3, 1, numberOfRowsInScreen());
}

// Tab walks the cells; it must arrive as a key.
bool VQTagLibTableContentView::focusNextPrevChild(bool) {
    return false;
}

void VQTagLibTableContentView::keyPressEvent(QKeyEvent* event) {
    if (keyHandlerBlock && keyHandlerBlock(event)) return;

    const bool extend = event->modifiers() & Qt::ShiftModifier;
    const int page = numberOfRowsInScreen() * (event->isAutoRepeat() ? 2 : 1);
    const int allRows = event->modifiers() & Qt::ControlModifier ? numberOfRows() : 0;
    switch (event->key()) {
        case Qt::Key_Up:
            return shiftSelectionByRows(-1, 0, extend);
        case Qt::Key_Down:
            return shiftSelectionByRows(+1, 0, extend);
        case Qt::Key_Left:
            return shiftSelectionByRows(0, -1, extend);
        case Qt::Key_Right:
            return shiftSelectionByRows(0, +1, extend);
        case Qt::Key_PageUp:
            return shiftSelectionByRows(-page, 0, extend);
        case Qt::Key_PageDown:
            return shiftSelectionByRows(+page, 0, extend);
        case Qt::Key_Home:
            return shiftSelectionByRows(-allRows, -numberOfColumns(), extend);
        case Qt::Key_End:
            return shiftSelectionByRows(+allRows, +numberOfColumns(), extend);
        case Qt::Key_Tab:
            return moveToNextCell(!extend);
        case Qt::Key_Backtab:
            return moveToNextCell(false);
        case Qt::Key_Escape:
            return discardEditing();
        case Qt::Key_Backspace:
        case Qt::Key_Delete:
            if (!editingInProgress() && deleteBlock) deleteBlock();
            return;
        case Qt::Key_Return:
        case Qt::Key_Enter:
        case Qt::Key_F2:
            return startEditingWithKey(*event, {.byButton = bool(event->modifiers() & forButton)});
        default:
            if (startsAnEdit(*event))
                startEditingWithKey(*event, {.typed = event->text()});
            else
                event->ignore();
    }
}

void VQTagLibTableContentView::startEditingWithKey(const QKeyEvent& event, const EditStart& start) {
    if (!hasSelection()) return;
    // With Ctrl or Meta it was meant as a shortcut that nobody knows.
    if (event.modifiers() & (Qt::ControlModifier | Qt::MetaModifier))
        QApplication::beep();
    else
        startEditing(start);
}

// What a dead key or an input method writes begins an edit as a letter does. A text that is still being
// composed goes on in the editor, which takes the next events before they come here.
void VQTagLibTableContentView::inputMethodEvent(QInputMethodEvent* event) {
    const bool isComposing = !event->preeditString().isEmpty();
    if (editingInProgress() || !hasSelection() || (!isComposing && event->commitString().isEmpty()))
        return event->ignore();
    if (!isComposing) return startEditing({.typed = event->commitString()});
    const QScopedValueRollback composing(d->editing.isComposing, true);
    startEditing();
    if (editingInProgress()) QCoreApplication::sendEvent(this, event);
}

// The candidates of an input method stand at the cell, also before anything is edited.
QVariant VQTagLibTableContentView::inputMethodQuery(Qt::InputMethodQuery query) const {
    const Cell current = d->table.selection().current();
    if (query != Qt::ImCursorRectangle || !current.isValid()) return QTableView::inputMethodQuery(query);
    return cellRect(current.row, current.column).translated(viewport()->pos());
}

// In reading order, from the end of a row to the next.
void VQTagLibTableContentView::moveToNextCell(bool forwards) {
    const int row = lastSelectedRowIndex(), column = lastSelectedColumnIndex();
    const int step = forwards ? +1 : -1;
    if (isColumnIndexRegularValid(column + step))
        shiftSelectionByRows(0, step, false);
    else if (isRowIndexValid(row + step))
        shiftSelectionByRows(step, -step * numberOfColumns(), false);
}

// ---- Mouse

void VQTagLibTableContentView::mousePressEvent(QMouseEvent* event) {
    if (event->button() != Qt::LeftButton) return;
    endEditing();
    const QPoint position = event->position().toPoint();
    const auto [row, column] = cellAt(*this, position);
    d->drag.begin({row, column});
    if (row < 0 || column < 0) return;

    const bool shift = event->modifiers() & Qt::ShiftModifier,
               control = event->modifiers() & Qt::ControlModifier;
    // The button of a cell shows in the current cell only, so the first click cannot have meant it.
    const bool isForButton = d->editing.isOnButton({row, column}, position);
    if (column == 0)
        selectFullRow(row, shift);
    else if (control && !shift && getValidSelectedRange().contains({row, column}))
        selectCellAndPreserveSelectionAtRow(row, column);
    else
        selectCellAtRow(row, column, shift);
    d->draggedFrom = d->table.selection();
    if (column > 0 && !shift) d->draggedFrom.deselect(); // a click keeps the others, a drag none
    if (mouseDownBlock) mouseDownBlock();

    if (!isForButton) return;
    d->drag.end();
    if (!d->editing.session.hasJustEnded())
        d->editing.pressButton({row, column}); // else the click has closed what it had opened
}

void VQTagLibTableContentView::mouseDoubleClickEvent(QMouseEvent* event) {
    const QPoint position = event->position().toPoint();
    const auto [row, column] = cellAt(*this, position);
    if (event->button() != Qt::LeftButton || row < 0 || column < 1) return;
    d->drag.end();
    selectCellAndPreserveSelectionAtRow(row, column);
    startEditing(
        {.byButton = event->modifiers() & forButton || d->editing.isOnButton({row, column}, position)});
}

void VQTagLibTableContentView::mouseMoveEvent(QMouseEvent* event) {
    if (event->buttons() & Qt::LeftButton) d->drag.moveTo(event->position().toPoint());
}

void VQTagLibTableContentView::mouseReleaseEvent(QMouseEvent*) {
    d->drag.end();
}

// A fast mouse leaves cells out on its way.
void VQTagLibTableContentView::selectionWasDragged(Cell cell, bool isFromRowNumbers) {
    d->table.select(d->draggedFrom);
    if (cell.column == 0 && isFromRowNumbers)
        selectFullRow(cell.row, true);
    else
        selectCellAtRow(cell.row, cell.column, true);
}

void VQTagLibTableContentView::contextMenuEvent(QContextMenuEvent* event) {
    const bool isByKey = event->reason() == QContextMenuEvent::Keyboard;
    const auto [row, column] = isByKey ? d->table.selection().current() : cellAt(*this, event->pos());
    const CellRange selected = getValidSelectedRange();
    const bool isRowSelected = selected.contains({row, 1}) && selected.contains({row, numberOfColumns() - 1});
    if (row >= 0 && column == 0 && !isRowSelected) selectFullRow(row, false);
    if (row >= 0 && column > 0) selectCellAndPreserveSelectionAtRow(row, column);
    if (row >= 0 && column >= 0) makeFirstResponder();
    const QPoint position =
        isByKey ? viewport()->mapToGlobal(cellRect(row, column).center()) : event->globalPos();
    if (contextMenuBlock) contextMenuBlock(position, row, column, false);
}

} // namespace lorimel
