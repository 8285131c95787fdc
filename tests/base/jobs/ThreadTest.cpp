/*
 * Runs functions on a stack of the requested size and tells a normal return from an escaped
 * exception by the result.
 */
#include "jobs/Thread.h"

#include <gtest/gtest.h>

#include <stdexcept>

using namespace lorimel;

TEST(Thread, RunsAFunctionOnALargeStack) {
    std::size_t stack = 0;
    EXPECT_TRUE(VQThreadLiteRunProcT(16'000'000, [&] { stack = VQThreadStackRemaining(); }));
    // The bounds are loose around 16,000,000 because the thread's own frames have already taken
    // part of the stack.
    EXPECT_GT(stack, 14'400'000);
    EXPECT_LT(stack, 17'000'000);
    EXPECT_TRUE(VQThreadLiteRunProcT(0, [] {}));
    EXPECT_FALSE(VQThreadLiteRunProcT(0, [] { throw std::runtime_error("half done"); }));
}
