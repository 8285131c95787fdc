#pragma once

#include <string>
#include <vector>

#include "loadtags/PathTags.h"
#include "pictures/Picture.h"

namespace lorimel {

class VQProcessInterface;

// The music library as a source of tags.

// Makes it one. For the start of the program.
void registerMusicTags();

// Makes tracks of the songs in playlists that have changed. False when the job was stopped.
bool VQTagLibImportTunesCacheCheckAndInit(VQProcessInterface& process);

// Both answer nothing when there is no such track. A picture is only looked for when it is asked for.
TagDictionary VQTagLibImportTunesTagsForFile(const std::string& path, Picture* picture = nullptr);
// By the title, the album and the artist.
TagDictionary VQTagLibImportTunesFindTracks(const TagDictionary& known, Picture* picture = nullptr);

// The tracks of the library that could be the song with these values.
struct ImportGroups {
    std::vector<std::string> main, artistTitle, artistAlbum;
};
ImportGroups VQTagLibImportGroupResults(const TagDictionary& values);

} // namespace lorimel
