#pragma once

#include <sys/types.h>

#include <string>
#include <string_view>
#include <vector>

#include "worklist/Playlist.h"

namespace lorimel {

class VQProcessInterface;

// Questions about the paths and addresses that the user opens.

enum PathClass : unsigned {
    PathClass_File = 0x001, // and, for some files:
    PathClass_CueSheet = 0x002,
    PathClass_Playlist = 0x004,
    PathClass_Shortcut = 0x008,
    PathClass_Folder = 0x100,
    PathClass_URL = 0x200,
};
// 0 when there is no such file.
unsigned VQPathClassify(std::string_view path);

// Makes clean paths of paths and "file" URLs, and answers all their classes together. Stopped, it changes
// nothing and answers 0.
unsigned VQPathListNormalizeURLs(VQProcessInterface& process, std::vector<std::string>& paths);

// The locations in a playlist or a shortcut file, as they are written there; none for any other path.
VQPlaylist expandPath(VQProcessInterface& process, const std::string& path);

// Whether everything can be read that exists, with the files in playlists and behind shortcuts.
bool VQPathListCheckAccess(VQProcessInterface& process, const std::vector<std::string>& paths);

// S_IFREG, S_IFDIR, S_IFLNK and their like; 0 when there is nothing at the path.
mode_t fileTypeOfPath(std::string_view path);

// Neither empty nor longer than the program's limit.
bool VQPathLengthIsValid(std::string_view path);

} // namespace lorimel
