#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace lorimel {

// Whether a name or tag word tells anything: not "1999", "<unknown>" or "Albums I own".
bool VQArtistNameIsUsable(std::string_view name);

// The words that people tagged music with, each once: "hip hop" and "rap" for "hip-hop;rap" and "Hip Hop".
std::vector<std::string> VQTagLibNetworkLastFMAlbumTags(const std::vector<std::string>& words);

} // namespace lorimel
