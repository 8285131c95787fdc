#pragma once

#include <sys/types.h>

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace lorimel {

class VQProcessInterface;

// Several formats may be or-ed together.
enum VQPlaylistFormat : unsigned {
    VQPlaylistFormat_None = 0,
    VQPlaylistFormat_Plain = 0x01, // locations without anything else; written as M3U
    VQPlaylistFormat_ASX = 0x08,
    VQPlaylistFormat_M3U = 0x10,
    VQPlaylistFormat_PLS = 0x20,
    VQPlaylistFormat_WPL = 0x40,
    VQPlaylistFormat_XSPF = 0x80,
};

struct VQPlaylistEntry {
    std::string location;                         // a path or the address of something on the web
    std::vector<std::string> otherLocations = {}; // of the same song
    std::string artist, title, album;
    int duration = 0;    // in seconds; 0 or less when it is not known
    int trackNumber = 0; // 0 or less when there is none
    mode_t fileType = 0; // what VQPlaylistResolve found, as `fileTypeOfPath` tells it
    bool isPath = false; // the XML formats then write an absolute path as a "file" URL

    // Without escapes and outer blanks, and not too long.
    void setTitle(std::string_view text);
    // The file name of the location, when there is no title.
    void setTitleFromPath();
};

// What playlists and shortcut files hold.
struct VQPlaylist {
    std::vector<VQPlaylistEntry> entries;
    VQPlaylistFormat format = VQPlaylistFormat_None;
};

// Those that can be written, the usual one first.
std::vector<VQPlaylistFormat> playlistFormats();
// False for a path with a line break where each line is an entry.
bool fitsIntoPlaylist(std::string_view location, VQPlaylistFormat format);

// By the extension; an existing ".asx" file must look like a playlist too, because films are called so.
VQPlaylistFormat VQPlaylistFormatOfPath(std::string_view path);
// ".m3u" for a format that has none of its own.
std::string VQPlaylistExtensionOfFormat(VQPlaylistFormat format);
// With their dots; those of one format, or of all.
std::vector<std::string> VQPlaylistExtensions(VQPlaylistFormat format = VQPlaylistFormat_None);

// Tries the expected formats first, then all others. Nothing when no format fits or a stop was requested.
std::optional<VQPlaylist> VQPlaylistParse(VQProcessInterface& process, std::string_view text,
                                          unsigned expectedFormats);
// Without a format, that of the path is expected. The locations come as they are written in the file: see
// VQPlaylistResolve.
std::optional<VQPlaylist> VQPlaylistReadFile(VQProcessInterface& process, const std::string& path,
                                             VQPlaylistFormat format = VQPlaylistFormat_None);

// The text of a playlist file.
std::optional<std::string> VQPlaylistRender(VQProcessInterface& process, const VQPlaylist& playlist,
                                            VQPlaylistFormat format);

} // namespace lorimel
