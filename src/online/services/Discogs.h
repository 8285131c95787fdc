#pragma once

#include <string>
#include <string_view>

#include "jobs/ProcessInterface.h"
#include "net/RequestRun.h"
#include "services/LookupRecords.h"

namespace lorimel {

// The record database: editions of albums with their genres and styles, and pictures. Without a key it is
// never asked.

enum DiscogsSearchType : int {
    DiscogsSearch_Releases = 0,
    DiscogsSearch_Masters = 1, // what the editions of an album have in common
};

std::string VQTagLibNetworkDiscogsSearchURL(const std::string& artist, const std::string& title,
                                            DiscogsSearchType type);

// One album, with its editions in order of preference; searched for under each form of its name until there
// is a picture. What is found later replaces only an album without editions.
NetworkRequestResult VQTagLibNetworkSearchAlbum(VQProcessInterface& process, VQTagLibNetworkAlbum& album,
                                                const std::string& artist, const std::string& title,
                                                int flags = 0);

// The bytes of the picture; false without any.
bool VQTagLibNetworkDiscogsGetArtworkForAlbum(VQProcessInterface& process, std::string& picture,
                                              const std::string& artist, const std::string& title,
                                              int flags = 0);

} // namespace lorimel
