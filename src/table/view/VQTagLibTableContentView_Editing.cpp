#include <QMenu>

#include "appinfo/UsageEvents.h"
#include "appkit/Menus.h"
#include "msgbox/IntroToolTip.h"
#include "view/VQTagLibTableContentView_Private.h"
#include "windows/SheetRegistry.h"

using namespace Qt::StringLiterals;

namespace lorimel {

// ---- Beginning an edit

// Of the current cell.
void VQTagLibTableContentView::startEditing(const EditStart& start) {
    const int row = lastSelectedRowIndex(), column = lastSelectedColumnIndex();
    if (!isRowIndexValid(row) || !isColumnIndexValid(column) || SheetRegistry::sheetOf(d->table.page()))
        return;
    if (!isCellVisibleAtRow(row, column)) {
        scrollRowToVisibleSafe(row);
        scrollColumnToVisibleSafe(column);
    }
    VQTagLibTableCellView& cellView = d->cells.at(row, column);
    if (d->session.isOf(cellView.objectValue(), cellView.identifier())) return;
    if (cellView.readOnly()) return cellView.showCannotEditMessage(u"edit"_s);
    VQUsageEventRecordWithSuffix("ae_lr_cell_edit", cellView.identifier().toStdString());
    if (cellView.hasButton() && (start.byButton || cellView.tableColumn().accessory->only))
        pressButton(row, column, start.typed);
    else
        open(cellView.edit(cellsOfColumn(row, column), {.typed = start.typed}), row, column,
             cellRect(row, column));
    // Who types goes on without being told how.
    if (start.typed.isEmpty() && !d->isComposing) explainEditing(row, column);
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

void VQTagLibTableContentView::explainEditing(int row, int column) {
    if (!openEdit() || !openEdit()->coversCell()) return;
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
    const VQTagLibTableCellView* cellView = d->cells.find(row, column);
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
    const VQTagLibTableCellView* cellView = d->cells.find(row, column);
    const QRect rect = cellRect(row, column);
    return cellView && cellView->hasButton() && !cellView->readOnly() && stateOfCell(row, column).isCurrent &&
           rect.contains(position) && position.x() >= VQTagLibTableCellView::buttonRect(rect).x();
}

void VQTagLibTableContentView::pressButton(int row, int column, const QString& typed) {
    VQTagLibTableCellView& cellView = d->cells.at(row, column);
    const QList<CellAction> actions = cellView.buttonMenu();
    if (!actions.isEmpty()) return showButtonMenu(row, column, actions);
    open(cellView.edit(cellsOfColumn(row, column), {.typed = typed, .byButton = true}), row, column,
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
            [this, run = action.run, row, column, cellView = d->cells.find(row, column),
             record = d->records->objectAtIndexSafe(row), cells = cellsOfColumn(row, column)] {
                if (cellView && d->cells.find(row, column) == cellView && cellView->objectValue() == record)
                    open(run(cells), row, column, cellRect(row, column));
            });
    return item;
}

void VQTagLibTableContentView::addActionsOfCell(QMenu* menu, int column, int row) {
    if (!isColumnIndexRegularValid(column) || !isRowIndexValid(row)) return;
    const VQTagLibTableCellView& cellView = d->cells.at(row, column);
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
    if (d->isComposing) edit->beginWithComposition();
    closeAllPopoverMessages(); // a tip would lie over the editor, or under it
    d->session.open(std::move(edit), d->records->objectAtIndexSafe(row), tableColumns()[column]->identifier(),
                    viewport(), anchor);
    viewport()->update(cellRect(row, column));
}

void VQTagLibTableContentView::editHasEnded(VQEditEnd reason, bool isCommitted) {
    const QModelIndex edited = currentIndex();
    d->records->announceNow();
    viewport()->update();
    if (reason == VQEditEnd::Return && isCommitted && isSingleSelection()) shiftSelectionByRows(1, 0, false);
    if (reason == VQEditEnd::Tab || reason == VQEditEnd::Backtab) moveToNextCell(reason == VQEditEnd::Tab);
    if (reason == VQEditEnd::Return || reason == VQEditEnd::Escape) explainRenaming();
    if (currentIndex() == edited && edited.isValid() && hasFocus()) tellOfCell(QAccessible::Focus, edited);
}

// Its song may stand in another row by now, or in none, and its column may be hidden.
void VQTagLibTableContentView::placeEdit() {
    if (!openEdit()) return;
    const int row = d->records->indexOfObject(d->session.record().get()),
              column = columnWithIdentifier(d->session.column());
    if (row < 0)
        discardEditing();
    else if (column < 0)
        endEditing();
    else
        openEdit()->place(cellRect(row, column));
}

void VQTagLibTableContentView::endEditing() {
    d->session.end(VQEditEnd::Program);
}

void VQTagLibTableContentView::discardEditing() {
    d->session.end(VQEditEnd::Escape);
}

bool VQTagLibTableContentView::editingInProgress() const {
    return d->session.edit() != nullptr;
}

CellEdit* VQTagLibTableContentView::openEdit() const {
    return d->session.edit();
}

void VQTagLibTableContentView::makeFirstResponder() {
    setFocus();
}

} // namespace lorimel
