/*
 * Sorts characters into sets by their Unicode category and does simple work on byte strings. The
 * byte functions fold only A to Z and count bytes up to 32 as blank, so the bytes of longer UTF-8
 * characters pass through unchanged. VQTextIsDigitsSpacesOrPunctuation joins both halves: it trims
 * bytes first and then tests whole characters.
 */
#include "text/Characters.h"

#include <QChar>
#include <algorithm>

#include "text/TextEncoding.h"

namespace lorimel {

namespace {

// One bit for each category, so that a set is a mask and membership a single "and". Qt's
// categories number fewer than 32 and fit.
constexpr std::uint32_t bit(QChar::Category category) {
    return 1U << category;
}

constexpr std::uint32_t letters = bit(QChar::Letter_Uppercase) | bit(QChar::Letter_Lowercase) |
                                  bit(QChar::Letter_Titlecase) | bit(QChar::Letter_Modifier) |
                                  bit(QChar::Letter_Other) | bit(QChar::Mark_NonSpacing) |
                                  bit(QChar::Mark_SpacingCombining) | bit(QChar::Mark_Enclosing);
constexpr std::uint32_t digits = bit(QChar::Number_DecimalDigit);
constexpr std::uint32_t numbers = digits | bit(QChar::Number_Letter) | bit(QChar::Number_Other);
constexpr std::uint32_t punctuation = bit(QChar::Punctuation_Connector) | bit(QChar::Punctuation_Dash) |
                                      bit(QChar::Punctuation_Open) | bit(QChar::Punctuation_Close) |
                                      bit(QChar::Punctuation_InitialQuote) |
                                      bit(QChar::Punctuation_FinalQuote) | bit(QChar::Punctuation_Other);
constexpr std::uint32_t spaces = bit(QChar::Separator_Space);
constexpr std::uint32_t lineSeparators = bit(QChar::Separator_Line) | bit(QChar::Separator_Paragraph);

} // namespace

std::string asLowerCase(std::string_view text) {
    std::string lower(text);
    std::transform(lower.begin(), lower.end(), lower.begin(), VQCharToLower);
    return lower;
}

bool equalsIgnoringCase(std::string_view a, std::string_view b) {
    // Given both ends, std::equal also compares the lengths: a mere beginning is not equal.
    return std::equal(a.begin(), a.end(), b.begin(), b.end(),
                      [](char x, char y) { return VQCharToLower(x) == VQCharToLower(y); });
}

std::optional<std::size_t> VQStrCaseStr(std::string_view text, std::string_view pattern) {
    // std::search would find an empty pattern at 0.
    if (pattern.empty()) return std::nullopt;
    const auto found = std::search(text.begin(), text.end(), pattern.begin(), pattern.end(),
                                   [](char x, char y) { return VQCharToLower(x) == VQCharToLower(y); });
    if (found == text.end()) return std::nullopt;
    return found - text.begin();
}

// The result points into the caller's text and is valid only as long as that is.
std::string_view trimBlanks(std::string_view text) {
    while (!text.empty() && VQIsSpaceOrControl(text.back())) text.remove_suffix(1);
    while (!text.empty() && VQIsSpaceOrControl(text.front())) text.remove_prefix(1);
    return text;
}

std::string_view withoutQuotes(std::string_view text) {
    constexpr std::string_view quotes = "\"'";
    // If there are only quotes, find_first_not_of gives npos, which is cut to the size and leaves
    // an empty text. Below, npos + 1 is 0, so the result stays empty.
    text.remove_prefix(std::min(text.find_first_not_of(quotes), text.size()));
    // Quotes need not match or pair up: "'a'b\" becomes a'b, with the inner one kept.
    return text.substr(0, text.find_last_not_of(quotes) + 1);
}

std::string VQStringCollapseSpaces(std::string_view text) {
    std::string collapsed(text);
    // Must come before the joining, which compares with ' ' alone. "a\t\n b" first becomes "a",
    // three blanks and "b", then "a b". Blanks at the ends shrink to one but stay.
    std::replace_if(collapsed.begin(), collapsed.end(), VQIsSpaceOrControl, ' ');
    const auto areSpaces = [](char first, char second) { return first == ' ' && second == ' '; };
    collapsed.erase(std::unique(collapsed.begin(), collapsed.end(), areSpaces), collapsed.end());
    return collapsed;
}

std::string VQStringReplaceAll(std::string_view text, std::string_view pattern,
                               std::string_view replacement) {
    std::string result;
    size_t start = 0;
    // The search goes on behind each match and never looks at inserted text, so it ends even if
    // the replacement contains the pattern. "aaa" with "aa" replaced by "b" gives "ba". An empty
    // pattern leaves the text as it is.
    for (size_t found; !pattern.empty() && (found = text.find(pattern, start)) != text.npos;
         start = found + pattern.size())
        result.append(text, start, found - start).append(replacement);
    return result.append(text, start);
}

std::string VQStrReplaceChar(std::string_view text, char from, char to) {
    std::string replaced(text);
    std::replace(replaced.begin(), replaced.end(), from, to);
    return replaced;
}

bool VQCharacterSet::Contains(char32_t character) const {
    const std::uint32_t category = bit(QChar::category(character));
    // Line feed, vertical tab, form feed, carriage return and next line are control characters by
    // category, so the masks miss them. The tab is added below for the same reason.
    const bool lineBreak = (character >= '\n' && character <= '\r') || character == 0x85;
    switch (m_kind) {
        case kVQCharacterSetLetters:
            return category & letters;
        case kVQCharacterSetDecimalDigits:
            return category & digits;
        case kVQCharacterSetAlphanumerics:
            // Takes in all numbers, such as Roman numerals and fractions, whereas the decimal
            // digits are a narrower set.
            return category & (letters | numbers);
        case kVQCharacterSetPunctuation:
            return category & punctuation;
        case kVQCharacterSetWhitespace:
            return category & spaces || character == '\t';
        case kVQCharacterSetWhitespaceAndNewlines:
            return category & (spaces | lineSeparators) || character == '\t' || lineBreak;
        case kVQCharacterSetNewlines:
            return category & lineSeparators || lineBreak;
        case kVQCharacterSetIllegal:
            return category & bit(QChar::Other_NotAssigned);
    }
    // Kinds are compared whole, not as flags: two of them combined match no case and contain
    // nothing.
    return false;
}

bool VQTextIsDigitsSpacesOrPunctuation(std::string_view text) {
    const VQCharacterSet blanks(kVQCharacterSetWhitespaceAndNewlines), signs(kVQCharacterSetPunctuation),
        digits(kVQCharacterSetDecimalDigits);
    // Decoded first, since the sets judge code points and not bytes. "12, 34" passes; "1+1" does
    // not, because Unicode counts "+" as a symbol; blanks alone leave nothing and fail.
    const std::u32string characters = VQStringUTF8ToUTF32(trimBlanks(text));
    return !characters.empty() && std::ranges::all_of(characters, [&](char32_t character) {
        return blanks.Contains(character) || signs.Contains(character) || digits.Contains(character);
    });
}

} // namespace lorimel
