/*
 * Locks the mutex twice in one thread and lets a second thread try it after each unlocking.
 */
#include "jobs/Mutex.h"

#include <gtest/gtest.h>

#include <future>

using namespace lorimel;

TEST(VQMutex, IsRecursiveAndTellsItsOwner) {
    VQMutex mutex;
    const auto otherGetsIt = [&] {
        return std::async(std::launch::async,
                          [&] {
                              const bool taken = mutex.try_lock();
                              if (taken) mutex.unlock();
                              return taken;
                          })
            .get();
    };
    mutex.lock();
    EXPECT_TRUE(mutex.try_lock());
    EXPECT_EQ(mutex.owner(), pthread_self());
    mutex.unlock();
    // The first of two unlocks already clears the owner, though the mutex stays taken until the
    // second.
    EXPECT_EQ(mutex.owner(), 0);
    EXPECT_FALSE(otherGetsIt());
    mutex.unlock();
    EXPECT_TRUE(otherGetsIt());
}
