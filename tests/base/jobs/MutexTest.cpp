#include "jobs/Mutex.h"

#include <gtest/gtest.h>

#include <future>
#include <set>
#include <thread>
#include <vector>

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
    EXPECT_EQ(mutex.owner(), 0);
    EXPECT_FALSE(otherGetsIt());
    mutex.unlock();
    EXPECT_TRUE(otherGetsIt());
}

TEST(Counter, NeverGivesANumberTwice) {
    std::vector<std::uint32_t> numbers[4];
    std::vector<std::thread> threads;
    for (auto& own : numbers)
        threads.emplace_back([&own] {
            for (int i = 0; i < 1000; ++i) own.push_back(VQCounterNext());
        });
    for (auto& thread : threads) thread.join();
    std::set<std::uint32_t> all;
    for (const auto& own : numbers) all.insert(own.begin(), own.end());
    EXPECT_EQ(all.size(), 4000);
}

TEST(UniqueTimeNumber, HasTwelveDigits) {
    EXPECT_EQ(VQUniqueTimeNumber(5, 1), "000000000501");
    EXPECT_EQ(VQUniqueTimeNumber(5, 99), "000000000500");
    EXPECT_EQ(VQUniqueTimeNumber(5, 100), "000000000501");
    EXPECT_EQ(VQUniqueTimeNumber(5), "000000000501") << "the first number of its own";
    EXPECT_EQ(VQUniqueTimeNumber().size(), 12);
}
