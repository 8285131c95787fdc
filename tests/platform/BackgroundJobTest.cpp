/*
 * Starts jobs on other threads and checks what reaches the main thread: the result, an error,
 * progress, or nothing once the receiver is gone. The callbacks wait until the main thread gets to
 * them, so the tests pump events with waitUntil before they look.
 */
#include "platform/BackgroundJob.h"

#include <gtest/gtest.h>

#include <stdexcept>

#include "platform/MainQueue.h"
#include "support/EventLoop.h"

using namespace Qt::StringLiterals;

TEST(BackgroundJob, BringsItsResultToTheMainThread) {
    std::optional<int> result;
    bool wasMain = false;
    // The job answers -1 if it runs on the main thread, so 42 also proves that it ran elsewhere.
    BackgroundJob::run<int>(
        nullptr, [](BackgroundJob&) { return MainQueue::isMain() ? -1 : 42; },
        [&](auto outcome) {
            wasMain = MainQueue::isMain();
            result = outcome.value;
        });
    ASSERT_TRUE(waitUntil([&] { return result.has_value(); }));
    EXPECT_EQ(result, 42);
    EXPECT_TRUE(wasMain);
}

TEST(BackgroundJob, AnExceptionBecomesAnError) {
    QString error;
    // Starts as true, so that the false below can only come from the callback.
    bool hasValue = true;
    BackgroundJob::run<int>(
        nullptr, [](BackgroundJob&) -> int { throw std::runtime_error("disk on fire"); },
        [&](auto outcome) {
            hasValue = outcome.value.has_value();
            error = outcome.error;
        });
    ASSERT_TRUE(waitUntil([&] { return !error.isEmpty(); }));
    EXPECT_EQ(error, u"disk on fire"_s);
    EXPECT_FALSE(hasValue);
}

TEST(BackgroundJob, ADestroyedReceiverHearsNothing) {
    auto receiver = std::make_unique<QObject>();
    bool called = false;
    const auto job = BackgroundJob::run<bool>(
        receiver.get(),
        [&](BackgroundJob& self) {
            while (!self.stopRequested()) QThread::msleep(1);
            self.postProgress([&] { called = true; });
            return true;
        },
        [&](auto) { called = true; });
    // The receiver goes before the job is told to stop, so both the progress and the result are
    // posted when nobody is left to hear them.
    receiver.reset();
    job->stop();
    // No callback will come, so the job itself is asked.
    ASSERT_TRUE(waitUntil([&] { return job->isFinished(); }));
    EXPECT_FALSE(called);
}

TEST(BackgroundJob, ALaggingMainThreadSeesTheNewestProgressBeforeTheEnd) {
    std::vector<int> shown;
    bool done = false;
    BackgroundJob::run<bool>(
        nullptr,
        [&](BackgroundJob& self) {
            for (int step = 1; step <= 1000; ++step)
                self.postProgress([&shown, step] { shown.push_back(step); });
            return true;
        },
        [&](auto) { done = true; });
    BackgroundJob::waitForAll(); // the main thread does nothing meanwhile
    ASSERT_TRUE(waitUntil([&] { return done; }));
    // Each step replaces the one still waiting, and the last is shown before the end is told.
    EXPECT_EQ(shown, std::vector<int>{1000});
}
