#pragma once

#include <string_view>
#include <vector>

#include "text/WordList.h"

namespace lorimel {

// What names consist of.

struct VQTokenList : std::vector<VQToken> {
    // Letters, digits and punctuation make words, all else stands between them. False without any word.
    bool SplitWords(std::string_view text);

    // Cuts at " - ", with underscores as blanks, but not inside brackets or quotes. True with more than two
    // parts.
    bool SplitDashParts(std::string_view text);
};

// Spaces around the text do not count.
bool VQTextIsDigitsOrPunctuation(std::string_view text);

// A number below 9999 that no song is from.
bool VQYearIsImplausible(int value);

} // namespace lorimel
