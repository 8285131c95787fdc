#pragma once

#include <string_view>

#include "services/LookupRecords.h"

namespace lorimel {

// Leaves in an answer what fits. Nothing here takes away the last artist or the last release.

// Only the artists with that name, when there are any. What stands for no real artist stays, if the wanted
// name is none either.
void VQTagLibNetworkResultsNarrowArtists(VQTagLibNetworkAlbumList& list, std::string_view name);

// Only the releases with that name, when there are any.
void VQTagLibNetworkAlbumNarrowReleases(VQTagLibNetworkAlbum& album, std::string_view name);

// Each track once in its release, by its id and by its name; false when there were no others.
bool VQTagLibNetworkResultsNormalizeTracks(VQTagLibNetworkAlbumList& list);

} // namespace lorimel
