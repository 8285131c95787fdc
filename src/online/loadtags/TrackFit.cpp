#include "loadtags/TrackFit.h"

#include <algorithm>
#include <cstdlib>

#include "matching/NameFit.h"
#include "matching/NameMatch.h"
#include "matching/SongVersion.h"
#include "matching/Spelling.h"
#include "text/Characters.h"

namespace lorimel {

namespace {

// The smaller, the more alike.
std::optional<int> fitOfNames(const VQTagLibImportNetworkQuery& query, const VQTagLibNetworkTrack& track) {
    constexpr unsigned whole = StringKeepLeadingDigits | StringKeepTrailingDigits | StringKeepBrackets;
    const std::string form = VQStringMatchNormalize(query.wholeTitle, whole);
    if (!query.wholeTitle.empty() && plainName(track.title) == plainName(query.wholeTitle)) return 0;
    if (!form.empty() && VQStringMatchNormalize(track.title, whole) == form) return 1;
    if (differInFewLetters(track.title, query.wholeTitle) &&
        !haveContraryNumbers(track.title, query.wholeTitle))
        return 2;
    int fit = 3;
    for (const unsigned matchFlags : {StringMatchSame, StringMatchRelated})
        for (const std::string& title : query.titles) {
            if (VQStringMatchFuzzy(track.name, title, matchFlags) && !haveContraryNumbers(track.title, title))
                return fit;
            ++fit;
        }
    return std::nullopt;
}

// 0 also when nobody knows.
int secondsOff(const VQTagLibImportNetworkQuery& query, const VQTagLibNetworkTrack& track) {
    return query.seconds > 0 && track.duration > 0 ? std::abs(query.seconds - track.duration) : 0;
}

bool isOtherArtist(const VQTagLibImportNetworkQuery& query, const VQTagLibNetworkTrack& track) {
    const std::string credit = plainName(track.artist);
    return !query.artists.empty() && !hasNoValue(credit) &&
           std::ranges::none_of(query.artists, [&](const std::string& artist) {
               return lettersOf(credit) == lettersOf(artist) || VQStrCaseStr(credit, plainName(artist)) ||
                      VQStringMatchFuzzy(credit, artist, StringMatchRelated);
           });
}

} // namespace

std::optional<TrackFit> fitOfTrack(const VQTagLibImportNetworkQuery& query,
                                   const VQTagLibNetworkTrack& track) {
    if (!query.recordingId.empty() && track.idEquals(query.recordingId)) return TrackFit();
    if (!query.hasTitle()) // then its place is all that tells it
        return query.trackNumber > 0 && track.position == query.trackNumber ? std::optional(TrackFit())
                                                                            : std::nullopt;
    const std::optional<int> name = fitOfNames(query, track);
    if (!name) return std::nullopt;
    constexpr int mostSeconds = 7; // which pressings and silence at the end may make
    TrackFit fit{
        .isOtherArtist = isOtherArtist(query, track), .name = *name, .secondsOff = secondsOff(query, track)};
    fit.isOtherLength = fit.secondsOff > mostSeconds;
    fit.isAtOtherPlace = query.trackNumber > 0 && track.position != query.trackNumber;
    fit.isOtherVersion = *name > 0 && !query.wholeTitle.empty() &&
                         versionOfTitle(query.wholeTitle) != versionOfTitle(track.title);
    if (fit.isOtherVersion && fit.isOtherLength) return std::nullopt;
    return fit;
}

EditionFit fitOfEdition(const VQTagLibImportNetworkQuery& query, const VQTagLibNetworkRelease& edition) {
    const auto differ = [](int own, int known) { return own > 0 && known > 0 && own != known; };
    const bool isOneDisc = edition.discCount <= 1; // of several, nobody has told how many songs each has
    return {
        .isOtherName = !query.wholeAlbum.empty() && lettersOf(edition.name) != lettersOf(query.wholeAlbum),
        .isOtherSize = differ(query.discsTotal, edition.discCount) ||
                       (isOneDisc && differ(query.tracksTotal, edition.trackCount)),
        .isOtherYear = differ(query.year, edition.year)};
}

EditionFit fitOfAlbum(const VQTagLibImportNetworkQuery& query, const VQTagLibNetworkAlbumRelease& album) {
    EditionFit best = fitOfEdition(query, album);
    for (const VQTagLibNetworkRelease& edition : album.alternatives)
        best = std::min(best, fitOfEdition(query, edition));
    return best;
}

} // namespace lorimel
