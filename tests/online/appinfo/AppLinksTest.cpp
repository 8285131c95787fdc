/*
 * Checks the links that a configuration text supplies, for menus and for the status bar. Each test
 * stores a text through configure, which acts as a new start of the program, and then asks for
 * links by tag or by registered keywords. Status bar links depend on time and on what was shown or
 * clicked before, and that memory outlives a single context object. The tests therefore move a
 * fake clock and clear the cache folder where they need a fresh state.
 */
#include "appinfo/AppLinks.h"

#include <gmock/gmock.h>

#include "appinfo/Configured.h"
#include "appinfo/StatusBarLinks.h"
#include "files/DiskCache.h"
#include "platform/AppInfo.h"

using namespace testing;
using namespace lorimel;

namespace {

struct AppLinks : Configured {};

struct StatusBarLinks : Configured {
    // Shown and clicked links are remembered on disk, so the next test would otherwise start with
    // some of them hidden.
    ~StatusBarLinks() override { VQNetworkDiskCache("ainladveush", 0).removeFolder(); }
    static std::string shown(VQBaseAppInfoNetworkLinkAdvCtx& statusBar) {
        return statusBar.select().value_or(VQAppLink{}).title;
    }
    void passSeconds(int seconds) { Clock::sleep(seconds * 1'000LL); }
};

} // namespace

TEST_F(AppLinks, AreReadFromTheirRecords) {
    VQBaseAppInfoRecord own;
    own.supportURL = "https://support.example/";
    VQBaseAppInfoSet(own);
    EXPECT_THAT(VQBaseAppInfoNetworkLinksForTag("main"), IsEmpty());
    configure(
        "VQAppLink0=title:- | link:- | keywords:main\n"
        "VQAppLink1=keywords:main helpmenu | title:Support | link:AppSupport\n"
        "VQAppLink2=keywords:main | link:https://no.title/\n"
        "VQAppLink3=keywords:main | title:- | link:-\n"
        "VQAppLink4=keywords:write | title:Write | link:mailto:music@support.example\n"
        "VQAppLink255=Keywords:other | TITLE: News | title:Old | link:http://news.example:81/a?b=c:d\n"
        "VQAppLink256=keywords:main | title:Late | link:https://late.example/");
    // The numbers run on from 16'001 over the accepted records only, so record 255 gets 16'004.
    // Record 2 has no title and record 256 is not taken, nor is the separator in record 0.
    // AppSupport becomes the program's own support address. In the news record the first title
    // wins, and the colons inside the link survive.
    const VQAppLink support{"main helpmenu", "Support", "https://support.example/", 16'001},
        separator{"main", "-", "-", 16'002}, mail{"write", "Write", "mailto:music@support.example", 16'003},
        news{"other", "News", "http://news.example:81/a?b=c:d", 16'004};
    EXPECT_THAT(VQBaseAppInfoNetworkLinksForTag("main"), ElementsAre(support, separator));
    EXPECT_THAT(VQBaseAppInfoNetworkLinksForTag("help"), ElementsAre(support));
    EXPECT_THAT(VQBaseAppInfoNetworkLinksForTag("ALL"), ElementsAre(support, separator, mail, news));

    EXPECT_FALSE(VQBaseAppInfoNetworkLinkOpen(16'002)) << "too short";
    EXPECT_FALSE(VQBaseAppInfoNetworkLinkOpen(1));
    // The two refused calls must not leave a time behind. Only the successful one below sets it.
    EXPECT_EQ(VQBaseAppInfoNetworkLinkOpenTime(), 0);
    EXPECT_TRUE(VQBaseAppInfoNetworkLinkOpen(16'004));
    EXPECT_THAT(pages, ElementsAre(news.link));
    EXPECT_EQ(VQBaseAppInfoNetworkLinkOpenTime(), Clock::now().toSecsSinceEpoch());
}

TEST_F(StatusBarLinks, FitWhatTheUserDoes) {
    configure(
        "VQAdvLink0=keywords:*edit* | title:Any | link:https://a.example/\n"
        "VQAdvLink1=keywords:x ** menu_* | title:Menu | link:https://b.example/\n"
        "VQAdvLink2=keywords:*_find | title:Find | link:https://c.example/\n"
        "VQAdvLink3=keywords:cell | title:- | link:https://d.example/\n"
        "AdvLinkAfterShowHiddenPeriod=100000");
    struct Case {
        const char *keyword, *title;
    };
    // The first keyword fits both "*edit*" and "menu_*", and the earlier record wins. The keyword
    // "cell" yields Find, the title of the record ahead of the one that names it.
    for (const Case& each : {Case{"menu_edit_x", "Any"},
                             {"menu_x", "Menu"},
                             {"x_find", "Find"},
                             {"x", ""},
                             {"cells", ""},
                             {"cell", "Find"}}) {
        VQNetworkDiskCache("ainladveush", 0).removeFolder();
        // Twice the hidden period set above, so a link shown in one case is available again in the
        // next.
        passSeconds(200'000);
        VQBaseAppInfoNetworkLinkAdvCtx statusBar;
        EXPECT_TRUE(statusBar.keywordRegister(each.keyword));
        EXPECT_FALSE(statusBar.keywordRegister(each.keyword));
        EXPECT_EQ(shown(statusBar), each.title) << each.keyword;
    }
}

TEST_F(StatusBarLinks, TakeTurns) {
    const std::string links =
        "VQAdvLink0=keywords:init | title:One | link:https://one.example/?a\n"
        "VQAdvLink1=keywords:init | title:Same | link:https://one.example/?b\n"
        "VQAdvLink2=keywords:init | title:Two | link:https://two.example/\n"
        "VQAdvLink3=keywords:new | title:New | link:https://new.example/\n";
    configure(links);
    VQBaseAppInfoNetworkLinkAdvCtx first;
    first.keywordRegister("new");
    EXPECT_EQ(shown(first), "New") << "the newest keyword";
    passSeconds(14);
    EXPECT_EQ(shown(first), "New");
    passSeconds(1);
    // A link stays for 15 seconds. One fits the keyword "init", which the test never registers.
    EXPECT_EQ(shown(first), "One");

    configure(links); // the next start
    VQBaseAppInfoNetworkLinkAdvCtx second;
    EXPECT_EQ(shown(second), "Two");
    passSeconds(3);
    EXPECT_TRUE(second.clickRegister("https://two.example/"));
    passSeconds(6);
    EXPECT_EQ(shown(second), "Two");
    passSeconds(1);
    // Two has been shown for 3 + 6 + 1 = 10 seconds instead of 15.
    EXPECT_EQ(shown(second), "") << "the click shortened the stay, and the other is hidden, too";
    passSeconds(120);
    // One is available again after its rest, while Two stays away longer because it was clicked.
    EXPECT_EQ(shown(second), "One");
    passSeconds(15);
    EXPECT_EQ(shown(second), "") << "clicked";
    passSeconds(30 * 86'400);
    // By now One has been shown twice and Two once, so Two goes first.
    EXPECT_EQ(shown(second), "Two") << "shown least";
}
