#pragma once

#include <algorithm>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>

#include "jobs/ProcessInterface.h"
#include "text/Characters.h"
#include "worklist/Playlist.h"

namespace lorimel {

// The readers take the text of a file as UTF-8 and answer nothing when it has another format or a stop was
// requested. Their playlist has their own format when the text leaves no doubt, else `Plain`: then the other
// readers are asked as well, and the one that finds most entries is right. The writers answer nothing when
// they were stopped.

using PlaylistReader = std::optional<VQPlaylist>(VQProcessInterface& process, std::string_view text);
PlaylistReader readM3UPlaylist, readPLSPlaylist;
PlaylistReader readXSPFPlaylist, readASXPlaylist, readWPLPlaylist;

using PlaylistWriter = std::optional<std::string>(VQProcessInterface& process, const VQPlaylist& playlist);
PlaylistWriter writeM3UPlaylist, writePLSPlaylist;
PlaylistWriter writeXSPFPlaylist, writeASXPlaylist, writeWPLPlaylist;

// What the readers and writers share.

// Collects the entries of a playlist, each location once.
class PlaylistCollector {
  public:
    explicit PlaylistCollector(VQPlaylistFormat format) { playlist.format = format; }
    void add(VQPlaylistEntry entry);

    VQPlaylist playlist;

  private:
    std::unordered_map<std::string, std::size_t> m_indexes;
};

inline int playlistNumber(std::string_view text) {
    return std::max(numberAtStart(text), -1);
}

// "M3U playlist, 2 tracks"
std::string playlistHeading(std::string_view name, const VQPlaylist& playlist);
// The program and where it comes from.
std::string playlistCreator();

// Calls write(entry, number) for each entry; false when it was stopped.
template <typename Write>
bool writePlaylistEntries(VQProcessInterface& process, const VQPlaylist& playlist, Write write) {
    const std::size_t count = playlist.entries.size();
    for (std::size_t i = 0; i < count; ++i) {
        if (process.isStopRequested()) return false;
        process.setProgress(double(i + 1) / double(count));
        write(playlist.entries[i], i + 1);
    }
    return true;
}

} // namespace lorimel
