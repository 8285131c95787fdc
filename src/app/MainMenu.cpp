/*
 * Builds the menu bar and the context menu from mainMenuTable. A row with a title makes a submenu,
 * and filling that submenu goes through the same table again, so nesting comes from recursion.
 * Rows with a group take their commands from two lists, those of the table and those of the
 * window. What depends on the moment, such as the open windows, is filled in when a menu opens.
 */
#include "app/MainMenu.h"

#include <QCoreApplication>
#include <QKeyEvent>
#include <QMenuBar>
#include <algorithm>

#include "app/AppLinkMenus.h"
#include "app/VQTagLibTableWindow.h"
#include "app/VQTagLibTableWindowController.h"
#include "app/WindowCommands.h"
#include "appkit/Menus.h"
#include "commands/Columns.h"
#include "windows/SheetRegistry.h"
#include "windows/WindowFrame.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

using Window = VQTagLibTableWindowController;

// Commands of the table come before those of the window, each in the order of its own list.
void addCommands(QMenu* menu, MenuGroup group, const Window& window) {
    for (const Command& command : commands())
        if (command.group == group) VQNSMenuAddItem(menu, newItem(command));
    for (const WindowCommand& command : windowCommands()) {
        // A page of the product that has no address is never going to have one.
        const bool isOff = group == MenuGroup::Pages && !isPossible(window, command);
        if (command.group == group && !isOff) VQNSMenuAddItem(menu, newItem(command));
    }
}

// This runs at every opening of the Help menu. The first check keeps the links from being added
// again, and when the second call adds none, the separator and the hints stay out as well.
void addLinks(QMenu* menu, const Window& window) {
    // Where there are links here, there are some in the status bar.
    if (VQNSMenuHasAppInfoNetworkMenuItems(menu, "helpmenu") ||
        !VQNSMenuAddAppInfoNetworkMenuItems(menu, "helpmenu"))
        return;
    VQNSMenuAddSeparator(menu);
    addCommands(menu, MenuGroup::Hints, window);
    // The letters were given out when the menu was built; the items that came since then need
    // theirs.
    setKeyboardLetters(menu);
}

// What some menus show is only known when they open.
void fillAtOpening(QMenu* opened, Menu menu, Window& window) {
    if (menu == Menu::MoveToWindow) VQTagLibMoveToWindowMenuFill(opened, window);
    if (menu == Menu::Help) addLinks(opened, window);
    if (menu != Menu::Columns) return;
    Table& table = window.tableView()->table();
    fillColumnMenu(opened, table, table.selection().current().column, true);
}

// The rows of the table go in at once, the rest at opening. MoveToWindow and Columns have no rows
// of their own, so they are empty until then.
QAction* newSubmenuItem(const MenuRow& row, Window& window) {
    QMenu* menu = newMenu();
    addItemsOfMenu(menu, row.submenu, window);
    setMenuFiller(menu, &window, [&window, submenu = row.submenu](QMenu* opened) {
        fillAtOpening(opened, submenu, window);
    });
    auto* const item = new QAction(QLatin1String(row.title));
    setMenuItemSubmenu(item, menu);
    return item;
}

// Escape closes a menu and leaves the bar; by itself the bar would keep the keyboard for the next menu.
class EscapeFromBar : public QObject {
  public:
    explicit EscapeFromBar(QMenuBar* bar) : QObject(bar) {}

  private:
    // The cast to QMenu holds because the filter is installed on menus alone. After the menu has
    // closed, the bar gets the same key press and gives up the keyboard; true keeps the event from
    // the closed menu.
    bool eventFilter(QObject* menu, QEvent* event) override {
        if (event->type() != QEvent::KeyPress || static_cast<QKeyEvent*>(event)->key() != Qt::Key_Escape)
            return false;
        static_cast<QMenu*>(menu)->close();
        QCoreApplication::sendEvent(parent(), event);
        return true;
    }
};

} // namespace

void VQTagLibMainMenuSetup(Window& controller) {
    QMenuBar* bar = controller.window()->menuBar();
    auto* const escape = new EscapeFromBar(bar);
    for (const MenuRow& row : mainMenuTable) {
        if (row.menu != Menu::Bar) continue;
        QAction* item = newSubmenuItem(row, controller);
        // QMenuBar::addAction() does not take ownership, so the bar has to become the parent for
        // the item to go with it.
        item->setParent(bar);
        bar->addAction(item);
        item->menu()->installEventFilter(escape);
    }
    setKeyboardLetters(bar);
}

void addItemsOfMenu(QMenu* to, Menu menu, Window& controller) {
    // The title is looked at first, then the group: {Menu::File, MenuGroup::New} adds commands,
    // while {Menu::File} has neither and becomes a separator.
    for (const MenuRow& row : mainMenuTable) {
        if (row.menu != menu) continue;
        if (row.title)
            addSubmenu(to, row.submenu, controller);
        else if (row.group == MenuGroup::None)
            VQNSMenuAddSeparator(to);
        else
            addCommands(to, row.group, controller);
    }
    setKeyboardLetters(to);
}

void addSubmenu(QMenu* to, Menu submenu, Window& controller) {
    // The submenu must have a titled row in the table, since the result is used without a check.
    // The title is part of the search because rows without one carry Menu::Bar as their submenu by
    // default.
    const MenuRow& row = *std::ranges::find_if(
        mainMenuTable, [&](const MenuRow& each) { return each.title && each.submenu == submenu; });
    QAction* item = newSubmenuItem(row, controller);
    VQNSMenuAddItem(to, item);
    // Whether there are rows to work on changes between openings, so it is asked whenever the
    // outer menu is about to show. The item is the context, which ends the connection with it.
    if (submenu == Menu::MoveToWindow || submenu == Menu::Columns)
        QObject::connect(to, &QMenu::aboutToShow, item,
                         [item, &controller] { item->setEnabled(controller.hasRowsToWorkOn()); });
}

QAction* newCommandItem(const QString& name) {
    // A command of the table wins over one of the window with the same name. The name has to
    // belong to one of the two.
    const Command* command = findCommand(name);
    return command ? newItem(*command) : newItem(*findWindowCommand(name));
}

QMenu* VQTagLibAppContextMenu(const QMainWindow& window) {
    const auto* page = qobject_cast<const VQTagLibTableWindow*>(&window);
    if (!page) return nullptr;
    QMenu* menu = newMenu();
    VQNSMenuAddItem(menu, newCommandItem(u"load"_s));
    VQNSMenuAddSeparator(menu);
    VQNSMenuAddItem(menu, newCommandItem(u"openPreferences"_s));
    addSubmenu(menu, Menu::Help, page->controller());
    setKeyboardLetters(menu);
    return menu;
}

// ---- Move to Window

void VQTagLibMoveToWindowMenuFill(QMenu* menu, Window& source) {
    menu->clear();
    setMenuValidatesItems(menu, false);
    const bool isPossible = source.hasRowsToWorkOn();
    using Move = void (Window::*)(Window * destination);
    const auto add = [&](const QString& title, Move move, Window* target) {
        QAction* item = VQNSMenuItemCreate(title);
        // A question on one tab may be about all of them.
        item->setEnabled(isPossible && !(target && SheetRegistry::groupHasSheet(target->window())));
        // With the target as the context, the connection ends when that window is deleted, and the
        // item can no longer reach it.
        QObject::connect(item, &QAction::triggered, target ? target : &source,
                         [&source, move, target] { (source.*move)(target); });
        VQNSMenuAddItem(menu, item);
    };
    add(u"New Window"_s, &Window::moveToWindow, nullptr);
    add(u"New Tab"_s, &Window::moveToTab, nullptr);

    QList<Window*> others = Window::controllers();
    others.removeOne(&source);
    // Windows with the same title keep the order in which controllers() lists them.
    std::ranges::stable_sort(others, {}, &Window::title);
    // The first pass adds the tabs of the source's own group and moves rows there with moveToTab,
    // the second adds the other windows with moveToWindow.
    for (const bool inSameGroup : {true, false}) {
        VQNSMenuAddSeparator(menu);
        for (Window* other : others)
            if (WindowFrame::sameGroup(source.window(), other->window()) == inSameGroup)
                add(other->title(), inSameGroup ? &Window::moveToTab : &Window::moveToWindow, other);
    }
    // When all other windows are tabs of the same group, the second pass adds just its separator.
    // Deleting the action takes it out of the menu.
    if (menu->actions().constLast()->isSeparator()) delete menu->actions().constLast();
    setKeyboardLetters(menu);
}

} // namespace lorimel
