#include <gmock/gmock.h>

#include <QContextMenuEvent>
#include <QMenuBar>
#include <QTest>
#include <QToolBar>
#include <QToolButton>

#include "TestApp.h"
#include "app/MainMenu.h"
#include "app/MenuTable.h"
#include "appkit/Menus.h"
#include "appkit/Toolbar.h"
#include "support/Themes.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

namespace {

QStringList possibleCommands(const QList<QAction*>& items) {
    QStringList possible;
    for (QAction* item : items)
        if (Responder::validate(item)) possible += Responder::action(item);
    possible.sort();
    return possible;
}

QList<QAction*> commandsOf(const Controller* controller) {
    QList<QAction*> items;
    for (const QAction* menu : controller->window()->menuBar()->actions())
        for (QAction* item : menu->menu()->actions())
            if (!Responder::action(item).isEmpty()) items += item;
    return items;
}

QStringList titlesOf(const QMenu& menu) {
    QStringList titles;
    for (const QAction* item : menu.actions()) titles += item->isSeparator() ? u"-"_s : menuItemTitle(item);
    return titles;
}

} // namespace

TEST(Menus, EveryCommandHasSomebodyWhoAnswersIt) {
    const TestApp app;
    const Controller* controller = Controller::createController();
    QSet<QKeySequence> shortcuts;
    for (const QAction* item : commandsOf(controller)) {
        const QString action = Responder::action(item);
        EXPECT_TRUE(Responder::target(action, controller->tableView())) << action.toStdString();
        for (const QKeySequence& shortcut : item->shortcuts()) {
            EXPECT_FALSE(!shortcut.isEmpty() && shortcuts.contains(shortcut))
                << shortcut.toString().toStdString() << " is taken";
            shortcuts += shortcut;
        }
    }
}

TEST(Menus, AnEmptyWindowOpensFilesAndNothingElseOfTheTable) {
    const TestApp app;
    Controller* controller = Controller::createController();
    runPendingEvents();
    const QStringList possible = possibleCommands(commandsOf(controller));
    EXPECT_EQ(possible, QStringList({u"clearCaches"_s, u"closeAll"_s, u"load"_s, u"loadFromMusic"_s,
                                     u"newTab"_s, u"newWindow"_s, u"openPreferences"_s,
                                     u"orderFrontStandardAboutPanel"_s, u"performClose"_s, u"reloadMusic"_s,
                                     u"stayInFront"_s, u"terminate"_s, u"toggleStatusBar"_s}));

    // Its own menu holds the way to files, and no page that the product does not have.
    const std::unique_ptr<QMenu> menu(VQTagLibAppContextMenu(*controller->window()));
    EXPECT_EQ(titlesOf(*menu), QStringList({u"Open..."_s, u"-"_s, u"Preferences..."_s, u"Help"_s}));
    EXPECT_EQ(titlesOf(*menu->actions().constLast()->menu()), QStringList(u"About Lorimel"_s));
}

TEST(Menus, MoveToWindowListsTabsThenWindowsByTitle) {
    const TestApp app;
    Controller* p = TestApp::open({app.song(u"P/1.mp3"_s)});
    QMenu menu;
    VQTagLibMoveToWindowMenuFill(&menu, *p);
    EXPECT_EQ(titlesOf(menu), QStringList({u"New Window"_s, u"New Tab"_s}));

    VQTagLibTableAppNewTab();
    Controller* q = TestApp::open({app.song(u"Q & A/1.mp3"_s)});
    Controller* r = TestApp::open({app.song(u"R/1.mp3"_s)});
    VQTagLibMoveToWindowMenuFill(&menu, *p);
    EXPECT_EQ(titlesOf(menu),
              QStringList({u"New Window"_s, u"New Tab"_s, u"-"_s, q->title(), u"-"_s, r->title()}));
    EXPECT_EQ(Responder::action(menu.actions()[3]), u"moveToTab"_s);
    EXPECT_EQ(Responder::action(menu.actions()[5]), u"moveToWindow"_s);

    q->closeWindowWithPrompt(); // asks
    VQTagLibMoveToWindowMenuFill(&menu, *p);
    EXPECT_FALSE(menu.actions()[3]->isEnabled());
    EXPECT_TRUE(menu.actions()[5]->isEnabled());
    VQTagLibMoveToWindowMenuFill(&menu, *r);
    for (const int tab : {3, 4}) EXPECT_FALSE(menu.actions()[tab]->isEnabled());
    TestApp::answer(u"No"_s);

    p->tableView()->recordController()->filterWithObjects({}); // no row is to be seen
    VQTagLibMoveToWindowMenuFill(&menu, *p);
    for (const QAction* item : menu.actions()) EXPECT_TRUE(item->isSeparator() || !item->isEnabled());
}

TEST(Menus, EveryEncodingMendsItsTexts) {
    const TestApp app;
    VQTableSettingShowConfirmationAboutExtendingSelection(false);
    VQTableSettingShowConfirmationAfterTagsUpdate(false);
    Controller* controller = TestApp::open({app.song(u"1.mp3"_s)});
    VQTagLibTableContentView* cells = controller->tableView()->tableView();
    cells->selectCellAtRow(0, cells->columnWithIdentifier(u"title"_s), false);
    const std::pair<QString, QString> titles[] = {{u"Cyrillic (Windows-1251)"_s, u"Ïðèâåò"_s},
                                                  {u"Cyrillic (KOI8-R)"_s, u"ðÒÉ×ÅÔ"_s}};
    for (const auto& [encoding, damaged] : titles) {
        TestApp::edit(controller, 0, damaged);
        for (QAction* item : mainMenuWithTag(*controller->window(), MenuFixEncoding)->actions())
            if (menuItemTitle(item) == encoding) Responder::send(u"fixEncoding"_s, item, cells);
        EXPECT_EQ(controller->tableView()->recordController()->objectAtIndexSafe(0)->textForKey(u"title"_s),
                  u"Привет"_s)
            << encoding.toStdString();
    }
}

TEST(Menus, TheCurrentColumnCanBeHidden) {
    const TestApp app;
    Controller* controller = TestApp::open({app.song(u"1.mp3"_s)});
    controller->tableView()->tableView()->selectCellAtRow(0, 2, false);
    QMenu* columns = mainMenuWithTag(*controller->window(), MenuColumns);
    Q_EMIT columns->aboutToShow();
    const QAction* hide = VQNSMenuFindItemWithTitle(u"Hide Column"_s, columns);
    ASSERT_TRUE(hide);
    EXPECT_TRUE(hide->isEnabled());
}

TEST(Menus, SwitchesShowTheirState) {
    const TestApp app;
    Controller* controller = TestApp::open({app.song(u"1.mp3"_s)});
    QAction* item = mainMenuItemWithAction(*controller->window(), u"toggleAutoComplete"_s);
    EXPECT_TRUE(Responder::validate(item));
    EXPECT_FALSE(item->isChecked());
    item->trigger();
    EXPECT_TRUE(TestApp::alertText().startsWith(u"Enable AutoComplete\nAutoComplete has been enabled"_s));
    EXPECT_FALSE(Responder::validate(item)) << "something is asked";
    EXPECT_TRUE(item->isChecked());
    TestApp::answer(u"OK"_s);
}

TEST(Menus, ARightClickOnTheMenuBarCannotHideTheToolbar) {
    const TestApp app;
    QMenuBar* menuBar = Controller::createController()->window()->menuBar();
    const QPoint place = menuBar->rect().center();
    QContextMenuEvent click(QContextMenuEvent::Mouse, place, menuBar->mapToGlobal(place));
    QApplication::sendEvent(menuBar, &click);
    EXPECT_FALSE(QApplication::activePopupWidget());
}

TEST(Toolbar, FollowsItsOwnTableAndRestsUnderAQuestion) {
    const TestApp app;
    Controller* filled = TestApp::open({app.song(u"1.mp3"_s)});
    const Controller* empty = Controller::createController(); // has the keyboard
    const auto isPossible = [](const Controller* controller, const QString& label) {
        for (const QAction* item : controller->window()->findChildren<QAction*>())
            if (item->text() == label && !item->icon().isNull()) return item->isEnabled();
        ADD_FAILURE() << label.toStdString();
        return false;
    };
    EXPECT_FALSE(isPossible(empty, u"Save"_s)) << "a question may come before anything else";
    EXPECT_TRUE(waitUntil([&] { return isPossible(filled, u"Save"_s); }));
    EXPECT_TRUE(isPossible(empty, u"Open"_s));

    filled->closeWindowWithPrompt();
    filled->tableView()->recordController()->clearAllContent();
    QTest::qWait(60);
    EXPECT_TRUE(isPossible(filled, u"Save"_s));
    TestApp::answer(u"No"_s);
    EXPECT_TRUE(waitUntil([&] { return !isPossible(filled, u"Save"_s); }));
}

TEST(Toolbar, TheWayToWhatDoesNotFitCanBeSeenInADarkTheme) {
    const Theme dark(true);
    const TestApp app;
    const Controller* controller = Controller::createController();
    controller->window()->window()->resize(200, 300);
    runPendingEvents();
    auto* more = controller->window()->findChild<QToolButton*>(u"qt_toolbar_ext_button"_s);
    ASSERT_TRUE(more && more->isVisible());
    const QImage picture = more->grab().toImage();
    int lightest = 0;
    for (int y = 0; y < picture.height(); ++y)
        for (int x = 0; x < picture.width(); ++x) lightest = std::max(lightest, qGray(picture.pixel(x, y)));
    EXPECT_GT(lightest, 150);
}
