#pragma once

#include <optional>
#include <string_view>

#include "services/LookupRecords.h"

namespace lorimel {

// The recordings that sound like a file of so many seconds: artists with the albums where these recordings
// are, the best first. Nothing when the text is no reply or knows no recording at all.
std::optional<VQTagLibNetworkAlbumList> VQTagLibNetworkAcoustIDParse(std::string_view reply, int fileSeconds);

} // namespace lorimel
