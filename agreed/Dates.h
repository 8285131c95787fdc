#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace lorimel {

// A moment as a calendar shows it here. All fields are 0 when there is none.
struct VQDateTime {
    int64_t time = 0; // seconds since 1970
    int year = 0, month = 0, day = 0;
    int weekday = 0; // 0 is Sunday
    int yearDay = 0; // 0 is 1 January
    int hour = 0, minute = 0, second = 0;

    VQDateTime() = default;
    explicit VQDateTime(int64_t time) { SetTime(time); }

    // All of them return the time. Fields are kept as given, even when the calendar has no such day.
    int64_t SetTime(int64_t time);
    int64_t SetTime(int year, int month, int day, int hour, int minute, int second);
    int64_t SetNow();

    // "2024-03-05" and "2024-03-05 12:30:00". What is missing at the end counts as 0.
    int64_t ParseDate(std::string_view text);
    int64_t ParseDateTime(std::string_view text);
    std::string FormatDate() const;
    std::string FormatDateTime() const;

    // "Tue, 05 Mar 2024 12:30:00 +0200", as mail and web servers write it. The present when it is no date.
    int64_t ParseInternetDate(std::string_view text);
};

} // namespace lorimel
