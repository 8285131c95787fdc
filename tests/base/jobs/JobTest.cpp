/*
 * Tests inOrder, which works on indexes in several threads but hands them to the caller strictly
 * by number, and runBehind, which works in the background and reports to the main thread. The
 * InOrder tests run once for each kind of Work listed below. An index is taken only after its work
 * has ended, and neither a stop nor an exception may leave work running. The tests use local
 * variables in their work and so rely on this.
 */
#include "jobs/Job.h"

#include <gmock/gmock.h>

#include <atomic>
#include <latch>
#include <numeric>
#include <stdexcept>

#include "platform/MainQueue.h"
#include "support/EventLoop.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

namespace {

class StoppableJob : public VQProcessInterfaceStd {
  public:
    bool isStopRequested() override { return isStopped; }
    std::atomic<bool> isStopped = false;
};

std::vector<int> firstNumbers(std::size_t count) {
    std::vector<int> numbers(count);
    std::iota(numbers.begin(), numbers.end(), 0);
    return numbers;
}

} // namespace

// taken has no lock, which is enough only because indexes are taken one at a time.
class InOrder : public testing::TestWithParam<Work> {
  protected:
    StoppableJob job;
    std::vector<int> taken;
};
INSTANTIATE_TEST_SUITE_P(Kinds, InOrder,
                         testing::Values(Work::Quick, Work::Files, Work::Saves, Work::Network));

TEST_P(InOrder, TakesEverythingOnceAndInOrder) {
    std::vector<std::atomic<int>> worked(5'000);
    inOrder(
        job, int(worked.size()), [&](int index) { ++worked[index]; },
        [&](int index) {
            EXPECT_EQ(worked[index], 1);
            taken.push_back(index);
        },
        GetParam());
    EXPECT_EQ(taken, firstNumbers(worked.size()));
    // With nothing to do, neither function may be called.
    inOrder(
        job, 0, [](int) { FAIL(); }, [](int) { FAIL(); }, GetParam());
}

TEST_P(InOrder, AStoppedJobTakesAllThatWasBegun) {
    std::atomic<int> begun = 0;
    const auto work = [&](int) {
        ++begun;
        // Long enough that the stop comes well before all 100'000 have begun.
        QThread::usleep(GetParam() == Work::Quick ? 10 : 1000);
    };
    const auto take = [&](int index) {
        taken.push_back(index);
        if (index == 10) job.isStopped = true;
    };
    inOrder(job, 100'000, work, take, GetParam());
    // The stop is asked for while index 10 is taken, so 0 to 10 have begun by then: at least 11.
    EXPECT_GT(begun, 10);
    EXPECT_LT(begun, 100'000);
    // Whatever was begun is also taken, without gaps. If 50 had begun, taken would hold 0 to 49.
    EXPECT_EQ(taken, firstNumbers(begun));
}

TEST_P(InOrder, AnExceptionReachesTheCallerWhenNobodyWorksAnyMore) {
    // Freed at the end of the test, so a worker still running then would write to memory that is
    // gone.
    const auto state = std::make_unique<std::vector<std::atomic<int>>>(20'000);
    std::atomic<int> working = 0;
    const auto work = [&](int index) {
        ++working;
        (*state)[index] = 1;
        --working;
        if (index == 700) throw std::runtime_error("disk on fire");
    };
    EXPECT_THROW(inOrder(
                     job, int(state->size()), work, [&](int index) { taken.push_back(index); }, GetParam()),
                 std::runtime_error);
    EXPECT_EQ(working, 0);
    // Later indexes may have been worked on already, but taking ends right before the one that
    // failed.
    EXPECT_EQ(taken, firstNumbers(700));

    const auto slowWork = [&](int) {
        ++working;
        QThread::usleep(200);
        --working;
    };
    // An exception from the taking side must stop the workers, too, and arrive with its own type.
    const auto refuse = [](int index) {
        if (index == 60) throw std::logic_error("no room");
    };
    EXPECT_THROW(inOrder(job, int(state->size()), slowWork, refuse, GetParam()), std::logic_error);
    EXPECT_EQ(working, 0);
}

// The outer work may occupy all threads while it waits for the inner work, which therefore has to
// get on without a free one. 100 times 100 makes 10'000.
TEST_P(InOrder, WorksInsideOfWork) {
    std::atomic<int> sum = 0;
    const auto inner = [&](int) {
        inOrder(
            job, 100, [&](int) { ++sum; }, [](int) {}, GetParam());
    };
    inOrder(
        job, 100, inner, [](int) {}, GetParam());
    EXPECT_EQ(sum, 10'000);
}

// Or this test never ends.
TEST(Job, ThirtyWorkAtOnceWhenTheyMostlyWait) {
    StoppableJob job;
    for (const Work kind : {Work::Saves, Work::Network}) {
        constexpr int atOnce = 30;
        std::latch together(atOnce);
        const auto work = [&](int index) {
            // Indexes 0 to 29 wait for each other, so with fewer than thirty at once none would
            // get on. Later ones pass straight through.
            if (index < atOnce) together.arrive_and_wait();
        };
        inOrder(
            job, 100, work, [](int) {}, kind);
    }
}

TEST(Job, BringsItsResultToTheMainThread) {
    std::optional<int> result;
    // The -1 would give away work done on the main thread.
    runBehind(
        nullptr, [] { return MainQueue::isMain() ? -1 : 42; },
        [&](const Outcome<int>& outcome) {
            EXPECT_TRUE(MainQueue::isMain());
            result = outcome.value;
        });
    // The result is written to a local variable, so the test must wait for it before it ends.
    ASSERT_TRUE(waitUntil([&] { return result.has_value(); }));
    EXPECT_EQ(result, 42);
}

TEST(Job, AnExceptionIsAFailureWithItsReason) {
    std::optional<Outcome<int>> result;
    runBehind(
        nullptr, []() -> int { throw std::runtime_error("disk on fire"); },
        [&](Outcome<int> outcome) { result = outcome; });
    ASSERT_TRUE(waitUntil([&] { return result.has_value(); }));
    EXPECT_FALSE(result->value);
    EXPECT_EQ(result->error, u"disk on fire"_s);
}

TEST(Job, ADestroyedReceiverHearsNothing) {
    auto receiver = std::make_unique<QObject>();
    std::atomic<bool> mayEnd = false;
    runBehind(
        receiver.get(),
        [&] {
            while (!mayEnd) QThread::msleep(1);
            return true;
        },
        [](const Outcome<bool>&) { ADD_FAILURE(); });
    receiver.reset();
    mayEnd = true;
    // First the workers end, then whatever they have sent is delivered. The other way round, a
    // late call would go unnoticed.
    waitForWorkers();
    runPendingEvents();
}
