#include <QApplication>
#include <QKeyEvent>
#include <QMenu>
#include <QMouseEvent>

#include "appinfo/UsageEvents.h"
#include "appkit/Menus.h"
#include "msgbox/IntroToolTip.h"
#include "platform/Clock.h"
#include "view/VQTagLibTableContentView_Private.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

QString typedText(const QInputEvent* event) {
    return event && event->type() == QEvent::KeyPress ? static_cast<const QKeyEvent*>(event)->text().trimmed()
                                                      : QString();
}

} // namespace

// ---- Beginning an edit

void VQTagLibTableContentView::startEditing(QInputEvent* event) {
    startEditingAtRow(lastSelectedRowIndex(), lastSelectedColumnIndex(), event);
}

void VQTagLibTableContentView::startEditingAtRow(int row, int column, QInputEvent* event) {
    if (!isCellVisibleAtRow(row, column)) {
        scrollRowToVisibleSafe(row);
        scrollColumnToVisibleSafe(column);
        QApplication::beep();
        return;
    }
    VQTagLibTableCellView& cellView = *makeCellAtRow(row, column);
    const bool isOpen =
        d->edit && d->editedRecord == cellView.objectValue() && d->editedColumn == cellView.identifier();
    if (isOpen) return;
    if (cellView.readOnly()) return cellView.showCannotEditMessage(u"edit"_s);
    VQUsageEventRecordWithSuffix("ae_lr_cell_edit", cellView.identifier().toStdString());
    if (asksForButton(cellView, row, column, event))
        pressButton(row, column);
    else
        open(cellView.edit(cellsOfColumn(row, column), {.typed = typedText(event)}), row, column,
             cellRect(row, column));
    explainEditing(row, column, event);
}

// ---- Tips for the first time

// They have no button and leave the keyboard where it is: the next key closes them.

void VQTagLibTableContentView::showTip(const QString& identifier, const QString& title,
                                       const QString& message, const QRect& rect) {
    PopoverMessageOptions options;
    options.fromViewRect = rect;
    options.title = title;
    options.message = message;
    options.defaultButton = u""_s;
    options.popoverLocked = false;
    VQIntroToolTipShow(viewport(), identifier, options, {.delayShows = 10});
}

// Whoever types goes on without being told how.
void VQTagLibTableContentView::explainEditing(int row, int column, const QInputEvent* event) {
    if (!d->edit || !d->edit->coversCell() || !typedText(event).isEmpty()) return;
    showTip(u"TextCellStartEditing"_s, u"Edit"_s,
            u"Several selected cells in column can be edited at the same time.\n"
            "Cells can be selected by mouse or by pressing Shift and Arrows.\n\n"
            "Press Enter or double click to edit one or more selected cells in column.\n"
            "When editing is done, press Enter again to accept changes."_s,
            cellRect(row, column));
}

// While a name is edited, its button cannot be seen.
void VQTagLibTableContentView::explainRenaming() {
    const int row = lastSelectedRowIndex(), column = lastSelectedColumnIndex();
    const VQTagLibTableCellView* cellView = cellAtRow(row, column);
    if (!cellView || cellView->readOnly() || !cellView->hasButton() ||
        cellView->tableColumn().row.kind != ColumnRow::Kind::File)
        return;
    showTip(u"TextFileCellStartEditing"_s, u"File Name"_s,
            u"Click on this button or press Shift+Enter\n"
            "to create File Names from tags.\n\n"
            "This action can be applied to several selected cells.\n"
            "Cells can be selected by mouse or by pressing Shift and Arrows."_s,
            VQTagLibTableCellView::buttonRect(cellRect(row, column)));
}

// The selected cells of the column, or the cell alone when it lies beside the selection.
Cells VQTagLibTableContentView::cellsOfColumn(int row, int column) const {
    Cells cells;
    if (const auto field = tableColumns()[column]->field) cells.fields = {*field};
    if (getValidSelectedRange().contains({row, column}))
        cells.records = d->table.cells().records;
    else
        cells.records = {d->records->objectAtIndexSafe(row)};
    return cells;
}

// ---- The button of the current cell

// Its place belongs to it up to the edges of the cell.
bool VQTagLibTableContentView::isOnButton(int row, int column, const QPoint& position) const {
    const VQTagLibTableCellView* cellView = cellAtRow(row, column);
    const QRect rect = cellRect(row, column);
    return cellView && cellView->hasButton() && !cellView->readOnly() && stateOfCell(row, column).isCurrent &&
           rect.contains(position) && position.x() >= VQTagLibTableCellView::buttonRect(rect).x();
}

bool VQTagLibTableContentView::asksForButton(const VQTagLibTableCellView& cellView, int row, int column,
                                             const QInputEvent* event) const {
    if (!cellView.hasButton()) return false;
    if (tableColumns()[column]->accessory->only) return true;
    if (!event) return false;
    const bool hasModifier =
        event->modifiers() & (Qt::ShiftModifier | Qt::ControlModifier | Qt::AltModifier | Qt::MetaModifier);
    if (const auto* mouse = dynamic_cast<const QMouseEvent*>(event))
        return hasModifier || isOnButton(row, column, mouse->position().toPoint());
    const auto* key = dynamic_cast<const QKeyEvent*>(event);
    return key && hasModifier && (key->key() == Qt::Key_Return || key->key() == Qt::Key_Enter);
}

void VQTagLibTableContentView::pressButton(int row, int column) {
    VQTagLibTableCellView& cellView = *makeCellAtRow(row, column);
    const QList<CellAction> actions = cellView.buttonMenu();
    if (!actions.isEmpty()) return showButtonMenu(row, column, actions);
    open(cellView.edit(cellsOfColumn(row, column), {.byButton = true}), row, column,
         VQTagLibTableCellView::buttonRect(cellRect(row, column)));
}

// The value that the cell has now lies over the button. A long menu scrolls to it once it is open.
void VQTagLibTableContentView::showButtonMenu(int row, int column, const QList<CellAction>& actions) {
    QMenu* menu = newMenu();
    menu->setAttribute(Qt::WA_DeleteOnClose);
    menu->setStyleSheet(u"QMenu { menu-scrollable: 1 }"_s); // a long list stays one column
    int y = 0;
    for (const CellAction& action : actions) {
        QAction* item = makeItem(action, row, column, menu);
        VQNSMenuAddItem(menu, item);
        if (!action.isChecked || y != 0) continue;
        y = -menu->actionGeometry(item).bottom();
        const auto highlight = [menu, item] { VQNSMenuHighlightMenuItem(menu, item); };
        connect(menu, &QMenu::aboutToShow, menu, highlight, Qt::QueuedConnection);
    }
    VQUsageEventRecordWithSuffix("ae_lr_cell_menu", tableColumns()[column]->identifier().toStdString());
    VQNSMenuPopUp(menu, viewport(), VQTagLibTableCellView::buttonRect(cellRect(row, column)), ControlRegular,
                  VQNSMenuPopUpAlignRight | VQNSMenuPopUpAsync, 0, y);
}

// The rows may change while a menu is open: what is chosen belongs to the song that it was opened for.
QAction* VQTagLibTableContentView::makeItem(const CellAction& action, int row, int column, QObject* parent) {
    QAction* item = VQNSMenuItemCreate(action.title);
    item->setParent(parent);
    item->setSeparator(action.title.isEmpty());
    item->setEnabled(action.isEnabled);
    item->setCheckable(action.isChecked);
    item->setChecked(action.isChecked);
    if (!action.submenu.isEmpty()) {
        QMenu* submenu = newMenu();
        for (const CellAction& part : action.submenu)
            VQNSMenuAddItem(submenu, makeItem(part, row, column, submenu));
        setMenuItemSubmenu(item, submenu);
    }
    if (!action.run) return item;
    connect(item, &QAction::triggered, this,
            [this, run = action.run, row, column, cellView = cellAtRow(row, column),
             record = d->records->objectAtIndexSafe(row), cells = cellsOfColumn(row, column)] {
                if (cellView && cellAtRow(row, column) == cellView && cellView->objectValue() == record)
                    open(run(cells), row, column, cellRect(row, column));
            });
    return item;
}

void VQTagLibTableContentView::addActionsOfCell(QMenu* menu, int column, int row) {
    if (!isColumnIndexRegularValid(column) || !isRowIndexValid(row)) return;
    const VQTagLibTableCellView& cellView = *makeCellAtRow(row, column);
    for (const QList<CellAction>& actions :
         {cellView.contextMenuSpecialItemsBottom(), cellView.contextMenuSpecialItemsTop()}) {
        if (!actions.isEmpty()) VQNSMenuAddSeparator(menu);
        for (const CellAction& action : actions) VQNSMenuAddItem(menu, makeItem(action, row, column, menu));
    }
}

// ---- The open edit

void VQTagLibTableContentView::open(std::unique_ptr<CellEdit> edit, int row, int column,
                                    const QRect& anchor) {
    if (!edit) return;
    endEditing();
    closeAllPopoverMessages(); // a tip would lie over the editor, or under it
    connect(edit.get(), &CellEdit::ended, this, &VQTagLibTableContentView::editHasEnded);
    d->edit = std::move(edit);
    d->editedRecord = d->records->objectAtIndexSafe(row);
    d->editedColumn = tableColumns()[column]->identifier();
    if (!d->edit->open(viewport(), anchor)) d->edit.reset();
    viewport()->update(cellRect(row, column));
}

void VQTagLibTableContentView::editHasEnded(VQEditEnd reason, bool isCommitted) {
    d->edit.release()->deleteLater(); // it is the one that calls
    d->editEndTime = Clock::monotonicMs();
    d->records->announceNow();
    viewport()->update();
    if (reason == VQEditEnd::Return && isCommitted && isSingleSelection()) shiftSelectionByRows(1, 0, false);
    if (reason == VQEditEnd::Tab || reason == VQEditEnd::Backtab) moveToNextCell(reason == VQEditEnd::Tab);
    if (reason == VQEditEnd::Return || reason == VQEditEnd::Escape) explainRenaming();
}

// Its song may stand in another row by now, or in none, and its column may be hidden.
void VQTagLibTableContentView::placeEdit() {
    if (!d->edit) return;
    const int row = d->records->indexOfObject(d->editedRecord.get()),
              column = columnWithIdentifier(d->editedColumn);
    if (row < 0)
        discardEditing();
    else if (column < 0)
        endEditing();
    else
        d->edit->place(cellRect(row, column));
}

void VQTagLibTableContentView::endEditing() {
    if (d->edit) d->edit->end(VQEditEnd::Program);
}

void VQTagLibTableContentView::discardEditing() {
    if (d->edit) d->edit->end(VQEditEnd::Escape);
}

bool VQTagLibTableContentView::editingInProgress() const {
    return d->edit != nullptr;
}

CellEdit* VQTagLibTableContentView::openEdit() const {
    return d->edit.get();
}

void VQTagLibTableContentView::makeFirstResponder() {
    setFocus();
}

} // namespace lorimel
