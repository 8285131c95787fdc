#pragma once

#include "services/LookupRecords.h"

// Folds the editions of each album into one release that says what most of them agree on, with the editions
// as its alternatives, and puts the preferred album first. Editions without a number of tracks make no album.
void VQTagLibNetworkAlbumSortReleases(VQTagLibNetworkAlbum& album);
void VQMusicBrainzGroupReleases(VQTagLibNetworkAlbumList& list);
