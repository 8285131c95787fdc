#pragma once

#include <string>
#include <string_view>

namespace lorimel {

// Clean-ups of names taken from files, lists and users.

// Takes blanks off both ends and makes one space of every run of blanks inside.
std::string VQTextTrim(std::string_view text, bool keepLineBreaks = false);

// "Title" for "03 - Title". Numbers that belong to the name stay: "80s Hits", "2Pac", "4th of July".
std::string VQTextStripLeadingNumber(std::string_view text);

// The same, but every number stays.
std::string withoutSignsAround(std::string_view text);

// Whether a letter stands anywhere but at the very end.
bool VQTextHasLetter(std::string_view text);

// Writes every separator of artist and title as " - ", and "&" between spaces too.
std::string VQTextUnifySeparators(std::string_view text);

std::string VQTextUnderscoresToSpaces(std::string_view text);

} // namespace lorimel
