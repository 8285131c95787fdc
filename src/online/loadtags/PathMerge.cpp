#include "loadtags/PathMerge.h"

#include <algorithm>
#include <string>
#include <vector>

#include "files/Path.h"
#include "loadtags/PathParts.h"
#include "matching/NameFit.h"
#include "matching/NameMatch.h"
#include "matching/TextCleanup.h"
#include "services/ReleaseRanking.h"
#include "text/TextEncoding.h"
#include "text/Unicode.h"
#include "text/WordList.h"

namespace lorimel {

namespace {

using Words = std::vector<std::u32string>;

// What is left of a name in a file system: its words, without case, accents and signs.
Words wordsOf(std::string_view name) {
    Words words;
    bool isInWord = false;
    for (const char32_t c : VQStringUTF8ToUTF32(VQStringUnicodeLowercase(VQStringUnicodeFold(name)))) {
        if (c == U'\'' || c == U'’') continue;
        const bool isOfWord = QChar::isLetterOrNumber(c) || QChar::isMark(c);
        if (isOfWord && !isInWord) words.emplace_back();
        if (isOfWord) words.back() += c;
        isInWord = isOfWord;
    }
    return words;
}

bool isPartOf(const Words& part, const Words& whole) {
    return !std::ranges::search(whole, part).empty();
}

// Long names are cut, also within a word.
bool isBeginningOf(const Words& part, const Words& whole) {
    constexpr std::size_t fewestWords = 3;
    return part.size() >= fewestWords && part.size() <= whole.size() &&
           std::equal(part.begin(), part.end() - 1, whole.begin()) &&
           whole[part.size() - 1].starts_with(part.back());
}

// "The Beatles" and "Beatles, The"
bool haveSameWords(Words a, Words b) {
    std::ranges::sort(a);
    std::ranges::sort(b);
    return a == b;
}

// "207" for the track 7 of the second disc
bool isWithDisc(const std::string& number, const std::string& track) {
    return number.size() == 3 && VQToken(number).number % 100 == VQToken(track).number;
}

bool hasOneCase(const std::string& name) {
    return name == VQStringUnicodeLowercase(name) ||
           name == QString::fromStdString(name).toUpper().toStdString();
}

bool isNoBetter(const std::string& guess, const std::string& own) {
    if (VQStringUnicodeLowercase(guess) == VQStringUnicodeLowercase(own)) return !hasOneCase(own);
    const Words guessed = wordsOf(guess), known = wordsOf(own);
    return isPartOf(guessed, known) || isBeginningOf(guessed, known) || haveSameWords(guessed, known) ||
           differInYearOrDisc(guess, own);
}

// The album "1999" in "Prince/1999" or "Prince - 1999", where it could also be a year.
bool isNameOfFolder(const std::string& own, std::string_view path) {
    for (std::string folder = VQPath::GetFolderFromPath(path); folder.size() > 1;
         folder = VQPath::GetFolderFromPath(folder)) {
        VQTokenList parts;
        parts.SplitDashParts(VQTextUnifySeparators(readableName(VQPath::GetFullFileNameFromPath(folder))));
        for (const VQToken& part : parts)
            if (differInYearOrDisc(part.text, own)) return true;
    }
    return false;
}

} // namespace

void dropWorseTags(TagDictionary& guessed, const TagDictionary& own, std::string_view path) {
    constexpr TagName names[] = {"title", "artist", "album", "albumArtist"},
                      numbers[] = {"year", "trackNumber"};
    for (const TagName key : names) {
        const auto guess = guessed.find(key);
        const std::string& known = valueOf(own, key);
        if (guess == guessed.end() || known.empty()) continue;
        // "Track 07" is better than no title, but never than one.
        if (VQStringIsPlaceholderName(guess->second) || isNoBetter(guess->second, known) ||
            (key != "title" && isNameOfFolder(known, path)) ||
            (key == "albumArtist" && VQIsVariousArtistsName(known)))
            guessed.erase(guess);
    }

    Words words;
    for (const TagName key : names) std::ranges::move(wordsOf(valueOf(own, key)), std::back_inserter(words));
    for (const TagName key : numbers) {
        const auto guess = guessed.find(key);
        const std::string& known = valueOf(own, key);
        if (guess == guessed.end() || known.empty()) continue;
        // The "1999" of a name is no year, nor the "99" of "99 Problems" a track.
        const bool isOfName = std::ranges::find(words, VQStringUTF8ToUTF32(guess->second)) != words.end();
        if (isOfName || isWithDisc(guess->second, known)) guessed.erase(guess);
    }
}

} // namespace lorimel
