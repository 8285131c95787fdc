#pragma once

#include <QString>
#include <string>
#include <string_view>

namespace lorimel {

// Case, folding and normalisation of whole texts, the same whatever the user's language. `QString`
// does the rest.

std::string VQStringUnicodeLowercase(std::string_view text);

// Without accents and differences of width; capital letters stay. Only Latin, Greek and Cyrillic letters
// lose their marks: in other scripts a mark makes another letter.
std::string VQStringUnicodeFold(std::string_view text);
QString VQStringUnicodeFold(const QString& text);

// Typographic quotes and dashes become those of the keyboard, and every character takes its plainest form.
std::string VQStringUnicodeNormalize(std::string_view text);
QString VQNSStringNormalize(const QString& text);

// The first character of the upper-case form.
char32_t VQCharToUpperUnicode(char32_t character);

// Puts the first letter of each word into upper case and leaves the others.
std::string VQStringCapitalizeWords(std::string_view text);

} // namespace lorimel
