#pragma once

#include <string>

#include "loadtags/LookupServices.h"
#include "loadtags/NetworkAlbum.h"
#include "loadtags/NetworkQuery.h"

namespace lorimel {

// What was recognised by its sound: artists with releases with tracks. The first functions take away what
// does not fit, but never everything.

void VQTagLibNetworkResultsKeepLive(VQTagLibNetworkAlbumList& candidates, bool isLive);
void VQTagLibNetworkResultsKeepArtistTitle(VQTagLibNetworkAlbumList& candidates, const std::string& artist,
                                           const std::string& title);
// The tracks whose sound fits worse than that of most.
void VQTagLibNetworkResultsDropBelowMeanScore(VQTagLibNetworkAlbumList& candidates);
// Everything that the names of the query speak against. True when there was anything.
bool VQTagLibImportScoreCandidates(VQTagLibNetworkAlbumList& candidates,
                                   const VQTagLibImportNetworkQuery& query);

// Whether the track is one of them.
bool isRecognized(const VQTagLibNetworkTrack& track, const VQTagLibNetworkAlbumList& candidates);

// Searches by the artist and title that most candidates agree on.
bool VQTagLibImportCandidatesSelect2(const Lookup& lookup, VQTagLibImportNetworkAlbum& result,
                                     const VQTagLibImportNetworkQuery& query,
                                     const VQTagLibNetworkAlbumList& candidates);

// Takes the first candidate that a search confirms, or else the first one. Sets the score.
bool VQTagLibImportCandidatesSelect(const Lookup& lookup, VQTagLibImportNetworkAlbum& result,
                                    const VQTagLibImportNetworkQuery& query,
                                    const VQTagLibNetworkAlbumList& candidates);

} // namespace lorimel
