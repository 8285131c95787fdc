#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace lorimel {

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
