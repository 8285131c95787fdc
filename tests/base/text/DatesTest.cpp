/*
 * Checks which years and date strings are accepted and how byte sizes are printed, whatever the
 * locale of the process.
 */
#include "text/Dates.h"

#include <gtest/gtest.h>

#include <QDate>
#include <clocale>

using namespace lorimel;

TEST(Dates, PlausibleYears) {
    // The upper bound moves with the calendar: ten years ahead passes, eleven does not.
    const int thisYear = QDate::currentDate().year();
    for (const int year : {1920, 2000, thisYear + 10}) EXPECT_TRUE(VQYearIsPlausible(year)) << year;
    for (const int year : {-1, 1919, thisYear + 11}) EXPECT_FALSE(VQYearIsPlausible(year)) << year;

    for (const char* text : {"31.12.99", "31.12.1999", "31x12y99"})
        EXPECT_TRUE(VQDateStringIsDate(text)) << text;
    // The last text has a byte outside ASCII where a digit belongs.
    for (const char* text : {"", "1999-12-31", "31.12.199", "31.12.9\xb9"})
        EXPECT_FALSE(VQDateStringIsDate(text)) << text;
}

TEST(Dates, SizesHaveAPointInEveryLanguage) {
    // Copied, because a later setlocale() may overwrite the string it returned.
    const std::string before = std::setlocale(LC_ALL, nullptr);
    std::setlocale(LC_ALL, "de_DE.UTF-8"); // where it is installed
    // The unit is chosen before rounding: 1,048,575 bytes are still below 1 Mb and print as
    // "1024.0 Kb". Gb and Tb get two and three decimals.
    for (const auto& [size, text] : std::initializer_list<std::pair<uint64_t, const char*>>{
             {0, "0 bytes"},
             {1023, "1023 bytes"},
             {1536, "1.5 Kb"},
             {(1 << 20) - 1, "1024.0 Kb"},
             {1 << 20, "1.0 Mb"},
             {1 << 30, "1.00 Gb"},
             {1ull << 40, "1.000 Tb"},
         })
        EXPECT_EQ(VQByteSize::Format(size), text);
    std::setlocale(LC_ALL, before.c_str());
}
