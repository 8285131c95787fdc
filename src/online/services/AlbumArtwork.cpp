/*
 * Finds the cover of an album by asking one source after the other until a picture turns up. Ids
 * of release groups go to the Cover Art Archive first, then Last.fm and Discogs are asked by name,
 * and the remaining ids come last. The outcome, even a null picture, is kept in the caller's map,
 * so an album is looked up once per map.
 */
#include "services/AlbumArtwork.h"

#include <algorithm>

#include "platform/Library.h"
#include "services/CoverArtArchive.h"
#include "services/Discogs.h"
#include "services/LastFm.h"
#include "services/ReleaseRanking.h"
#include "text/Characters.h"
#include "text/Unicode.h"

namespace lorimel {

namespace {

constexpr int cacheOnly = NetworkRequest_Cache, anywhere = NetworkRequest_Cache | NetworkRequest_Network;

Picture VQTagLibNetworkImageFromBuffer(const std::string& bytes) {
    constexpr int mostPixels = 2'048;
    return Picture::read(QByteArray::fromStdString(bytes)).packed(mostPixels);
}

Picture VQTagLibNetworkCoverArtImageForIds(VQProcessInterface& process, const std::vector<std::string>& ids,
                                           int flags) {
    std::string picture;
    VQTagLibNetworkCoverArtGetArtwork(process, picture, ids, flags);
    return VQTagLibNetworkImageFromBuffer(picture);
}

Picture VQTagLibNetworkLastFMImageForAlbum(VQProcessInterface& process, const ArtworkWish& wish) {
    std::string picture;
    if (!wish.artist.empty() && !wish.album.empty())
        VQTagLibNetworkLastFMGetArtworkForAlbum(process, picture, wish.artist, wish.album, anywhere);
    return VQTagLibNetworkImageFromBuffer(picture);
}

Picture VQTagLibNetworkDiscogsImageForAlbum(VQProcessInterface& process, const ArtworkWish& wish) {
    std::string picture;
    // The Discogs search refuses an empty artist, so a placeholder goes in where there is none or
    // the album is a compilation of various artists.
    const bool hasArtist =
        !wish.artist.empty() && !equalsIgnoringCase(wish.albumType, compilationOfVariousArtists);
    if (!wish.album.empty())
        VQTagLibNetworkDiscogsGetArtworkForAlbum(process, picture, hasArtist ? wish.artist : "[unknown]",
                                                 wish.album, anywhere);
    return VQTagLibNetworkImageFromBuffer(picture);
}

} // namespace

Picture VQTagLibNetworkGetArtworkForAlbum(VQProcessInterface& process, const ArtworkWish& wish,
                                          ArtworkCache& cache) {
    // This comes before the look into the map, so while offline even a picture found earlier isn't
    // returned.
    if (!VQLibraryFlagOnline() || (wish.artist.empty() && wish.album.empty())) return {};
    const std::string key = VQStringUnicodeLowercase(wish.artist + '_' + wish.album);
    if (const auto found = cache.find(key); found != cache.end()) return found->second;

    // Both lists start as full copies and lose opposite halves, so each id ends up in exactly one
    // of them, in its old order. An id without a prefix counts among the others.
    std::vector<std::string> groups = wish.albumIDs, others = wish.albumIDs;
    const auto isGroup = [](const std::string& id) { return id.starts_with("rgid:"); };
    std::erase_if(groups, std::not_fn(isGroup));
    std::erase_if(others, isGroup);

    // The first pass looks for all group ids in the store alone. A stored picture of the second id
    // is thus used before the network is asked about the first.
    Picture image = VQTagLibNetworkCoverArtImageForIds(process, groups, cacheOnly);
    if (image.isNull()) image = VQTagLibNetworkCoverArtImageForIds(process, groups, anywhere);
    if (image.isNull()) image = VQTagLibNetworkLastFMImageForAlbum(process, wish);
    if (image.isNull()) image = VQTagLibNetworkDiscogsImageForAlbum(process, wish);
    if (image.isNull()) image = VQTagLibNetworkCoverArtImageForIds(process, others, cacheOnly);
    if (image.isNull()) image = VQTagLibNetworkCoverArtImageForIds(process, others, anywhere);
    // After a stop request a null picture may only mean that the search was cut short, so it isn't
    // remembered as "there is none".
    if (!image.isNull() || !process.isStopRequested()) cache[key] = image;
    return image;
}

} // namespace lorimel
