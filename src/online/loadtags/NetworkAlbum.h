#pragma once

#include <string>
#include <vector>

#include "services/LookupRecords.h"

namespace lorimel {

// Which song a file is, as far as the services know.
struct VQTagLibImportNetworkAlbum {
    VQTagLibNetworkAlbum artist;
    VQTagLibNetworkAlbumRelease release;
    VQTagLibNetworkTrack track;
    std::string albumArtist;  // as the release is credited; empty when its tracks were not asked for
    std::string printedAlbum; // the name of the edition: "Album (Deluxe)"
    bool isHeard = false;     // the sound of the file says so, too
    int score = 0;            // the higher, the surer; 0 without an answer

    bool hasArtist() const { return artist.hasName() && artist.hasId(); }
    bool hasRelease() const { return release.hasName() && release.hasId(); }
    bool isComplete() const { return hasArtist() && hasRelease() && track.hasName() && track.hasId(); }
    // A thousand less for each of track and release that is missing.
    void setScore(int completeScore);

    struct Artists {
        std::string artist, albumArtist;
    };
    Artists artists() const;
    std::string albumName() const;
    std::string title() const;
    // The song's own, else the release's, else the artist's.
    const std::vector<std::string>& genres() const;
    const std::vector<std::string>& tags() const;
};

// The text, or nothing when it is "-" or blank.
std::string VQLookupValueOrEmpty(const std::string& text);

} // namespace lorimel
