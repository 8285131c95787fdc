#pragma once

#include <functional>
#include <string>
#include <vector>

#include "core/ProcessInterface.h"
#include "loadtags/TagValues.h"
#include "pictures/Picture.h"
#include "tags/Fields.h"

// Where tags are loaded from, and what each source can fill. A song's values go by their key names; "image"
// is its artwork.

enum VQTagLibImportFlags : unsigned {
    kVQTagLibImportPaths = 0x1, // names on the path, and pictures in the folder
    kVQTagLibImportNetwork = 0x2,
    kVQTagLibImportMusicLibrary = 0x4,
    kVQTagLibImportMissingOnly = 0x10,
    kVQTagLibImportUseTags = 0x40,     // look for what the song's own tags say
    kVQTagLibImportCapitalize = 0x200, // what is taken from the path
};

// Without any source those that the path fills.
lorimel::Fields VQTagLibImportSupportedIdentifiers(unsigned importFlags);
bool VQTagLibImportTestIdentifiers(const lorimel::Fields& fields, unsigned importFlags);

struct VQTagLibImportSourceNames {
    std::string inSentence, inTitle; // "network and paths", "Network and Paths"; empty without a source
};
VQTagLibImportSourceNames VQTagLibImportGetSourceNames(unsigned importFlags);

// The music library lies in a layer above, which registers it at start-up.
struct VQTagLibImportMusicLibrary {
    std::vector<std::string> identifiers;
    // The values of the track that is this file, or of one with the same title, artist and album. The picture
    // is null when nobody wants it.
    std::function<VQTagDictionary(VQProcessInterface&, const std::string& path, lorimel::Picture* picture)>
        tagsOfFile;
    std::function<VQTagDictionary(VQProcessInterface&, const VQTagDictionary& known,
                                  lorimel::Picture* picture)>
        tagsOfSimilarTrack;
};
void VQTagLibImportRegisterMusicLibrary(VQTagLibImportMusicLibrary library);
const VQTagLibImportMusicLibrary& VQTagLibImportRegisteredMusicLibrary();
