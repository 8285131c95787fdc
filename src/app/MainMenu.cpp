#include "app/MainMenu.h"

#include <QMenuBar>
#include <algorithm>

#include "app/AppLinkMenus.h"
#include "app/MenuTable.h"
#include "app/VQTagLibTableWindow.h"
#include "app/VQTagLibTableWindowController.h"
#include "appkit/Menus.h"
#include "commands/Columns.h"
#include "windows/KeyboardLetters.h"
#include "windows/Responder.h"
#include "windows/SheetRegistry.h"
#include "windows/WindowFrame.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

QAction* makeItem(const char* title, const char* action, const char* keys, int tag = 0) {
    QAction* item = VQNSMenuItemCreate(QLatin1String(title), nullptr, QLatin1String(action));
    setMenuItemTag(item, tag); // may be negative
    item->setShortcuts(QKeySequence::listFromString(QLatin1String(keys)));
    return item;
}

void addItem(QMainWindow& window, const MenuItemRow& row) {
    QMenu* menu = row.menu == MenuBar ? nullptr : mainMenuWithTag(window, row.menu);
    if (row.group != MenuGroup::None) {
        for (const Command& command : commands())
            if (command.group == row.group)
                VQNSMenuAddItem(menu, makeItem(command.title, command.name, command.keys, command.tag));
        return;
    }
    if (!row.title) {
        VQNSMenuAddSeparator(menu);
        return;
    }
    QAction* item = makeItem(row.title, row.action, row.shortcuts, row.tag);
    if (row.tag != MenuBar) setMenuItemSubmenu(item, newMenu(QLatin1String(row.title)));
    if (menu) {
        VQNSMenuAddItem(menu, item);
    } else {
        item->setParent(window.menuBar());
        window.menuBar()->addAction(item);
    }
}

void underlineLetters(const QList<QAction*>& items) {
    QStringList titles;
    for (const QAction* item : items) titles += item->text();
    titles = withKeyboardLetters(titles);
    for (qsizetype i = 0; i < items.size(); ++i) items[i]->setText(titles[i]);
}

} // namespace

void VQTagLibMainMenuSetup(VQTagLibTableWindowController& controller) {
    QMainWindow& window = *controller.window();
    for (const MenuItemRow& row : mainMenuTable) {
        // A page of the product that has no address is never going to have one.
        const bool isOff =
            row.menu == MenuHelp && row.title && !Responder::isPossible(QLatin1String(row.action));
        if (!isOff) addItem(window, row);
    }
    const auto menus = window.menuBar()->actions();
    underlineLetters(menus);
    for (const QAction* menu : menus) underlineLetters(menu->menu()->actions());

    const auto enableWithRows = [&](MenuTag menu, MenuTag submenu) {
        VQNSMenuObserverAddMenuWillOpen(
            mainMenuWithTag(window, menu), &controller, [&, submenu](QMenu* opened) {
                VQNSMenuFindItemWithTag(submenu, opened)->setEnabled(controller.hasRowsToWorkOn());
            });
    };
    enableWithRows(MenuFile, MenuMoveToWindow);
    enableWithRows(MenuView, MenuColumns);
    VQNSMenuObserverAddMenuWillOpen(mainMenuWithTag(window, MenuHelp), &controller, [](QMenu* menu) {
        // Where there are links here, there are some in the status bar.
        if (VQNSMenuHasAppInfoNetworkMenuItems(menu, "helpmenu") ||
            !VQNSMenuAddAppInfoNetworkMenuItems(menu, "helpmenu"))
            return;
        VQNSMenuAddSeparator(menu);
        VQNSMenuAddItem(menu, VQNSMenuItemCreate(u"Show Hints"_s, nullptr, u"showStatusBarHints"_s));
    });
    VQNSMenuObserverAddMenuWillOpen(mainMenuWithTag(window, MenuMoveToWindow), &controller,
                                    [&](QMenu* menu) { VQTagLibMoveToWindowMenuFill(menu, controller); });
    VQNSMenuObserverAddMenuWillOpen(mainMenuWithTag(window, MenuColumns), &controller, [&](QMenu* menu) {
        Table& table = controller.tableView()->table();
        fillColumnMenu(menu, table, table.selection().current().column, true);
    });
}

QMenu* mainMenuWithTag(const QMainWindow& window, int tag) {
    for (QAction* top : window.menuBar()->actions()) {
        if (menuItemTag(top) == tag) return top->menu();
        if (const QAction* item = VQNSMenuFindItemWithTag(tag, top->menu())) return item->menu();
    }
    return nullptr;
}

QAction* mainMenuItemWithAction(const QMainWindow& window, const QString& action) {
    for (const QAction* top : window.menuBar()->actions())
        if (QAction* item = VQNSMenuFindItemWithAction(action, top->menu())) return item;
    return nullptr;
}

QMenu* VQTagLibAppContextMenu(const QMainWindow& window) {
    QMenu* menu = newMenu();
    VQNSMenuAddItem(menu, VQNSMenuItemCopy(mainMenuItemWithAction(window, u"load"_s)));
    VQNSMenuAddSeparator(menu);
    VQNSMenuAddItem(menu, VQNSMenuItemCopy(mainMenuItemWithAction(window, u"openPreferences"_s)));
    for (const QAction* top : window.menuBar()->actions())
        if (menuItemTag(top) == MenuHelp) VQNSMenuAddItem(menu, VQNSMenuItemCopy(top));
    return menu;
}

// ---- Move to Window

void VQTagLibMoveToWindowMenuFill(QMenu* menu, VQTagLibTableWindowController& source) {
    menu->clear();
    setMenuValidatesItems(menu, false);
    const bool isPossible = source.hasRowsToWorkOn();
    const auto add = [&](const QString& title, const QString& action, VQTagLibTableWindowController* target) {
        QAction* item = VQNSMenuItemCreate(title, &source, action);
        // A question on one tab may be about all of them.
        item->setEnabled(isPossible && !(target && SheetRegistry::groupHasSheet(target->window())));
        item->setData(QVariant::fromValue(QPointer<QObject>(target)));
        VQNSMenuAddItem(menu, item);
    };
    add(u"New Window"_s, u"moveToWindow"_s, nullptr);
    add(u"New Tab"_s, u"moveToTab"_s, nullptr);

    QList<VQTagLibTableWindowController*> others = VQTagLibTableWindowController::controllers();
    others.removeOne(&source);
    std::ranges::stable_sort(others, {}, &VQTagLibTableWindowController::title);
    for (const bool inSameGroup : {true, false}) {
        VQNSMenuAddSeparator(menu);
        for (VQTagLibTableWindowController* other : others)
            if (WindowFrame::sameGroup(source.window(), other->window()) == inSameGroup)
                add(other->title(), inSameGroup ? u"moveToTab"_s : u"moveToWindow"_s, other);
    }
    if (menu->actions().constLast()->isSeparator()) delete menu->actions().constLast();
}

} // namespace lorimel
