#pragma once

#include <string>
#include <vector>

#include "loadtags/PathTags.h"
#include "pictures/Picture.h"

class VQProcessInterface;

// The music library as a source of tags.

// Makes it one. For the start of the program.
void VQTagLibImportRegisterTunes();

// Makes tracks of the songs in playlists that have changed. False when the job was stopped.
bool VQTagLibImportTunesCacheCheckAndInit(VQProcessInterface& process);

// Both answer nothing when there is no such track. A picture is only looked for when it is asked for.
VQTagDictionary VQTagLibImportTunesTagsForFile(const std::string& path, lorimel::Picture* picture = nullptr);
// By the title, the album and the artist.
VQTagDictionary VQTagLibImportTunesFindTracks(const VQTagDictionary& known,
                                              lorimel::Picture* picture = nullptr);

// The tracks of the library that could be the song with these values.
struct VQTagLibImportGroups {
    std::vector<std::string> main, artistTitle, artistAlbum;
};
VQTagLibImportGroups VQTagLibImportGroupResults(const VQTagDictionary& values);
