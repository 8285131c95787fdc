#pragma once

#include <string>

#include "loadtags/LookupServices.h"
#include "loadtags/NetworkAlbum.h"
#include "loadtags/NetworkQuery.h"

// Which song the file is: by its names, else by its sound. The path may be empty.
VQTagLibImportNetworkAlbum VQTagLibImportNetworkAlbumLookup(const lorimel::Lookup& lookup,
                                                            const VQTagLibImportNetworkQuery& query,
                                                            const std::string& path);
