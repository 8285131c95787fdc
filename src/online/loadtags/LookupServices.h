#pragma once

#include <functional>
#include <string>

#include "jobs/ProcessInterface.h"
#include "services/AlbumArtwork.h"
#include "services/LookupRecords.h"

namespace lorimel {

// Everything that a lookup asks of others. What nobody knows comes back empty.
struct LookupServices {
    // The artist with all albums, or with those that hold a song of that title, at that place unless it is 0.
    std::function<VQTagLibNetworkAlbum(VQProcessInterface&, const std::string& name, const std::string& title,
                                       int trackNumber)>
        artistAlbums;
    // All artists of that name with their albums.
    std::function<VQTagLibNetworkAlbumList(VQProcessInterface&, const std::string& name)> artists;
    // One release with its tracks: an entry for each disc.
    std::function<VQTagLibNetworkAlbum(VQProcessInterface&, const std::string& name,
                                       const std::string& releaseId)>
        releaseDetails;
    // By the sound of a file.
    std::function<VQTagLibNetworkAlbumList(VQProcessInterface&, const std::string& path)> recognized;
    // Genres, tag words and years, from two who describe albums.
    using DescribeAlbum = std::function<VQTagLibNetworkAlbum(VQProcessInterface&, const std::string& artist,
                                                             const std::string& album)>;
    DescribeAlbum description, listenersDescription;
    std::function<Picture(VQProcessInterface&, const ArtworkWish&)> cover;
};

// The real ones.
const LookupServices& onlineServices();

struct Lookup {
    VQProcessInterface& process;
    const LookupServices& services;

    bool isStopped() const { return process.isStopRequested(); }
};

} // namespace lorimel
