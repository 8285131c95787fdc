#include <cstdio>
#include <cstdlib>

#include "services/AcoustIDReply.h"
#include "services/DiscogsReply.h"
#include "services/LastFm.h"

using namespace lorimel;

// Reads any bytes as the replies of Last.fm, Discogs and AcoustID, and what they gave as the cache keeps it.

namespace {

template <typename Result>
void keep(const std::optional<Result>& result) {
    if (!result || Result::deserialize(result->serialize())) return;
    std::fprintf(stderr, "The cache cannot read what it was given\n");
    std::abort();
}

} // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    const std::string_view reply(reinterpret_cast<const char*>(data), size);
    keep(VQTagLibNetworkLastFMParseAlbumXML(reply));
    keep(VQTagLibNetworkDiscogsParseResults(reply));
    keep(VQTagLibNetworkAcoustIDParse(reply, 200));
    return 0;
}
