#pragma once

#include <functional>
#include <string>

#include "core/ProcessInterface.h"
#include "services/LookupRecords.h"

namespace lorimel {

// Everything that a lookup may ask of others. Each answers whether it found something; what it fills is empty
// otherwise.
struct LookupServices {
    // The artist with all albums, or with those that hold a song of that title (at that place, when it is not
    // 0).
    std::function<bool(VQProcessInterface&, VQTagLibNetworkAlbum& artist, const std::string& name,
                       const std::string& title, int trackNumber)>
        findArtistAlbums;
    // All artists of that name with their albums.
    std::function<bool(VQProcessInterface&, VQTagLibNetworkAlbumList& artists, const std::string& name)>
        getArtists;
    // One release with its tracks: an entry for each disc.
    std::function<bool(VQProcessInterface&, VQTagLibNetworkAlbum& details, const std::string& name,
                       const std::string& releaseId)>
        getReleaseDetails;
    // By the sound of a file.
    std::function<bool(VQProcessInterface&, VQTagLibNetworkAlbumList& artists, const std::string& path)>
        recognizeFile;
    // Genres, tag words and years.
    std::function<bool(VQProcessInterface&, VQTagLibNetworkAlbum&album, const std::string&artist,
                       const std::string&title)>
        describeAlbum, describeAlbumByListeners;
};

struct Lookup {
    VQProcessInterface& process;
    const LookupServices& services;

    bool isStopped() const { return process.isStopRequested(); }
};

} // namespace lorimel
