#include "loadtags/PathMerge.h"

#include <algorithm>
#include <string>

#include "matching/NameMatch.h"
#include "matching/Spelling.h"
#include "text/Characters.h"
#include "text/Unicode.h"

namespace lorimel {

namespace {

constexpr TagName names[] = {"artist", "albumArtist", "album"};

// Old tags have room for thirty letters, and some are all capitals.
bool spellsOut(const std::string& guess, const std::string& known) {
    constexpr std::size_t shortestCut = 28;
    const std::string small = VQStringUnicodeLowercase(known);
    const bool hasOneCase = known == small || known == QString::fromStdString(known).toUpper().toStdString();
    return (known.size() >= shortestCut && guess.starts_with(known)) ||
           (hasOneCase && VQStringUnicodeLowercase(guess) == small);
}

// Names of files lack remarks, and end with the title behind other tags. Some titles hold the album, too.
bool agree(const std::string& own, const std::string& piece) {
    constexpr std::size_t shortest = 5;
    const std::string a = lettersOf(VQStringStripBracketed(own)), b = lettersOf(piece);
    return fitOfNames(own, piece) >= Fit::Alike || (!a.empty() && b.ends_with(a)) ||
           (std::min(a.size(), b.size()) >= shortest && (a.find(b) != a.npos || b.find(a) != b.npos));
}

} // namespace

void dropWorseTags(TagDictionary& guessed, TagDictionary own) {
    std::erase_if(own, [](const auto& tag) { return standsForNoName(tag.second); });
    // The 3 of "3 AM" is no track, nor is the 22 of "Ann - 22".
    const std::string &title = valueOf(own, "title"), &name = valueOf(guessed, "title"),
                      &number = valueOf(guessed, "trackNumber");
    if (lettersOf(name == number ? name : number + ' ' + name) == lettersOf(title)) {
        guessed["title"] = title;
        guessed["trackNumber"].clear();
    }
    const TagDictionary path = guessed;
    const auto isOnPath = [&](TagName name) {
        return std::ranges::any_of(
            path, [&](const auto& piece) { return agree(valueOf(own, name), piece.second); });
    };
    // The title tells whether the tags are those of this song.
    const bool areOfSong = title.empty() ? std::ranges::any_of(names, isOnPath) : isOnPath("title");
    const int track = numberOf(own, "trackNumber");
    const bool isOfAlbum = fitOfAlbumNames(valueOf(own, "album"), valueOf(path, "album")) != Fit::Contrary &&
                           (track == 0 || track == numberOf(path, "trackNumber"));
    const bool isOfArtist = fitOfCredits(valueOf(own, "artist"), valueOf(path, "artist")) != Fit::Contrary;
    std::erase_if(guessed, [&](const auto& tag) {
        const auto& [key, guess] = tag;
        const std::string& known = valueOf(own, key);
        const bool isName = std::ranges::find(names, key) != std::end(names);
        if (guess == known) return true;
        if (!known.empty()) return (areOfSong || (isName && isOnPath(key))) && !spellsOut(guess, known);
        const bool isOther = (!isOfAlbum && key != "artist") || (!isOfArtist && key == "albumArtist");
        return areOfSong && isOther && key != "title";
    });
}

} // namespace lorimel
