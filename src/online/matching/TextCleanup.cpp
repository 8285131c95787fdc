/*
 * Rids names of track numbers, stray signs, underscores and uneven blanks, and gives separators
 * one form. Both functions that strip share one template, which trims, asks for a letter, swaps
 * underscores and then cuts the front and the back; they differ only in how they measure the
 * number in front. A name with no letter before its last character comes back merely trimmed, so
 * "1999" survives. No state is kept between calls.
 */
#include "matching/TextCleanup.h"

#include <algorithm>

#include "text/Characters.h"
#include "text/TextEncoding.h"
#include "text/Unicode.h"

namespace lorimel {

namespace {

bool beginsWithLetter(std::string_view text) {
    // Four bytes hold the longest character of UTF-8, so the cut never splits the first one, and
    // no other is looked at.
    constexpr std::size_t longestCharacter = 4;
    if (text.empty()) return false;
    if (isASCIIText(text.substr(0, 1))) return isLetterByte(text[0]);
    const std::u32string characters = VQStringUTF8ToUTF32(text.substr(0, longestCharacter));
    return !characters.empty() && VQCharacterSet(kVQCharacterSetLetters).Contains(characters[0]);
}

// Whether the digits in front of `rest` belong to the name: "80s", "4th", "1, 2, 3".
bool keepsNumber(std::string_view text, std::size_t restStart) {
    const std::string rest = asLowerCase(text.substr(restStart, 2));
    const bool isInWord = text[restStart - 1] != ' ';
    if (isInWord && (rest.starts_with('s') || rest == "th" || rest == "rd")) return true;
    return std::string_view(",([{").find(rest[0]) != std::string_view::npos;
}

// Where the name begins behind a track number. A number that a letter follows directly is a part of the name
// ("2Pac", "10cc") unless a zero leads it ("01Intro").
std::size_t lengthOfLeadingNumber(std::string_view text) {
    const std::size_t end = text.find_first_not_of("0123456789 ");
    if (end == 0 || end == text.npos) return 0;
    if (text[end - 1] != ' ' && beginsWithLetter(text.substr(end))) {
        // Of several numbers only the last touches the letter: in "07 2Pac" end is 4 and start 3,
        // which leaves "2Pac". A zero in front goes on to keepsNumber, which still saves "00s".
        const std::size_t start = text.find_last_of(' ', end) + 1;
        if (text[start] != '0') return start;
    }
    return keepsNumber(text, end) ? 0 : end;
}

} // namespace

std::string VQTextTrim(std::string_view text, bool keepLineBreaks) {
    text = trimBlanks(text);
    if (!keepLineBreaks) return VQStringCollapseSpaces(text);
    std::string trimmed;
    while (!text.empty()) {
        const std::size_t lineEnd = std::min(text.find_first_of("\r\n"), text.size());
        trimmed += VQStringCollapseSpaces(text.substr(0, lineEnd));
        // Copies the break itself, so "\r\n" passes as two breaks with an empty line between them
        // and comes out unchanged.
        trimmed += text.substr(lineEnd, 1);
        text.remove_prefix(std::min(lineEnd + 1, text.size()));
    }
    return trimmed;
}

namespace {

template <typename LengthOfNumber>
std::string strip(std::string_view text, LengthOfNumber lengthOfNumber) {
    std::string trimmed = VQTextTrim(text);
    if (!VQTextHasLetter(trimmed)) return trimmed;
    // Has to come before the number is measured: in "03_-_Title" the first underscore would end
    // the number, and the signs cut below do not include it.
    if (trimmed.find('_') != trimmed.npos) trimmed = VQTextTrim(VQTextUnderscoresToSpaces(trimmed));

    const std::size_t start = trimmed.find_first_not_of("\t\n\r-=.?!@#$%^&*+, ", lengthOfNumber(trimmed));
    if (start == trimmed.npos) return trimmed;
    if (start > 0) trimmed.erase(0, start);
    // Unlike the front, the end keeps ".", "?", "!" and "*", so "Help!" stays whole.
    const std::size_t last = trimmed.find_last_not_of("\t\n\r-=@#$%^&+, ");
    if (last != trimmed.npos && last > 0) trimmed.resize(last + 1);
    return trimmed;
}

} // namespace

std::string VQTextStripLeadingNumber(std::string_view text) {
    return strip(text, lengthOfLeadingNumber);
}

std::string withoutSignsAround(std::string_view text) {
    return strip(text, [](std::string_view) { return std::size_t(0); });
}

// By this count "4U" has no letter, and strip leaves its number alone. Emptiness is tested first
// because size() - 1 would wrap around at 0.
bool VQTextHasLetter(std::string_view text) {
    if (isASCIIText(text))
        return !text.empty() && std::ranges::any_of(text.substr(0, text.size() - 1), isLetterByte);
    const VQCharacterSet letters(kVQCharacterSetLetters);
    const std::u32string characters = VQStringUTF8ToUTF32(text);
    return !characters.empty() && std::any_of(characters.begin(), characters.end() - 1,
                                              [&](char32_t c) { return letters.Contains(c); });
}

std::string VQTextUnifySeparators(std::string_view text) {
    constexpr std::string_view longDash = "—", dash = " - ", ampersand = " & ";
    std::string unified;
    const auto separate = [&](std::string_view separator) {
        // A second sign in a row adds nothing: "A -- B" becomes "A - B", and the last branch below
        // drops the blank behind.
        if (unified.ends_with(separator)) return;
        if (unified.ends_with(' ')) unified.pop_back();
        unified += separator;
    };
    while (!text.empty()) {
        const char c = text[0];
        const bool isLongDash = text.starts_with(longDash);
        text.remove_prefix(isLongDash ? longDash.size() : 1);
        if (isLongDash || c == '/' || c == '|' || c == '\\') {
            separate(dash);
        } else if (c == '&') {
            separate(ampersand);
        } else if (c == '-' || c == '=') {
            // A dash inside a word separates nothing.
            if (unified.ends_with(' ') || text.starts_with(' '))
                separate(dash);
            else
                unified += '-';
        } else if (c != ' ' || !unified.ends_with(' ')) {
            unified += c;
        }
    }
    return unified;
}

std::string VQTextUnderscoresToSpaces(std::string_view text) {
    return VQStrReplaceChar(text, '_', ' ');
}

} // namespace lorimel
