/*
 * Weighs the tags guessed from a path against those the song already has, and erases the guesses
 * that add nothing. The song's own placeholders go first, then a number that was wrongly cut off a
 * title is put back. Next the own title is looked for on the path, which decides whether the own
 * tags belong to this song at all. That answer, with the fit of album and artist, then rules on
 * each guess.
 */
#include "loadtags/PathMerge.h"

#include <algorithm>
#include <string>
#include <vector>

#include "matching/NameMatch.h"
#include "matching/Remarks.h"
#include "matching/Spelling.h"
#include "text/Characters.h"
#include "text/Unicode.h"

namespace lorimel {

namespace {

constexpr TagName names[] = {"artist", "albumArtist", "album"};

// Old tags end behind the thirtieth letter, and some are all capitals.
bool spellsOut(const std::string& guess, const std::string& known) {
    constexpr qsizetype room = 30;
    const QString name = QString::fromStdString(guess), tag = QString::fromStdString(known);
    const bool goesOn = std::ranges::any_of(name.mid(room), [](QChar c) { return c.isLetter(); });
    const bool hasOneCase = tag == tag.toLower() || tag == tag.toUpper();
    // first(room) needs thirty characters, which goesOn has already proved. It is trimmed because
    // a tag cut right behind a word lacks the blank that the longer name has there.
    return (goesOn && tag == name.first(room).trimmed()) ||
           (hasOneCase && name.compare(tag, Qt::CaseInsensitive) == 0);
}

bool holdsWords(const std::string& text, const std::string& part) {
    const auto words = [](const std::string& name) {
        return wordsOf(VQStrReplaceChar(plainName(name), '-', ' '));
    };
    const std::vector<std::string> all = words(text), some = words(part);
    // The words must follow each other in the same order and match whole, so "art" is not found in
    // "party". A part without words is never held.
    return !some.empty() && !std::ranges::search(all, some).empty();
}

// Names of files lack remarks, and hold other tags beside the title. Some titles hold the album, too.
bool agree(const std::string& own, const std::string& piece) {
    // Below five letters one name turns up inside another by chance, as "ann" does in "channel".
    // Shorter names must fit as a whole or as separate words.
    constexpr std::size_t shortest = 5;
    const std::string name = VQStringStripBracketed(own), a = lettersOf(name), b = lettersOf(piece);
    return fitOfNames(own, piece) >= Fit::Alike ||
           (std::min(a.size(), b.size()) >= shortest && (a.find(b) != a.npos || b.find(a) != b.npos)) ||
           holdsWords(piece, name);
}

// "Ann/Ann - 7" and "08" tell none.
bool tellsTitle(const TagDictionary& path) {
    const std::string &title = valueOf(path, "title"), &track = valueOf(path, "trackNumber");
    const auto isRepeated = [&](TagName name) {
        return VQStringMatchFuzzy(title, valueOf(path, name), StringMatchSame);
    };
    // "08" is only a track if the path tells no other: with track "5" beside it, "08" counts as a
    // title.
    const bool isTrack = std::ranges::all_of(title, isDigitByte) && (track.empty() || track == title);
    return !title.empty() && !isTrack && !isRepeated("artist") && !isRepeated("album");
}

} // namespace

void dropWorseTags(TagDictionary& guessed, TagDictionary own) {
    std::erase_if(own, [](const auto& tag) { return standsForNoName(tag.second); });
    // The 3 of "3 AM" is no track, nor is the 22 of "Ann - 22".
    const std::string &title = valueOf(own, "title"), &name = valueOf(guessed, "title"),
                      &number = valueOf(guessed, "trackNumber");
    // Guessed "3" and "AM" join to the own "3 AM", so the title is restored and the track emptied.
    // For "Ann - 22" title and track are both "22", which is compared once and not as "22 22".
    if (lettersOf(name == number ? name : number + ' ' + name) == lettersOf(title)) {
        guessed["title"] = title;
        guessed["trackNumber"].clear();
    }
    // A copy, since the erasing below takes entries out of guessed while isOnPath still has to see
    // all of them.
    const TagDictionary path = guessed;
    const auto isOnPath = [&](TagName name) {
        // Every piece is tried, whatever its key, because the guess may have put a name under the
        // wrong one.
        return std::ranges::any_of(
            path, [&](const auto& piece) { return agree(valueOf(own, name), piece.second); });
    };
    // The title tells whether the tags are those of this song.
    const bool areOfSong =
        title.empty() ? std::ranges::any_of(names, isOnPath) : !tellsTitle(path) || isOnPath("title");
    const int track = numberOf(own, "trackNumber");
    // An own track of 0 contradicts nothing.
    const bool isOfAlbum = fitOfAlbumNames(valueOf(own, "album"), valueOf(path, "album")) != Fit::Contrary &&
                           (track == 0 || track == numberOf(path, "trackNumber"));
    const bool isOfArtist = fitOfCredits(valueOf(own, "artist"), valueOf(path, "artist")) != Fit::Contrary;
    std::erase_if(guessed, [&](const auto& tag) {
        const auto& [key, guess] = tag;
        const std::string& known = valueOf(own, key);
        const bool isName = std::ranges::find(names, key) != std::end(names);
        if (guess == known) return true;
        // Own tags of this song win unless the guess completes them. Those of another song lose,
        // except for a name that is found on the path.
        if (!known.empty()) return (areOfSong || (isName && isOnPath(key))) && !spellsOut(guess, known);
        // The own field is empty here. If album or track contradict the path, only artist and
        // title may still be filled in; an album artist needs both album and artist to fit.
        const bool isOther = (!isOfAlbum && key != "artist") || (!isOfArtist && key == "albumArtist");
        return areOfSong && isOther && key != "title";
    });
}

} // namespace lorimel
