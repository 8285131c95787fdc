#pragma once

#include <string>
#include <vector>

#include "loadtags/LookupServices.h"
#include "loadtags/NetworkAlbum.h"
#include "loadtags/TagValues.h"
#include "songs/Fields.h"

namespace lorimel {

struct NetworkResult {
    TagDictionary tags;
    ArtworkWish cover;
    int score = 0; // how sure the answer is
};

// What the services know of a file, which lasts so many seconds (0: nobody knows). Of what was only guessed
// the album has to fit well. Without any names its sound alone tells.
NetworkResult VQTagLibImportNetworkSource(const Lookup& lookup, const TagDictionary& known,
                                          const TagDictionary& guessed, const Fields& wanted,
                                          const std::string& path, int seconds = 0);

NetworkResult VQTagLibImportNetworkValues(const VQTagLibImportNetworkAlbum& album);

} // namespace lorimel
