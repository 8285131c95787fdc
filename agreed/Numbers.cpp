/*
 * Makes running numbers and time-based ones, reads hexadecimal text and formats text as printf
 * does. Both counters are atomic, so threads get distinct values until 32 bits wrap round.
 */
#include "agreed/Numbers.h"

#include <algorithm>
#include <atomic>
#include <cstdarg>
#include <cstdio>
#include <cstdlib>

#include "platform/Clock.h"

namespace lorimel {

std::uint32_t VQCounterNext() {
    static std::atomic<std::uint32_t> counter = 0;
    return ++counter;
}

std::string VQUniqueTimeNumber(std::int64_t time, std::uint32_t serial) {
    static std::atomic<std::uint32_t> counter = 0;
    if (time == 0) time = Clock::now().toSecsSinceEpoch();
    if (serial == 0) serial = ++counter;
    // The remainder keeps the serial at two digits: time 5 with serial 100 gives "000000000501".
    return VQStringAssignFormat("%010lld%02u", static_cast<long long>(time), serial % 99);
}

std::uint32_t VQHexToInt(std::string_view text) {
    if (text.find_first_not_of("0123456789abcdefABCDEF") != text.npos) return 0;
    // "123456789A" skips two digits and is read as 3456789A; the maximum keeps a shorter text from
    // wrapping below zero.
    const std::size_t ignored = std::max<std::size_t>(text.size(), 8) - 8;
    return std::uint32_t(std::strtoul(std::string(text.substr(ignored)).c_str(), nullptr, 16));
}

std::string VQStringAssignFormat(const char* format, ...) {
    va_list arguments, again;
    va_start(arguments, format);
    // Measuring the length uses up the first list, so the writing needs a copy.
    va_copy(again, arguments);
    const int length = std::vsnprintf(nullptr, 0, format, arguments);
    std::string text(std::max(length, 0), '\0');
    std::vsnprintf(text.data(), text.size() + 1, format, again);
    va_end(again);
    va_end(arguments);
    return text;
}

} // namespace lorimel
