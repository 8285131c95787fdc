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

} // namespace lorimel
