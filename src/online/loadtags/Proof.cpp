/*
 * Decides how far an answer of the services can be trusted to be about a given song, and which
 * found tags may therefore be used. Comparison settles the song's album name, album fit and disc
 * once, in its constructor, and then derives three proofs from them: recording, album and edition.
 * Titles, artists and albums are rated by Fit, where Contrary ranks below Silent, then come Alike
 * and Same, so std::max picks the best. provenTags takes the finished proof, drops the fields
 * whose proof failed and chooses between own and found text for the others.
 */
#include "loadtags/Proof.h"

#include <algorithm>
#include <cstdlib>
#include <vector>

#include "loadtags/NamePieces.h"
#include "matching/NameMatch.h"
#include "matching/Remarks.h"
#include "matching/Spelling.h"
#include "services/ReleaseRanking.h"
#include "text/Characters.h"
#include "text/Unicode.h"

namespace lorimel {

namespace {

using Answer = VQTagLibImportNetworkAlbum;
using Release = VQTagLibNetworkRelease;
using Names = std::vector<std::string>;

// What hangs on which proof.
constexpr struct {
    Field field;
    // A pointer to one of the flags in Proof, so that provenTags can test each field with a single
    // expression. A field without a row here never gets into the result.
    bool Proof::*needed;
} neededProofs[] = {
    {"title", &Proof::recording},
    {"artist", &Proof::recording},
    {"composer", &Proof::recording},
    {"lyricist", &Proof::recording},
    {"performer", &Proof::recording},
    {"ISRC", &Proof::recording},
    {"genre", &Proof::recording},
    {"tags", &Proof::recording},
    {"album", &Proof::album},
    {"albumArtist", &Proof::album},
    {"year", &Proof::album},
    {"trackNumber", &Proof::edition},
    {"tracksTotal", &Proof::edition},
    {"discNumber", &Proof::edition},
    {"discsTotal", &Proof::edition},
    {"label", &Proof::edition},
    {"catalogNumber", &Proof::edition},
    {"amazonId", &Proof::edition},
    {"barCode", &Proof::edition},
};

// Silent means that the song says nothing, and is settled before the known names are looked at. A
// song that does say something gets Contrary if no known name has a value, because the search
// starts there.
Fit bestFit(const std::string& own, const Names& known, Fit (*fitOf)(std::string_view, std::string_view)) {
    if (standsForNoName(own)) return Fit::Silent;
    Fit best = Fit::Contrary;
    for (const std::string& name : known)
        if (!hasNoValue(name)) best = std::max(best, fitOf(own, name));
    return best;
}

Names artistsOf(const Answer& answer) {
    return {answer.artists().artist, answer.artist.name, answer.albumArtist};
}

// The names of all editions count, so a song tagged with the name of another edition still fits
// the album. isEdition is stricter and leaves the alternatives out.
Names albumsOf(const Answer& answer) {
    Names names = {answer.printedAlbum, answer.release.name};
    for (const Release& edition : answer.release.alternatives) names.push_back(edition.name);
    return names;
}

// The aliases of an artist begin with the name itself.
bool isOtherName(const std::string& own, const Answer& answer) {
    return std::ranges::any_of(answer.artist.aliases, [letters = lettersOf(own)](const std::string& alias) {
        return lettersOf(alias) == letters;
    });
}

// "Various Artists" neither supports nor contradicts an answer. An alias lifts Contrary only to
// Alike, which still counts as a doubt in isRecording.
Fit fitOfCredit(const std::string& own, const Answer& answer) {
    if (VQIsVariousArtistsName(own)) return Fit::Silent;
    const Fit fit = bestFit(own, artistsOf(answer), fitOfCredits);
    return fit == Fit::Contrary && isOtherName(own, answer) ? Fit::Alike : fit;
}

// The number or the artist stands in it, too: "02 Salt", "Ann - Salt".
bool isLongTitle(const std::string& own, const Answer& answer) {
    // For track 2 the fronts include "2" and "02", so with the title "Salt" both "2 Salt" and "02
    // Salt" are tried.
    const std::string place = std::to_string(answer.track.position);
    const Names fronts = {answer.artists().artist, answer.artist.name, place, '0' + place};
    return std::ranges::any_of(fronts, [&, letters = lettersOf(own)](const std::string& front) {
        return lettersOf(front + ' ' + answer.title()) == letters;
    });
}

// Zero stands for unknown, and an unknown number contradicts nothing.
bool agree(int own, int known) {
    return own == 0 || known == 0 || own == known;
}

// Holds what a song says against one answer.
class Comparison {
  public:
    // The order matters: the album name has to be final before its fit is rated and before a disc
    // number is looked for in it.
    Comparison(const KnownSong& song, const Answer& answer) : m_song(song), m_answer(answer) {
        // Folders of the artist and of samplers are called like the album.
        const std::string& folder = valueOf(song.guessed, "albumArtist");
        // fitOfCredit calls "Various Artists" Silent, so that name needs a test of its own to
        // count as a folder that belongs to the album.
        const bool isOfAlbum = VQIsVariousArtistsName(folder) || fitOfCredit(folder, answer) > Fit::Silent;
        m_albumName = valueOf(song.tags, "album");
        // The folder's album is trusted only if the folder's artist suits the answer. Otherwise
        // the name stays empty and the album's fit Silent.
        if (standsForNoName(m_albumName) && isOfAlbum) m_albumName = valueOf(song.guessed, "album");
        m_album = std::max(bestFit(m_albumName, albumsOf(answer), fitOfAlbumNames),
                           bestFit(m_albumName, {answer.release.nameWithType()}, fitOfAlbumNames));
        m_disc = numberOf(song.tags, "discNumber");
        // The disc comes from the tag, else from the album name, else from the path; 0 remains if
        // none of them tells.
        if (m_disc == 0) m_disc = bareFolder(QString::fromStdString(m_albumName)).disc;
        if (m_disc == 0) m_disc = numberOf(song.guessed, "discNumber");
    }

    // The straight reading is tried first, and title and artist are exchanged only if it fails.
    // The album can be proven without the recording, but the edition needs both.
    Proof proof() const {
        Proof proof;
        proof.recording = isRecording(false);
        proof.isExchanged = !proof.recording && isRecording(true);
        proof.recording |= proof.isExchanged;
        proof.album = m_answer.hasRelease() && isAlbum(proof.recording);
        proof.edition = proof.recording && proof.album && isEdition();
        return proof;
    }

  private:
    // What the tags don't say, the names of file and folders may.
    Fit fitOfTitle(TagName name) const {
        // Starts with the answer's title; for a live release the title with " (live)" added and
        // the one without brackets count as well.
        Names titles = {m_answer.title()};
        if (VQReleaseIsLive(m_answer.release)) // which not every title says
            titles.insert(titles.end(), {titles[0] + " (live)", VQStringStripBracketed(titles[0])});
        const Fit fit = bestFit(valueOf(m_song.tags, name), titles, fitOfTitles);
        // A title tag like "Ann - Salt" would contradict "Salt", but it is the same title with the
        // artist in front.
        if (fit == Fit::Contrary && isLongTitle(valueOf(m_song.tags, name), m_answer)) return Fit::Same;
        if (fit != Fit::Silent) return fit;
        const std::string& guess = valueOf(m_song.guessed, name);
        const Fit guessed = bestFit(guess, titles, fitOfTitles);
        // The guess is asked only when the tag is silent. If the song was recognized by its sound,
        // a file name that says otherwise loses its voice instead of ruling the answer out.
        return guessed == Fit::Contrary && m_answer.isHeard ? Fit::Silent : guessed;
    }
    // A tag that speaks decides alone. The guesses can only help: the search starts at Silent, so
    // a folder with some other name doesn't contradict. The guessed album is tried because a
    // folder read as an album may be the artist's.
    Fit fitOfArtist(TagName name) const {
        const Fit fit = fitOfCredit(valueOf(m_song.tags, name), m_answer);
        if (fit != Fit::Silent) return fit;
        Fit best = Fit::Silent;
        for (const TagName guess : {name, TagName("albumArtist"), TagName("artist2"), TagName("album")})
            best = std::max(best, fitOfCredit(valueOf(m_song.guessed, guess), m_answer));
        return best;
    }

    // Every doubt wants a reason.
    bool isRecording(bool isExchanged) const {
        // Weighs doubts against reasons. With title and artist both Same, a known album and no
        // other doubt, no reason is needed. If the title is only Alike, one doubt has to be met,
        // for instance by a length within 1 second. A silent title costs 2, which the right album
        // and the right place on it can pay together. Recognition by sound pays 3.
        constexpr int fewSeconds = 1, mostSeconds = 7;
        const Fit title = fitOfTitle(isExchanged ? TagName("artist") : TagName("title")),
                  artist = fitOfArtist(isExchanged ? TagName("title") : TagName("artist"));
        if (!m_answer.isComplete() || title == Fit::Contrary || artist == Fit::Contrary) return false;
        const bool knowsLength = m_song.seconds > 0 && m_answer.track.duration > 0;
        // An unknown length gives 0 here, which can't make the song another one; knowsLength keeps
        // that 0 from counting as a reason below.
        const int secondsOff = knowsLength ? std::abs(m_song.seconds - m_answer.track.duration) : 0;
        const bool isAlbum = m_album == Fit::Same && !isOnOtherDisc() && isOfYear();
        const int doubts = 2 * (title == Fit::Silent) + (title == Fit::Alike) + (artist != Fit::Same) +
                           (m_album == Fit::Contrary) + isExchanged + isOnOtherDisc();
        const int reasons = 3 * m_answer.isHeard + isAlbum + (knowsLength && secondsOff <= fewSeconds) +
                            (title == Fit::Silent && isAtPlace());
        // More than 7 seconds apart is another recording, unless the sound was recognized, or the
        // album is the same and nothing is in doubt.
        const bool isOther = secondsOff > mostSeconds && !m_answer.isHeard && (doubts > 0 || !isAlbum);
        return !isOther && doubts <= reasons && !isOtherVersion();
    }

    // A bonus disc often has the songs of the first once more, so that one of another album is on the first.
    bool isOnOtherDisc() const {
        // On another album the own disc number says nothing about this release, so disc 1 is
        // assumed: an answer from disc 2 then raises a doubt, one from disc 1 doesn't.
        return !agree(m_album == Fit::Contrary ? 1 : m_disc, m_answer.release.discNumber);
    }

    bool isAtPlace() const {
        // The number in the tags goes before the one in the file name. An unknown disc is accepted
        // only for a release of at most one disc, as every disc has a track with a low number.
        const int own = numberOf(m_song.tags, "trackNumber");
        const Release& release = m_answer.release;
        return (own > 0 ? own : numberOf(m_song.guessed, "trackNumber")) == m_answer.track.position &&
               (m_disc == release.discNumber || (m_disc == 0 && release.discCount <= 1));
    }

    // "Salt" on an unknown "Live in Bern" is not the one that is known, nor the other way round.
    bool isOtherVersion() const {
        // Only a contradicting album gets here: its name speaks of a version, or the answer's
        // release is live. Recognition by sound overrules both.
        return m_album == Fit::Contrary && !m_answer.isHeard &&
               (namesVersion(m_albumName) || VQReleaseIsLive(m_answer.release));
    }

    // A contradicting album is never proven. If album and artist are both Same, a fitting year
    // will do without the recording, which lets bonus songs through that no service lists.
    // Anything weaker leans on the recording.
    bool isAlbum(bool isRecording) const {
        const Fit artist = fitOfArtist("artist");
        if (m_album == Fit::Contrary || (m_album == Fit::Silent && !isLikely())) return false;
        if (m_album != Fit::Same || artist != Fit::Same) return isRecording;
        return isRecording || isOfYear();
    }

    // One that only the search has chosen has to agree with every number, and with the folder or the number
    // in the file's name.
    bool isLikely() const {
        // Nothing here demands that the file's name says something: a missing number agrees, and a
        // missing album name is Silent rather than Contrary.
        return isEdition() && (agree(numberOf(m_song.guessed, "trackNumber"), m_answer.track.position) ||
                               bestFit(valueOf(m_song.guessed, "album"), albumsOf(m_answer),
                                       fitOfAlbumNames) != Fit::Contrary);
    }

    // One that the services know for this album.
    bool isOfYear() const {
        // A song from 1998 fits releases from 1997 to 1999. One alternative in that range is
        // enough, and a release without a year counts as fitting.
        constexpr int fewYears = 1;
        const int year = numberOf(m_song.tags, "year");
        const auto fits = [year](const Release& release) {
            return release.year == 0 || std::abs(release.year - year) <= fewYears;
        };
        return year == 0 || fits(m_answer.release) ||
               std::ranges::any_of(m_answer.release.alternatives, fits);
    }

    bool isEdition() const {
        const Release& release = m_answer.release;
        // The edition's name is compared only when the album is Same; for the other fits the
        // numbers and the year decide alone.
        return (m_album != Fit::Same ||
                bestFit(m_albumName, {m_answer.printedAlbum, release.name, release.nameWithType()},
                        fitOfEditionNames) != Fit::Contrary) &&
               agree(numberOf(m_song.tags, "trackNumber"), m_answer.track.position) &&
               agree(numberOf(m_song.tags, "tracksTotal"), release.trackCount) &&
               agree(m_disc, release.discNumber) &&
               agree(numberOf(m_song.tags, "discsTotal"), release.discCount) && isOfYear();
    }

    // Song and answer are only referred to, so both must outlive the comparison; proofOf uses it
    // within one expression.
    const KnownSong& m_song;
    const Answer& m_answer;
    std::string m_albumName;
    Fit m_album;
    int m_disc;
};

// "Various Artists", which a sampler's songs are often by; but not those that are credited to nobody, of
// whom only the writers are known.
bool isStandIn(const std::string& own, const Answer& answer) {
    const std::string writers = answer.track.composer + ", " + answer.track.lyricist;
    return VQIsVariousArtistsName(own) && !VQStrCaseStr(writers, answer.track.artist);
}

// The song's own text, or the found one where that is the same in a better spelling.
std::string betterText(const Field field, const std::string& own, const std::string& found,
                       const Answer& answer) {
    const bool isArtist = field == Field("artist");
    if (isArtist && isStandIn(own, answer)) return found;
    // A song may be credited to guests, too, whom the own text need not name.
    const std::string normalized = VQStringUnicodeNormalize(own);
    // The plain name of the artist is kept even if the found credit is longer, as in "Ann feat.
    // Ben" for an own "Ann".
    if ((isArtist || field == Field("albumArtist")) && normalized == answer.artist.name) return own;

    Names names = {found};
    if (field == Field("album")) std::ranges::copy(albumsOf(answer), std::back_inserter(names));
    // The found text is first in the list, so it wins over other album names with the same
    // letters.
    const auto same = std::ranges::find(names, lettersOf(own), lettersOf);
    const bool isMisspelt = bestFit(own, names, fitOfNames) == Fit::Alike ||
                            (isArtist && isOtherName(own, answer)) ||
                            (field == Field("title") && isLongTitle(own, answer));
    // An own title "Ann - Salt" isn't Same by its letters, but isLongTitle makes it count as
    // misspelt, so the found "Salt" replaces it. A text that is neither stays as it is.
    const std::string better = same != names.end() ? *same : isMisspelt ? found : own;
    // If the two differ only in their Unicode form, the own bytes are returned, so that the song
    // isn't changed for nothing.
    return VQStringUnicodeNormalize(better) == normalized ? own : better;
}

} // namespace

Proof proofOf(const KnownSong& song, const Answer& answer) {
    return Comparison(song, answer).proof();
}

// Every field whose proof holds gets a key, possibly with an empty value; the others are missing
// from the result.
TagDictionary provenTags(const KnownSong& song, const Answer& answer, const TagDictionary& found,
                         const Proof& proof) {
    TagDictionary tags;
    for (const auto& [field, needed] : neededProofs) {
        if (!(proof.*needed)) continue;
        const std::string &own = valueOf(song.tags, field), &value = valueOf(found, field);
        const bool isInWrongPlace =
            proof.isExchanged && (field == Field("title") || field == Field("artist"));
        // With title and artist exchanged, the own texts sit in each other's fields, so both are
        // replaced outright rather than compared.
        if (standsForNoName(own) || isInWrongPlace)
            tags[field] = value;
        else if (field.row().form != FieldRow::Text || value.empty())
            tags[field] = own;
        else
            tags[field] = betterText(field, own, value, answer);
    }
    return tags;
}

} // namespace lorimel
