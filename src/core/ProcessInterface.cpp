/*
 * Formats messages and statuses into a buffer of fixed size, and supplies the standard waits.
 * Waits for a time or a pipe event are cut into slices so that a stop request is noticed soon,
 * while a wait for descriptors is a single call to the descriptor waiter.
 */
#include "core/ProcessInterface.h"

#include <algorithm>
#include <chrono>
#include <cstdarg>
#include <cstdio>
#include <thread>

#include "core/TextEncoding.h"

namespace {

constexpr std::size_t formatSize = 8192;

// vsnprintf() returns the length the whole text would have. For 9000 bytes, 8191 are kept, and
// then any character cut in two at the end is dropped, so that the text stays valid UTF-8.
std::string_view formatInto(char (&buffer)[formatSize], const char* format, va_list arguments) {
    const int length = std::vsnprintf(buffer, formatSize, format, arguments);
    if (length < 0) return {};
    const std::string_view text(buffer, std::min<std::size_t>(length, formatSize - 1));
    return text.size() == std::size_t(length) ? text : text.substr(0, VQUTF8ValidPrefixLength(text));
}

// Spends the time in slices of at most 300 ms, with a look at the stop test around each.
template <typename Spend>
VQWaitResult waitInSlices(VQProcessInterface& process, std::uint32_t ms, Spend spend) {
    constexpr std::uint32_t slice = 300;
    // 700 ms become steps of 300, 300 and 100. With 0 ms there is still one step of 0. A step is
    // never larger than what is left, so the unsigned rest cannot wrap around.
    do {
        if (process.isStopRequested()) return VQWaitResult::Stopped;
        const std::uint32_t step = std::min(ms, slice);
        spend(step);
        ms -= step;
    } while (ms > 0);
    return process.isStopRequested() ? VQWaitResult::Stopped : VQWaitResult::Done;
}

} // namespace

void VQProcessInterface::messageFormat(int kind, const char* format, ...) {
    char buffer[formatSize];
    va_list arguments;
    va_start(arguments, format);
    // The text points into the local buffer, so a setMessage() that keeps it has to copy it. The
    // same holds for setStatus() below.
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

VQWaitResult VQProcessInterfaceStd::wait(std::uint32_t ms) {
    return waitInSlices(
        *this, ms, [](std::uint32_t step) { std::this_thread::sleep_for(std::chrono::milliseconds(step)); });
}

VQWaitResult VQProcessInterfaceStd::wait(VQPipeEvent& event, std::uint32_t ms) {
    return waitInSlices(*this, ms, [&](std::uint32_t step) { event.wait(step); });
}

VQWaitResult VQProcessInterfaceStd::wait(const VQDescriptorSet& descriptors, std::uint32_t ms) {
    return VQDescriptorWaiter::select(descriptors, ms) ? VQWaitResult::Done : VQWaitResult::TimedOut;
}
