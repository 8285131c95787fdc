/*
 * Opens editors over the cells of a table view and keeps them in place. start() and the chosen
 * menu actions both end in open(), which ends the previous edit and gives the new one to the
 * session together with its song and column identifier instead of a row number. From these two
 * place() finds the cell again after rows or columns have changed. A button either shows a menu of
 * actions or opens an edit itself, and cellsOfColumn() settles which cells an edit is for.
 */
#include "view/CellEditing.h"

#include <QMenu>

#include "appinfo/UsageEvents.h"
#include "appkit/Menus.h"
#include "msgbox/IntroToolTip.h"
#include "view/CellPlaces.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

// Tips for the first time have no button and leave the keyboard where it is: the next key closes them.
void showTip(QWidget* view, const QRect& rect, const QString& identifier, const QString& title,
             const QString& message) {
    PopoverMessageOptions options;
    options.fromViewRect = rect;
    options.title = title;
    options.message = message;
    options.defaultButton = u""_s;
    options.popoverLocked = false;
    VQIntroToolTipShow(view, identifier, options, {.delayShows = 10});
}

} // namespace

CellEditing::CellEditing(Table& table, CellPool& cells, QTableView& view)
    : m_table(table), m_cells(cells), m_view(view) {}

void CellEditing::start(Cell cell, const EditStart& start) {
    VQTagLibTableCellView& cellView = m_cells.at(cell.row, cell.column);
    // Going on would end the open edit of this very cell in open() and begin it anew.
    if (session.isOf(cellView.objectValue(), cellView.identifier())) return;
    if (cellView.readOnly()) return cellView.showCannotEditMessage(u"edit"_s);
    VQUsageEventRecordWithSuffix("ae_lr_cell_edit", cellView.identifier().toStdString());
    // A column that has only its button takes this way however the edit was started, so typing in
    // it reaches the button as well.
    if (cellView.hasButton() && (start.byButton || cellView.tableColumn().accessory->only))
        pressButton(cell, start.typed);
    else
        open(cellView.edit(cellsOfColumn(cell), {.typed = start.typed}), cell, rectOfCell(m_view, cell));
    // Who types goes on without being told how.
    if (start.typed.isEmpty() && !isComposing) explainEditing(cell);
}

void CellEditing::open(std::unique_ptr<CellEdit> edit, Cell cell, const QRect& anchor) {
    // A cell or an action may give no edit. The one that is open then goes on, because this test
    // comes before it is ended.
    if (!edit) return;
    session.end(VQEditEnd::Program);
    if (isComposing) edit->beginWithComposition();
    closeAllPopoverMessages(); // a tip would lie over the editor, or under it
    session.open(std::move(edit), m_table.records.objectAtIndexSafe(cell.row),
                 m_table.columns.at(cell.column)->identifier(), m_view.viewport(), anchor);
    m_view.viewport()->update(rectOfCell(m_view, cell));
}

// Its song may stand in another row by now, or in none, and its column may be hidden.
void CellEditing::place() {
    if (!session.edit()) return;
    // Column and row are looked up independently. The row is tested first, so a song that has left
    // the list ends the edit as Escape, even if its column is hidden too.
    const Cell cell{m_table.records.indexOfObject(session.record().get()),
                    m_table.columns.placeOf(*VQTagLibTableColumn::find(session.column()))};
    if (cell.row < 0)
        session.end(VQEditEnd::Escape);
    else if (cell.column < 0)
        session.end(VQEditEnd::Program);
    else
        session.edit()->place(rectOfCell(m_view, cell));
}

Cells CellEditing::cellsOfColumn(Cell cell) const {
    Cells cells;
    // A column without a field adds none, and the records are filled in all the same.
    if (const auto field = m_table.columns.at(cell.column)->field) cells.fields = {*field};
    // With rows 2 to 4 and columns 1 to 3 selected, the cell in row 3 and column 2 stands for
    // three records but for the field of column 2 alone. A cell in row 6 stands for its own record
    // only.
    if (m_table.selection().range().contains(cell))
        cells.records = m_table.cells().records;
    else
        cells.records = {m_table.records.objectAtIndexSafe(cell.row)};
    return cells;
}

// ---- The button of the current cell

// Its place belongs to it up to the edges of the cell.
bool CellEditing::isOnButton(Cell cell, const QPoint& position) const {
    // find() makes no cell, so asking about a position leaves the pool as it is. A cell that was
    // never painted has no button to hit.
    const VQTagLibTableCellView* cellView = m_cells.find(cell.row, cell.column);
    const QRect rect = rectOfCell(m_view, cell);
    return cellView && cellView->hasButton() && !cellView->readOnly() &&
           m_table.selection().current() == cell && rect.contains(position) &&
           position.x() >= VQTagLibTableCellView::buttonRect(rect).x();
}

void CellEditing::pressButton(Cell cell, const QString& typed) {
    VQTagLibTableCellView& cellView = m_cells.at(cell.row, cell.column);
    const QList<CellAction> actions = cellView.buttonMenu();
    // Without actions for a menu the button opens an edit of its own, which is anchored to the
    // button and not to the whole cell.
    if (!actions.isEmpty()) return showButtonMenu(cell, actions);
    open(cellView.edit(cellsOfColumn(cell), {.typed = typed, .byButton = true}), cell,
         VQTagLibTableCellView::buttonRect(rectOfCell(m_view, cell)));
}

// The value that the cell has now lies over the button. A long menu scrolls to it once it is open.
void CellEditing::showButtonMenu(Cell cell, const QList<CellAction>& actions) {
    QMenu* menu = newMenu();
    // The menu is popped up asynchronously and is still open when this method returns, so it
    // deletes itself on closing. Its items are made as its children.
    menu->setAttribute(Qt::WA_DeleteOnClose);
    menu->setStyleSheet(u"QMenu { menu-scrollable: 1 }"_s); // a long list stays one column
    int y = 0;
    for (const CellAction& action : actions) {
        QAction* item = makeItem(action, cell, menu);
        VQNSMenuAddItem(menu, item);
        // Only the first checked action sets the offset. If its item starts at 40 and is 20 high,
        // its bottom is 59 and y becomes -59. Without a checked action y stays 0.
        if (!action.isChecked || y != 0) continue;
        y = -menu->actionGeometry(item).bottom();
        const auto highlight = [menu, item] { VQNSMenuHighlightMenuItem(menu, item); };
        // aboutToShow is sent before the menu is on the screen. The queued call runs when control
        // is back in the event loop.
        connect(menu, &QMenu::aboutToShow, menu, highlight, Qt::QueuedConnection);
    }
    VQUsageEventRecordWithSuffix("ae_lr_cell_menu",
                                 m_table.columns.at(cell.column)->identifier().toStdString());
    VQNSMenuPopUp(menu, m_view.viewport(), VQTagLibTableCellView::buttonRect(rectOfCell(m_view, cell)),
                  ControlRegular, VQNSMenuPopUpAlignRight | VQNSMenuPopUpAsync, 0, y);
}

// The rows may change while a menu is open: what is chosen belongs to the song that it was opened for.
QAction* CellEditing::makeItem(const CellAction& action, Cell cell, QObject* parent) {
    QAction* item = VQNSMenuItemCreate(action.title);
    item->setParent(parent);
    // An action without a title becomes a separator.
    item->setSeparator(action.title.isEmpty());
    item->setEnabled(action.isEnabled);
    // Only a checked action is made checkable, so choosing another one does not set a check mark
    // on it.
    item->setCheckable(action.isChecked);
    item->setChecked(action.isChecked);
    if (!action.submenu.isEmpty()) {
        QMenu* submenu = newMenu();
        // Submenus are filled by the same method, to whatever depth the actions are nested, and
        // each owns its items.
        for (const CellAction& part : action.submenu) VQNSMenuAddItem(submenu, makeItem(part, cell, submenu));
        setMenuItemSubmenu(item, submenu);
    }
    if (!action.run) return item;
    // The record and the cells are taken when the item is made, so a later selection does not
    // change what the action works on. The view is compared with what the pool holds at that place
    // now before it is used, because the pool may have destroyed it or given it to another row.
    // The record is compared as well, since the same view can come back with another song. If
    // either differs, choosing the item does nothing.
    connect(item, &QAction::triggered, this,
            [this, run = action.run, cell, cellView = m_cells.find(cell.row, cell.column),
             record = m_table.records.objectAtIndexSafe(cell.row), cells = cellsOfColumn(cell)] {
                if (cellView && m_cells.find(cell.row, cell.column) == cellView &&
                    cellView->objectValue() == record)
                    open(run(cells), cell, rectOfCell(m_view, cell));
            });
    return item;
}

void CellEditing::addActions(QMenu* menu, Cell cell) {
    const VQTagLibTableCellView& cellView = m_cells.at(cell.row, cell.column);
    // The bottom items come before the top ones here, and a separator goes in front of each group
    // that has items.
    for (const QList<CellAction>& actions :
         {cellView.contextMenuSpecialItemsBottom(), cellView.contextMenuSpecialItemsTop()}) {
        if (!actions.isEmpty()) VQNSMenuAddSeparator(menu);
        for (const CellAction& action : actions) VQNSMenuAddItem(menu, makeItem(action, cell, menu));
    }
}

// ---- What is told the first time

void CellEditing::explainEditing(Cell cell) const {
    // The edit may not have opened at all, or it may be one that does not lie over its cell. The
    // tip is about typing in the cell and fits neither.
    if (!session.edit() || !session.edit()->coversCell()) return;
    showTip(m_view.viewport(), rectOfCell(m_view, cell), u"TextCellStartEditing"_s, u"Edit"_s,
            u"Several selected cells in column can be edited at the same time.\n"
            "Cells can be selected by mouse or by pressing Shift and Arrows.\n\n"
            "Press Enter or double click to edit one or more selected cells in column.\n"
            "When editing is done, press Enter again to accept changes."_s);
}

// While a name is edited, its button cannot be seen.
void CellEditing::explainRenaming() const {
    const Cell cell = m_table.selection().current();
    // Without a current cell, or with one that was never painted, this is null and no tip is
    // shown.
    const VQTagLibTableCellView* cellView = m_cells.find(cell.row, cell.column);
    if (!cellView || cellView->readOnly() || !cellView->hasButton() ||
        cellView->tableColumn().row.kind != ColumnRow::Kind::File)
        return;
    showTip(m_view.viewport(), VQTagLibTableCellView::buttonRect(rectOfCell(m_view, cell)),
            u"TextFileCellStartEditing"_s, u"File Name"_s,
            u"Click on this button or press Shift+Enter\n"
            "to create File Names from tags.\n\n"
            "This action can be applied to several selected cells.\n"
            "Cells can be selected by mouse or by pressing Shift and Arrows."_s);
}

} // namespace lorimel
