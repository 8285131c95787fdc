#include <QMainWindow>
#include <QMenuBar>

#include "appkit/Menus.h"
#include "view/VQTagLibTableView_Private.h"
#include "windows/Responder.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

constexpr QLatin1StringView cellMenuActions[] = {
    "showFileInFinder"_L1,
    ""_L1, // a separator
    "undo"_L1,
    ""_L1,
    "moveRowUp"_L1,
    "moveRowDown"_L1,
    ""_L1,
    "cut"_L1,
    "copy"_L1,
    "paste"_L1,
    ""_L1,
    "selectAll"_L1,
    "selectAllCellsOfActiveColumn"_L1,
    "selectAllCellsOfSelectedRows"_L1,
};

constexpr int tagOfGroupInCellMenu = 19;

} // namespace

// The commands of the menu bar that are for cells, and then what the cell itself offers.
QMenu* VQTagLibTableView::cellContextMenuForColumn(int column, int row) {
    const auto* page = qobject_cast<QMainWindow*>(d->table->page());
    const auto* menuBar = page ? qobject_cast<QMenuBar*>(page->menuWidget()) : nullptr;
    if (!menuBar) return nullptr;
    QMenu* menu = newMenu();
    const auto addCopy = [&](const std::function<bool(QAction*)>& isWanted) {
        const auto menus = menuBar->actions();
        for (const QAction* top : menus)
            if (const QAction* item = VQNSMenuFindMenuItem(top->menu(), isWanted))
                return VQNSMenuAddItem(menu, VQNSMenuItemCopy(item));
        return menu;
    };
    for (const QLatin1StringView action : cellMenuActions) {
        if (action.isEmpty())
            VQNSMenuAddSeparator(menu);
        else
            addCopy([&](const QAction* item) { return Responder::action(item) == action; });
    }
    VQNSMenuAddSeparator(menu);
    addCopy([](const QAction* item) {
        return menuItemTag(item) == tagOfGroupInCellMenu && item->menu() && !item->menu()->isEmpty();
    });

    d->tableView->addActionsOfCell(menu, column, row);
    return menu;
}

} // namespace lorimel
