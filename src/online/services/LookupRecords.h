#pragma once

#include <cstddef>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace lorimel {

// What the online services answer, whichever of them was asked. Name and id are "-" when a service gave none,
// every other text is then empty, every number 0. Nobody stores a negative number but as a position or a
// score.

struct VQLookupValue {
    std::string name = "-", id = "-";

    // Without the blanks around both, and cut to a sensible length.
    void set(std::string_view newName, std::string_view newId);
    bool hasName() const;
    bool hasId() const;
    bool idEquals(std::string_view text) const; // whatever the case

    bool operator==(const VQLookupValue&) const = default;
};

struct VQTagLibNetworkTrack : VQLookupValue { // name: for comparing; id: of the recording
    int position = 0;                         // on its medium
    int duration = 0;                         // in seconds
    double score = 0;                         // 0 to 1: how well its sound fits the file
    double durationDeviation = 0;             // from the file's, as a share of it
    std::string artist, performer, composer, lyricist, isrc;
    std::string title; // the whole title as the service gave it
    std::vector<std::string> genres, tags;

    bool operator==(const VQTagLibNetworkTrack&) const = default;
};

struct VQTagLibNetworkRelease : VQLookupValue { // one edition
    std::vector<VQTagLibNetworkTrack> tracks;
    std::string status, primaryType, secondaryType; // "official", "album", "live"
    std::string barcode, asin, label, catalogNumber;
    std::string artworkURL;
    std::string releaseGroupId;
    std::string format; // of the medium
    std::vector<std::string> genres, tags;
    int year = 0, trackCount = 0, discNumber = 0, discCount = 0;

    std::string nameWithType() const { return name + ' ' + primaryType; } // as shops write it: "Hits - EP"

    bool operator==(const VQTagLibNetworkRelease&) const = default;
};

struct VQTagLibNetworkAlbumRelease : VQTagLibNetworkRelease { // an album by one of its editions
    VQLookupValue printed;                            // the name on this very edition: "Album (Deluxe)"
    std::vector<VQTagLibNetworkRelease> alternatives; // its editions, called as they are printed

    // Unless one with the same id is there.
    void addAlternative(const VQTagLibNetworkRelease& release);

    bool operator==(const VQTagLibNetworkAlbumRelease&) const = default;
};

// An artist with the albums found, or one album in several editions.
struct VQTagLibNetworkAlbum : VQLookupValue {
    std::vector<VQTagLibNetworkAlbumRelease> releases;
    std::string type, sortName, disambiguation, country, lifeSpanBegin;
    std::vector<std::string> aliases, tags, genres;
    int score = 0; // of the search

    // The searches for a release. The flags are StringMatchFlags; a name or id without a value finds
    // nothing.
    const VQTagLibNetworkAlbumRelease* findReleaseFrom(std::string_view wantedName, unsigned matchFlags,
                                                       std::size_t& position) const;
    const VQTagLibNetworkAlbumRelease* findRelease(std::string_view wantedName, std::string_view wantedId,
                                                   unsigned matchFlags) const;
    // The same album as the release of another answer.
    const VQTagLibNetworkAlbumRelease* findMatchingRelease(const VQTagLibNetworkAlbumRelease& release) const;
    const VQTagLibNetworkAlbumRelease* findReleaseByNames(const VQTagLibNetworkAlbumRelease& release,
                                                          std::string_view status,
                                                          std::string_view primaryType) const;
    const VQTagLibNetworkAlbumRelease* findReleaseByAnyName(const std::vector<std::string>& names) const;
    // All whose names fit, the best first; simply all without a name to look for.
    std::vector<const VQTagLibNetworkAlbumRelease*> collectReleases(
        const std::vector<std::string>& names) const;

    // The form in the cache; nothing when the document is damaged.
    std::string serialize() const;
    static std::optional<VQTagLibNetworkAlbum> deserialize(std::string_view document);

    bool operator==(const VQTagLibNetworkAlbum&) const = default;
};

struct VQTagLibNetworkAlbumList : VQLookupValue {
    std::vector<VQTagLibNetworkAlbum> albums;

    VQTagLibNetworkAlbum& append(std::string_view newName, std::string_view newId);
    // The first one from the position on; then the position is behind it.
    const VQTagLibNetworkAlbum* findByName(std::string_view wantedName, unsigned matchFlags,
                                           std::size_t& position) const;

    std::string serialize() const;
    static std::optional<VQTagLibNetworkAlbumList> deserialize(std::string_view document);

    bool operator==(const VQTagLibNetworkAlbumList&) const = default;
};

} // namespace lorimel
