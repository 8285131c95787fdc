#pragma once

#include <string>
#include <vector>

#include "loadtags/LookupServices.h"
#include "loadtags/NetworkAlbum.h"
#include "loadtags/Proof.h"
#include "loadtags/TagValues.h"
#include "songs/Fields.h"

namespace lorimel {

struct NetworkResult {
    TagDictionary tags;
    ArtworkWish cover;
    int score = 0; // how sure the answer is
};

// What the services prove of a song. One without any names is known by its sound alone.
NetworkResult VQTagLibImportNetworkSource(const Lookup& lookup, const KnownSong& song, const Fields& wanted,
                                          const std::string& path);

NetworkResult VQTagLibImportNetworkValues(const VQTagLibImportNetworkAlbum& album);

} // namespace lorimel
