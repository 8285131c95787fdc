#pragma once

#include <string>
#include <vector>

#include "loadtags/TrackFit.h"

namespace lorimel {

// Hands out the albums of an artist that have one of the names (all without any), first those with an edition
// like the song's. Among equals an album is passed over for a single, an EP or a sampler that came out years
// before it.
class ReleasePicker {
  public:
    ReleasePicker(const VQTagLibNetworkAlbum& artist, const std::vector<std::string>& names,
                  const VQTagLibImportNetworkQuery& song = {});

    // Null when none is left. The artist must outlive it.
    const VQTagLibNetworkAlbumRelease* next();

  private:
    struct Album {
        const VQTagLibNetworkAlbumRelease* release;
        EditionFit fit;
    };
    std::vector<Album> m_pool;
};

} // namespace lorimel
