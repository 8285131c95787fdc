#pragma once

#include <optional>
#include <string_view>

#include "jobs/ProcessInterface.h"
#include "services/LookupRecords.h"

namespace lorimel {

// What MusicBrainz knows of artists and their releases. Answers are kept for three days, also those that
// found nothing. No answer at all means that the service failed or the job was stopped.

// The artists of that name, each with the releases; the best documented first. With a title only the releases
// that hold it, at that track number unless it is 0.
std::optional<VQTagLibNetworkAlbumList> VQMusicBrainzGetArtistAlbums(VQProcessInterface& process,
                                                                     std::string_view artist,
                                                                     std::string_view title = {},
                                                                     int trackNumber = 0);

// Of these the artist that the name means; only one with releases.
std::optional<VQTagLibNetworkAlbum> VQMusicBrainzFindArtistAlbums(VQProcessInterface& process,
                                                                  std::string_view artist,
                                                                  std::string_view title = {},
                                                                  int trackNumber = 0);

// The artists that a name can mean, without their releases.
std::optional<VQTagLibNetworkAlbumList> VQMusicBrainzFindArtistsByName(VQProcessInterface& process,
                                                                       std::string_view name);

// One release with its tracks, an entry for each disc. The name of the album is only shown.
std::optional<VQTagLibNetworkAlbum> VQMusicBrainzGetAlbumDetails(VQProcessInterface& process,
                                                                 std::string_view albumName,
                                                                 std::string_view releaseId);

} // namespace lorimel
