#include "agreed/Dates.h"

#include <gtest/gtest.h>

#include <ctime>

using namespace lorimel;

TEST(AgreedDates, AreReadAndWritten) {
    VQDateTime date;
    const int64_t time = date.ParseDateTime("2024-03-05 12:30:01");
    EXPECT_EQ(date.FormatDateTime(), "2024-03-05 12:30:01");
    EXPECT_EQ(date.weekday, 2);
    EXPECT_EQ(VQDateTime(time).FormatDateTime(), "2024-03-05 12:30:01");
    EXPECT_EQ(time - date.ParseDate("2024-03-05"), 12 * 3600 + 30 * 60 + 1);

    // Only the year is read; the day before the first one is the last of the year before.
    const int64_t lastDay = date.ParseDate("20240305");
    EXPECT_EQ(date.FormatDate(), "2024-00-00");
    EXPECT_EQ(VQDateTime(lastDay).FormatDate(), "2023-12-31");

    for (const char* text : {"Tue, 05 Mar 2024 12:30:00 GMT", "Tue, 05 Mar 2024 18:00:00 +0530"})
        EXPECT_EQ(date.ParseInternetDate(text), 1'709'641'800) << text;
    EXPECT_NEAR(double(date.ParseInternetDate("no date")), double(std::time(nullptr)), 60);
}
