#pragma once

#include <optional>
#include <string_view>

#include "services/LookupRecords.h"

namespace lorimel {

// The albums of each artist in the reply to a search; nothing when the text is no such reply.
std::optional<VQTagLibNetworkAlbumList> VQTagLibNetworkDiscogsParseResults(std::string_view reply);

} // namespace lorimel
