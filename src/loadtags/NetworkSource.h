#pragma once

#include <string>
#include <vector>

#include "loadtags/LookupServices.h"
#include "loadtags/NetworkAlbum.h"
#include "loadtags/TagValues.h"
#include "tags/Fields.h"

struct VQTagLibImportNetworkResult {
    VQTagDictionary tags;
    lorimel::ArtworkWish cover;
    int score = 0; // how sure the answer is
};

// What the services know of a file. Of what was only guessed the album has to fit well. Without any names its
// sound alone tells.
VQTagLibImportNetworkResult VQTagLibImportNetworkSource(const lorimel::Lookup& lookup,
                                                        const VQTagDictionary& known,
                                                        const VQTagDictionary& guessed,
                                                        const lorimel::Fields& wanted,
                                                        const std::string& path);

VQTagLibImportNetworkResult VQTagLibImportNetworkValues(const VQTagLibImportNetworkAlbum& album);
