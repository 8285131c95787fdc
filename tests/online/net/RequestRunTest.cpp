/*
 * Runs lookups through cache, pacing and retries, with time from a fake clock and answers from a
 * counting lookup or a local HTTP server. The RequestRun fixture binds one result to one store
 * under one key, so later runs meet what earlier ones kept. SilentHost adds a server that may stay
 * silent and a process that moves the clock whenever it is asked about a stop. Pacing is shared by
 * all who ask for the same host, so its state outlives a single request and the order of calls
 * matters.
 */
#include "net/RequestRun.h"

#include <gmock/gmock.h>

#include <atomic>
#include <thread>

#include "net/ObjectStore.h"
#include "support/FakeClock.h"
#include "support/HttpServer.h"

using namespace testing;
using namespace lorimel;

namespace {

struct Result {
    std::string text;

    std::string serialize() const { return text; }
    static std::optional<Result> deserialize(std::string_view document) {
        // The one text that cannot be read. The last test writes it to disk to tell entries in
        // memory from those that have to be read again.
        if (document == "damaged") return std::nullopt;
        return Result{std::string(document)};
    }
};
using Store = VQTagLibNetworkObjectCacheT<Result>;

struct Process : VQProcessInterfaceStd {
    std::atomic<bool> isStopped = false;
    std::vector<std::string> messages;

    bool isStopRequested() override { return isStopped; }
    void setMessage(std::string_view text, int) override { messages.emplace_back(text); }
};

struct Lookup : VQTagLibNetworkRequestInterface {
    explicit Lookup(std::string& target, int failures = 0) : target(target), failures(failures) {}
    bool perform(VQProcessInterface&, int, bool& retry) override {
        ++count;
        retry = true;
        // With failures = 2 the first two calls fail and the third one writes the text. As retry
        // is set before this, a failure asks for another attempt.
        if (count <= failures) return false;
        target = "found";
        return true;
    }
    // Refers to the text inside the result that the cache binding holds, so a success is in place
    // when the run comes to save it.
    std::string& target;
    int failures, count = 0;
};

struct RequestRun : Test {
    FakeClock clock;
    Process process;
    std::unique_ptr<Store> store = std::make_unique<Store>("test");
    Result result;

    RequestRun() { VQNetworkPacing::beginLookup(); } // a server may get the port of an earlier one
    // Stores of the same name share what is on disk, so anything left here would answer the next
    // test.
    ~RequestRun() override { store->clear(); }

    NetworkRequestResult run(Lookup& lookup, int flags = 0) {
        VQTagLibNetworkCacheInterfaceObjectT<Result> binding(result, *store, "key");
        return VQTagLibNetworkRequestRun(process, binding, lookup, flags);
    }
    // Leaves the new store with an empty memory, so an answer from the cache must then come from
    // disk.
    void restart() { store = std::make_unique<Store>("test"); }
};

} // namespace

TEST_F(RequestRun, AsksOnceInThreeDays) {
    Lookup lookup(result.text);
    // Only the cache may be used and it is empty, so the lookup is not performed; the count of 1
    // below includes this run.
    EXPECT_EQ(run(lookup, NetworkRequest_Cache), NetworkRequest_Failed);
    EXPECT_EQ(run(lookup), NetworkRequest_FromNetwork);
    EXPECT_EQ(run(lookup), NetworkRequest_FromCache);
    restart();
    EXPECT_EQ(run(lookup), NetworkRequest_FromCache);
    EXPECT_EQ(result.text, "found");
    EXPECT_EQ(lookup.count, 1);

    clock.pass(0);
    // Four days are more than the three an entry is fresh for. A run that may use only the cache
    // still takes it, while an ordinary run asks the network.
    Clock::sleep(4 * 86'400'000);
    restart();
    EXPECT_EQ(run(lookup, NetworkRequest_Cache), NetworkRequest_FromCache) << "old ones are better";
    result = {};
    VQNetworkPacing pacing; // with it the store is asked twice
    lookup.setPacing(&pacing);
    EXPECT_EQ(run(lookup), NetworkRequest_FromNetwork);
    EXPECT_EQ(lookup.count, 2);
    restart();
    EXPECT_EQ(run(lookup), NetworkRequest_FromCache) << "written anew";
    // The entry is fresh, as the run before has shown, but this flag passes over it.
    EXPECT_EQ(run(lookup, NetworkRequest_Network), NetworkRequest_FromNetwork);
}

TEST_F(RequestRun, FailuresAreTriedAgainAndNotKept) {
    struct Case {
        int attempts, failures, count;
        qint64 slept;
    };
    // Three attempts with two failures sleep 3 and 5 seconds and succeed at the third call. Nine
    // attempts are cut to five calls with four pauses, 24 seconds in all, and zero attempts still
    // make one call.
    for (const Case& each :
         {Case{0, 9, 1, 0}, {3, 2, 3, 3'000 + 5'000}, {9, 9, 5, 3'000 + 5'000 + 7'000 + 9'000}}) {
        const qint64 before = clock.slept();
        Lookup lookup(result.text, each.failures);
        lookup.setAttempts(each.attempts);
        // The last call succeeded if there were more calls than failures, as with 3 calls and 2
        // failures.
        EXPECT_EQ(run(lookup),
                  each.count > each.failures ? NetworkRequest_FromNetwork : NetworkRequest_Failed);
        EXPECT_EQ(lookup.count, each.count);
        EXPECT_EQ(clock.slept() - before, each.slept);
        // Otherwise a success would be kept and answer the next case without a call.
        store->clear();
    }
}

TEST_F(RequestRun, TwoThreadsWithOneKeyMakeOneRequest) {
    HttpServer server;
    // The answer takes 200 ms, which gives the second thread time to arrive while the first is
    // still asking.
    server.reply("/", {200, "body", {}, 200});
    VQNetworkPacing& pacing = VQNetworkPacing::ofHost(server.url().toStdString());
    VQNetworkDiskCache cache("test-file", 100);
    const auto ask = [&] {
        Process own;
        std::string body;
        VQTagLibNetworkRequest request{.url = server.url().toStdString()};
        VQTagLibNetworkRequestInterfaceGeneric lookup(request, body, pacing);
        VQTagLibNetworkCacheInterfaceFile binding(body, cache, "key");
        // Either thread may come first, so network and cache are both right here. That one of them
        // waited for the other shows in the number of requests below.
        EXPECT_NE(VQTagLibNetworkRequestRun(own, binding, lookup), NetworkRequest_Failed);
        EXPECT_EQ(body, "body");
    };
    std::thread other(ask);
    ask();
    other.join();
    EXPECT_EQ(server.requests().size(), 1);
    // This cache is not the store that the fixture clears.
    cache.removeFolder();
}

TEST_F(RequestRun, AWaitingJobCanBeStopped) {
    VQNetworkPacing pacing;
    const VQNetworkPacing::Turn turn(pacing, process);
    ASSERT_TRUE(turn);
    EXPECT_TRUE(VQNetworkPacing::Turn(pacing, process)) << "the same thread has it already";
    struct : VQProcessInterfaceStd {
        // The first question lets the thread begin to wait and the second one stops it.
        bool isStopRequested() override { return ++asked > 1; }
        int asked = 0;
    } impatient;
    // A turn belongs to a thread, so it takes another one to be kept waiting. The outer turn is
    // held until after join(), which leaves the stop as the only way out.
    std::thread([&] { EXPECT_FALSE(VQNetworkPacing::Turn(pacing, impatient)); }).join();
}

TEST_F(RequestRun, ARequestWaitsForThePauseOfItsHost) {
    HttpServer server;
    server.reply("/from", {302, "", {{"Location", "/to"}}});
    server.reply("/to", {200, "body"});
    VQNetworkPacing& pacing = VQNetworkPacing::ofHost(server.url().toStdString(), 1'000, "The Archive");
    VQNetworkPacing::ofHost(server.url().toStdString(), 10, "The Archive"); // the longest one counts
    // These are totals of the clock. The first song sends /from at once and waits 1 second before
    // /to; the second song waits before both, which makes 3 seconds.
    for (const qint64 slept : {1'000, 3'000}) {                             // the redirect is a request, too
        std::string body;
        VQTagLibNetworkRequest request{.url = server.url(u"/from"_s).toStdString()};
        VQTagLibNetworkRequestInterfaceGeneric lookup(request, body, pacing);
        EXPECT_TRUE(VQTagLibNetworkRequestTry(process, lookup));
        EXPECT_EQ(body, "body");
        EXPECT_EQ(clock.slept(), slept);
    }
    pacing.markAnswer(503, 2);
    // A pause of 2 seconds is told once a second, and an empty text takes the message away at the
    // end. The pauses of 1 second before it left no message in the list.
    EXPECT_TRUE(pacing.wait(process));
    EXPECT_THAT(process.messages,
                ElementsAre("Waiting for The Archive, 2 s", "Waiting for The Archive, 1 s", ""));
}

TEST_F(RequestRun, HostsGetTheirPauses) {
    VQNetworkPacing pacing(800);
    EXPECT_TRUE(pacing.wait(process)) << "the first request";
    EXPECT_EQ(clock.slept(), 0);
    // The clock only gives a running total, so each pause is the difference around wait(). The
    // request has to be marked first, since without one there is nothing to keep a distance from.
    const auto pauseAfter = [&](long answer, long retryAfter = 0) {
        pacing.markAnswer(answer, retryAfter);
        pacing.markRequest();
        const qint64 before = clock.slept();
        EXPECT_TRUE(pacing.wait(process));
        return clock.slept() - before;
    };
    EXPECT_EQ(pauseAfter(200), 800);
    // Retry-After counts in seconds and the pause in milliseconds. It holds for this answer only:
    // the next one brings the usual 800 ms back.
    EXPECT_EQ(pauseAfter(429, 30), 30'000);
    EXPECT_EQ(pauseAfter(503, -30), 800) << "a clock that is late";
    EXPECT_EQ(pauseAfter(404), 800);
    // Case and path make no difference to the host, but http and https are paced apart.
    EXPECT_EQ(&VQNetworkPacing::ofHost("https://Example.org/a"),
              &VQNetworkPacing::ofHost("https://example.org/b"));
    EXPECT_NE(&VQNetworkPacing::ofHost("https://example.org"),
              &VQNetworkPacing::ofHost("http://example.org"));
}

TEST_F(RequestRun, PausesAreWaitedForAsLongAsSilence) {
    // The pauses of a host may add up to 150 seconds. 60 fits twice, as a third would make 180;
    // 120 and 150 fit once and 151 not at all. 1L << 60 seconds would overflow 64 bits as
    // milliseconds and must still give no wait.
    const struct {
        long retryAfter;
        qint64 slept;
    } cases[] = {{60, 120'000}, {120, 120'000}, {150, 150'000}, {151, 0}, {1L << 60, 0}};
    for (const auto& [retryAfter, slept] : cases) {
        VQNetworkPacing pacing;
        const qint64 before = clock.slept();
        // The first wait costs nothing because no request came before it. After that the loop ends
        // at the first refused wait; twelve songs are more than any case needs.
        for (int song = 0; song < 12 && pacing.wait(process); ++song) {
            pacing.markAnswer(503, retryAfter);
            pacing.markRequest();
        }
        EXPECT_EQ(clock.slept() - before, slept) << retryAfter;
    }
}

TEST_F(RequestRun, AFailedRequestCountsForThePause) {
    VQNetworkPacing pacing(800);
    Lookup lookup(result.text, 1);
    lookup.setPacing(&pacing);
    // The first try goes out at once and fails, yet the second has to wait the full 800 ms.
    EXPECT_FALSE(VQTagLibNetworkRequestTry(process, lookup));
    EXPECT_TRUE(VQTagLibNetworkRequestTry(process, lookup));
    EXPECT_EQ(clock.slept(), 800);
}

namespace {

struct SilentHost : RequestRun {
    // Is asked ten times a second, and makes more time pass than that.
    struct : VQProcessInterfaceStd {
        bool isStopRequested() override {
            Clock::sleep(stepMs);
            // From 0 the count goes straight to -1 and on downwards, so no lookup begins unless a
            // test sets a number. With 4 it begins at the fourth question.
            if (--callsToNextLookup == 0) VQNetworkPacing::beginLookup();
            return false;
        }
        qint64 stepMs = 5'000;
        int callsToNextLookup = 0;
    } patient;
    static constexpr int timeoutMs = 300;
    HttpServer server;
    // Must stand after server, because members are initialized in this order and the address is
    // needed here.
    VQNetworkPacing& pacing = VQNetworkPacing::ofHost(server.url().toStdString());

    SilentHost() {
        server.reply("/", {200, "body"});
        server.reply("/half", {.status = 200, .body = "body", .isCut = true});
        server.reply("/silent", {200, "", {}, HttpServer::forever});
        server.reply("/from", {302, "", {{"Location", "/silent"}}});
    }
    bool ask(const QString& path, int timeoutMs = SilentHost::timeoutMs) {
        std::string body;
        VQTagLibNetworkRequest request{.url = server.url(path).toStdString(), .timeoutMs = timeoutMs};
        VQTagLibNetworkRequestInterfaceGeneric lookup(request, body, pacing);
        return VQTagLibNetworkRequestTry(patient, lookup);
    }
    void answerAtOnce() {
        // Without a step the request costs no time on the clock, so an answer can be put between
        // others without spoiling their sums.
        const qint64 usual = std::exchange(patient.stepMs, 0);
        EXPECT_TRUE(ask(u"/"_s, 30'000));
        patient.stepMs = usual;
    }
};

} // namespace

TEST_F(SilentHost, IsLeftAloneUntilTheNextLookup) {
    // The first song asks /from and then /silent, which makes the two requests counted below. The
    // other songs fail without reaching the server.
    for (int song = 0; song < 3; ++song) EXPECT_FALSE(ask(u"/from"_s, 30'000));
    EXPECT_EQ(server.requests().size(), 2) << "a redirect is no answer";
    EXPECT_GE(clock.slept(), 30'000);
    EXPECT_LE(clock.slept(), 90'000);
    // A new lookup gives the host another chance; without this the next request would not be sent.
    VQNetworkPacing::beginLookup();
    answerAtOnce();
}

TEST_F(SilentHost, HasMoreTimeAfterAnAnswerButNotForEachSong) {
    server.reply("/gateway", {504, "", {}, timeoutMs / 2});
    // Each list is asked over and over until the host is left alone. Neither the mixture nor a
    // slow 504 may renew the time with every song.
    for (const QStringList& paths : {QStringList{u"/from"_s, u"/unknown"_s, u"/half"_s}, {u"/gateway"_s}}) {
        VQNetworkPacing::beginLookup();
        answerAtOnce();
        const qint64 before = clock.slept();
        // Only a bound: reaching it would mean that the host is never given up.
        constexpr int many = 40;
        int songs = 0;
        for (; songs < many && !pacing.isLeftAlone(); ++songs)
            for (const QString& path : paths) EXPECT_FALSE(ask(path));
        EXPECT_LT(songs, many) << paths[0].toStdString();
        // After an answer the host gets at least 150 seconds, more than the 90 at most of a host
        // that has not answered yet.
        EXPECT_GE(clock.slept() - before, 150'000);
    }
}

TEST_F(SilentHost, GetsAllItsTimeAgainWhenItAnswers) {
    for (int song = 0; song < 4; ++song) {
        // The answer before each silence gives the whole time back, so four silent songs do not
        // add up.
        answerAtOnce();
        EXPECT_FALSE(ask(u"/silent"_s));
        EXPECT_FALSE(pacing.isLeftAlone());
    }
}

TEST_F(SilentHost, MayAnswerAfterTheLongestPause) {
    patient.stepMs = 1'000;
    // Replies to one path are given in turn, so the second request gets the body. 150 seconds is
    // the longest pause that is waited for, and that wait must not use up the time for the answer.
    server.reply("/busy", {503, "", {{"Retry-After", "150"}}});
    server.reply("/busy", {200, "body"});
    EXPECT_FALSE(ask(u"/busy"_s, 30'000));
    EXPECT_TRUE(ask(u"/busy"_s, 30'000));
}

TEST_F(SilentHost, BehindAnotherIsLeftAloneItself) {
    patient.stepMs = 10'000;
    const HttpServer::Reply silence{200, "", {}, HttpServer::forever};
    // The replies of the host behind the redirect, and how many requests it may get in twelve
    // songs. One silence is enough, also after two answers. With a pause of 120 seconds a second
    // request fits, but a third would need 240.
    const struct {
        std::vector<HttpServer::Reply> replies;
        int requests;
    } cases[] = {{{silence}, 1},
                 {{{200, "body"}, {200, "late", {}, 500}, silence}, 3},
                 {{{503, "", {{"Retry-After", "120"}, {"Connection", "close"}}}}, 2}};
    for (const auto& [replies, requests] : cases) {
        HttpServer other;
        for (const HttpServer::Reply& reply : replies) other.reply("/", reply);
        // The port makes a path of its own for each case, so that no redirect of an earlier case
        // is followed.
        const QString path = u"/%1"_s.arg(other.url().section(u':', -1));
        server.reply(path.toLatin1(), {307, "", {{"Location", other.url().toLatin1()}}});
        for (int song = 0; song < 12; ++song) ask(path, 30'000);
        EXPECT_EQ(other.requests().size(), requests);
        // Shows that the host in front is still asked, although the one behind it has been given
        // up.
        answerAtOnce();
    }
}

TEST_F(SilentHost, CostsAnotherItsTimeWhenAllBehindItAreSilent) {
    patient.stepMs = 10'000;
    HttpServer others[6];
    int asked = 0;
    for (HttpServer& other : others) {
        other.reply("/", {200, "", {}, HttpServer::forever});
        // The redirects queue up on one path, so each song is led to the next silent host.
        server.reply("/to", {307, "", {{"Location", other.url().toLatin1()}}});
    }
    for (const HttpServer& other : others) {
        EXPECT_FALSE(ask(u"/to"_s, 30'000));
        EXPECT_FALSE(ask(u"/unknown"_s));
        asked += int(other.requests().size());
    }
    // The last two of the six are not asked any more, because by then the host in front has used
    // up its own time.
    EXPECT_EQ(asked, 4);
    EXPECT_TRUE(pacing.isLeftAlone());
}

TEST_F(SilentHost, CostsAnotherItsTimeWhenThatKnowsNobodyElse) {
    HttpServer other;
    server.reply("/to", {307, "", {{"Location", other.url().toLatin1()}}});
    // The redirect now leads to a host that is already given up.
    VQNetworkPacing::ofHost(other.url().toStdString()).leaveAlone();
    patient.stepMs = 0;
    // Asking about a stop takes no time here, so the songs themselves must wear the patience down:
    // more than 50, but fewer than 100.
    int songs = 0;
    while (!pacing.isLeftAlone() && ++songs < 100) EXPECT_FALSE(ask(u"/to"_s));
    EXPECT_GT(songs, 50) << "others may come yet";
    EXPECT_LT(songs, 100);
}

TEST_F(SilentHost, KeepsItsTimeWhenAnotherLookupBegins) {
    server.reply("/slow", {200, "body", {}, 500});
    answerAtOnce();
    patient.stepMs = 8'000;
    // The fourth question comes at 32 seconds by the clock. The lookup that begins there must not
    // end the request under way.
    patient.callsToNextLookup = 4; // in the middle of the request
    EXPECT_TRUE(ask(u"/slow"_s, 30'000));
}

TEST_F(RequestRun, TheStoreKeepsTheLatestInMemory) {
    // Opens the same folder as the store, so that files can be changed behind its back.
    VQNetworkDiskCache disk("test", Store::threeDays);
    const auto isInMemory = [&](int key) {
        Result found;
        // Once the files are damaged, only an entry held in memory can still give this text.
        return store->load(found, std::to_string(key)) && found.text == "new";
    };
    for (int key = 0; key < 128; ++key) ASSERT_TRUE(store->save({"new"}, std::to_string(key)));
    // Loading counts as use, which leaves key 1 as the oldest. Key 128 then pushes that one out of
    // the 128 places.
    EXPECT_TRUE(isInMemory(0)) << "now the latest";
    ASSERT_TRUE(store->save({"new"}, "128"));
    for (int key = 0; key < 129; ++key) disk.write(std::to_string(key), "damaged");
    int count = 0;
    for (int key = 0; key < 129; ++key) count += isInMemory(key);
    EXPECT_EQ(count, 128);
    EXPECT_TRUE(isInMemory(0));
    EXPECT_TRUE(isInMemory(128));
    EXPECT_FALSE(isInMemory(1)) << "used least";

    EXPECT_FALSE(store->save({""}, "empty")) << "nothing that could be read again";
    EXPECT_FALSE(store->save({"new"}, ""));
    // Key 0 was in memory until now, so clear() has to empty that as well as the disk.
    store->clear();
    EXPECT_FALSE(isInMemory(0));
    EXPECT_TRUE(store->save({"new"}, "0"));
}
