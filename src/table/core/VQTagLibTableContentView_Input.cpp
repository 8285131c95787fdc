/*
 * Turns key and mouse events into calls of the selection and editing methods. A key goes first to
 * keyHandlerBlock, then to the moves by cell, row or page, and lastly to startEditing if its text
 * can begin an edit. A left press stores its cell in d->drag, later moves extend the selection to
 * the cell under the mouse, and a timer goes on scrolling while the mouse is outside the viewport.
 * A startRow of -1 switches dragging off until the next press.
 */
#include <QApplication>
#include <QContextMenuEvent>
#include <QKeyEvent>
#include <QMouseEvent>
#include <QScrollBar>
#include <algorithm>

#include "table/core/VQTagLibTableContentView_Private.h"

// ---- Keyboard
// -------------------------------------------------------------------------------------------------

namespace {

// The test for empty text is needed because all_of is true when there are no characters. A
// character beyond the basic plane arrives as two surrogates, neither of which counts as a letter,
// so surrogates are let through. Tabs, returns and other control characters fail.
bool startsAnEdit(const QString& text) {
    return !text.isEmpty() && std::all_of(text.begin(), text.end(), [](QChar character) {
        return character.isLetterOrNumber() || character.isMark() || character.isPunct() ||
               character.isSurrogate() || character == u' ';
    });
}

} // namespace

// Tab walks the cells; it must arrive as a key.
bool VQTagLibTableContentView::focusNextPrevChild(bool) {
    // False tells QWidget that the focus has not moved, and the key then goes on to keyPressEvent.
    return false;
}

void VQTagLibTableContentView::keyPressEvent(QKeyEvent* event) {
    // Counts the repeats of a held key, with 0 for the first press. It is set before the block
    // runs, so keyDownPositions is already right when the block asks for it.
    d->keyRepeatCount = event->isAutoRepeat() ? d->keyRepeatCount + 1 : 0;
    if (keyHandlerBlock && keyHandlerBlock(event)) return;

    const bool extend = event->modifiers() & Qt::ShiftModifier;
    // A held page key goes two screens at a time: with 20 rows on the screen the step is 40.
    const int page = numberOfRowsInScreen() * (event->isAutoRepeat() ? 2 : 1);
    const int columns = numberOfColumns();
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
        // A shift by the number of columns overshoots on purpose, and currentColumnShiftedTo cuts
        // it to the edge: with 8 columns, from column 3, 3 - 8 = -5 becomes 1.
        case Qt::Key_Home:
            return shiftSelectionByRows(0, -columns, extend);
        case Qt::Key_End:
            return shiftSelectionByRows(0, +columns, extend);
        case Qt::Key_Tab:
            return moveToNextCell(!extend);
        // Qt reports Shift+Tab as this key, so it goes backwards whatever the modifiers say.
        case Qt::Key_Backtab:
            return moveToNextCell(false);
        case Qt::Key_Escape:
            return discardEditing();
        case Qt::Key_Backspace:
        case Qt::Key_Delete:
            if (!editingInProgress()) deleteSelectedContent(this);
            return;
        case Qt::Key_Return:
        case Qt::Key_Enter:
            return keyDownHandleRegularKeys(event);
        // F2 has no text that could begin an edit, so it is passed on as Return with the same
        // modifiers; with Ctrl held it beeps just as Return does.
        case Qt::Key_F2: {
            QKeyEvent returnKey(event->type(), Qt::Key_Return, event->modifiers(), QStringLiteral("\n"));
            return keyDownHandleRegularKeys(&returnKey);
        }
        default:
            break;
    }
    // What begins no edit is ignored, so that Qt can offer the key to the parent widget.
    if (startsAnEdit(event->text()))
        keyDownHandleRegularKeys(event);
    else
        event->ignore();
}

void VQTagLibTableContentView::keyDownHandleRegularKeys(QKeyEvent* event) {
    if (!hasSelection()) return;
    // With Ctrl or Meta it was meant as a shortcut that nobody knows.
    if (event->modifiers() & (Qt::ControlModifier | Qt::MetaModifier))
        QApplication::beep();
    else
        startEditing(event);
}

// In reading order, from the end of a row to the next.
void VQTagLibTableContentView::moveToNextCell(bool forwards) {
    // The shifted column is clamped, so getting the same column back means that the row ends here.
    // The next shift then overshoots across the whole row: with 6 columns, Tab in row 2, column 5
    // asks for column 5 - 6 = -1 and lands on row 3, column 1. At the last cell, or going back at
    // the first, nothing moves.
    const int column = lastSelectedColumnIndex(), row = lastSelectedRowIndex();
    const int step = forwards ? +1 : -1;
    if (currentColumnShiftedTo(step) != column)
        shiftSelectionByRows(0, step, false);
    else if (row != (forwards ? numberOfRows() - 1 : 0))
        shiftSelectionByRows(step, -step * numberOfColumns(), false);
}

// A held key speeds up: up to 5 repeats give 1 position, 6 give 2 and 30 give 10, with the rows on
// the screen as the limit.
int VQTagLibTableContentView::keyDownPositions() const {
    const int positions = d->keyRepeatCount / 3;
    return positions < 2 ? 1 : std::min(positions, numberOfRowsInScreen());
}

// ---- Mouse
// ----------------------------------------------------------------------------------------------------

void VQTagLibTableContentView::mousePressEvent(QMouseEvent* event) {
    if (event->button() != Qt::LeftButton) return;
    const QPoint position = event->position().toPoint();
    const int row = rowAt(position.y()), column = columnAt(position.x());
    // Stored even when it is -1, for that is what makes mouseMoveEvent ignore a drag that began
    // beside the cells.
    d->drag.startRow = d->drag.row = row;
    d->drag.startColumn = d->drag.column = column;
    if (row < 0 || column < 0) {
        endEditing();
        return;
    }
    endEditing();

    const bool shift = event->modifiers() & Qt::ShiftModifier,
               control = event->modifiers() & Qt::ControlModifier;
    VQTagLibTableCellView* cellView = cellAtRow(row, column);
    // Has to be asked before the selection changes, because afterwards the pressed cell is the
    // current one anyway.
    const bool isCurrentCell = cellView && cellView->lastSelected();
    // Ctrl on a selected cell moves the current cell and leaves the range as it is. Ctrl together
    // with Shift does not extend; outside the selection it selects the one cell.
    if (column == 0)
        selectFullRow(row, 0, shift);
    else if (control && !shift && isCellSelectedAtRow(row, column))
        selectCellAndPreserveSelectionAtRow(row, column);
    else
        selectCellAtRow(row, column, shift && !control);
    if (mouseDownBlock) mouseDownBlock();
    makeFirstResponderIfNeeded();

    // The button of a cell shows in the current cell only, so the first click cannot have meant it.
    if (isCurrentCell && (cellView = cellAtRow(row, column)) &&
        cellView->mousePress(position, event->modifiers()))
        d->drag.startRow = -1;
}

void VQTagLibTableContentView::mouseDoubleClickEvent(QMouseEvent* event) {
    const QPoint position = event->position().toPoint();
    const int row = rowAt(position.y()), column = columnAt(position.x());
    if (event->button() != Qt::LeftButton || row < 0 || column < 0) return;
    // No drag starts from a double click, so a move with the button still down does not extend the
    // selection.
    d->drag.startRow = -1;
    if (column == 0) return;
    if (!isCellSelectedAtRow(row, column))
        selectCellAtRow(row, column, false);
    else
        selectCellAndPreserveSelectionAtRow(row, column);
    startEditingAtRow(row, column, event);
}

void VQTagLibTableContentView::mouseMoveEvent(QMouseEvent* event) {
    if (!(event->buttons() & Qt::LeftButton) || d->drag.startRow < 0 || d->drag.startColumn < 0) return;
    const QPoint position = event->position().toPoint();
    dragTo(position);
    // Outside the table the rows go on moving under a mouse that stands still.
    if (viewport()->rect().contains(position))
        d->drag.scrollTimer.stop();
    else if (!d->drag.scrollTimer.isActive())
        d->drag.scrollTimer.start(40, this);
}

void VQTagLibTableContentView::mouseReleaseEvent(QMouseEvent*) {
    d->drag.scrollTimer.stop();
    d->drag.startRow = d->drag.startColumn = -1;
}

void VQTagLibTableContentView::timerEvent(QTimerEvent* event) {
    // Other timers belong to the base class and must reach it.
    if (event->timerId() != d->drag.scrollTimer.timerId()) {
        QTableView::timerEvent(event);
        return;
    }
    // Gives the distance outside the viewport, so scrolling gets faster the further away the mouse
    // is. With a height of 400, y = 430 gives 30, y = -12 gives -12 and y = 200 gives 0.
    const auto beyond = [](int value, int limit) { return value < 0 ? value : std::max(value - limit, 0); };
    const int down = beyond(d->drag.position.y(), viewport()->height());
    const int right = beyond(d->drag.position.x(), viewport()->width());
    verticalScrollBar()->setValue(verticalScrollBar()->value() + down);
    horizontalScrollBar()->setValue(horizontalScrollBar()->value() + right);
    // The mouse stands still but the cells have scrolled, so the same position can now mean
    // another cell.
    dragTo(d->drag.position);
}

void VQTagLibTableContentView::dragTo(const QPoint& position) {
    // Kept even when the cell is the same, because timerEvent works from it. The check of the cell
    // then spares a new selection for each small move.
    d->drag.position = position;
    const int row = rowAtPointIgnoreBounds(position.y()), column = columnAtPointIgnoreBounds(position.x());
    if (row < 0 || column < 0 || (row == d->drag.row && column == d->drag.column)) return;
    d->drag.row = row;
    d->drag.column = column;
    // A drag that began in column 0 and is still there takes whole rows; otherwise the range grows
    // to the cell under the mouse.
    if (column == 0 && d->drag.startColumn == 0)
        selectFullRow(row, 0, true);
    else
        selectCellAtRow(row, column, true);
}

int VQTagLibTableContentView::rowAtPointIgnoreBounds(int y) const {
    // The point is first pulled to the nearest edge of the viewport. A miss after that means empty
    // space below the last row, so the last row is taken; in a table without rows this gives -1,
    // which dragTo turns away.
    const int row = rowAt(std::min(std::max(y, 0), viewport()->height() - 1));
    return row < 0 ? numberOfRows() - 1 : row;
}

int VQTagLibTableContentView::columnAtPointIgnoreBounds(int x) const {
    // The same across: empty space beside the last column counts as that column.
    const int column = columnAt(std::min(std::max(x, 0), viewport()->width() - 1));
    return column < 0 ? numberOfColumns() - 1 : column;
}

void VQTagLibTableContentView::contextMenuEvent(QContextMenuEvent* event) {
    int row = rowAt(event->pos().y()), column = columnAt(event->pos().x());
    QPoint position = event->globalPos();
    // A menu opened by key has no useful mouse position, so it belongs to the current cell and
    // opens at its centre.
    if (event->reason() == QContextMenuEvent::Keyboard) {
        row = lastSelectedRowIndex();
        column = lastSelectedColumnIndex();
        position = viewport()->mapToGlobal(cellRect(row, column).center());
    }
    // Column 0 and the space beside the cells leave the selection alone, but the block is still
    // called with the row and column as found.
    if (row >= 0 && column >= 1) {
        if (isCellSelectedAtRow(row, column))
            selectCellAndPreserveSelectionAtRow(row, column);
        else
            selectCellAtRow(row, column, false);
        makeFirstResponder();
    }
    if (contextMenuBlock) contextMenuBlock(position, row, column, false);
}
