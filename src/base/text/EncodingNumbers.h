#pragma once

#include <cstdint>

namespace lorimel {

// Encodings have numbers in reports of use: those of an NSStringEncoding (11 is Windows Cyrillic), or else
// those of a CFStringEncoding with a minus sign (-0x0A02 is KOI8-R). 0 and null: unknown.
std::int32_t numberOfEncoding(const char* name);
const char* encodingOfNumber(std::int32_t number);

} // namespace lorimel
