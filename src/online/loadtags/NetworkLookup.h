#pragma once

#include <string>

#include "loadtags/LookupServices.h"
#include "loadtags/NetworkAlbum.h"
#include "loadtags/NetworkQuery.h"

namespace lorimel {

// Which song the file is: by its names, else by its sound. The path may be empty.
VQTagLibImportNetworkAlbum VQTagLibImportNetworkAlbumLookup(const Lookup& lookup,
                                                            const VQTagLibImportNetworkQuery& query,
                                                            const std::string& path);

// Adds genres, tag words and the first year of a song that was found, as far as the query wants them.
void describe(const Lookup& lookup, VQTagLibImportNetworkAlbum& result,
              const VQTagLibImportNetworkQuery& query);

} // namespace lorimel
