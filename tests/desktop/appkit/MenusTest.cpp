/*
 * Covers menu titles, the filling and enabling of items around a pop-up, link items and the
 * Shift+F10 key. Menu timing runs on a FakeClock; the keyboard test needs a window that is really
 * active.
 */
#include "appkit/Menus.h"

#include <gmock/gmock.h>

#include <QApplication>
#include <QContextMenuEvent>
#include <QTest>
#include <QWindow>
#include <memory>

#include "appkit/MenuItemPerformer.h"
#include "support/FakeClock.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

TEST(Menus, TitlesArePlainText) {
    const std::unique_ptr<QAction> item(VQNSMenuItemCreate(u"Simon & Garfunkel"_s));
    EXPECT_EQ(menuItemTitle(item.get()), u"Simon & Garfunkel"_s);
    setMenuItemTitle(item.get(), QString(5'000, u'W'));
    EXPECT_LT(item->text().size(), 200) << "the menu would fill the screen";
    // In Qt's action text a single ampersand marks the mnemonic and a doubled one stands for
    // itself, so "&Find && Replace..." reads "Find & Replace...".
    item->setText(u"&Find && Replace..."_s);
    EXPECT_EQ(menuItemTitle(item.get()), u"Find & Replace..."_s);

    item->setShortcut(Qt::CTRL | Qt::SHIFT | Qt::Key_F);
    EXPECT_EQ(VQNSMenuItemTitleWithShortcut(item.get()), u"Find & Replace... (Ctrl+Shift+F)"_s);
    EXPECT_EQ(VQNSMenuItemTitleWithShortcut(item.get(), u"Search"_s), u"Search (Ctrl+Shift+F)"_s);
    item->setShortcut({});
    EXPECT_EQ(VQNSMenuItemTitleWithShortcut(item.get()), u"Find & Replace..."_s);
}

TEST(Menus, AnOpenMenuShowsWhatIsPossible) {
    FakeClock clock;
    QWidget view;
    view.resize(200, 30);
    QObject target;
    const std::unique_ptr<QMenu> menu(newMenu());
    setMenuFiller(menu.get(), &target, [&](QMenu* opened) {
        opened->clear();
        // The target has no method of this name, so the item must be disabled once the menu is
        // open.
        VQNSMenuAddItem(opened, VQNSMenuItemCreate(u"Late"_s, &target, u"nobodyKnowsThis"_s));
    });

    EXPECT_FALSE(VQNSMenuPopUp(menu.get(), &view, ControlRegular, 0));
    view.show();
    // An asynchronous pop-up reports success at once, but the menu appears only when the clock
    // moves on. Before view was shown, the same menu was refused.
    EXPECT_TRUE(VQNSMenuPopUp(menu.get(), &view, ControlRegular, VQNSMenuPopUpAsync));
    EXPECT_FALSE(menu->isVisible());
    clock.pass(100);
    ASSERT_TRUE(menu->isVisible());
    EXPECT_FALSE(menu->actions().first()->isEnabled());
    EXPECT_GT(menu->y(), view.mapToGlobal(QPoint(0, 0)).y());

    menu->close();
    EXPECT_TRUE(menu->actions().first()->isEnabled()); // or its shortcut would be dead
}

TEST(Menus, LinkItemsOpenTheirLink) {
    QList<int> opened;
    VQMenuItemPerformer& performer = VQMenuItemPerformer::shared();
    performer.setLinkOpener([&](int tag) { opened += tag; });
    QAction link, plain;
    performer.setupMenuItem(&link, 12501);
    // Tag 0 stands for no link, so triggering this action must leave the list alone.
    performer.setupMenuItem(&plain, 0);
    link.trigger();
    plain.trigger();
    EXPECT_EQ(opened, QList<int>{12501});
    // The performer is shared and would otherwise keep a lambda that refers to the local list.
    performer.setLinkOpener({});
}

TEST(Menus, ShiftF10AsksTheFocusedWidgetForItsMenu) {
    struct Field : QWidget {
        using QWidget::QWidget;
        void contextMenuEvent(QContextMenuEvent*) override { ++asked; }
        int asked = 0;
    };
    letShiftF10OpenContextMenus();
    QWidget window;
    Field field(&window);
    field.setFocusPolicy(Qt::StrongFocus);
    field.setFocus();
    window.show();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&window));
    // The keys go to the window and not straight to the field, so the focus has to lead them
    // there. Plain F10 comes first to show that Shift matters.
    QTest::keyClick(window.windowHandle(), Qt::Key_F10);
    EXPECT_EQ(field.asked, 0);
    QTest::keyClick(window.windowHandle(), Qt::Key_F10, Qt::ShiftModifier);
    EXPECT_EQ(field.asked, 1);
}
