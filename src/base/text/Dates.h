#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace lorimel {

// A year in which a song may have come out: 1920 up to ten years from now.
bool VQYearIsPlausible(int year);

// "31.12.99" or "31.12.1999", with any separators.
bool VQDateStringIsDate(std::string_view text);

namespace VQByteSize {

// "1.5 Kb", the same in every language.
std::string Format(uint64_t bytes);

} // namespace VQByteSize

} // namespace lorimel
