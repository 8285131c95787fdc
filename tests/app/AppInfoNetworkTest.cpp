/*
 * Runs the link, rating and version features on configuration text that the tests write
 * themselves, without asking a server. The text goes into the settings with a fresh time stamp,
 * then the service is started, and from there on menus, status bar, toolbar and alerts draw on it.
 * Pages that would open in a browser are gathered in a list shared by the tests. Time is a second
 * input: a test moves the fake clock on or drops it to let years pass.
 */
#include "app/AppInfoNetwork.h"

#include <QKeyEvent>
#include <QMenuBar>
#include <QToolButton>

#include "app/AppLinkMenus.h"
#include "app/TestApp.h"
#include "app/VQTagLibTableWindowStatusbar.h"
#include "app/VQTagLibTableWindowStatusbarField.h"
#include "app/VQTagLibTableWindowStatusbarTextFieldLink.h"
#include "app/VQTagLibTableWindowToolbar.h"
#include "appinfo/RatingPrompt.h"
#include "appinfo/RemoteConfiguration.h"
#include "appinfo/UsageEvents.h"
#include "appinfo/WebPages.h"
#include "appkit/Menus.h"
#include "commands/TableSettings.h"
#include "files/Settings.h"
#include "support/Alerts.h"
#include "support/FakeClock.h"
#include "support/PrivateSettings.h"

using namespace lorimel;

namespace {

struct AppInfoNetwork : testing::Test {
    PrivateSettings settings;
    // Optional so that a test can end the fake time midway: what was recorded before reset() then
    // lies years behind what comes after it.
    std::optional<FakeClock> clock{std::in_place}; // years ago, until it is reset
    // Static because the opener set in start() is a lambda without captures. The list outlives
    // each test, so start() empties it.
    inline static QStringList pages;

    AppInfoNetwork() { qputenv("all_proxy", "http://127.0.0.1:1"); } // counts as a network
    // Undoes what reaches beyond the fixture, the running service, the page opener and the
    // environment variable, so that the next test in the same process begins without them.
    ~AppInfoNetwork() override {
        stopAppInfoNetwork();
        setPageOpener(nullptr);
        qunsetenv("all_proxy");
    }

    // The settings have to be written before startAppInfoNetwork() is called, as it gets no
    // argument and can only find the configuration there. Tests check what comes before this call
    // as the state without links.
    void start(std::string_view configuration) {
        constexpr char domain[] = "VQBaseAppInfoSetting";
        VQSettingSet("Services", "Configuration", "http://127.0.0.1:1");
        VQSettingSet(domain, "VQBaseAppInfoSettingTimeStamp",
                     std::to_string(Clock::now().toSecsSinceEpoch()));
        VQSettingSetData(domain, "VQBaseAppInfoSettingData", configuration);
        startAppInfoNetwork();
        pages.clear();
        // No browser is started: the address is only noted, in the order of the calls.
        setPageOpener([](const std::string& url) {
            pages += QString::fromStdString(url);
            return true;
        });
    }
};

} // namespace

TEST_F(AppInfoNetwork, LinksStandInMenus) {
    QMenu menu;
    menu.addAction(u"About"_s);
    // Without a configuration there is nothing to add, which the result false tells.
    EXPECT_FALSE(VQNSMenuAddAppInfoNetworkMenuItems(&menu, "helpmenu"));
    start("VQAppLink0=keywords:main helpmenu | title:Q & A | link:https://support.example/");
    // This asks about the menu and not about the configuration: links are known by now, but none
    // stands in this menu until the next call.
    EXPECT_FALSE(VQNSMenuHasAppInfoNetworkMenuItems(&menu, "helpmenu"));
    EXPECT_TRUE(VQNSMenuAddAppInfoNetworkMenuItems(&menu, "helpmenu"));
    EXPECT_TRUE(VQNSMenuHasAppInfoNetworkMenuItems(&menu, "helpmenu"));
    // About, a separator and the link. The separator comes with the links and not from the test.
    ASSERT_EQ(menu.actions().size(), 3);
    EXPECT_TRUE(menu.actions()[1]->isSeparator());
    // A single & in the text of a Qt action marks the keyboard letter, so a title that holds one
    // must come back whole.
    EXPECT_EQ(menuItemTitle(menu.actions()[2]), u"Q & A");
    menu.actions()[2]->trigger();
    VQAppInfoNetworkLinksPopUp(nullptr, "main"); // a single one needs no menu
    // Two entries: one from the triggered item, one from the pop-up call, which opened the page
    // directly.
    EXPECT_EQ(pages, QStringList(2, u"https://support.example/"_s));
}

TEST_F(AppInfoNetwork, TheHelpMenuEndsWithItsLinks) {
    start("VQAppLink0=keywords:main helpmenu | title:Support | link:https://support.example/");
    TestApp app;
    VQTagLibTableAppNewWindow();
    const auto menus = Controller::topController()->window()->menuBar()->actions();
    QMenu* const help = menus.constLast()->menu();
    // The menu is filled as it is about to show, so a second showing would reveal links that are
    // added again instead of replaced.
    for (int time = 0; time < 2; ++time) {
        Q_EMIT help->aboutToShow();
        QStringList titles;
        for (const QAction* item : help->actions()) titles += menuItemTitle(item);
        // The empty title is the separator between the links and the last item.
        EXPECT_EQ(titles.last(3), QStringList({u"Support"_s, QString(), u"Hide Hints"_s}));
        EXPECT_EQ(titles.count(u"Support"_s), 1);
    }
}

TEST_F(AppInfoNetwork, TheStatusBarShowsALinkThatFits) {
    start(
        "VQAppAn001=1\n"
        "VQAdvLink0=keywords:*export* | title:All about playlists | link:https://playlists.example/");
    TestApp app;
    const Controller* const window = TestApp::open({app.song(u"song.mp3"_s)});
    const auto* const bar = window->window()->statusbar();
    // The link and the right field take turns: one is hidden while the other shows.
    EXPECT_TRUE(bar->linkField()->isHidden() && !bar->rightField()->isHidden());
    // The name of the event contains "export", which the pattern *export* of the link asks for.
    // The report that follows gives the status bar its occasion to show the link.
    VQUsageEventRecord("ae_lr_menu_file_export_playlist");
    Q_EMIT window->tableView()->table().report({.title = u"Export"_s});
    EXPECT_TRUE(!bar->linkField()->isHidden() && bar->rightField()->isHidden());
    EXPECT_EQ(bar->linkField()->text(), u"All about playlists");
    Q_EMIT bar->linkField()->clicked();
    EXPECT_EQ(pages, QStringList(u"https://playlists.example/"_s));

    // Switching the hints off takes away a link that is already on show and brings the right field
    // back.
    Responder::send(u"showStatusBarHints"_s, nullptr, window->tableView());
    EXPECT_TRUE(bar->linkField()->isHidden() && !bar->rightField()->isHidden());
}

TEST_F(AppInfoNetwork, TheHelpButtonIsThereWhenThereIsHelp) {
    TestApp app;
    VQTagLibTableAppNewWindow();
    Controller::topController()->window()->window()->resize(1400, 500); // with room for all buttons
    const auto button = [] {
        return Controller::topController()->window()->findChild<VQTagLibTableWindowToolbar*>()->helpButton();
    };
    runPendingEvents();
    EXPECT_FALSE(button()->isVisible());
    start("VQAppLink0=keywords:main | title:Support | link:https://support.example/");
    runPendingEvents();
    // The button does not come with start() itself: events run, the clock moves on, and events run
    // again before it is looked at.
    clock->pass(50);
    runPendingEvents();
    EXPECT_TRUE(button()->isVisible());
    button()->click();
    EXPECT_EQ(pages, QStringList(u"https://support.example/"_s));
}

TEST_F(AppInfoNetwork, TheRatingPromptKeepsTheWindow) {
    TestApp app;
    // With the usual question switched off, only the rating prompt can hold the window back.
    VQTableSettingShowConfirmationBeforeClosingTheWindow(false);
    start("VQAppRatelureQuestion=Is it good?\nVQAppRatelureURL=https://store.example/1");
    for (int event = 0; event < 9; ++event) // enough also after an answer "later" in another test
        VQRatelureIncrementSigEvent();
    clock.reset();
    Controller* const window = app.open({app.song(u"song.mp3"_s)});
    // False means that the window stays open. The alert may come later than the return, hence the
    // wait.
    EXPECT_FALSE(window->closeWindowWithPrompt());
    ASSERT_TRUE(waitUntil(Alerts::alert));
    Alerts::answer(u"No, thanks"_s);
    EXPECT_TRUE(app.settings.store().value(u"kVQRateDeclinedToRate"_s).toBool());
    // The refusal is stored, so the second attempt closes the window without a prompt.
    EXPECT_TRUE(window->closeWindowWithPrompt());
}

TEST_F(AppInfoNetwork, ANewerVersionIsOfferedOnce) {
    VQBaseAppInfoRecord own;
    // Build 1 is older than the 2 that the configuration names below, so there is something to
    // offer.
    own.buildNumber = 1;
    VQBaseAppInfoSet(own);
    offerNewVersion(nullptr);
    EXPECT_FALSE(Alerts::alert());
    start("VQAppLastBuildNumber=2");
    clock.reset();
    offerNewVersion(nullptr);
    ASSERT_TRUE(waitUntil(Alerts::alert));
    Alerts::answer(u"Yes"_s);
    EXPECT_EQ(pages.size(), 1);
    offerNewVersion(nullptr);
    // Gives a second alert the chance to appear, without which its absence would prove nothing.
    runPendingEvents();
    EXPECT_FALSE(Alerts::alert());
}

TEST_F(AppInfoNetwork, EscapeAnswersLater) {
    start("VQAppRatelureQuestion=Is it good?\nVQAppRatelureURL=https://store.example/1");
    // Counted at the fake time, so it lies years back once the clock is reset. The two events
    // after that bring the count to three, and the last call returns true because the prompt is
    // coming.
    VQRatelureIncrementSigEvent();
    clock.reset();
    VQRatelureIncrementSigEvent();
    ASSERT_TRUE(VQRatelureIncrementSigEvent());
    ASSERT_TRUE(waitUntil(Alerts::alert));
    EXPECT_TRUE(Alerts::alertText().contains(u"Is it good?"_s));
    QKeyEvent escape(QEvent::KeyPress, Qt::Key_Escape, Qt::NoModifier);
    QApplication::sendEvent(Alerts::alert(), &escape);
    // Closing with Escape stores a date for a reminder but no refusal, and the count of events
    // starts again from 0.
    ASSERT_TRUE(waitUntil([&] { return settings.store().contains(u"kVQRateReminderRequestDate"_s); }));
    EXPECT_FALSE(settings.store().value(u"kVQRateDeclinedToRate"_s).toBool());
    EXPECT_EQ(settings.store().value(u"kVQRateSignificantEventCount"_s).toInt(), 0);
}
