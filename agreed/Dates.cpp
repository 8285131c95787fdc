/*
 * Converts between seconds since 1970, calendar fields in local time, and text. Parsing ends in
 * one of the two `SetTime` functions, which fill all fields together. One derives the fields from
 * the time, the other derives the time and keeps the fields as given.
 */
#include "agreed/Dates.h"

#include <QDateTime>
#include <algorithm>
#include <cstdio>
#include <ctime>

#include "platform/Clock.h"

using namespace Qt::StringLiterals;

namespace lorimel {

// The reset comes first, so a time that cannot be converted leaves all fields 0.
int64_t VQDateTime::SetTime(int64_t newTime) {
    *this = {};
    tm fields;
    if (!localtime_r(&newTime, &fields)) return 0;
    time = newTime;
    year = fields.tm_year + 1900;
    month = fields.tm_mon + 1;
    day = fields.tm_mday;
    weekday = fields.tm_wday;
    yearDay = fields.tm_yday;
    hour = fields.tm_hour;
    minute = fields.tm_min;
    second = fields.tm_sec;
    return time;
}

// mktime moves impossible dates on, but only the time, weekday and day of the year follow it. 30
// February 2023 keeps month 2 and day 30, while the time and weekday are those of Thursday, 2
// March.
int64_t VQDateTime::SetTime(int newYear, int newMonth, int newDay, int newHour, int newMinute,
                            int newSecond) {
    tm fields = {};
    fields.tm_year = newYear - 1900;
    // Month 0, as from a text with just a year, is converted as January, though the field stays 0.
    fields.tm_mon = std::max(newMonth, 1) - 1;
    fields.tm_mday = newDay;
    fields.tm_hour = newHour;
    fields.tm_min = newMinute;
    fields.tm_sec = newSecond;
    // Lets mktime find out whether summer time applies on that day.
    fields.tm_isdst = -1;
    const time_t converted = mktime(&fields);

    time = converted == -1 ? 0 : converted;
    year = newYear;
    month = newMonth;
    day = newDay;
    weekday = fields.tm_wday;
    yearDay = fields.tm_yday;
    hour = newHour;
    minute = newMinute;
    second = newSecond;
    return time;
}

int64_t VQDateTime::SetNow() {
    return SetTime(Clock::now().toSecsSinceEpoch());
}

int64_t VQDateTime::ParseDate(std::string_view text) {
    unsigned fields[3] = {};
    // sscanf needs a closing zero, which a view may lack, hence the copy. It stops at the first
    // mismatch and leaves the other fields 0: "2024-03" gives day 0, whose time is that of 29
    // February.
    std::sscanf(std::string(text).c_str(), "%4u-%2u-%2u", &fields[0], &fields[1], &fields[2]);
    return SetTime(int(fields[0]), int(fields[1]), int(fields[2]), 0, 0, 0);
}

int64_t VQDateTime::ParseDateTime(std::string_view text) {
    unsigned fields[6] = {};
    std::sscanf(std::string(text).c_str(), "%4u-%2u-%2u %2u:%2u:%2u", &fields[0], &fields[1], &fields[2],
                &fields[3], &fields[4], &fields[5]);
    return SetTime(int(fields[0]), int(fields[1]), int(fields[2]), int(fields[3]), int(fields[4]),
                   int(fields[5]));
}

int64_t VQDateTime::ParseInternetDate(std::string_view text) {
    QString date = QString::fromLatin1(text.data(), qsizetype(text.size())).trimmed();
    // Gives the parser a numeric offset in place of the zone's name.
    if (date.endsWith("GMT"_L1) || date.endsWith("UTC"_L1)) date.replace(date.size() - 3, 3, "+0000"_L1);
    const QDateTime parsed = QDateTime::fromString(date, Qt::RFC2822Date);
    return parsed.isValid() ? SetTime(parsed.toSecsSinceEpoch()) : SetNow();
}

std::string VQDateTime::FormatDate() const {
    // Enough for any values: three ints of up to 11 characters, two dashes and the closing zero
    // make 36.
    char text[40];
    std::snprintf(text, sizeof text, "%04d-%02d-%02d", year, month, day);
    return text;
}

std::string VQDateTime::FormatDateTime() const {
    char text[40];
    std::snprintf(text, sizeof text, " %02d:%02d:%02d", hour, minute, second);
    return FormatDate() + text;
}

} // namespace lorimel
