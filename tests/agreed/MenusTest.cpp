/*
 * Builds menus through the menu helpers and compares them as text, which shows titles, tags,
 * separators and nesting at a glance. One tree, made anew for each test of its fixture, serves for
 * searching, copying, synchronizing and renaming. Actions are given by name and reach a target
 * object through Qt's meta-object system. The last tests open real windows and menus, because
 * shortcuts and opening events depend on them.
 */
#include "agreed/Menus.h"

#include <gtest/gtest.h>

#include <QMainWindow>
#include <QMenuBar>
#include <QPushButton>
#include <QTest>

#include "support/EventLoop.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

namespace {

// "A(1) - B[C D]": titles with their tags, separators and submenus.
QString outline(const QMenu* menu) {
    QStringList parts;
    for (const QAction* item : menu->actions()) {
        QString text = item->isSeparator() ? u"-"_s : menuItemTitle(item);
        // A tag of 0 is not printed, so an item without a number is an item with tag 0.
        if (const int tag = menuItemTag(item)) text += u"(%1)"_s.arg(tag);
        if (item->menu()) text += u'[' + outline(item->menu()) + u']';
        parts += text;
    }
    return parts.join(u' ');
}

QAction* addSubmenu(QMenu* menu, const QString& title, int tag, QMenu* submenu) {
    QAction* item = VQNSMenuItemCreate(title, nullptr, {}, {}, tag);
    setMenuItemSubmenu(item, submenu);
    VQNSMenuAddItem(menu, item);
    return item;
}

} // namespace

// Items name their method as text, so `choose` has to be invokable and the class needs Q_OBJECT,
// and with it the moc include at the end. The sender passed in is the item chosen.
class MenuTarget : public QObject {
    Q_OBJECT
  public:
    Q_INVOKABLE void choose(QObject* sender) { chosen += menuItemTitle(qobject_cast<QAction*>(sender)); }

    QStringList chosen;
};

TEST(Menus, TitlesMakeTaggedItemsAndSeparators) {
    // Empty titles make separators: the leading one is dropped, two in a row become one, and the
    // last stays. Tags count the items alone, so A has 0 and B has 1.
    const std::unique_ptr<QMenu> menu(VQNSMenuCreate({u""_s, u"A"_s, u""_s, u""_s, u"B"_s, u""_s}));
    EXPECT_EQ(outline(menu.get()), u"A - B(1) -"_s);
}

// The tree is File(10)[Save(3) Recent(5)[One Two(1)]] Help(20). Just One and Two have a target
// that records what was chosen.
class MenuTree : public testing::Test {
  protected:
    MenuTree() : menu(newMenu(u"Main"_s)) {
        QMenu* recent = VQNSMenuCreate({u"One"_s, u"Two"_s}, &target, u"choose"_s);
        QMenu* file = newMenu();
        VQNSMenuAddItem(file, VQNSMenuItemCreate(u"Save"_s, nullptr, u"save"_s, Qt::CTRL | Qt::Key_S, 3));
        addSubmenu(file, u"Recent"_s, 5, recent);
        addSubmenu(menu.get(), u"File"_s, 10, file);
        VQNSMenuAddItem(menu.get(), VQNSMenuItemCreate(u"Help"_s, nullptr, u"help"_s, {}, 20));
    }

    // Declared before the menu so that it is destroyed after it.
    MenuTarget target;
    std::unique_ptr<QMenu> menu;
};

TEST_F(MenuTree, ItemsAreFoundInTheWholeTree) {
    EXPECT_EQ(menuItemTitle(VQNSMenuFindItemWithAction(u"save"_s, menu.get())), u"Save"_s);
    EXPECT_EQ(menuItemTitle(VQNSMenuFindItemWithTag(1, menu.get())), u"Two"_s);
    // One carries the tag 0, yet a search for 0 finds nothing, since 0 means no tag.
    EXPECT_EQ(VQNSMenuFindItemWithTag(0, menu.get()), nullptr);
    // Titles are compared without regard to case, and an empty title finds nothing, not even a
    // separator.
    EXPECT_EQ(menuItemTag(VQNSMenuFindItemWithTitle(u"RECENT"_s, menu.get())), 5);
    EXPECT_EQ(VQNSMenuFindItemWithTitle({}, menu.get()), nullptr);

    QStringList visited;
    // An item comes before the contents of its submenu. Setting `stop` ends the whole walk, not
    // just the current menu, so neither Two nor Help is visited.
    VQNSMenuTraverse(menu.get(), [&](QAction* item, bool& stop) {
        visited += menuItemTitle(item);
        stop = visited.last() == "One"_L1;
    });
    EXPECT_EQ(visited.join(u' '), u"File Save Recent One"_s);
}

TEST_F(MenuTree, CopiesAreDeepAndWorkAlike) {
    // Data set on the original shows whether copying takes it along.
    VQNSMenuFindItemWithTag(1, menu.get())->setData(u"kept"_s);
    const std::unique_ptr<QAction> copy(VQNSMenuItemCopy(menu->actions().first()));
    EXPECT_EQ(outline(copy->menu()), u"Save(3) Recent(5)[One Two(1)]"_s);
    EXPECT_EQ(VQNSMenuFindItemWithTag(1, copy->menu())->data(), u"kept"_s);

    // The copied item has to call the target of the original.
    VQNSMenuFindItemWithTag(1, copy->menu())->trigger();
    EXPECT_EQ(target.chosen, QStringList(u"Two"_s));

    // Clearing the submenu of the copy must not reach the original, as it would if both shared one
    // QMenu.
    QMenu* recent = VQNSMenuFindItemWithTag(5, copy->menu())->menu();
    recent->clear();
    EXPECT_EQ(outline(menu.get()), u"File(10)[Save(3) Recent(5)[One Two(1)]] Help(20)"_s);

    // Filling the submenu of a placeholder, and emptying it again.
    const std::unique_ptr<QMenu> other(newMenu());
    // The placeholder has a tag and no title; it receives both title and submenu from the item
    // with tag 5 in the main tree.
    VQNSMenuAddItem(other.get(), VQNSMenuItemCreate({}, nullptr, {}, {}, 5));
    VQNSMenuCopyItemsWithMenuTag(5, other.get(), menu.get());
    EXPECT_EQ(outline(other.get()), u"Recent(5)[One Two(1)]"_s);
    // Filling again replaces the earlier items. With an empty source the submenu remains, but has
    // nothing in it.
    VQNSMenuFindItemWithTag(5, menu.get())->menu()->clear();
    VQNSMenuCopyItemsWithMenuTag(5, other.get(), menu.get());
    EXPECT_EQ(outline(other.get()), u"Recent(5)[]"_s);
    runPendingEvents();
}

TEST_F(MenuTree, ItemsFollowThoseOfTheSameCommand) {
    const std::unique_ptr<QMenu> context(newMenu());
    // Store and Save share the action "save", so Store takes over title and shortcut. Other has no
    // counterpart and stays as it is.
    VQNSMenuAddItem(context.get(), VQNSMenuItemCreate(u"Store"_s, nullptr, u"save"_s));
    VQNSMenuAddItem(context.get(), VQNSMenuItemCreate(u"Other"_s, nullptr, u"other"_s));
    VQNSMenuSyncItemsByAction(context.get(), menu.get());
    EXPECT_EQ(VQNSMenuItemTitleWithShortcut(context->actions().at(0)), u"Save (Ctrl+S)"_s);
    EXPECT_EQ(menuItemTitle(context->actions().at(1)), u"Other"_s);

    // Qt reads a single ampersand in an action's text as a mnemonic mark; the title must still
    // come back as plain "R&B".
    VQNSMenuReplaceInTitles(menu.get(), {{u"Save"_s, u"R&B"_s}});
    EXPECT_EQ(menuItemTitle(VQNSMenuFindItemWithTag(3, menu.get())), u"R&B"_s);
    VQNSMenuClearKeyEquivalents(menu.get());
    EXPECT_TRUE(VQNSMenuFindItemWithTag(3, menu.get())->shortcut().isEmpty());
}

// Two items with one shortcut would cancel each other out.
TEST(Menus, OnlyTheOriginalHearsAShortcut) {
    MenuTarget target;
    QMainWindow window;
    QMenu* menu = newMenu(u"File"_s);
    VQNSMenuAddItem(menu, VQNSMenuItemCreate(u"Go"_s, &target, u"choose"_s, Qt::CTRL | Qt::Key_G));
    // The menu bar becomes the parent and deletes the menu with the window. The flags are passed
    // on because setParent would otherwise reset them, and the menu would no longer be a popup.
    menu->setParent(window.menuBar(), menu->windowFlags());
    window.menuBar()->addMenu(menu);

    QMenu copies;
    VQNSMenuCopy(&copies, menu);
    // The button is declared after the copies and so is destroyed before the menu it uses; setMenu
    // does not take ownership.
    QPushButton button(&window);
    button.setMenu(&copies);
    window.show();
    window.activateWindow();
    // Qt delivers such a shortcut in the active window, so the key must not be pressed earlier.
    ASSERT_TRUE(waitUntil([&] { return window.isActiveWindow(); }));
    QTest::keyClick(&window, Qt::Key_G, Qt::ControlModifier);
    EXPECT_EQ(target.chosen, QStringList(u"Go"_s));
}

TEST(Menus, OneObjectFollowsTheirOpeningAndClosing) {
    QWidget view;
    view.show();
    MenuTarget target, other;
    const std::unique_ptr<QMenu> menu(newMenu());
    QStringList events;
    // The returned function holds its own copy of the event name, since the parameter is gone by
    // the time a menu opens.
    const auto note = [&](const QString& event) { return [&events, event](QMenu*) { events += event; }; };
    VQNSMenuObserverAddMenuWillOpen(menu.get(), &target, note(u"open"_s));
    VQNSMenuObserverAddMenuDidClose(menu.get(), &target, note(u"close"_s));
    // The menu already has an observer for its opening, so this second object is not added and
    // "other" stays out of the events.
    VQNSMenuObserverAddMenuWillOpen(menu.get(), &other, note(u"other"_s));
    VQNSMenuAddItem(menu.get(), VQNSMenuItemCreate(u"Go"_s));
    // The first round records opening and closing and then removes the observation; the second
    // must add nothing, and removing again must do no harm.
    for (int time = 0; time < 2; ++time) {
        VQNSMenuPopUp(menu.get(), &view, ControlSmall, 0);
        menu->close();
        VQNSMenuObserverRemoveMenu(menu.get());
    }
    EXPECT_EQ(events.join(u' '), u"open close"_s);
}

#include "MenusTest.moc"
