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

// A year in which a song may have come out: 1920 up to ten years from now.
bool VQYearIsPlausible(int year);

// A number that looks like a year but is no plausible one.
bool VQYearIsImplausible(int value);

// "31.12.99" or "31.12.1999", with any separators.
bool VQDateStringIsDate(std::string_view text);

namespace VQByteSize {

// "1.5 Kb", the same in every language.
std::string Format(uint64_t bytes);

} // namespace VQByteSize

// The version of the desktop that the program was designed for. Everything it asks for is there.
namespace VQSystemVersion {

inline constexpr int Major = 11, Minor = 0, Patch = 0;

constexpr bool IsAtLeast(int major, int minor) {
    return major < Major || (major == Major && minor <= Minor);
}

std::string GetString();

} // namespace VQSystemVersion

} // namespace lorimel
