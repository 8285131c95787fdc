#include "appkit/Menus.h"

#include <gmock/gmock.h>

#include <QApplication>
#include <QMainWindow>
#include <QMenuBar>
#include <QPushButton>
#include <QTest>
#include <memory>

#include "appkit/MenuItemPerformer.h"
#include "support/EventLoop.h"
#include "support/FakeClock.h"
#include "windows/Responder.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

namespace {

// "A(1) - B[C D]": titles with their tags, separators and submenus.
QString outline(const QMenu* menu) {
    QStringList parts;
    for (const QAction* item : menu->actions()) {
        QString text = item->isSeparator() ? u"-"_s : menuItemTitle(item);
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

class MenuTarget : public QObject {
    Q_OBJECT
  public:
    Q_INVOKABLE void choose(QObject* sender) { chosen += menuItemTitle(qobject_cast<QAction*>(sender)); }

    QStringList chosen;
};

TEST(Menus, TitlesMakeTaggedItemsAndSeparators) {
    const std::unique_ptr<QMenu> menu(VQNSMenuCreate({u""_s, u"A"_s, u""_s, u""_s, u"B"_s, u""_s}));
    EXPECT_EQ(outline(menu.get()), u"A - B(1) -"_s);
}

TEST(Menus, TitlesArePlainText) {
    const std::unique_ptr<QAction> item(VQNSMenuItemCreate(u"Simon & Garfunkel"_s));
    EXPECT_EQ(menuItemTitle(item.get()), u"Simon & Garfunkel"_s);
    item->setText(u"&Find && Replace..."_s);
    EXPECT_EQ(menuItemTitle(item.get()), u"Find & Replace..."_s);

    item->setShortcut(Qt::CTRL | Qt::SHIFT | Qt::Key_F);
    EXPECT_EQ(VQNSMenuItemTitleWithShortcut(item.get()), u"Find & Replace... (Ctrl+Shift+F)"_s);
    EXPECT_EQ(VQNSMenuItemTitleWithShortcut(item.get(), u"Search"_s), u"Search (Ctrl+Shift+F)"_s);
    item->setShortcut({});
    EXPECT_EQ(VQNSMenuItemTitleWithShortcut(item.get()), u"Find & Replace..."_s);
}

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

    MenuTarget target;
    std::unique_ptr<QMenu> menu;
};

TEST_F(MenuTree, ItemsAreFoundInTheWholeTree) {
    EXPECT_EQ(menuItemTitle(VQNSMenuFindItemWithAction(u"save"_s, menu.get())), u"Save"_s);
    EXPECT_EQ(menuItemTitle(VQNSMenuFindItemWithTag(1, menu.get())), u"Two"_s);
    EXPECT_EQ(VQNSMenuFindItemWithTag(0, menu.get()), nullptr);
    EXPECT_EQ(menuItemTag(VQNSMenuFindItemWithTitle(u"RECENT"_s, menu.get())), 5);
    EXPECT_EQ(VQNSMenuFindItemWithTitle({}, menu.get()), nullptr);

    QStringList visited;
    VQNSMenuTraverse(menu.get(), [&](QAction* item, bool& stop) {
        visited += menuItemTitle(item);
        stop = visited.last() == "One"_L1;
    });
    EXPECT_EQ(visited.join(u' '), u"File Save Recent One"_s);
}

TEST_F(MenuTree, CopiesAreDeepAndWorkAlike) {
    VQNSMenuFindItemWithTag(1, menu.get())->setData(u"kept"_s);
    const std::unique_ptr<QAction> copy(VQNSMenuItemCopy(menu->actions().first()));
    EXPECT_EQ(outline(copy->menu()), u"Save(3) Recent(5)[One Two(1)]"_s);
    EXPECT_EQ(VQNSMenuFindItemWithTag(1, copy->menu())->data(), u"kept"_s);

    VQNSMenuFindItemWithTag(1, copy->menu())->trigger();
    EXPECT_EQ(target.chosen, QStringList(u"Two"_s));

    QMenu* recent = VQNSMenuFindItemWithTag(5, copy->menu())->menu();
    recent->clear();
    EXPECT_EQ(outline(menu.get()), u"File(10)[Save(3) Recent(5)[One Two(1)]] Help(20)"_s);

    // Filling the submenu of a placeholder, and emptying it again.
    const std::unique_ptr<QMenu> other(newMenu());
    VQNSMenuAddItem(other.get(), VQNSMenuItemCreate({}, nullptr, {}, {}, 5));
    VQNSMenuCopyItemsWithMenuTag(5, other.get(), menu.get());
    EXPECT_EQ(outline(other.get()), u"Recent(5)[One Two(1)]"_s);
    VQNSMenuFindItemWithTag(5, menu.get())->menu()->clear();
    VQNSMenuCopyItemsWithMenuTag(5, other.get(), menu.get());
    EXPECT_EQ(outline(other.get()), u"Recent(5)[]"_s);
    runPendingEvents();
}

TEST_F(MenuTree, ItemsFollowThoseOfTheSameCommand) {
    const std::unique_ptr<QMenu> context(newMenu());
    VQNSMenuAddItem(context.get(), VQNSMenuItemCreate(u"Store"_s, nullptr, u"save"_s));
    VQNSMenuAddItem(context.get(), VQNSMenuItemCreate(u"Other"_s, nullptr, u"other"_s));
    VQNSMenuSyncItemsByAction(context.get(), menu.get());
    EXPECT_EQ(VQNSMenuItemTitleWithShortcut(context->actions().at(0)), u"Save (Ctrl+S)"_s);
    EXPECT_EQ(menuItemTitle(context->actions().at(1)), u"Other"_s);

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
    menu->setParent(window.menuBar(), menu->windowFlags());
    window.menuBar()->addMenu(menu);

    QMenu copies;
    VQNSMenuCopy(&copies, menu);
    QPushButton button(&window);
    button.setMenu(&copies);
    window.show();
    window.activateWindow();
    ASSERT_TRUE(waitUntil([&] { return window.isActiveWindow(); }));
    QTest::keyClick(&window, Qt::Key_G, Qt::ControlModifier);
    EXPECT_EQ(target.chosen, QStringList(u"Go"_s));
}

TEST(Menus, AnOpenMenuShowsWhatIsPossible) {
    FakeClock clock;
    QWidget view;
    view.resize(200, 30);
    MenuTarget target, other;
    const std::unique_ptr<QMenu> menu(newMenu());
    QStringList events;
    VQNSMenuObserverAddMenuWillOpen(menu.get(), &target, [&](QMenu* opened) {
        events += u"open"_s;
        opened->clear();
        VQNSMenuAddItem(opened, VQNSMenuItemCreate(u"Late"_s, &target, u"nobodyKnowsThis"_s));
    });
    VQNSMenuObserverAddMenuDidClose(menu.get(), &target, [&](QMenu*) { events += u"close"_s; });
    VQNSMenuObserverAddMenuWillOpen(menu.get(), &other, [&](QMenu*) { events += u"other"_s; });

    EXPECT_FALSE(VQNSMenuPopUp(menu.get(), &view, ControlRegular, 0));
    view.show();
    EXPECT_TRUE(VQNSMenuPopUp(menu.get(), &view, ControlRegular, VQNSMenuPopUpAsync));
    EXPECT_FALSE(menu->isVisible());
    clock.pass(100);
    ASSERT_TRUE(menu->isVisible());
    EXPECT_FALSE(menu->actions().first()->isEnabled());
    EXPECT_GT(menu->y(), view.mapToGlobal(QPoint(0, 0)).y());

    menu->close();
    EXPECT_TRUE(menu->actions().first()->isEnabled()); // or its shortcut would be dead
    VQNSMenuObserverRemoveMenu(menu.get());
    VQNSMenuPopUp(menu.get(), &view, ControlSmall, 0);
    menu->close();
    EXPECT_EQ(events.join(u' '), u"open close"_s);
}

TEST(Menus, LinkItemsOpenTheirLink) {
    QList<int> opened;
    VQMenuItemPerformer& performer = VQMenuItemPerformer::shared();
    performer.setLinkOpener([&](int tag) { opened += tag; });
    QAction link, plain;
    performer.setupMenuItem(&link, 12501);
    performer.setupMenuItem(&plain, 0);
    link.trigger();
    plain.trigger();
    EXPECT_EQ(opened, QList<int>{12501});
    performer.setLinkOpener({});
}

#include "MenusTest.moc"
