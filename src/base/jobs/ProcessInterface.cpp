/*
 * Formats printf-style texts on the stack before handing them to the virtual setters, and waits in
 * short slices between stop tests. The view passed to a setter points into that buffer, so an
 * override that keeps the text must copy it.
 */
#include "jobs/ProcessInterface.h"

#include <algorithm>
#include <cstdarg>
#include <cstdio>

#include "platform/Clock.h"
#include "text/TextEncoding.h"

namespace lorimel {

namespace {

constexpr std::size_t formatSize = 8192;

std::string_view formatInto(char (&buffer)[formatSize], const char* format, va_list arguments) {
    // Returns the length of the whole text even when it was cut: for 9,000 bytes the buffer holds
    // 8,191, and a character split at the end is dropped.
    const int length = std::vsnprintf(buffer, formatSize, format, arguments);
    if (length < 0) return {};
    const std::string_view text(buffer, std::min<std::size_t>(length, formatSize - 1));
    return text.size() == std::size_t(length) ? text : text.substr(0, VQUTF8ValidPrefixLength(text));
}

} // namespace

void VQProcessInterface::messageFormat(int kind, const char* format, ...) {
    char buffer[formatSize];
    va_list arguments;
    va_start(arguments, format);
    setMessage(formatInto(buffer, format, arguments), kind);
    va_end(arguments);
}

void VQProcessInterface::statusFormat(const char* format, ...) {
    char buffer[formatSize];
    va_list arguments;
    va_start(arguments, format);
    setStatus(formatInto(buffer, format, arguments));
    va_end(arguments);
}

// 250 ms are slept as 100, 100 and 50, with a stop test before each and after the last.
VQWaitResult VQProcessInterfaceStd::wait(std::uint32_t ms) {
    constexpr std::uint32_t slice = 100;
    while (!isStopRequested()) {
        if (ms == 0) return VQWaitResult::Done;
        const std::uint32_t step = std::min(ms, slice);
        Clock::sleep(step);
        ms -= step;
    }
    return VQWaitResult::Stopped;
}

} // namespace lorimel
