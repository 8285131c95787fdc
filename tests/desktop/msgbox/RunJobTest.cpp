/*
 * Each test starts a job beside the main thread with runJob, keeps the event loop going until the
 * completion has stored its outcome, and then checks the value, the stop flag or the error. The
 * job reaches the user only through the interface it is given: it reports, asks, waits and learns
 * of a stop there.
 */
#include "msgbox/RunJob.h"

#include <gtest/gtest.h>

#include <atomic>
#include <stdexcept>

#include "TestWindow.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

class RunJob : public testing::Test {
  protected:
    bool waitForText(const QString& text) const {
        // The sheet is checked first because texts() needs one, and between two boxes there may be
        // none.
        return waitUntil([&] { return window.sheet() && window.texts().value(0) == text; });
    }
    TestWindow window;
};

TEST_F(RunJob, ShowsItsProgressAndEndsWithWhatItGotToWhenItIsStopped) {
    std::optional<Outcome<int>> result;
    runJob(
        window.page, window.page, u"Preparing..."_s,
        [](VQProcessInterface& job) {
            // The job ends only by being stopped, and what it has counted so far is still its
            // result.
            int count = 0;
            while (!job.isStopRequested()) tellProgress(job, u"Opening"_s, ++count, 1'000'000'000, "...");
            return count;
        },
        [&](const Outcome<int>& outcome) {
            EXPECT_FALSE(window.sheet()); // the page may be closed now
            result = outcome;
        });
    EXPECT_EQ(window.texts().value(0), u"Preparing..."_s);
    // Counts that begin with 9 keep coming back, as 9, 90 to 99 and 900 to 999, so a look that
    // misses one meets a later one.
    EXPECT_TRUE(waitUntil([&] { return window.texts().value(0).startsWith(u"Opening 9"_s); }));
    window.press(Qt::Key_Escape);
    ASSERT_TRUE(waitUntil([&] { return result.has_value(); }));
    EXPECT_TRUE(result->wasStopped);
    EXPECT_GT(result->value.value_or(0), 0);
}

TEST_F(RunJob, AnExceptionIsAFailure) {
    std::optional<Outcome<bool>> result;
    // The exception does not leave the job's thread; its text becomes the error, with no value and
    // no stop.
    runJob(
        window.page, window.page, u"Saving..."_s,
        [](VQProcessInterface&) -> bool { throw std::runtime_error("disk on fire"); },
        [&](const Outcome<bool>& outcome) { result = outcome; });
    ASSERT_TRUE(waitUntil([&] { return result.has_value(); }));
    EXPECT_FALSE(result->value);
    EXPECT_FALSE(result->wasStopped);
    EXPECT_EQ(result->error, u"disk on fire"_s);
}

TEST_F(RunJob, AsksInPlaceOfItsBox) {
    std::optional<bool> answer;
    // Both threads use this flag. It holds the job back after the answer, so that the progress box
    // can be seen to return before the job ends.
    std::atomic<bool> mayEnd = false;
    runJob(
        window.page, window.page, u"Looking up..."_s,
        [&](VQProcessInterface& job) {
            const bool isYes = job.ask({u"Go on?"_s, u"This takes long."_s});
            while (!mayEnd) QThread::msleep(1);
            return isYes;
        },
        [&](const Outcome<bool>& outcome) { answer = outcome.value; });
    ASSERT_TRUE(waitUntil([&] { return window.button(u"Yes"_s); }));
    window.button(u"Yes"_s)->click();
    EXPECT_TRUE(waitForText(u"Looking up..."_s));
    mayEnd = true;
    ASSERT_TRUE(waitUntil([&] { return answer.has_value(); }));
    EXPECT_TRUE(*answer);
}

TEST_F(RunJob, EndsWithItsPage) {
    bool hasEnded = false;
    runJob(
        nullptr, window.page, u"Opening..."_s,
        [](VQProcessInterface& job) { return job.wait(60'000) == VQWaitResult::Stopped; },
        [&](const Outcome<bool>& outcome) { hasEnded = outcome.value.value_or(false); });
    // Deleting the page stops the job, so its wait returns long before the minute is over, and the
    // completion still runs without a page.
    delete window.page;
    EXPECT_TRUE(waitUntil([&] { return hasEnded; }));
}
