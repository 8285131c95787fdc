/*
 * Holds the rules by which the records of artist, release and track become one answer: a score,
 * and texts in which "-" and blanks count as nothing. Where one record has no value, another may
 * step in.
 */
#include "loadtags/NetworkAlbum.h"

#include "matching/NameMatch.h"
#include "services/ReleaseRanking.h"

namespace lorimel {

std::string VQLookupValueOrEmpty(const std::string& text) {
    return hasNoValue(text) ? std::string() : text;
}

void VQTagLibImportNetworkAlbum::setScore(int completeScore) {
    constexpr int missingPart = 1000;
    score = 0;
    if (!hasArtist()) return;
    // With 3000 for a complete answer, a missing track leaves 2000 and a missing release 1000,
    // whether or not there is a track.
    score = completeScore;
    if (!hasRelease())
        score -= 2 * missingPart;
    else if (!isComplete())
        score -= missingPart;
}

VQTagLibImportNetworkAlbum::Artists VQTagLibImportNetworkAlbum::artists() const {
    // A collective name in the artist record is not passed on: the song then has the credit of its
    // track or none, and the album artist stays empty.
    const bool isByMany = VQIsVariousArtistsName(artist.name);
    const std::string found = isByMany ? std::string() : VQLookupValueOrEmpty(artist.name);
    const std::string credited = VQLookupValueOrEmpty(track.artist);
    const std::string songArtist = credited.empty() ? found : credited;
    if (isByMany || VQTagLibNetworkReleaseIsCompilationVA(release)) return {songArtist, {}};
    return {songArtist, hasNoValue(albumArtist) ? found : albumArtist};
}

std::string VQTagLibImportNetworkAlbum::albumName() const {
    return VQLookupValueOrEmpty(release.name);
}

std::string VQTagLibImportNetworkAlbum::title() const {
    for (const std::string* text : {&track.title, &track.name})
        if (!hasNoValue(*text)) return *text;
    // A release of one song has its name.
    return release.trackCount == 1 ? albumName() : std::string();
}

const std::vector<std::string>& VQTagLibImportNetworkAlbum::genres() const {
    if (!track.genres.empty()) return track.genres;
    return release.genres.empty() ? artist.genres : release.genres;
}

const std::vector<std::string>& VQTagLibImportNetworkAlbum::tags() const {
    if (!track.tags.empty()) return track.tags;
    return release.tags.empty() ? artist.tags : release.tags;
}

} // namespace lorimel
