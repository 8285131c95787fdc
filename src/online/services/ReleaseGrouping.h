#pragma once

#include "services/LookupRecords.h"

namespace lorimel {

// Folds the editions of each album into one release that says what most of them agree on, with the editions
// as its alternatives, and puts the preferred album first. Editions without a number of tracks make no album.
void sortReleases(VQTagLibNetworkAlbum& album);
void VQMusicBrainzGroupReleases(VQTagLibNetworkAlbumList& list);

} // namespace lorimel
