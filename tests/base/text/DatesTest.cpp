#include "text/Dates.h"

#include <gtest/gtest.h>

#include <QDate>
#include <clocale>
#include <ctime>

using namespace lorimel;

TEST(Dates, AreReadAndWritten) {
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

TEST(Dates, PlausibleYears) {
    const int thisYear = QDate::currentDate().year();
    for (const int year : {1920, 2000, thisYear + 10}) EXPECT_TRUE(VQYearIsPlausible(year)) << year;
    for (const int year : {-1, 1919, thisYear + 11}) EXPECT_FALSE(VQYearIsPlausible(year)) << year;
    for (const int value : {1, 1919, 9998}) EXPECT_TRUE(VQYearIsImplausible(value)) << value;
    for (const int value : {0, 2000, 9999}) EXPECT_FALSE(VQYearIsImplausible(value)) << value;

    for (const char* text : {"31.12.99", "31.12.1999", "31x12y99"})
        EXPECT_TRUE(VQDateStringIsDate(text)) << text;
    for (const char* text : {"", "1999-12-31", "31.12.199", "31.12.9\xb9"})
        EXPECT_FALSE(VQDateStringIsDate(text)) << text;
}

TEST(Dates, SizesHaveAPointInEveryLanguage) {
    const std::string before = std::setlocale(LC_ALL, nullptr);
    std::setlocale(LC_ALL, "de_DE.UTF-8"); // where it is installed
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

TEST(Dates, TheSystemIsTheOneTheProgramWasMadeFor) {
    EXPECT_TRUE(VQSystemVersion::IsAtLeast(10, 14));
    EXPECT_FALSE(VQSystemVersion::IsAtLeast(11, 1));
    EXPECT_EQ(VQSystemVersion::GetString(), "11.0.0");
}
