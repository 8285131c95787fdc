/*
 * Builds the context menu of a table cell in a fixed order: first the commands of a list, then a
 * submenu of web searches picked from the command table by their group, and last what the table
 * view adds for that column and row.
 */
#include <QMenu>

#include "appkit/Menus.h"
#include "commands/CommandTable.h"
#include "view/VQTagLibTableView_Private.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

// Each name must be one that findCommand knows, since its result is dereferenced at once.
constexpr const char* cellCommands[] = {
    "showFileInFinder",
    nullptr, // a separator
    "undo",
    nullptr,
    "moveRowUp",
    "moveRowDown",
    nullptr,
    "cut",
    "copy",
    "paste",
    nullptr,
    "selectAll",
    "selectAllCellsOfActiveColumn",
    "selectAllCellsOfSelectedRows",
    nullptr,
};

} // namespace

// Commands for cells, and then what the cell itself offers.
QMenu* VQTagLibTableView::cellContextMenuForColumn(int column, int row) {
    QMenu* menu = newMenu();
    for (const char* name : cellCommands) {
        if (name)
            VQNSMenuAddItem(menu, newItem(*findCommand(QLatin1String(name))));
        else
            VQNSMenuAddSeparator(menu);
    }
    QMenu* searches = newMenu();
    for (const Command& command : commands())
        if (command.group == MenuGroup::WebSearch) VQNSMenuAddItem(searches, newItem(command));
    QAction* search = VQNSMenuItemCreate(u"Web Search"_s);
    setMenuItemSubmenu(search, searches);
    VQNSMenuAddItem(menu, search);

    d->tableView->addActionsOfCell(menu, column, row);
    // Comes last, so that the items added for the cell are in the menu too.
    setKeyboardLetters(menu);
    return menu;
}

} // namespace lorimel
