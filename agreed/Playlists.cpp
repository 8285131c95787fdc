/*
 * Renders the whole playlist in memory first, so a failed rendering returns false before the file
 * is touched.
 */
#include "agreed/Playlists.h"

#include "files/WriteWholeFile.h"

namespace lorimel {

bool VQPlaylistWriteFile(VQProcessInterface& process, const std::string& path, const VQPlaylist& playlist) {
    const std::optional<std::string> text = VQPlaylistRender(process, playlist, playlist.format);
    return text && writeFileAtOnce(path, *text);
}

} // namespace lorimel
