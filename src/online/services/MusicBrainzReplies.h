#pragma once

#include <optional>
#include <string_view>

#include "services/MusicBrainzElements.h"

namespace lorimel {

// The replies of MusicBrainz. Nothing comes of one that is something else, such as the log-in page of a
// public network; a search without hits is a reply like any other.

// The artists that a search found, in its order.
std::optional<MusicBrainzArtists> VQMusicBrainzParseArtistList(std::string_view reply);

// The artist's place in the list, by id or name; made when there is none.
VQTagLibNetworkAlbum& musicBrainzEntryOf(const VQTagLibNetworkAlbum& artist,
                                         VQTagLibNetworkAlbumList& artists);

// A page of a search for releases or recordings.
struct MusicBrainzPage {
    int total = 0, offset = 0; // of the whole search
    int accepted = 0;          // releases taken from this page
};
struct MusicBrainzWanted {
    std::string_view artist, artistId; // the id may be empty
    std::string_view title;            // of the recording
};
// Both add the releases to the artists they belong to. Special editions stay out.
std::optional<MusicBrainzPage> VQMusicBrainzParseReleasePage(std::string_view reply,
                                                             const MusicBrainzWanted& wanted,
                                                             VQTagLibNetworkAlbumList& artists);
std::optional<MusicBrainzPage> VQMusicBrainzParseRecordingPage(std::string_view reply,
                                                               const MusicBrainzWanted& wanted,
                                                               VQTagLibNetworkAlbumList& artists);

// One release with its tracks, under its first artist: an entry for each medium that has any.
std::optional<VQTagLibNetworkAlbum> VQMusicBrainzParseReleaseDetails(std::string_view reply);

} // namespace lorimel
