#pragma once

#include "services/LookupRecords.h"

namespace lorimel {

// What several answers know of one album, in one record. Known values stay, but the earliest year wins.

void mergeRelease(VQTagLibNetworkAlbumRelease& album, const VQTagLibNetworkAlbumRelease& other);

// From the same album among the artist's.
void VQTagLibImportEnrichRelease(VQTagLibNetworkAlbumRelease& album, const VQTagLibNetworkAlbum& artist);

} // namespace lorimel
