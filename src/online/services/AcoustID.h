#pragma once

#include <string>
#include <string_view>

#include "jobs/ProcessInterface.h"
#include "net/RequestRun.h"
#include "services/LookupRecords.h"

namespace lorimel {

// Which recording a file is, by its sound. Without a key nobody is asked.
//
// Fills the list with artists and the albums where the recording is, the best first. The answer is kept until
// the file has another size.
NetworkRequestResult VQTagLibNetworkAcoustIDResolveFile(VQProcessInterface& process, const std::string& path,
                                                        VQTagLibNetworkAlbumList& list, int flags = 0);

// The key that the maker's server hands out, and the user agent it is registered for: Base64 of the scrambled
// bytes of a compressed block with both texts. Both are empty when it is anything else.
struct AcoustIDClient {
    std::string key, userAgent;
};
AcoustIDClient VQTagLibNetworkAcoustIDDecodeKey(std::string_view packet);

} // namespace lorimel
