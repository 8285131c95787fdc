/*
 * Decides whether two names mean the same by reducing each to a bare form and comparing the forms.
 * The reduction has a fixed order: groups in brackets go from the end, then all but letters and
 * digits, then noise words, then digits at the ends as the flags ask. The fuzzy match builds on
 * it, and the lists of search variants and of parts use that match to leave out repeats. Another
 * group of functions spots names that say nothing. Several functions return views, so the text
 * behind them must outlive the result.
 */
#include "matching/NameMatch.h"

#include <algorithm>
#include <cmath>

#include "matching/Spelling.h"
#include "text/Characters.h"
#include "text/TextEncoding.h"
#include "text/Unicode.h"
#include "text/WordList.h"

namespace lorimel {

namespace {

// Opening and closing signs alternate, since withoutGroups reads them in steps of two.
constexpr std::string_view brackets = "()[]{}";
constexpr std::string_view punctuation = "-+$%^&*#@!`/\\'_.,";

constexpr bool isPunctuation(char c) {
    return punctuation.find(c) != punctuation.npos;
}
constexpr bool isBracket(char c) {
    return brackets.find(c) != brackets.npos;
}

// Cuts off the last group between the two brackets if nothing but punctuation follows it.
bool cutLastGroup(std::string_view& text, char opening, char closing) {
    // Walks back over blanks and signs to the closing bracket. A letter or digit on the way means
    // that the name goes on behind the group, so "Song (Live) Two" stays whole.
    std::size_t end = text.size();
    while (end > 0 && text[end - 1] != closing) {
        const char c = text[--end];
        if (!VQIsSpaceOrControl(c) && !isPunctuation(c) && !isBracket(c)) return false;
    }
    if (end == 0) return false;
    const std::size_t start = text.substr(0, end - 1).rfind(opening);
    if (start == text.npos) return false;
    const std::string_view head = trimBlanks(text.substr(0, start));
    // A name that is one group from its start, such as "(Untitled)", is left alone, since nothing
    // would remain of it.
    if (head.empty()) return false;
    text = head;
    return true;
}

std::string_view withoutGroups(std::string_view text) {
    constexpr int mostRounds = 3, mostGroups = 3;
    text = trimBlanks(text);
    bool changed = true;
    // One kind of group may hide behind another: in "Song (A) [B]" the first round can cut only
    // "[B]", and the second then reaches "(A)". The two limits bound the work.
    for (int round = 0; changed && round < mostRounds; ++round) {
        changed = false;
        for (std::size_t kind = 0; kind < brackets.size(); kind += 2)
            for (int group = 0; group < mostGroups; ++group) {
                if (!cutLastGroup(text, brackets[kind], brackets[kind + 1])) break;
                changed = true;
            }
    }
    return text;
}

// Letters and digits in lower case, without the letter s.
std::string comparedCharacters(std::string_view text, bool keepMarks) {
    if (isASCIIText(text)) {
        std::string kept;
        kept.reserve(text.size());
        for (const char byte : text) {
            const char c = VQCharToLower(byte);
            if ((isLetterByte(c) && c != 's') || isDigitByte(c)) kept += c;
        }
        return kept;
    }
    constexpr char32_t sharpS = 0xDF, firstVariation = 0xFE00, lastVariation = 0xFE0F;
    const VQCharacterSet alphanumerics(kVQCharacterSetAlphanumerics);
    std::u32string characters = VQStringUTF8ToUTF32(
        VQStringUnicodeLowercase(keepMarks ? std::string(text) : VQStringUnicodeFold(text)));
    // The sharp s goes along with the letter s. Variation selectors go because they merely choose
    // how the character before them is drawn.
    std::erase_if(characters, [&](char32_t c) {
        return c == U's' || c == sharpS || (c >= firstVariation && c <= lastVariation) ||
               !alphanumerics.Contains(c);
    });
    return VQStringUTF32ToUTF8(characters);
}

std::string withoutNoiseWords(const std::string& text) {
    constexpr std::string_view noise[] = {"the", "and", "radioedit"};
    std::string kept;
    kept.reserve(text.size());
    // No blanks are left at this point, so a noise word is found inside other words too:
    // "Sandstorm" arrives as "andtorm" and leaves as "torm". Both names of a comparison pass
    // through here, so equal names stay equal.
    for (std::size_t i = 0; i < text.size();) {
        const auto word = std::ranges::find_if(
            noise, [rest = std::string_view(text).substr(i)](auto each) { return rest.starts_with(each); });
        if (word != std::end(noise))
            i += word->size();
        else
            kept += text[i++];
    }
    return kept;
}

// Volumes, parts and opus numbers differ by a digit, misspelt names by a letter.
bool haveSameDigits(std::string_view a, std::string_view b) {
    const auto digitsOf = [](std::string text) {
        std::erase_if(text, [](char c) { return !isDigitByte(c); });
        return text;
    };
    return digitsOf(std::string(a)) == digitsOf(std::string(b));
}

void addUnlessKnown(std::vector<std::string>& list, std::string_view text, unsigned matchFlags) {
    // The flags set how near a repeat may be. The entry that came first stays, so callers add the
    // better form first.
    const auto isSame = [&](const std::string& entry) { return VQStringMatchFuzzy(entry, text, matchFlags); };
    if (!hasNoValue(text) && std::ranges::none_of(list, isSame)) list.emplace_back(text);
}

// The name without the numbers that stand apart at its end: "Track" for "Track 07", but "UB40".
std::string_view withoutTrailingNumber(std::string_view name) {
    const std::string_view letters =
        VQStringStripPunctuation(name, StringStripPunctuation | StringStripTrailingDigits);
    if (letters.empty()) return {};
    const std::size_t start = letters.data() - name.data();
    // Digits that touch the letters are taken in again: for "UB40" the strip leaves "UB" and the
    // loop adds "40", while for "Track 07" the blank stops it at once.
    std::size_t end = start + letters.size();
    while (end < name.size() && isDigitByte(name[end])) ++end;
    return name.substr(start, end - start);
}

// Say where a song lies, or what kind of record it is on.
constexpr std::string_view placeholderWords[] = {"ep",       "lp",   "itunes", "media", "music",
                                                 "podcasts", "user", "users",  "video"},
                           placeholderBeginnings[] = {"audio track", "audiotrack", "track", "various",
                                                      "volumes"};

bool saysNothing(std::string_view name) {
    constexpr std::size_t longestName = 200, shortestIdentifier = 16;
    if (hasNoValue(name) || name.size() > longestName) return true;
    const bool hasDigit = std::ranges::any_of(name, isDigitByte);
    // Sizes are in bytes. "U2" is long enough thanks to its digit, "AB" is not.
    if (name.size() < (hasDigit ? 2 : 3)) return true;
    for (const std::string_view word : placeholderWords)
        if (equalsIgnoringCase(name, word)) return true;
    // The beginning is enough here, so "track" also covers "Tracklist".
    for (const std::string_view word : placeholderBeginnings)
        if (equalsIgnoringCase(name.substr(0, word.size()), word)) return true;
    if (VQStrCaseStr(name, "www.") || VQStrCaseStr(name, "://")) return true; // where it was copied from
    const auto isPlain = [](char c) { return c > ' ' && c <= '~'; };
    // A long run of printable ASCII without a single blank is taken for an identifier, not for a
    // name.
    return name.size() >= shortestIdentifier && std::ranges::all_of(name, isPlain);
}

} // namespace

bool hasNoValue(std::string_view text) {
    return text == "-" || std::ranges::all_of(text, VQIsSpaceOrControl);
}

std::string_view VQStringStripPunctuation(std::string_view text, unsigned stripFlags) {
    // A text that opens with a bracket keeps the brackets at both ends, so "[One] Two" stays
    // whole. The very first byte decides this, before blanks are taken off.
    const bool keepBrackets = !text.empty() && (text[0] == '(' || text[0] == '[' || text[0] == '{');
    const auto goes = [&](char c, unsigned digits) {
        return VQIsSpaceOrControl(c) || ((stripFlags & digits) && isDigitByte(c)) ||
               ((stripFlags & StringStripPunctuation) &&
                (isPunctuation(c) || (!keepBrackets && isBracket(c))));
    };
    while (!text.empty() && goes(text.front(), StringStripLeadingDigits)) text.remove_prefix(1);
    while (!text.empty() && goes(text.back(), StringStripTrailingDigits)) text.remove_suffix(1);
    return text;
}

std::string VQStringStripBracketed(std::string_view text) {
    return VQStringCollapseSpaces(withoutGroups(text));
}

std::string VQStringMatchNormalize(std::string_view name, unsigned normalizeFlags) {
    const std::string_view text =
        normalizeFlags & StringKeepBrackets ? trimBlanks(name) : withoutGroups(name);
    if (hasNoValue(text)) return {};
    // The noise words are looked for after the reduction because they are written in its form:
    // "Radio Edit" has become "radioedit" by then.
    const std::string form = withoutNoiseWords(comparedCharacters(text, normalizeFlags & StringKeepMarks));
    unsigned digits = 0;
    if (!(normalizeFlags & StringKeepLeadingDigits)) digits |= StringStripLeadingDigits;
    if (!(normalizeFlags & StringKeepTrailingDigits)) digits |= StringStripTrailingDigits;
    const std::string_view letters = VQStringStripPunctuation(form, digits);
    // A name of digits alone keeps them, or "1999" would have no form left to compare. "99
    // Luftballons" gives "luftballon" if no flag keeps its digits.
    return letters.empty() ? form : std::string(letters);
}

std::string VQStringMatchKey(std::initializer_list<std::string_view> texts, unsigned normalizeFlags) {
    std::string joined;
    std::string_view separator;
    for (const std::string_view text : texts) {
        // The texts are normalized as one, so a group goes at the very end but not in the middle:
        // "A (Live)" and "B (Live)" together give "aliveb".
        joined.append(separator).append(text);
        separator = "|";
    }
    return VQStringMatchNormalize(joined, normalizeFlags);
}

double VQStringSimilarity(std::string_view a, std::string_view b) {
    const std::size_t shorter = std::min(a.size(), b.size());
    // Bytes are compared place by place, so one letter added in front puts all that follow out of
    // step.
    double equal = 0;
    for (std::size_t i = 0; i < shorter; ++i) equal += a[i] == b[i];
    const double unequal = double(std::max(a.size(), b.size())) - equal;
    // One wrong byte in ten gives 1 - 1/8 = 0.875, two give 1 - 2/6 = 0.67. At least one text must
    // hold something; the fuzzy match sees to that by returning early for equal forms.
    return 1 - unequal / std::abs(equal - unequal);
}

bool VQStringMatchFuzzy(std::string_view a, std::string_view b, unsigned matchFlags) {
    constexpr double alike = 0.8;
    if (equalsIgnoringCase(a, b)) return true;
    if (matchFlags == StringMatchExact) return false;

    // The sense of the flags turns round here: matching names what to strip, normalizing what to
    // keep. StringMatchSame thus strips digits at the end and keeps those in front.
    unsigned normalizeFlags = 0;
    if (!(matchFlags & StringMatchStripLeadingDigits)) normalizeFlags |= StringKeepLeadingDigits;
    if (!(matchFlags & StringMatchStripTrailingDigits)) normalizeFlags |= StringKeepTrailingDigits;
    const std::string formA = VQStringMatchNormalize(a, normalizeFlags),
                      formB = VQStringMatchNormalize(b, normalizeFlags);
    // Names of signs alone, such as "+" and "÷", leave no form to compare.
    if (formA.empty() && formB.empty()) return hasNoValue(a) && hasNoValue(b);
    if (formA == formB) return true;
    // Without the test of digits, the forms "ymphony5" and "ymphony6" would be alike with 1 - 1/6
    // = 0.83.
    const bool areAlike = VQStringSimilarity(formA, formB) >= alike && haveSameDigits(formA, formB);
    if (formA.size() == formB.size() && areAlike) return true;

    const auto [shorter, longer] = std::minmax(
        formA, formB, [](const auto& one, const auto& other) { return one.size() < other.size(); });
    // Forms of different length can match only past this line, which takes the loose flag and at
    // least two bytes in the shorter one.
    if (!(matchFlags & StringMatchLoose) || shorter.size() <= 1) return false;
    const double ratio = double(longer.size()) / double(shorter.size());
    if (ratio >= 10) return false;
    // A common beginning may be much shorter than the whole, up to the ratio above. A part from
    // the middle has to be more than half as long as the whole.
    if (longer.starts_with(shorter)) return true;
    if (ratio > 1 && ratio < 2 && longer.find(shorter) != longer.npos) return true;
    return areAlike;
}

bool VQStringIsPlaceholderName(std::string_view name) {
    if (standsForNoName(name)) return true;
    name = withoutTrailingNumber(name);
    if (saysNothing(name)) return true;
    // A number in front is set aside as well: "07 Track" leaves "Track", which says nothing, and
    // "50 Cent" leaves "Cent". "2Pac" is a name because nothing separates its digit from the
    // letters.
    const auto afterNumber = std::ranges::find_if_not(name, isDigitByte);
    if (afterNumber == name.begin()) return false;
    // The rest cannot be empty: for a name of digits alone withoutTrailingNumber gives an empty
    // view, which saysNothing has caught above.
    const std::string_view rest = name.substr(afterNumber - name.begin());
    const bool standsApart = VQIsSpaceOrControl(rest[0]) || isPunctuation(rest[0]) || isBracket(rest[0]);
    return standsApart && saysNothing(withoutTrailingNumber(rest));
}

bool isNameOfSigns(std::string_view name) {
    constexpr std::string_view ofNobody = "?-_.*/ ";
    const auto isSign = [](char c) { return c >= ' ' && c <= '~' && !isLetterByte(c) && !isDigitByte(c); };
    // An empty name passes the first test but not the second, so it gives false. A byte beyond
    // ASCII fails the first.
    return std::ranges::all_of(name, isSign) && name.find_first_not_of(ofNobody) != name.npos;
}

std::string VQStringMatchVariants(std::string_view name, unsigned stripFlags,
                                  std::vector<std::string>* variants) {
    if (variants) variants->clear();
    const std::string cleaned = VQStringStripBracketed(name);
    const std::string normalized = VQStringUnicodeNormalize(cleaned);
    const std::string_view searched = VQStringStripPunctuation(normalized, stripFlags);
    if (variants) {
        // These forms count as repeats if they differ just in the case of ASCII letters. The two
        // added below have to pass the broader test, so they appear only when they differ by more
        // than that.
        for (const std::string& form : {normalized, VQStringUnicodeFold(cleaned), cleaned})
            addUnlessKnown(*variants, form, StringMatchExact);
        addUnlessKnown(*variants, searched, StringMatchSame);
        const std::vector<std::string> parts = VQStringSplitParts(searched);
        if (!parts.empty()) addUnlessKnown(*variants, parts.front(), StringMatchSame);
    }
    return std::string(searched);
}

std::vector<std::string> VQStringSplitParts(std::string_view text) {
    const auto separatorLength = [](std::string_view rest) -> std::size_t {
        // The blanks belong to the separators, so the dash in "Re-Entry" and the slash in "1/2" do
        // not split.
        constexpr std::string_view separators[] = {" - ", " / ", " \\ ", ": "};
        for (const std::string_view separator : separators)
            if (rest.starts_with(separator)) return separator.size();
        return 0;
    };
    std::vector<std::string> parts;
    VQTokenizeT(text, kVQTokenizeSkipGroups | kVQTokenizeSkipEmpty, separatorLength,
                [&](std::string_view part) {
                    // Stripping comes before the test for repeats, so "One - One 2" gives a single
                    // part.
                    part = VQStringStripPunctuation(part, StringStripPunctuation | StringStripTrailingDigits);
                    addUnlessKnown(parts, part, StringMatchExact);
                });
    return parts;
}

} // namespace lorimel
