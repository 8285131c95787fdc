/*
 * Stands in for the online services with a fixed list of albums, so that lookups can be tested
 * without a network. The constructor fills a LookupServices with functions that first count the
 * request under a readable key and then answer from the albums, from the songs given to hear(), or
 * from the description. They read these at the time of the call, so a test may change them after
 * construction. Tests may also replace a function, keeping the old one to call.
 */
#pragma once

#include <algorithm>
#include <map>
#include <string>
#include <vector>

#include "loadtags/LookupServices.h"
#include "matching/NameMatch.h"
#include "text/Characters.h"

namespace lorimel {

// Services that know a few albums, and count what they are asked. A release is its own only edition.
class Catalogue {
  public:
    // Holds bare pointers, so the texts must outlive the catalogue, as string literals do.
    struct Album {
        const char *artist, *name;
        std::vector<const char*> titles;
        int year = 1990;
        const char *primaryType = "Album", *secondaryType = "", *status = "Official";
    };

    explicit Catalogue(std::vector<Album> albums) : m_albums(std::move(albums)) {
        services.artistAlbums = [this](auto&, auto& name, auto& title, int trackNumber) {
            ++requests["albums " + name + (title.empty() ? "" : " with " + title)];
            return albumsOf(name, title, trackNumber);
        };
        services.artists = [this](auto&, auto& name) {
            ++requests["artists " + name];
            VQTagLibNetworkAlbumList artists;
            // One entry comes back even for an unknown artist; it then has no name and no
            // releases.
            artists.albums = {albumsOf(name, {}, 0)};
            return artists;
        };
        services.releaseDetails = [this](auto&, auto&, auto& id) {
            ++requests["release " + id];
            // An unknown id gives details without releases. Where albums share an id, the last one
            // answers.
            VQTagLibNetworkAlbum details;
            for (const Album& album : m_albums)
                if (id == idOf(album)) details.releases = {releaseOf(album, true)};
            return details;
        };
        services.recognized = [this](auto&, auto&) {
            ++requests["sound"];
            return heard;
        };
        services.description = [this](auto&, auto& artist, auto& name) {
            ++requests["description " + artist + ": " + name];
            return described;
        };
        services.listenersDescription = [this](auto&, auto& artist, auto& name) {
            ++requests["listeners " + artist + ": " + name];
            return VQTagLibNetworkAlbum();
        };
    }

    // The functions in services hold a pointer to this object, and a copy's functions would still
    // answer from and count in the first one.
    Catalogue(const Catalogue&) = delete;
    Catalogue& operator=(const Catalogue&) = delete;

    // As if the file sounded like this song.
    VQTagLibNetworkTrack& hear(const std::string& artist, const std::string& album, const std::string& title,
                               double score = 0.97) {
        auto found = std::ranges::find(heard.albums, artist, &VQTagLibNetworkAlbum::name);
        VQTagLibNetworkAlbum& by =
            found == heard.albums.end() ? heard.append(artist, "artist " + artist) : *found;
        VQTagLibNetworkAlbumRelease& release = by.releases.emplace_back();
        release.set(album, "release " + album);
        // Copied before the track is added, so the edition in the list names no songs.
        release.alternatives = {release};
        VQTagLibNetworkTrack& track = release.tracks.emplace_back();
        track.set(title, "recording " + title);
        track.score = score;
        return track;
    }

    int requestCount() const {
        int count = 0;
        for (const auto& [request, times] : requests) count += times;
        return count;
    }

    LookupServices services;
    // How often each request was made. Reading with [] adds a missing key with 0, which would
    // spoil a later count(), so use count() to show that something was not asked.
    std::map<std::string, int> requests;
    VQTagLibNetworkAlbumList heard;
    VQTagLibNetworkAlbum described;

  private:
    // The artist is not part of the id, so albums with the same name and status share one. The
    // status keeps a bootleg apart: "release Night TidesBootleg" beside "release Night Tides".
    static std::string idOf(const Album& album) {
        return std::string("release ") + album.name +
               (equalsIgnoringCase(album.status, "Official") ? "" : album.status);
    }

    static VQTagLibNetworkAlbumRelease releaseOf(const Album& album, bool withTracks) {
        VQTagLibNetworkAlbumRelease release;
        release.set(album.name, idOf(album));
        release.status = album.status;
        release.primaryType = album.primaryType;
        release.secondaryType = album.secondaryType;
        release.year = album.year;
        // Set even where the tracks are cleared below, so a search result tells how many songs a
        // release has but not which.
        release.trackCount = static_cast<int>(album.titles.size());
        for (const char* title : album.titles) {
            VQTagLibNetworkTrack track;
            // The name goes without its bracketed part while title keeps the whole: "Salt (Remix)"
            // has the name "Salt".
            track.set(VQStringStripBracketed(title), std::string("recording ") + title);
            track.title = title;
            track.artist = album.artist;
            track.position = static_cast<int>(release.tracks.size()) + 1;
            release.tracks.push_back(track);
        }
        if (!withTracks) release.tracks.clear();
        // Made last, so that the edition has tracks exactly when the release has them.
        release.alternatives = {release};
        return release;
    }

    // Albums of an artist whose name matches loosely; a title, if given, must be equal but for
    // case. A track number of 0 fits any place. "Salt" with 3 finds no "Ebb", where it is the
    // first song, but with 0 or 1 it does.
    VQTagLibNetworkAlbum albumsOf(const std::string& name, const std::string& title, int trackNumber) const {
        VQTagLibNetworkAlbum artist;
        for (const Album& album : m_albums) {
            if (!VQStringMatchFuzzy(album.artist, name, StringMatchSame)) continue;
            const auto track = std::ranges::find_if(
                album.titles, [&](const char* each) { return equalsIgnoringCase(each, title); });
            const auto position = track - album.titles.begin() + 1;
            if (!title.empty() &&
                (track == album.titles.end() || (trackNumber != 0 && position != trackNumber)))
                continue;
            // Set only on a match, so an artist without a name means that nothing was found.
            artist.set(album.artist, std::string("artist ") + album.artist);
            artist.releases.push_back(releaseOf(album, false));
        }
        return artist;
    }

    std::vector<Album> m_albums;
};

} // namespace lorimel
