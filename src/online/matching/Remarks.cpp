/*
 * Takes a name apart from its end: remarks in brackets, behind a dash or of the form "disc 2" are
 * cut off one after another and judged by their words. cutRemark shortens the name in place and
 * hands over the remark. withoutRemarks goes on while the remarks concern the topics asked for,
 * and versionOfTitle goes through all of them to collect those that name a version. The word lists
 * are in lower case, so names pass through plainName first.
 */
#include "matching/Remarks.h"

#include <algorithm>
#include <optional>
#include <span>

#include "matching/NameMatch.h"
#include "text/Characters.h"
#include "text/Dates.h"
#include "text/Unicode.h"
#include "text/WordList.h"

namespace lorimel {

namespace {

constexpr std::string_view discWords[] = {"cd", "disc", "disk"};
constexpr std::string_view fileWords[] = {"cd", "disc", "disk", "flac", "kbps", "mp3", "vinyl"};
constexpr std::string_view guestWords[] = {"feat", "featuring", "ft", "with"};
constexpr std::string_view editionWords[] = {"anniversary", "bonus",    "deluxe",     "digital", "edition",
                                             "expanded",    "explicit", "import",     "limited", "mono",
                                             "reissue",     "remaster", "remastered", "special", "stereo"};
constexpr std::string_view versionWords[] = {
    "acapella", "acappella", "acoustic",     "alternate", "alternative", "cappella",  "demo",       "dub",
    "edit",     "extended",  "instrumental", "karaoke",   "live",        "mix",       "orchestral", "reprise",
    "remix",    "rehearsal", "session",      "sessions",  "take",        "unplugged", "version",
};
// Say nothing about a version: "(Album Version)".
constexpr std::string_view usualVersions[] = {"album version", "original version", "single version",
                                              "original mix",  "lp version",       "explicit version"};

bool isOneOf(std::string_view word, std::span<const std::string_view> words) {
    return std::ranges::find(words, word) != words.end();
}
bool isVersionWord(std::string_view word) {
    return isOneOf(word, versionWords);
}

struct Remark {
    std::string text;
    bool isBehindDash = false;
};

// Where "disc 2" and "cd2" begin at the end of a name.
std::size_t startOfDisc(std::string_view name) {
    // For "name, disc 2" number is 11 and word is 6. For a name of digits alone npos + 1 wraps to
    // 0, and the test of word then refuses it.
    const std::size_t number = name.find_last_not_of("0123456789") + 1;
    const std::string_view front = trimBlanks(name.substr(0, number));
    const std::size_t word = front.find_last_of(" ,-") + 1;
    return number < name.size() && word > 0 && isOneOf(front.substr(word), discWords) ? word : name.npos;
}

// Cuts the last one off a plain name.
std::optional<Remark> cutRemark(std::string& name) {
    Remark remark;
    std::size_t start = startOfDisc(name);
    // One word stands for the different spellings, and the number is dropped. That is enough for
    // topicsOf to find OnFile.
    if (start != name.npos) remark.text = discWords[0];
    if (name.ends_with(')')) start = name.rfind('(');
    if (name.ends_with(']')) start = name.rfind('[');
    remark.isBehindDash = start == name.npos;
    if (remark.isBehindDash) start = name.rfind(" - ");
    // A remark needs a name in front of it, so "(untitled)" is not cut.
    if (start == name.npos || start == 0) return std::nullopt;
    if (remark.text.empty()) remark.text = name.substr(start);
    remark.text.resize(remark.text.find_last_not_of(" )]") + 1);
    remark.text.erase(0, remark.text.find_first_not_of(" -(["));
    // The name gets shorter with each cut, which is what ends the loops of the callers.
    name.resize(name.find_last_not_of(" ,-", start - 1) + 1);
    return remark;
}

bool isVersion(const Remark& remark) {
    const std::vector<std::string> words = wordsOf(remark.text);
    if (std::ranges::none_of(words, isVersionWord)) return false;
    if (!remark.isBehindDash || isVersionWord(words.back())) return true;
    // Behind a dash there may also be the title itself: "Live Forever".
    constexpr std::string_view places[] = {"at", "from", "in"};
    // A second word exists here, because a single version word is also the last word and has
    // returned above. "live at wembley" passes, "live forever" does not.
    return isVersionWord(words[0]) && (isDigitByte(words[1][0]) || isOneOf(words[1], places));
}

unsigned topicsOf(const Remark& remark) {
    const std::vector<std::string> words = wordsOf(remark.text);
    const auto isAny = [&](std::span<const std::string_view> known) {
        return std::ranges::any_of(words, [&](std::string_view word) { return isOneOf(word, known); });
    };
    // A year by itself, as in "(1999)", counts as a note on the file, while "2011 remaster" falls
    // under the edition.
    const bool isYear = words.size() == 1 && VQYearIsPlausible(numberAtStart(words[0]));
    const bool isGuest = !words.empty() && isOneOf(words[0], guestWords);
    // Each bool is 0 or 1, so every product is one topic's bit or nothing, and a remark may have
    // several topics.
    return (isAny(fileWords) || isYear) * OnFile | isAny(editionWords) * OnEdition | isGuest * OnGuests |
           isVersion(remark) * OnVersion;
}

} // namespace

std::string withoutRemarks(std::string_view name, unsigned topics) {
    std::string kept = plainName(name), shorter = kept;
    // The first remark off the topics ends the loop: with OnEdition, "song (deluxe) (ann)" stays
    // whole. The cut is tried on shorter, and kept follows once the remark is accepted.
    for (auto remark = cutRemark(shorter); remark && topicsOf(*remark) & topics; remark = cutRemark(shorter))
        kept = shorter;
    return kept;
}

std::string versionOfTitle(std::string_view title) {
    std::string name = plainName(title), version;
    // Remarks arrive last to first, so each is put in front of those before it: "song (live)
    // [acoustic]" gives "live acoustic".
    while (const auto remark = cutRemark(name))
        if (isVersion(*remark) && !isOneOf(remark->text, usualVersions))
            version = remark->text + (version.empty() ? "" : " ") + version;
    return version;
}

bool namesVersion(std::string_view album) {
    return std::ranges::any_of(wordsOf(plainName(album)), [](std::string_view word) {
        if (word.ends_with('s')) word.remove_suffix(1);
        return isVersionWord(word);
    });
}

std::string plainName(std::string_view name) {
    // Blanks are collapsed last because an underscore may become a blank next to another one: "a_
    // b" ends as "a b".
    return VQStringCollapseSpaces(
        VQStrReplaceChar(VQStringUnicodeLowercase(VQStringUnicodeNormalize(name)), '_', ' '));
}

std::vector<std::string> wordsOf(std::string_view text) {
    const auto separates = [](std::string_view rest) {
        return std::size_t(std::string_view(" ()[]{}").find(rest[0]) != rest.npos);
    };
    std::vector<std::string> words;
    VQTokenizeT(text, kVQTokenizeSkipEmpty, separates, [&](std::string_view word) {
        // A sign by itself, such as "&", is empty after this and makes no word.
        word = VQStringStripPunctuation(word, StringStripPunctuation);
        if (!word.empty()) words.emplace_back(word);
    });
    return words;
}

} // namespace lorimel
