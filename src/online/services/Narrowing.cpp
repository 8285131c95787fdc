/*
 * Cuts lookup results down to the artists or releases that fit a name, and removes repeated tracks
 * from each release. Both kinds of narrowing share one helper that tries strict comparison before
 * a looser one and takes effect only if it leaves something. The lists are changed in place.
 */
#include "services/Narrowing.h"

#include <algorithm>

#include "matching/NameMatch.h"
#include "services/ReleaseRanking.h"
#include "text/Characters.h"

namespace lorimel {

namespace {

// `fits` gets an element and the flags for comparing names, first the strict ones. Takes away what does not
// fit, unless that is everything.
template <typename Element, typename Fits>
void narrow(std::vector<Element>& elements, Fits fits) {
    // The first pass that separates the elements decides. If two of five fit strictly, the other
    // three go and the looser flags are not tried.
    for (const unsigned matchFlags : {StringMatchNormalized, StringMatchSame}) {
        const auto fitsNot = [&](const Element& element) { return !fits(element, matchFlags); };
        const auto count = std::ranges::count_if(elements, fitsNot);
        // Either everything fits or nothing does, so this pass cannot tell the elements apart.
        if (count == 0 || count == std::ssize(elements)) continue;
        std::erase_if(elements, fitsNot);
        return;
    }
}

bool normalizeTracks(std::vector<VQTagLibNetworkTrack>& tracks) {
    std::vector<VQTagLibNetworkTrack> kept;
    for (VQTagLibNetworkTrack& track : tracks) {
        const bool isThere = std::ranges::any_of(kept, [&](const VQTagLibNetworkTrack& other) {
            return other.idEquals(track.id) || equalsIgnoringCase(other.name, track.name);
        });
        // The first of several equal tracks stays, and the order is kept. Tracks without an id or
        // a name go, too, which also counts as a change.
        if (!isThere && !track.id.empty() && !track.name.empty()) kept.push_back(std::move(track));
    }
    const bool hasChanged = kept.size() < tracks.size();
    tracks = std::move(kept);
    return hasChanged;
}

} // namespace

void VQTagLibNetworkResultsNarrowArtists(VQTagLibNetworkAlbumList& list, std::string_view name) {
    const bool isRealName = VQMusicBrainzIsRealArtist(name, {});
    narrow(list.albums, [&](const VQTagLibNetworkAlbum& artist, unsigned matchFlags) {
        return VQStringMatchFuzzy(artist.name, name, matchFlags) ||
               (!isRealName && !VQMusicBrainzIsRealArtist(artist.name, artist.id));
    });
}

void VQTagLibNetworkAlbumNarrowReleases(VQTagLibNetworkAlbum& album, std::string_view name) {
    if (name.empty()) return;
    narrow(album.releases, [&](const VQTagLibNetworkAlbumRelease& release, unsigned matchFlags) {
        return VQStringMatchFuzzy(release.name, name, matchFlags);
    });
}

bool VQTagLibNetworkResultsNormalizeTracks(VQTagLibNetworkAlbumList& list) {
    bool hasChanged = false;
    // `|=` calls normalizeTracks even when an earlier release has changed; a short-circuiting `||`
    // would skip the rest.
    for (VQTagLibNetworkAlbum& album : list.albums)
        for (VQTagLibNetworkAlbumRelease& release : album.releases)
            hasChanged |= normalizeTracks(release.tracks);
    return hasChanged;
}

} // namespace lorimel
