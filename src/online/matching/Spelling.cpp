#include "matching/Spelling.h"

#include <algorithm>
#include <span>
#include <utility>

#include "matching/NameFit.h"
#include "matching/NameMatch.h"
#include "matching/SongVersion.h"
#include "text/Characters.h"
#include "text/TextEncoding.h"
#include "text/Unicode.h"

namespace lorimel {

namespace {

constexpr std::pair<std::u32string_view, std::u32string_view> sameWords[] = {
    {U"part", U"pt"}, {U"volume", U"vol"},     {U"number", U"no"},
    {U"and", U""},    {U"featuring", U"feat"}, {U"ft", U"feat"}};

bool isOneOf(std::string_view word, std::span<const std::string_view> words) {
    return std::ranges::find(words, word) != words.end();
}

template <typename Visitor>
bool anyWord(std::string_view text, Visitor visit) {
    const auto isOfWord = [](char c) { return isLetterByte(c) || isDigitByte(c) || c < 0; };
    for (auto start = text.begin(); (start = std::find_if(start, text.end(), isOfWord)) != text.end();) {
        const auto end = std::find_if_not(start, text.end(), isOfWord);
        if (visit(std::string_view(start, end))) return true;
        start = end;
    }
    return false;
}

// "(Disc 1 of 2)", "[2014, MP3, 320]"
bool isOnFile(std::string_view remark) {
    constexpr std::string_view words[] = {"cd", "disc", "disk", "flac", "kbps", "mp3", "vinyl"};
    constexpr std::size_t digitsOfYear = 4;
    return anyWord(remark, [&](std::string_view word) {
        const bool isYear = word.size() == digitsOfYear && std::ranges::all_of(word, isDigitByte);
        return isOneOf(word, words) ||
               (isYear && word == VQStringStripPunctuation(remark, StringStripPunctuation));
    });
}

// "(2011 Remaster)", "[Deluxe Edition]": on the pressing, not the music.
bool isOnEdition(std::string_view remark) {
    constexpr std::string_view words[] = {"anniversary", "bonus",    "deluxe",     "digital", "edition",
                                          "expanded",    "explicit", "import",     "limited", "mono",
                                          "reissue",     "remaster", "remastered", "special", "stereo"};
    return isOnFile(remark) || anyWord(remark, [&](std::string_view word) { return isOneOf(word, words); });
}

bool isOnGuests(std::string_view remark) {
    constexpr std::string_view words[] = {"feat", "featuring", "ft", "with"};
    return anyWord(remark, [first = true, &words](std::string_view word) mutable {
        return std::exchange(first, false) && isOneOf(word, words);
    });
}

// Cuts the last remark off a plain name: "(Live)", " - 2011 Remaster". Empty when there is none.
std::string cutRemark(std::string& name) {
    std::size_t start = name.npos;
    if (name.ends_with(')')) start = name.rfind('(');
    if (name.ends_with(']')) start = name.rfind('[');
    if (start == name.npos) start = name.rfind(" - ");
    if (start == name.npos || start == 0) return {};
    std::string remark = name.substr(start);
    name = trimBlanks(name.substr(0, start));
    return remark;
}

// The name without those of its last remarks that pass the test.
template <typename Test>
std::string withoutRemarks(std::string_view name, Test goes) {
    std::string kept = plainName(name);
    for (std::string shorter = kept; !shorter.empty(); kept = shorter)
        if (const std::string remark = cutRemark(shorter); remark.empty() || !goes(remark)) break;
    return kept;
}

// "Works" for "Works, Disc 2" and "Works CD2"
std::string withoutDisc(const std::string& name) {
    constexpr std::string_view words[] = {"cd", "disc", "disk"};
    const std::string_view text(name), number = text.substr(text.find_last_not_of("0123456789") + 1);
    std::string_view rest = trimBlanks(text.substr(0, text.size() - number.size()));
    const std::size_t lastWord = rest.find_last_of(" ,-") + 1;
    if (number.empty() || lastWord == 0 || !isOneOf(rest.substr(lastWord), words)) return name;
    return std::string(VQStringStripPunctuation(rest.substr(0, lastWord), StringStripPunctuation));
}

template <typename Test>
std::string album(std::string_view name, Test goes) {
    return withoutRemarks(withoutDisc(withoutRemarks(name, goes)), goes);
}

bool isCutOff(std::string_view own, std::string_view known) {
    constexpr std::size_t shortestCut = 25; // old tags have room for thirty letters
    return own.size() >= shortestCut && plainName(known).starts_with(plainName(own));
}

} // namespace

std::string lettersOf(std::string_view name) {
    const std::string plain = VQStringUnicodeFold(plainName(name));
    std::u32string letters, word;
    const auto endWord = [&] {
        const auto* const row =
            std::ranges::find(sameWords, std::u32string_view(word),
                              &std::pair<std::u32string_view, std::u32string_view>::first);
        const bool isArticle = letters.empty() && word == U"the";
        if (!isArticle) letters += row == std::end(sameWords) ? std::u32string_view(word) : row->second;
        word.clear();
    };
    for (const char32_t c : VQStringUTF8ToUTF32(plain)) {
        if (c == U'\'') continue;
        if (QChar::isLetterOrNumber(c) || QChar::isMark(c))
            word += c;
        else
            endWord();
    }
    endWord();
    return letters.empty() ? plain : VQStringUTF32ToUTF8(letters);
}

std::vector<std::string> peopleOf(std::string_view credit) {
    constexpr std::string_view joints[] = {" featuring ", " feat. ", " feat ", " ft. ", " ft ",
                                           " with ",      " vs. ",   " vs ",   " and ", " & ",
                                           " + ",         "; ",      ";",      ", ",    "/"};
    std::vector<std::string> people;
    const std::string text = ' ' + asLowerCase(credit) + ' ';
    std::size_t start = 0;
    const auto add = [&](std::size_t end) {
        if (const std::string name = text.substr(start, end - start); !hasNoValue(name))
            people.push_back(lettersOf(name));
    };
    for (std::size_t i = 0; i < text.size(); ++i)
        for (const std::string_view joint : joints)
            if (std::string_view(text).substr(i).starts_with(joint)) {
                add(i);
                start = i + joint.size();
                i = start - 1;
                break;
            }
    add(text.size());
    return people;
}

bool standsForNoName(std::string_view name) {
    constexpr std::string_view words[] = {"track",     "audio track",    "audiotrack",    "unknown",
                                          "[unknown]", "unknown artist", "unknown album", "unknown title"};
    if (hasNoValue(name)) return true;
    const std::string plain = plainName(name);
    const std::size_t last = plain.find_last_not_of("0123456789 -_.");
    return last != plain.npos && isOneOf(std::string_view(plain).substr(0, last + 1), words);
}

Fit fitOfNames(std::string_view own, std::string_view known) {
    if (hasNoValue(own) || hasNoValue(known)) return Fit::Silent;
    const std::string ownLetters = lettersOf(own), knownLetters = lettersOf(known);
    if (ownLetters == knownLetters) return Fit::Same;
    const bool isAlike = !haveOtherNumbers(own, known) && differInFewLetters(ownLetters, knownLetters);
    return isAlike || isCutOff(own, known) ? Fit::Alike : Fit::Contrary;
}

Fit fitOfTitles(std::string_view own, std::string_view known) {
    const Fit whole = fitOfNames(own, known);
    if (whole == Fit::Same || whole == Fit::Silent) return whole;
    if (lettersOf(versionOfTitle(own)) != lettersOf(versionOfTitle(known))) return Fit::Contrary;
    const auto goes = [](std::string_view remark) {
        return isOnEdition(remark) || isOnGuests(remark) ||
               !versionOfTitle("x" + std::string(remark)).empty() || remark.find("version") != remark.npos;
    };
    return std::max(whole, fitOfNames(withoutRemarks(own, goes), withoutRemarks(known, goes)));
}

Fit fitOfAlbums(std::string_view own, std::string_view known) {
    return std::max(fitOfNames(own, known), fitOfNames(album(own, isOnEdition), album(known, isOnEdition)));
}

Fit fitOfEditions(std::string_view own, std::string_view known) {
    return std::max(fitOfNames(own, known), fitOfNames(album(own, isOnFile), album(known, isOnFile)));
}

} // namespace lorimel
