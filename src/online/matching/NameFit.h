#pragma once

#include <string>
#include <string_view>

namespace lorimel {

// How well a name that a service knows fits the one in the tags of a song, which may be misspelt or cut off.
enum class NameFit {
    Other,
    Alike, // a few letters differ, or the end is missing
    Same,  // but for accents, punctuation and remarks in brackets
    Very,  // but for case and typography
};
NameFit nameFit(std::string_view known, std::string_view wanted);

// "Hits 2" and "Hits 3", "Part II" and "Part IV", "Hits 2" and "Hits"; but neither "Hits" and "Hits (2009
// Remaster)" nor "Hits" and "Hits [Disc 2]".
bool haveOtherNumbers(std::string_view a, std::string_view b);

// Each has a number that the other one lacks: "Symphony No. 5" and "Symphony No. 9, Op. 125".
bool haveContraryNumbers(std::string_view a, std::string_view b);

// In nothing else, and perhaps not even in these: "1998 - Night Tides [Disc 2]" and "Night Tides".
bool differInYearOrDisc(std::string_view a, std::string_view b);

// As misspelt names do.
bool differInFewLetters(std::string_view a, std::string_view b);

// The text without case, typography and underscores.
std::string plainName(std::string_view name);

} // namespace lorimel
