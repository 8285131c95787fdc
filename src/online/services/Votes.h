#pragma once

#include <optional>
#include <string>

#include "services/LookupRecords.h"

namespace lorimel {

// What most of many answers agree on. The name of a winner is written as its first answer wrote it.

enum VoteFlags : unsigned {
    VoteByMatchValue = 0x001,    // a track counts as much as its sound fits, else 1
    VoteWithoutMajority = 0x002, // the winner need not be ahead of the others by half
    VoteOncePerRecording = 0x010,
    VoteOncePerArtist = 0x020, // the tracks do not count
    VoteForArtist = 0x200,     // else for artist and title together
};
struct VoteWinner {
    std::string artist, title; // no title where tracks do not count
};
std::optional<VoteWinner> VQTagLibNetworkCountVotes(const VQTagLibNetworkAlbumList& list, unsigned voteFlags);

// The name of the artist; empty when there is no agreement.
std::string VQTagLibNetworkSelectRecordings(const VQTagLibNetworkAlbumList& list, unsigned voteFlags);
// The same for answers about the sound of a file.
std::string VQTagLibNetworkSelectArtist(const VQTagLibNetworkAlbumList& list);

bool VQTagLibNetworkArtistIsSpecial(const VQTagLibNetworkAlbum& artist);

// Whether the artist's releases are mostly live recordings (above 0) or mostly not (below 0).
int VQTagLibNetworkAlbumIsLive(const VQTagLibNetworkAlbum& artist);

} // namespace lorimel
