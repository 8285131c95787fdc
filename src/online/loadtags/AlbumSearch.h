#pragma once

#include <optional>

#include "loadtags/LookupServices.h"
#include "loadtags/NetworkAlbum.h"
#include "loadtags/NetworkQuery.h"
#include "loadtags/TrackFit.h"

namespace lorimel {

// Looks for artist, album and track by their names. What is found on the way stays in the result, unless the
// search ends without anything.

enum AlbumSearchFlags : unsigned {
    // The album counts for as much as the title: an artist without it is passed over, and the first title
    // that is not on it ends the search.
    ImportSearchAlbumFirst = 1,
    // Nothing less than a track will do; else an album or an artist is an answer, too.
    ImportSearchTrackOnly = 2,
};

// `heard` is what was recognised by the sound, or null. True when there is an answer.
bool VQTagLibImportMergeAlbumResults(const Lookup& lookup, VQTagLibImportNetworkAlbum& result,
                                     const VQTagLibImportNetworkQuery& query, unsigned searchFlags,
                                     const VQTagLibNetworkAlbum* heard = nullptr);

// Finds the song of the query in the editions of the album, for which each has to be asked for: by its id,
// else by one of the titles, else by its place. Fills release and track of the result, and tells how well
// they fit.
std::optional<TrackFit> VQTagLibImportMergeReleasesForTitle(const Lookup& lookup,
                                                            VQTagLibImportNetworkAlbum& result,
                                                            const VQTagLibNetworkAlbumRelease& album,
                                                            const VQTagLibImportNetworkQuery& query);

} // namespace lorimel
