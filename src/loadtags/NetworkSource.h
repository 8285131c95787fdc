#pragma once

#include <string>
#include <vector>

#include "loadtags/LookupServices.h"
#include "loadtags/NetworkAlbum.h"
#include "loadtags/PathTags.h"

struct VQTagLibImportNetworkResult {
    VQTagDictionary tags;
    lorimel::CoverQuery cover;
    int score = 0; // how sure the answer is
};

// What the services know of a file. `known` may be empty: then its sound alone tells.
VQTagLibImportNetworkResult VQTagLibImportNetworkSource(const lorimel::Lookup& lookup,
                                                        const VQTagDictionary& known,
                                                        const std::vector<std::string>& wantedKeys,
                                                        const std::string& path);

VQTagLibImportNetworkResult VQTagLibImportNetworkValues(const VQTagLibImportNetworkAlbum& album);
