#pragma once

#include <compare>
#include <optional>

#include "loadtags/NetworkQuery.h"
#include "services/LookupRecords.h"

namespace lorimel {

// How well a track fits what is known of a song; the smaller, the better.
struct TrackFit {
    bool isUnofficial = false;  // bootlegs have the songs in other places
    bool isOtherArtist = false; // a sampler may have several songs of one name
    int name = 0;               // 0 for its title, 1 for one that is misspelt, more for a part of it
    bool isOtherLength = false;
    bool isOnOtherDisc = false; // a bonus disc often has the songs of the first once more
    bool isAtOtherPlace = false;
    int secondsOff = 0; // a song and its demo often stand on one album under one name

    // Nothing better is to be found.
    bool isSure() const {
        return !isUnofficial && name <= 1 && !isOtherLength && !isOnOtherDisc && !isAtOtherPlace;
    }
    auto operator<=>(const TrackFit&) const = default;
};

// Nothing for another song.
std::optional<TrackFit> fitOfTrack(const VQTagLibImportNetworkQuery& query,
                                   const VQTagLibNetworkTrack& track);

// What an edition says against being the song's; the smaller, the better.
struct EditionFit {
    bool isWithoutSong = false; // as far as a search for its title tells: a remix may be on one of many
    bool isOtherName = false, isOtherSize = false, isOtherYear = false;
    auto operator<=>(const EditionFit&) const = default;
};
EditionFit fitOfEdition(const VQTagLibImportNetworkQuery& query, const VQTagLibNetworkRelease& edition);
// That of its best edition.
EditionFit fitOfBestEdition(const VQTagLibImportNetworkQuery& query,
                            const VQTagLibNetworkAlbumRelease& album);

} // namespace lorimel
