/*
 * Scores how well tracks and editions from a lookup match what a query knows of a song. Scores are
 * compared member by member in the order of declaration, so an earlier member outweighs all later
 * ones. fitOfTrack rejects other songs, fitOfEdition uses it to see whether an edition holds the
 * song, and fitOfBestEdition keeps the smallest score of an album's editions.
 */
#include "loadtags/TrackFit.h"

#include <algorithm>
#include <cstdlib>

#include "matching/Spelling.h"

namespace lorimel {

namespace {

// Nothing for another song.
std::optional<int> rankOfName(const VQTagLibImportNetworkQuery& query, const VQTagLibNetworkTrack& track) {
    const Fit whole = fitOfTitles(query.wholeTitle, track.title);
    if (whole > Fit::Silent) return int(Fit::Same) - int(whole);
    Fit part = Fit::Silent;
    for (const std::string& title : query.titles) part = std::max(part, fitOfNames(title, track.name));
    if (part == Fit::Silent) return std::nullopt;
    // When the whole title is known but only a part of it matches, the 2 lifts the rank above the
    // 1 that isSure() still accepts.
    return (query.wholeTitle.empty() ? 0 : 2) + int(Fit::Same) - int(part);
}

// 0 also when nobody knows.
int secondsOff(const VQTagLibImportNetworkQuery& query, const VQTagLibNetworkTrack& track) {
    return query.seconds > 0 && track.duration > 0 ? std::abs(query.seconds - track.duration) : 0;
}

// One artist that does not contradict the credit is enough, and a query without artists
// contradicts nothing.
bool isOtherArtist(const VQTagLibImportNetworkQuery& query, const VQTagLibNetworkTrack& track) {
    return !query.artists.empty() && std::ranges::none_of(query.artists, [&](const std::string& artist) {
        return fitOfCredits(artist, track.artist) != Fit::Contrary;
    });
}

} // namespace

std::optional<TrackFit> fitOfTrack(const VQTagLibImportNetworkQuery& query,
                                   const VQTagLibNetworkTrack& track) {
    // An equal recording id outweighs title, length and place: a default TrackFit is the best
    // score there is.
    if (!query.recordingId.empty() && track.idEquals(query.recordingId)) return TrackFit();
    if (!query.hasTitle()) // then its place is all that tells it
        return query.trackNumber > 0 && track.position == query.trackNumber ? std::optional(TrackFit())
                                                                            : std::nullopt;
    const std::optional<int> name = rankOfName(query, track);
    if (!name) return std::nullopt;
    constexpr int mostSeconds = 7; // which pressings and silence at the end may make
    // isUnofficial and isOnOtherDisc keep their defaults, since nothing here looks at them.
    TrackFit fit{
        .isOtherArtist = isOtherArtist(query, track), .name = *name, .secondsOff = secondsOff(query, track)};
    fit.isOtherLength = fit.secondsOff > mostSeconds;
    fit.isAtOtherPlace = query.trackNumber > 0 && track.position != query.trackNumber;
    // With 200 seconds known and a track of 210, the 10 exceed the 7. A track of the same or a
    // misspelt title is kept and marked, one that matches only in part is dropped.
    if (fit.isOtherLength && *name > 1) return std::nullopt;
    return fit;
}

EditionFit fitOfEdition(const VQTagLibImportNetworkQuery& query, const VQTagLibNetworkRelease& edition) {
    // A number of 0 is unknown and differs from nothing.
    const auto differ = [](int own, int known) { return own > 0 && known > 0 && own != known; };
    const bool isOneDisc = edition.discCount <= 1; // of several, nobody has told how many songs each has
    const bool hasSong = std::ranges::any_of(edition.tracks, [&](const VQTagLibNetworkTrack& track) {
        const std::optional<TrackFit> fit = fitOfTrack(query, track);
        // isSure() also asks for the place, so without an equal recording id a song at another
        // track number does not count as found.
        return fit && fit->isSure();
    });
    return {.isWithoutSong = !hasSong,
            .isOtherName = fitOfEditionNames(query.wholeAlbum, edition.name) == Fit::Contrary,
            .isOtherSize = differ(query.discsTotal, edition.discCount) ||
                           (isOneDisc && differ(query.tracksTotal, edition.trackCount)),
            .isOtherYear = differ(query.year, edition.year)};
}

EditionFit fitOfBestEdition(const VQTagLibImportNetworkQuery& query,
                            const VQTagLibNetworkAlbumRelease& album) {
    // The album is an edition itself, so there is a score even without alternatives.
    EditionFit best = fitOfEdition(query, album);
    for (const VQTagLibNetworkRelease& edition : album.alternatives)
        best = std::min(best, fitOfEdition(query, edition));
    return best;
}

} // namespace lorimel
