/*
 * Tests a counter shared by threads, a twelve-digit number made from a time, and the reading of
 * hexadecimal text.
 */
#include "agreed/Numbers.h"

#include <gtest/gtest.h>

#include <set>
#include <thread>
#include <vector>

using namespace lorimel;

TEST(Counter, NeverGivesANumberTwice) {
    // Each thread fills its own list, so no lock is needed; the lists are read after all threads
    // have joined.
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
    // The last two digits are the number modulo 99, the ten before them the time: 99 gives 00 and
    // 100 gives 01.
    EXPECT_EQ(VQUniqueTimeNumber(5, 1), "000000000501");
    EXPECT_EQ(VQUniqueTimeNumber(5, 99), "000000000500");
    EXPECT_EQ(VQUniqueTimeNumber(5, 100), "000000000501");
    EXPECT_EQ(VQUniqueTimeNumber(5), "000000000501") << "the first number of its own";
    EXPECT_EQ(VQUniqueTimeNumber().size(), 12);
}

TEST(HexToInt, TakesTheLastEightDigitsOrNothing) {
    // Of nine digits the first is dropped, and one wrong character makes the whole result 0.
    for (const auto& [text, value] :
         {std::pair("0A1b", 2587u), {"ff", 255u}, {"", 0u}, {"1g", 0u}, {"123456789", 0x23456789u}})
        EXPECT_EQ(VQHexToInt(text), value) << text;
}
