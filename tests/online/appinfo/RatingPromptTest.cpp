/*
 * Checks when the program asks for a rating. Closing windows is counted, and the question comes
 * once enough were closed and enough days have passed. The answer then decides how long the
 * program stays silent. The fixture collects the alerts instead of showing them and moves a fake
 * clock by days.
 */
#include "appinfo/RatingPrompt.h"

#include <gmock/gmock.h>

#include "appinfo/Configured.h"
#include "platform/AppInfo.h"

using namespace testing;
using namespace lorimel;

namespace {

constexpr char texts[] = "VQAppRatelureQuestion=Is it good?\nVQAppRatelureURL=https://store.example/1";

struct RatingPrompt : Configured {
    std::vector<RatingAlert> alerts;

    RatingPrompt() {
        qputenv("all_proxy", "http://127.0.0.1:1"); // counts as a network
        setRatingAlert([this](const RatingAlert& alert) { alerts.push_back(alert); });
    }
    ~RatingPrompt() override {
        qunsetenv("all_proxy");
        // The handler points to this fixture, so it must go before the fixture does.
        setRatingAlert(nullptr);
    }

    void passDays(int days) { Clock::sleep(days * 86'400'000LL); }
    // Closes windows until the question comes; 0 when it does not.
    int closedUntilAsked() {
        for (int count = 1; count <= 20; ++count)
            if (VQRatelureIncrementSigEvent()) return count;
        return 0;
    }
    // Needs an alert that has been raised, as it answers the latest one.
    void answer(RatingAnswer answer) { alerts.back().answered(answer); }
};

} // namespace

TEST_F(RatingPrompt, WaitsForItsTextsAndItsTime) {
    configure("VQAppRatelureURL=https://store.example/1");
    EXPECT_EQ(closedUntilAsked(), 0);
    EXPECT_FALSE(settings.store().contains(u"kVQRateSignificantEventCount"_s)) << "nothing is counted";

    configure(texts);
    EXPECT_FALSE(VQRatelureIncrementSigEvent());
    passDays(1);
    // The close before the day passed was counted too, so 1 + 2 gives three.
    EXPECT_EQ(closedUntilAsked(), 2) << "three in all";
    ASSERT_EQ(alerts.size(), 1);
    EXPECT_EQ(alerts[0].title, "Like '" + VQBaseAppInfoGetAppName() + "'?");
    EXPECT_EQ(alerts[0].question, "Is it good?");
    EXPECT_TRUE(VQRatelureIncrementSigEvent()) << "it is still there";

    answer(RatingAnswer::Later);
    passDays(1);
    EXPECT_EQ(closedUntilAsked(), 6) << "three more than before";
    answer(RatingAnswer::Rate);
    EXPECT_THAT(pages, ElementsAre("https://store.example/1"));
    passDays(1000);
    EXPECT_EQ(closedUntilAsked(), 0);
    configure("VQAppRatelureQuestion=Again?\nVQAppRatelureURL=https://store.example/2");
    EXPECT_NE(closedUntilAsked(), 0) << "another page";

    answer(RatingAnswer::Decline);
    passDays(59);
    EXPECT_EQ(closedUntilAsked(), 0);
    passDays(1);
    // A refusal holds for 60 days: nothing after 59, the question again one day later.
    EXPECT_NE(closedUntilAsked(), 0);
    answer(RatingAnswer::Decline);
    passDays(30);
    configure(texts);
    // Only 30 days have passed, but the page has changed, which ends the wait even though this
    // page was rated earlier.
    EXPECT_NE(closedUntilAsked(), 0);
    // An unanswered alert would keep later calls answering true.
    answer(RatingAnswer::Later);
}

TEST_F(RatingPrompt, ANewVersionBeginsAnew) {
    configure(texts);
    passDays(1);
    for (int count = 0; count < 20; ++count) VQRatelureIncrementSigEvent();
    VQBaseAppInfoRecord next;
    next.appVersion = "9.9";
    VQBaseAppInfoSet(next);
    // The new version resets the count, and this call leaves it at 0.
    EXPECT_FALSE(VQRatelureIncrementSigEvent());
    EXPECT_EQ(settings.store().value(u"kVQRateSignificantEventCount"_s).toInt(), 0);
}
