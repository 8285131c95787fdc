/*
 * Checks how work reaches the main thread. Workers post calls or block until one is answered, and
 * the test's own thread must run events for them to proceed. Closing the queue releases blocked
 * workers with false, and reopening it restores the shared queue for later tests. Delayed calls
 * belong to an owner and a key, and run by a clock that tests can replace.
 */
#include "platform/MainQueue.h"

#include <gmock/gmock.h>

#include <thread>

#include "support/EventLoop.h"
#include "support/FakeClock.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

using testing::ElementsAre;

TEST(MainQueue, RunsPostedCallsInOrderAndNewOnesBehindThem) {
    std::vector<int> order;
    std::thread([&] {
        // This call posts 3 while it runs on the main thread. The worker was joined before events
        // ran, so 2 is already queued and 3 lands behind it.
        MainQueue::post([&] {
            order.push_back(1);
            MainQueue::post([&] { order.push_back(3); });
        });
        MainQueue::post([&] { order.push_back(2); });
    }).join();
    ASSERT_TRUE(waitUntil([&] { return order.size() == 3; }));
    EXPECT_THAT(order, ElementsAre(1, 2, 3));
}

TEST(MainQueue, AWorkerWaitsForItsAnswerUnlessTheProgramEnds) {
    bool answered = false, ranOnMain = false;
    std::thread worker([&] { answered = MainQueue::callAndWait([&] { ranOnMain = MainQueue::isMain(); }); });
    // The main thread must keep turning here; a plain join() would block it and leave the worker
    // without an answer.
    ASSERT_TRUE(waitUntil([&] { return ranOnMain; }));
    worker.join();
    EXPECT_TRUE(answered);

    bool ranAtEnd = false;
    std::atomic<bool> released = false;
    std::thread late([&] { released = !MainQueue::callAndWait([&] { ranAtEnd = true; }); });
    MainQueue::close(); // the main thread never turns to the call
    late.join();
    // Running events after the release shows that the abandoned call is dropped and not merely
    // delayed.
    runPendingEvents();
    EXPECT_TRUE(released);
    EXPECT_FALSE(ranAtEnd);
    MainQueue::reopen();
}

TEST(MainQueue, AWorkerWaitsForAnAnswerThatComesLaterUnlessTheProgramEnds) {
    MainQueue::Call answer;
    // The counters are atomic because the main thread reads them while a worker may still be
    // running.
    std::atomic<int> answers = 0, released = 0;
    const auto ask = [&] {
        // The function receives a Call to keep. The worker stays blocked after the function has
        // returned, until that Call is invoked or the queue closes.
        const bool answered = MainQueue::askAndWait([&](MainQueue::Call answered) { answer = answered; });
        ++(answered ? answers : released);
    };
    std::thread worker(ask);
    ASSERT_TRUE(waitUntil([&] { return answer != nullptr; }));
    runPendingEvents();
    // The question has been delivered, but without its answer the worker must still be waiting.
    EXPECT_EQ(answers, 0);
    answer();
    worker.join();
    EXPECT_EQ(answers, 1);

    // Emptied so that the next wait notices the new question and not the old Call.
    answer = nullptr;
    std::thread late(ask);
    ASSERT_TRUE(waitUntil([&] { return answer != nullptr; }));
    MainQueue::close();
    late.join();
    EXPECT_EQ(released, 1);
    // A Call kept past the release must still be harmless to invoke.
    answer(); // nobody waits any more
    MainQueue::reopen();
}

TEST(MainQueue, DelayedCallsBelongToTheirOwner) {
    FakeClock clock;
    QObject owner;
    auto other = std::make_unique<QObject>();
    QStringList ran;
    const auto note = [&](const char* name) {
        return [&ran, name] { ran.append(QString::fromLatin1(name)); };
    };
    const QString a = u"a"_s, b = u"b"_s;

    MainQueue::after(&owner, a, 200, note("late"));
    // The same owner and key may hold several calls at once: this one does not replace the call
    // due at 200.
    MainQueue::after(&owner, a, 100, note("early"));
    MainQueue::after(&owner, b, 100, note("cancelled"));
    // Its owner dies below, before 50 has passed, so the call must vanish with it.
    MainQueue::after(other.get(), a, 50, note("dead owner"));
    MainQueue::cancel(&owner, b);
    other.reset();

    clock.pass(99);
    EXPECT_TRUE(ran.isEmpty());
    // 99 + 101 = 200, so both remaining calls are now due and run by due time, not by the order
    // they were added.
    clock.pass(101);
    EXPECT_EQ(ran, QStringList({u"early"_s, u"late"_s}));
    EXPECT_FALSE(MainQueue::isWaiting(&owner, a));
}

// The program was busy while they became due.
TEST(MainQueue, LateCallsKeepTheirOrderAndLetTheProgramGoOn) {
    FakeClock clock;
    QObject owner;
    std::vector<int> order;
    const auto note = [&](int number) { return [&order, number] { order.push_back(number); }; };
    MainQueue::after(&owner, {}, 20, note(3));
    MainQueue::after(&owner, {}, 10, [&] {
        order.push_back(1);
        // Due at once, yet added during a run. It waits for the next runDue(), so calls that keep
        // adding others cannot hold up the program.
        MainQueue::after(&owner, {}, 0, note(4));
    });
    MainQueue::after(&owner, {}, 10, note(2));

    // Time passes without the queue running, so the calls for 10, 10 and 20 are all overdue. They
    // run by due time, and equal times keep the order in which they were added.
    Clock::sleep(50);
    MainQueue::runDue();
    EXPECT_THAT(order, ElementsAre(1, 2, 3));
    MainQueue::runDue();
    EXPECT_THAT(order, ElementsAre(1, 2, 3, 4));
}

TEST(MainQueue, DelayedCallsRunByTheSystemClock) {
    QObject owner;
    int runs = 0;
    MainQueue::after(&owner, {}, 5, [&] {
        ++runs;
        // A call added with no delay from within a delayed call must wake the queue again by
        // itself.
        MainQueue::after(&owner, {}, 0, [&] { ++runs; });
    });
    EXPECT_TRUE(waitUntil([&] { return runs == 2; }, 2000));
}
