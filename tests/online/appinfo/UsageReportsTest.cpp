/*
 * Checks when usage reports are due and how they reach a server. The schedule is tested alone with
 * plain numbers. The fixture's tests record events, ask for a report and look at the requests a
 * local server received, with waiting done on a fake clock. Events are shared by the whole
 * process, so the fixture's destructor stops sending, switches counting off and empties the
 * pending list for the next test.
 */
#include "appinfo/UsageReports.h"

#include <gmock/gmock.h>

#include "appinfo/Configured.h"
#include "appinfo/UsageEvents.h"
#include "support/EventLoop.h"
#include "support/HttpServer.h"
#include "support/NetworkAtHand.h"
#include "text/PackedStrings.h"

using namespace testing;
using namespace lorimel;

namespace {

struct UsageReports : Configured {
    NetworkAtHand network;
    HttpServer server;

    // The address and the configuration must be in place before reporting starts.
    void start() {
        VQSettingSet("Services", "UsageReports", server.url(u""_s).toStdString());
        configure("VQAppAn001=1");
        startUsageReports();
    }
    ~UsageReports() override {
        VQUsageEventsShutdown();
        VQUsageEventsConfigure(false);
        takePendingUsageEvents();
    }

    std::vector<std::string> reported(int request) const {
        const std::string query = server.requests().value(request).path.toStdString();
        // Skips the 7 characters of "events=" and takes all that follows as the packed list, so
        // this has to be the last part of the query.
        return VQStringListUnpack(query.substr(query.find("events=") + 7))
            .value_or(std::vector<std::string>());
    }
};

} // namespace

TEST(ReportSchedule, ReportsMoreAndMoreRarely) {
    ReportSchedule schedule;
    const int longAgo = 1'000'000;
    EXPECT_FALSE(schedule.isDue(0, longAgo, longAgo));
    EXPECT_FALSE(schedule.isDue(1, 29, longAgo)) << "the user is busy";
    EXPECT_TRUE(schedule.isDue(1, 30, 0));
    schedule.markReport(1);
    // With one event the pause doubles after each report, from 300 up to a limit of 1'800 seconds,
    // where 2'400 would come next.
    for (const int pause : {300, 600, 1'200, 1'800, 1'800}) {
        EXPECT_FALSE(schedule.isDue(1, 30, pause - 1));
        EXPECT_TRUE(schedule.isDue(1, 30, pause));
        schedule.markReport(1);
    }
    // That many events are due without any pause. The six reports of a single event above have
    // left this number at 2; it doubles when a report reaches it, and stops at 32.
    for (const int enough : {2, 4, 8, 16, 32, 32}) {
        EXPECT_FALSE(schedule.isDue(std::size_t(enough) - 1, 30, 0));
        EXPECT_TRUE(schedule.isDue(std::size_t(enough), 30, 0));
        schedule.markReport(std::size_t(enough));
    }
}

TEST_F(UsageReports, ArriveInTheEnd) {
    server.reply("/report", {500, ""});
    server.reply("/report", {200, "status:3\nWaitPeriod:7000"});
    server.reply("/report", {200, "Status:1"});
    start();
    VQUsageEventRecord("first");
    VQUsageEventRecord("second");
    // Taken after start(), so that only the waits between the three requests count.
    const qint64 before = clock.slept();
    VQUsageEventsRequestSend();
    ASSERT_TRUE(waitUntil([&] { return server.requests().size() == 3; }));
    EXPECT_THAT(reported(2), UnorderedElementsAre("first", "second"));
    // 3'000 after the status 500 and the 7'000 that the second reply asks for. The events stay in
    // the report until the third reply accepts it.
    EXPECT_EQ(clock.slept() - before, 3'000 + 7'000);
}

TEST_F(UsageReports, ASilentServerDoesNotKeepTheProgram) {
    server.reply("/report", {200, "", {}, HttpServer::forever});
    start();
    VQUsageEventRecord("third");
    VQUsageEventsRequestSend();
    // The request has to be under way first, or the shutdown would have nothing to break off. The
    // fixture's destructor calls the shutdown a second time.
    ASSERT_TRUE(waitUntil([&] { return !server.requests().isEmpty(); }));
    VQUsageEventsShutdown();
    EXPECT_EQ(server.requests().size(), 1) << "it is stopped, and not asked again";
}
