/*
 * Tests that finishAll() lets running saves end and lets no further one begin, with four threads
 * that save without pause.
 */
#include "files/SaveInProgress.h"

#include <gtest/gtest.h>

#include <atomic>
#include <chrono>
#include <thread>

using namespace std::chrono_literals;
using namespace lorimel;

TEST(SaveInProgressDeathTest, TheProgramEndsBetweenTwoSongs) {
    testing::FLAGS_gtest_death_test_style = "threadsafe";
    const auto end = [] {
        static std::atomic<int> begun = 0, halfWritten = 0;
        for (int saver = 0; saver < 4; ++saver)
            std::thread([] {
                while (true) {
                    const SaveInProgress saving;
                    ++begun;
                    ++halfWritten;
                    std::this_thread::sleep_for(1ms);
                    --halfWritten;
                }
            }).detach();
        while (begun < 20) std::this_thread::yield();
        // halfWritten is above zero while a saver is inside its guarded part. An unchanged begun
        // after 5 ms shows that the savers stay stopped.
        const bool areAllWhole = SaveInProgress::finishAll() && halfWritten == 0;
        const int last = begun;
        std::this_thread::sleep_for(5ms);
        std::_Exit(areAllWhole && begun == last ? 0 : 1);
    };
    EXPECT_EXIT(end(), testing::ExitedWithCode(0), "");
}
