#pragma once

#include <optional>
#include <string_view>

#include "services/MusicBrainzElements.h"

// The replies of MusicBrainz. Nothing comes of one that is something else, such as the log-in page of a
// public network; a search without hits is a reply like any other.

// The artists that a search found, in its order.
std::optional<VQMusicBrainzArtists> VQMusicBrainzParseArtistList(std::string_view reply);

// A page of a search for releases or recordings.
struct VQMusicBrainzPage {
    int total = 0, offset = 0; // of the whole search
    int accepted = 0;          // releases taken from this page
};
struct VQMusicBrainzWanted {
    std::string_view artist, artistId; // the id may be empty
    std::string_view title;            // of the recording
};
// Both add the releases to the artists they belong to. Special editions stay out.
std::optional<VQMusicBrainzPage> VQMusicBrainzParseReleasePage(std::string_view reply,
                                                               const VQMusicBrainzWanted& wanted,
                                                               VQTagLibNetworkAlbumList& artists);
std::optional<VQMusicBrainzPage> VQMusicBrainzParseRecordingPage(std::string_view reply,
                                                                 const VQMusicBrainzWanted& wanted,
                                                                 VQTagLibNetworkAlbumList& artists);

// One release with its tracks, under its first artist: an entry for each medium that has any.
std::optional<VQTagLibNetworkAlbum> VQMusicBrainzParseReleaseDetails(std::string_view reply);
