#include "appkit/Menus.h"

#include <gmock/gmock.h>

#include <QApplication>
#include <memory>

#include "appkit/MenuItemPerformer.h"
#include "support/FakeClock.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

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

TEST(Menus, AnOpenMenuShowsWhatIsPossible) {
    FakeClock clock;
    QWidget view;
    view.resize(200, 30);
    QObject target;
    const std::unique_ptr<QMenu> menu(newMenu());
    setMenuFiller(menu.get(), &target, [&](QMenu* opened) {
        opened->clear();
        VQNSMenuAddItem(opened, VQNSMenuItemCreate(u"Late"_s, &target, u"nobodyKnowsThis"_s));
    });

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
