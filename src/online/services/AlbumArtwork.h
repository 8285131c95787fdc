#pragma once

#include <map>
#include <string>
#include <vector>

#include "jobs/ProcessInterface.h"
#include "pictures/Picture.h"

namespace lorimel {

// The album that a picture is wanted for.
struct ArtworkWish {
    std::string artist, album;
    std::string albumType;             // "CompilationVA" when it has no artist of its own
    std::vector<std::string> albumIDs; // as the Cover Art Archive takes them
};

// What was found for each album during one run; a null picture says that there is none.
using ArtworkCache = std::map<std::string, Picture>;

// Asks one service after the other. Null when none has a picture, and while the program is offline.
Picture VQTagLibNetworkGetArtworkForAlbum(VQProcessInterface& process, const ArtworkWish& wish,
                                          ArtworkCache& cache);

} // namespace lorimel
