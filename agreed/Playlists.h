#pragma once

#include <string>

#include "worklist/Playlist.h"

namespace lorimel {

// In the format of the playlist. False when that cannot be done; an old file is then as it was.
bool VQPlaylistWriteFile(VQProcessInterface& process, const std::string& path, const VQPlaylist& playlist);

} // namespace lorimel
