#pragma once

#include <string>
#include <vector>

#include "worklist/Playlist.h"

namespace lorimel {

// In the format of the playlist. False when that cannot be done; an old file is then as it was.
bool VQPlaylistWriteFile(VQProcessInterface& process, const std::string& path, const VQPlaylist& playlist);

inline std::vector<std::string> VQPlaylistLocations(const VQPlaylist& playlist) {
    std::vector<std::string> locations;
    for (const VQPlaylistEntry& entry : playlist.entries) locations.push_back(entry.location);
    return locations;
}

} // namespace lorimel
