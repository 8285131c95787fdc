/*
 * Checks whether a year or a text can pass as a date, and writes byte counts with a fitting unit.
 */
#include "text/Dates.h"

#include <QDate>
#include <charconv>

#include "platform/Clock.h"
#include "text/Characters.h"

namespace lorimel {

bool VQYearIsPlausible(int year) {
    // Read once, so the upper limit stays the same while the program runs.
    static const int currentYear = Clock::now().date().year();
    return year >= 1920 && year <= currentYear + 10;
}

bool VQDateStringIsDate(std::string_view text) {
    if (text.size() != 8 && text.size() != 10) return false;
    // Only the shape counts: "99.99.99" passes too.
    for (size_t i = 0; i < text.size(); ++i)
        if (i != 2 && i != 5 && !isDigitByte(text[i])) return false;
    return true;
}

std::string VQByteSize::Format(uint64_t bytes) {
    struct Unit {
        const char* name;
        double size;
        int decimals;
    };
    static constexpr Unit units[] = {
        {" Tb", 0x1p40, 3}, {" Gb", 0x1p30, 2}, {" Mb", 0x1p20, 1}, {" Kb", 0x1p10, 1}};
    // The largest unit comes first, and the first that fits is taken: 5767168 is below 1 Gb and
    // gives "5.5 Mb", 1023 falls through to bytes.
    for (const Unit& unit : units) {
        if (double(bytes) < unit.size) continue;
        char text[40]; // to_chars writes a point in every language
        const auto end = std::to_chars(text, text + sizeof text, double(bytes) / unit.size,
                                       std::chars_format::fixed, unit.decimals);
        return std::string(text, end.ptr) + unit.name;
    }
    return std::to_string(bytes) + " bytes";
}

} // namespace lorimel
