#include <cstdio>
#include <cstdlib>

#include "services/CoverArtArchive.h"
#include "services/MusicBrainzReplies.h"
#include "services/ReleaseGrouping.h"

using namespace lorimel;

// Reads any bytes as each reply of MusicBrainz and as the index of the Cover Art Archive. The cache has to
// read what it is given of them.

namespace {

template <typename Result>
void keep(const Result& result) {
    if (Result::deserialize(result.serialize())) return;
    std::fprintf(stderr, "The cache cannot read what it was given\n");
    std::abort();
}

} // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    const std::string_view reply(reinterpret_cast<const char*>(data), size);
    VQTagLibNetworkAlbumList list;
    list.albums = VQMusicBrainzParseArtistList(reply).value_or(MusicBrainzArtists());
    keep(list);
    list = {};
    VQMusicBrainzParseReleasePage(reply, {}, list);
    VQMusicBrainzParseRecordingPage(reply, {.artist = "Ann", .artistId = {}, .title = "Song"}, list);
    VQMusicBrainzGroupReleases(list);
    keep(list);
    keep(VQMusicBrainzParseReleaseDetails(reply).value_or(VQTagLibNetworkAlbum()));
    VQTagLibNetworkCoverArtParse(reply);
    return 0;
}
