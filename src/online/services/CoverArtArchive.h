#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "jobs/ProcessInterface.h"
#include "net/RequestRun.h"

namespace lorimel {

// Front covers by the ids of MusicBrainz: "rgid:" with the id of a release group, "rid:" or nothing with that
// of a release.

// The bytes of the first picture that one of the ids leads to. Without any the result tells whether the
// service failed or has none.
NetworkRequestResult VQTagLibNetworkCoverArtGetArtwork(VQProcessInterface& process, std::string& picture,
                                                       const std::vector<std::string>& ids, int flags = 0);

// The addresses of the front pictures in an index, the best choice first. Nothing when the text is no index.
std::optional<std::vector<std::string>> VQTagLibNetworkCoverArtParse(std::string_view index);

} // namespace lorimel
