#pragma once

#include <functional>
#include <string>
#include <vector>

#include "jobs/ProcessInterface.h"
#include "loadtags/TagValues.h"
#include "pictures/Picture.h"
#include "songs/Fields.h"

namespace lorimel {

// Where tags are loaded from, and what each source can fill. A song's values go by their key names; "image"
// is its artwork.

enum ImportFlags : unsigned {
    ImportPaths = 0x1, // names on the path, and pictures in the folder
    ImportNetwork = 0x2,
    ImportMusicLibrary = 0x4,
    ImportAnySource = ImportPaths | ImportNetwork | ImportMusicLibrary,
    ImportMissingOnly = 0x10,
    ImportUseTags = 0x40,     // look for what the song's own tags say
    ImportOffline = 0x80,     // there is no network: only what is kept of earlier answers
    ImportCapitalize = 0x200, // what is taken from the path
};

// Without any source those that the path fills.
Fields VQTagLibImportSupportedIdentifiers(unsigned importFlags);
bool VQTagLibImportTestIdentifiers(const Fields& fields, unsigned importFlags);

struct ImportSourceNames {
    std::string inSentence, inTitle; // "network and paths", "Network and Paths"; empty without a source
};
ImportSourceNames VQTagLibImportGetSourceNames(unsigned importFlags);

// The music library lies in a layer above, which registers it at start-up.
struct MusicLibrarySource {
    std::vector<std::string> identifiers;
    // The values of the track that is this file, or of one with the same title, artist and album. The picture
    // is null when nobody wants it.
    std::function<TagDictionary(VQProcessInterface&, const std::string& path, Picture* picture)> tagsOfFile;
    std::function<TagDictionary(VQProcessInterface&, const TagDictionary& known, Picture* picture)>
        tagsOfSimilarTrack;
};
void registerMusicLibrarySource(MusicLibrarySource library);
const MusicLibrarySource& registeredMusicLibrarySource();

} // namespace lorimel
