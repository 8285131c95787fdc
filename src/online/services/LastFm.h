#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "jobs/ProcessInterface.h"
#include "net/RequestRun.h"
#include "services/LookupRecords.h"

namespace lorimel {

// What Last.fm knows of an album: tag words, tracks and a picture. Without a key it is never asked.

// Fills the album with one release for each disc. An album that Last.fm does not know has none, which is an
// answer like any other.
NetworkRequestResult VQTagLibNetworkLastFMGetAlbum(VQProcessInterface& process, VQTagLibNetworkAlbum& album,
                                                   const std::string& artist, const std::string& title,
                                                   int flags = 0);

// The bytes of the picture; false without any.
bool VQTagLibNetworkLastFMGetArtworkForAlbum(VQProcessInterface& process, std::string& picture,
                                             const std::string& artist, const std::string& title,
                                             int flags = 0);

// Nothing when the text is no reply, or tells of an error.
std::optional<VQTagLibNetworkAlbum> VQTagLibNetworkLastFMParseAlbumXML(std::string_view reply);

} // namespace lorimel
