#pragma once

#include <QString>

namespace lorimel {

// Mends a text whose bytes were once taken for ISO Latin-1, or UTF-8 for Windows-1252: reads them again in
// the given encoding, "KOI8-R" for example. The text comes back as it is when that cannot be done.
QString textReadAgain(const QString& text, const char* encoding);

// The first value of a tag text that holds several.
QString VQNSStringFirstValue(const QString& text);

} // namespace lorimel
