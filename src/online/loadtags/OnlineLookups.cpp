/*
 * Wraps the online lookups of the tag import as one set of plain functions that every caller
 * shares. The wrapped calls answer in different ways, some with an optional and some by filling an
 * argument. Each wrapper turns this into a returned value, so that a caller needs to know neither
 * the service nor its manner. An album or list that comes back empty is the only sign that a
 * lookup found nothing.
 */
#include "loadtags/LookupServices.h"
#include "services/AcoustID.h"
#include "services/Discogs.h"
#include "services/LastFm.h"
#include "services/MusicBrainz.h"

namespace lorimel {

const LookupServices& onlineServices() {
    // Built on the first call, once even if several threads arrive together, and never deleted, so
    // the reference holds until the process ends, even while other statics are being destroyed.
    static const auto& services = *new LookupServices{
        .artistAlbums =
            [](VQProcessInterface& process, const std::string& name, const std::string& title,
               int trackNumber) {
                return VQMusicBrainzFindArtistAlbums(process, name, title, trackNumber)
                    .value_or(VQTagLibNetworkAlbum());
            },
        .artists =
            [](VQProcessInterface& process, const std::string& name) {
                return VQMusicBrainzGetArtistAlbums(process, name).value_or(VQTagLibNetworkAlbumList());
            },
        .releaseDetails =
            [](VQProcessInterface& process, const std::string& name, const std::string& releaseId) {
                return VQMusicBrainzGetAlbumDetails(process, name, releaseId)
                    .value_or(VQTagLibNetworkAlbum());
            },
        .recognized =
            [](VQProcessInterface& process, const std::string& path) {
                VQTagLibNetworkAlbumList artists;
                // Only the list goes back to the caller, so it stays empty if this call adds
                // nothing.
                VQTagLibNetworkAcoustIDResolveFile(process, path, artists);
                return artists;
            },
        .description =
            [](VQProcessInterface& process, const std::string& artist, const std::string& album) {
                VQTagLibNetworkAlbum description;
                VQTagLibNetworkSearchAlbum(process, description, artist, album);
                return description;
            },
        .listenersDescription =
            [](VQProcessInterface& process, const std::string& artist, const std::string& album) {
                VQTagLibNetworkAlbum description;
                VQTagLibNetworkLastFMGetAlbum(process, description, artist, album);
                return description;
            },
        .cover =
            [](VQProcessInterface& process, const ArtworkWish& wish) {
                ArtworkCache unused; // the songs of a run share more than this one could
                return VQTagLibNetworkGetArtworkForAlbum(process, wish, unused);
            },
    };
    return services;
}

} // namespace lorimel
