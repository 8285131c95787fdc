/*
 * Collects up to six runs of digits, whatever stands between them, and prints them as a date, with
 * the time only when all six are there: "2019-03-07 14:05" gives "2019-03-07".
 */
#include "tags/TagDates.h"

#include <algorithm>
#include <charconv>
#include <cstdio>
#include <iterator>

#include "text/Characters.h"

namespace lorimel {

std::string VQDateNormalize(std::string_view text) {
    int numbers[6], count = 0;
    const char *position = text.data(), *end = position + text.size();
    while (count < 6 && (position = std::find_if(position, end, isDigitByte)) != end) {
        int& number = numbers[count++];
        const auto result = std::from_chars(position, end, number);
        // A number too large for int is not stored by from_chars; 9999 is then cut to the largest
        // allowed below.
        if (result.ec != std::errc()) number = 9999;
        position = result.ptr;
    }
    // "07.03.2019" begins with no year.
    if (count < 3 || numbers[0] < 1000 || numbers[1] == 0 || numbers[2] == 0) return {};

    static constexpr int largest[] = {9999, 12, 31, 23, 59, 59};
    // Too large numbers are lowered, not refused: "2019-13-40" becomes "2019-12-31".
    for (int i = 0; i < count; ++i) numbers[i] = std::min(numbers[i], largest[i]);
    char date[24];
    const int length =
        count == 6 ? std::snprintf(date, sizeof date, "%04i-%02i-%02iT%02i:%02i:%02iZ", numbers[0],
                                   numbers[1], numbers[2], numbers[3], numbers[4], numbers[5])
                   : std::snprintf(date, sizeof date, "%04i-%02i-%02i", numbers[0], numbers[1], numbers[2]);
    return {date, std::size_t(length)};
}

} // namespace lorimel
