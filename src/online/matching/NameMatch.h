#pragma once

#include <initializer_list>
#include <string>
#include <string_view>
#include <vector>

namespace lorimel {

// When two names of artists, albums, titles or genres mean the same thing.

enum StringStripFlags : unsigned {
    StringStripPunctuation = 1,
    StringStripTrailingDigits = 2,
    StringStripLeadingDigits = 4,
};
enum StringNormalizeFlags : unsigned {
    StringKeepLeadingDigits = 1,
    StringKeepTrailingDigits = 2,
    StringKeepBrackets = 4,
    StringKeepMarks = 8,
};
enum StringMatchFlags : unsigned {
    StringMatchExact = 0, // but for the case of ASCII letters
    StringMatchNormalized = 1,
    StringMatchLoose = 2, // beginnings, parts and names of like length that differ little
    StringMatchStripLeadingDigits = 4,
    StringMatchStripTrailingDigits = 8,

    StringMatchSame = 9,      // the usual test for the same name
    StringMatchRelated = 255, // the loosest one
};
bool VQStringMatchFuzzy(std::string_view a, std::string_view b, unsigned matchFlags);

// The form in which names are compared: without case, accents, blanks, punctuation, brackets at the end, the
// letter s and "the" or "and". Empty when nothing is left.
std::string VQStringMatchNormalize(std::string_view name, unsigned normalizeFlags = 0);

// The same for several texts as one key of a cache.
std::string VQStringMatchKey(std::initializer_list<std::string_view> texts, unsigned normalizeFlags = 0);

// 1 for equal texts; 0.8 and above counts as alike.
double VQStringSimilarity(std::string_view a, std::string_view b);

// Whether the text is empty, blank or "-", the mark of an empty field.
bool hasNoValue(std::string_view text);

// Whether a name says nothing: "Track 07", "Unknown", "Various Artists", "A".
bool VQStringIsPlaceholderName(std::string_view name);

// "!!!" and "+/-" are bands; "???" and "---" stand for a name that nobody knows.
bool isNameOfSigns(std::string_view name);

// The form in which a name is searched for; `variants` receives every form worth a search, the best first.
std::string VQStringMatchVariants(std::string_view name, unsigned stripFlags,
                                  std::vector<std::string>* variants = nullptr);

// The parts of "Artist: Title / Other", without punctuation around them. Nothing in brackets or quotes
// separates.
std::vector<std::string> VQStringSplitParts(std::string_view text);

// "Song" for "Song (Live) [Remastered]".
std::string VQStringStripBracketed(std::string_view text);

// Takes blanks off both ends, and what the flags name. A view into the text.
std::string_view VQStringStripPunctuation(std::string_view text, unsigned stripFlags);

} // namespace lorimel
