#pragma once

#include <sys/types.h>

#include <functional>
#include <string>
#include <string_view>

#include "worklist/Playlist.h"

namespace lorimel {

class VQProcessInterface;

// From the locations in a playlist file to files and back. `base` is the path or the address of the playlist
// file, `folder` a folder.

// Whether `exists` accepts a reading of a name that stands in a text file: its bytes as they are, then in the
// usual encodings, each also with composed and with decomposed accents.
bool findReadingOfFileName(std::string_view name, const std::function<bool(const std::string&)>& exists);

// Makes a path of one location and answers the type of that file, 0 when there is none.
mode_t findFileOfPlaylist(std::string& location, const std::string& folder);

std::string_view withoutPairsOfQuotes(std::string_view location); // as some programs write them

// Takes out what can be no location, such as the lines of a web page, and the quotes around the others. Of
// several locations of one song that of a file stays.
void VQPlaylistSanitize(VQPlaylist& playlist, std::string_view base, VQPlaylist* refused = nullptr);

// Turns relative paths and "file" URLs into the paths of existing files. Entries without such a file are
// taken out; addresses stay. False when nothing is left.
bool VQPlaylistResolve(VQProcessInterface& process, VQPlaylist& playlist, std::string_view base,
                       VQPlaylist* missing = nullptr);

// False for a path that leaves the folder, in its text or through a link.
bool leadsBelow(const std::string& folder, std::string_view path);

// Keeps the entries in the folder of the base and below it. False when nothing is left.
bool VQPlaylistSelectUnder(VQPlaylist& playlist, std::string_view base);

// For writing: what lies in the folder gets a path that begins there.
void VQPlaylistMakeRelative(VQProcessInterface& process, VQPlaylist& playlist, std::string_view folder);

} // namespace lorimel
