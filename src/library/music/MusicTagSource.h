#pragma once

#include <string>
#include <vector>

#include "loadtags/TagValues.h"
#include "music/TrackDatabase.h"
#include "pictures/Picture.h"

namespace lorimel {

// The music library as a source of tags.

// Makes it one. For the start of the program.
void registerMusicTags();

// Both answer nothing when there is no such track. A picture is only looked for when it is asked for. Nothing
// is read of the file, and nothing written into the library.
TagDictionary VQTagLibImportTunesTagsForFile(const std::string& path, Picture* picture = nullptr);
// By the title, the album and the artist.
TagDictionary VQTagLibImportTunesFindTracks(const TagDictionary& known, Picture* picture = nullptr);

// The tracks of the library that could be the song with these values.
struct ImportGroups {
    std::vector<Track> main, artistTitle, artistAlbum;
};
ImportGroups VQTagLibImportGroupResults(const TagDictionary& values);

} // namespace lorimel
