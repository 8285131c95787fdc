#pragma once

#include <QString>
#include <cstdint>

namespace lorimel {

// Mends a text whose bytes were once taken for ISO Latin-1, or UTF-8 for Windows-1252: reads them again in
// the given encoding. The text comes back as it is when that cannot be done.
//
// The encoding is an NSStringEncoding (11 is Windows Cyrillic) or a CFStringEncoding with a minus sign
// (-0x0A02 is KOI8-R).
QString VQStringEncodingRoundTrip(const QString& text, std::int64_t encoding);

// The first value of a tag text that holds several.
QString VQNSStringFirstValue(const QString& text);

} // namespace lorimel
