/*
 * Finds the words by which a title or an album says which version it is. versionOfTitle splits the
 * plain title into the song and the groups in brackets behind it, looks behind the last dash of
 * the song, then into each bracket, and joins what it finds in reading order. Behind a dash the
 * test is stricter than in brackets.
 */
#include "matching/SongVersion.h"

#include <algorithm>

#include "matching/NameFit.h"
#include "matching/NameMatch.h"
#include "text/Characters.h"
#include "text/WordList.h"

namespace lorimel {

std::vector<std::string> wordsOf(std::string_view text) {
    std::vector<std::string> words;
    VQTokenizeT(
        text, kVQTokenizeSkipEmpty,
        [](std::string_view rest) {
            // The result is the length of the separator at this place, 0 if there is none.
            return std::size_t(std::string_view(" ()[]{}").find(rest[0]) != rest.npos);
        },
        [&](std::string_view word) {
            word = VQStringStripPunctuation(word, StringStripPunctuation);
            if (!word.empty()) words.emplace_back(word);
        });
    return words;
}

namespace {

constexpr std::string_view versionWords[] = {
    "acapella", "acappella", "acoustic",     "alternate", "alternative", "cappella",  "demo",       "dub",
    "edit",     "extended",  "instrumental", "karaoke",   "live",        "mix",       "orchestral", "reprise",
    "remix",    "rehearsal", "session",      "sessions",  "take",        "unplugged", "version",
};
// Say nothing about a version: "(Album Version)".
constexpr std::string_view usualVersions[] = {"album version", "original version", "single version",
                                              "original mix",  "lp version",       "explicit version"};

bool isVersionWord(std::string_view word) {
    return std::ranges::find(versionWords, word) != std::end(versionWords);
}

bool isVersion(std::string_view remark) {
    return std::ranges::find(usualVersions, remark) == std::end(usualVersions) &&
           std::ranges::any_of(wordsOf(remark), isVersionWord);
}

// Behind a dash there may also be the title itself: "Live Forever".
bool isVersionBehindDash(std::string_view remark) {
    const std::vector<std::string> words = wordsOf(remark);
    if (!isVersion(remark)) return false;
    // A single word returns here, so words[1] exists below. An empty list has already failed in
    // isVersion.
    if (isVersionWord(words.back())) return true;
    constexpr std::string_view places[] = {"at", "from", "in"};
    return isVersionWord(words[0]) &&
           (isDigitByte(words[1][0]) || std::ranges::find(places, words[1]) != std::end(places));
}

} // namespace

std::string versionOfTitle(std::string_view title) {
    const std::string plain = plainName(title), song = VQStringStripBracketed(plain);
    // The groups that were cut off are found by length alone. This works because the blanks of
    // plain are collapsed already, so song is its beginning.
    const std::string remarks = plain.substr(std::min(song.size(), plain.size()));
    std::string version;
    if (const std::size_t dash = song.rfind(" - "); dash != song.npos)
        if (const std::string remark = song.substr(dash + 3); isVersionBehindDash(remark)) version = remark;
    // Each pair of brackets is a remark of its own.
    for (std::size_t start = 0; start < remarks.size();) {
        // For " (live) [acoustic]" the pieces are a blank, "live", a blank and "acoustic". The
        // blank ones hold no version word and drop out.
        const std::size_t end = std::min(remarks.find_first_of("()[]{}", start), remarks.size());
        const std::string_view remark = trimBlanks(std::string_view(remarks).substr(start, end - start));
        if (isVersion(remark)) version.append(version.empty() ? "" : " ").append(remark);
        start = end + 1;
    }
    return version;
}

bool namesVersion(std::string_view album) {
    return std::ranges::any_of(wordsOf(plainName(album)), [](std::string_view word) {
        // This shortens the view and not the word behind it, so that "demos" is looked up as
        // "demo".
        if (word.ends_with('s')) word.remove_suffix(1);
        return isVersionWord(word);
    });
}

} // namespace lorimel
