#pragma once

#include <string>
#include <string_view>

#include "core/ProcessInterface.h"
#include "net/RequestRun.h"
#include "services/LookupRecords.h"

// The record database: editions of albums with their genres and styles, and pictures. Without a key it is
// never asked.

enum VQDiscogsSearchType : int {
    VQDiscogsSearch_Releases = 0,
    VQDiscogsSearch_Masters = 1, // what the editions of an album have in common
};

std::string VQTagLibNetworkDiscogsSearchURL(const std::string& artist, const std::string& title,
                                            VQDiscogsSearchType type);

// One album, with its editions in order of preference; searched for under each form of its name until there
// is a picture. What is found later replaces only an album without editions.
VQNetworkRequestResult VQTagLibNetworkSearchAlbum(VQProcessInterface& process, VQTagLibNetworkAlbum& album,
                                                  const std::string& artist, const std::string& title,
                                                  int flags = 0);

// The bytes of the picture; false without any.
bool VQTagLibNetworkDiscogsGetArtworkForAlbum(VQProcessInterface& process, std::string& picture,
                                              const std::string& artist, const std::string& title,
                                              int flags = 0);
