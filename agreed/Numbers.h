#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace lorimel {

// 1, 2, 3, ... for the whole process.
std::uint32_t VQCounterNext();

// Ten digits of seconds since 1970 and two of a running number; 0 stands for now and for the next number.
std::string VQUniqueTimeNumber(std::int64_t time = 0, std::uint32_t serial = 0);

// The last eight digits count; 0 when anything else is in the text.
std::uint32_t VQHexToInt(std::string_view text);

std::string VQStringAssignFormat(const char* format, ...) __attribute__((format(printf, 1, 2)));

} // namespace lorimel
