#include "loadtags/PathMerge.h"

#include <algorithm>
#include <numeric>
#include <span>
#include <string>
#include <vector>

#include "matching/NameFit.h"
#include "matching/NameMatch.h"
#include "matching/Spelling.h"
#include "services/ReleaseRanking.h"
#include "text/Characters.h"
#include "text/TextEncoding.h"
#include "text/Unicode.h"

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
    for (std::u32string& word : words) // "Part 01" is "Part 1"
        word.erase(0, std::min(word.find_first_not_of(U'0'), word.size() - 1));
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

// "Song (Live)" is more than "song 2" or "song HQ".
bool hasMoreInBrackets(const std::string& known, const Words& knownWords, const Words& words) {
    const std::size_t bracket = known.find_first_of("([");
    return bracket != known.npos && isPartOf(wordsOf(known.substr(0, bracket)), words) &&
           !isPartOf(knownWords, words);
}

// "The Beatles" and "Beatles, The", "12/05" and "1205"
bool haveSameWords(Words a, Words b) {
    const auto joined = [](const Words& words) {
        return std::accumulate(words.begin(), words.end(), std::u32string());
    };
    if (joined(a) == joined(b)) return true;
    std::ranges::sort(a);
    std::ranges::sort(b);
    return a == b;
}

// Old tags have room for thirty letters, and some are all capitals.
bool spellsOut(const std::string& guess, const std::string& known) {
    constexpr std::size_t shortestCut = 28;
    const std::string small = VQStringUnicodeLowercase(known);
    const bool hasOneCase = known == small || known == QString::fromStdString(known).toUpper().toStdString();
    return (known.size() >= shortestCut && guess.starts_with(known)) ||
           (hasOneCase && VQStringUnicodeLowercase(guess) == small);
}

constexpr TagName names[] = {"title", "artist", "album", "albumArtist"};

// What a song says of itself, beside what its path says.
class OwnTags {
  public:
    OwnTags(const TagDictionary& own, const TagDictionary& guessed)
        : m_own(own), m_guessed(guessed), m_areOfSong(fitsTitle() || (isWhole() && !isAnyNameShared())) {}

    // Whether the guess says nothing that the song does not already say better.
    bool sayBetter(TagName key) const {
        const std::string &guess = valueOf(m_guessed, key), &known = valueOf(m_own, key);
        const bool isNumber = std::ranges::find(names, key) == std::end(names);
        if (guess == known || (isNumber && isCutOutOfName(guess))) return true;
        if (known.empty()) return isNumber ? isOfOtherAlbum() || isPartOfTrack(key) : contradict(key);
        const auto isKnown = [&](TagName name) { return name != key && !own(name).empty(); };
        return !spellsOut(guess, known) &&
               ((m_areOfSong && std::ranges::any_of(names, isKnown)) || (!isNumber && saysNoMore(key)));
    }

  private:
    bool isWhole() const {
        return std::ranges::all_of(std::span(names).first(3), [this](TagName key) {
            return !own(key).empty() && !VQStringIsPlaceholderName(valueOf(m_own, key));
        });
    }
    bool isAnyNameShared() const {
        return std::ranges::any_of(names, [this](TagName key) {
            const Words known = own(key);
            return std::ranges::any_of(names, [&](TagName other) {
                const Words guess = guessed(other);
                return !known.empty() && !guess.empty() && (isPartOf(known, guess) || isPartOf(guess, known));
            });
        });
    }
    bool fitsTitle() const {
        return own("title").empty() || isPartOf(own("title"), guessed("title")) || saysNoMore("title") ||
               fitOfTitles(valueOf(m_own, "title"), valueOf(m_guessed, "title")) >= Fit::Alike;
    }
    Words own(TagName key) const { return wordsOf(valueOf(m_own, key)); }
    Words guessed(TagName key) const { return wordsOf(valueOf(m_guessed, key)); }

    // Names of files are cut, lose characters, and hold numbers and other tags of the song.
    bool saysNoMore(TagName key) const {
        const std::string &guess = valueOf(m_guessed, key), &known = valueOf(m_own, key);
        const Words knownWords = own(key);
        Words words = guessed(key);
        if (isPartOf(words, knownWords) || isBeginningOf(words, knownWords) ||
            haveSameWords(words, knownWords) || hasMoreInBrackets(known, knownWords, words) ||
            differInYearOrDisc(guess, known) || VQStringIsPlaceholderName(guess) ||
            (key == "albumArtist" && VQIsVariousArtistsName(known)))
            return true;
        for (const TagName name : names) {
            const auto found = std::ranges::search(words, own(name));
            words.erase(found.begin(), found.end());
        }
        return std::ranges::all_of(words, [](const std::u32string& word) {
            return std::ranges::any_of(word, [](char32_t c) { return c >= U'0' && c <= U'9'; });
        });
    }

    // A piece of the song's title is nobody's name, and the artist of the song is mostly that of its album.
    bool contradict(TagName key) const {
        const TagName other = key == "artist" ? TagName("albumArtist") : TagName("artist");
        const Words guess = guessed(key), known = own(other);
        if (isPartOf(guess, own("title")) && guessed("title") != own("title")) return true;
        if (key == "album") return guess == known && guessed("artist") != known;
        return key != "title" && !known.empty() && !VQIsVariousArtistsName(valueOf(m_own, other)) &&
               !isPartOf(guess, known) && !isPartOf(known, guess);
    }

    // The first 1 of "101" is no disc when the track is 101.
    bool isPartOfTrack(TagName key) const {
        const std::string &disc = valueOf(m_guessed, "discNumber"),
                          &track = valueOf(m_guessed, "trackNumber");
        return key == "discNumber" &&
               valueOf(m_own, "trackNumber") == disc + (track.size() < 2 ? "0" : "") + track;
    }

    bool isOfOtherAlbum() const {
        return !own("album").empty() && !guessed("album").empty() && !saysNoMore("album");
    }

    // The "1999" of a name is no year, nor the "99" of "99 Problems" a track.
    bool isCutOutOfName(const std::string& number) const {
        return std::ranges::any_of(names, [&](TagName name) {
            Words rest = own(name);
            return std::erase(rest, VQStringUTF8ToUTF32(number)) > 0 && own(name) != guessed(name) &&
                   (rest.empty() || isPartOf(rest, guessed(name)));
        });
    }

    const TagDictionary &m_own, &m_guessed;
    // Songs lie in all sorts of folders. Tags stay where the file is called like the song, and where neither
    // file nor folders name anything of it, as in "podcast 42 5". Else they may be those of another song.
    const bool m_areOfSong;
};

// "Unknown Artist", and of titles "Track 04", but not "3 AM"
bool isMadeUp(TagName key, const std::string& value) {
    const bool isNumbered =
        std::ranges::count_if(value, isLetterByte) > 3 && std::ranges::any_of(value, isDigitByte);
    return isNameOfUnknown(value) || (key == "title" && isNumbered && VQStringIsPlaceholderName(value));
}

} // namespace

void dropWorseTags(TagDictionary& guessed, const TagDictionary& own) {
    const TagDictionary all = guessed;
    TagDictionary known = own;
    std::erase_if(known, [](const auto& tag) { return isMadeUp(tag.first, tag.second); });
    const OwnTags tags(known, all);
    std::erase_if(guessed, [&](const auto& tag) { return tags.sayBetter(tag.first); });
}

} // namespace lorimel
