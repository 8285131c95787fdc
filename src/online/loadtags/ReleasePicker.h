#pragma once

#include <string>
#include <vector>

#include "services/LookupRecords.h"

namespace lorimel {

// Hands out the albums of an artist that have one of the names (all without any), the likeliest first. An
// album is passed over for a single, an EP or a sampler that came out years before it.
class ReleasePicker {
  public:
    ReleasePicker(const VQTagLibNetworkAlbum& artist, const std::vector<std::string>& names, bool isLoose)
        : m_pool(artist.collectReleases(names, isLoose)) {}

    // Null when none is left. The artist must outlive it.
    const VQTagLibNetworkAlbumRelease* next();

  private:
    std::vector<const VQTagLibNetworkAlbumRelease*> m_pool;
};

} // namespace lorimel
