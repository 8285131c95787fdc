#include "services/MusicBrainz.h"

#include <algorithm>

#include "matching/NameMatch.h"
#include "net/ObjectStore.h"
#include "platform/Library.h"
#include "services/MusicBrainzCall.h"
#include "services/MusicBrainzNames.h"
#include "services/MusicBrainzReplies.h"
#include "services/ReleaseGrouping.h"
#include "services/ReleaseRanking.h"
#include "services/ServiceReply.h"
#include "services/Votes.h"
#include "services/XmlReply.h"
#include "text/MergeSort.h"
#include "text/Unicode.h"

namespace lorimel {

namespace {

using ArtistStore = VQTagLibNetworkObjectCacheT<VQTagLibNetworkAlbumList>;
using ReleaseStore = VQTagLibNetworkObjectCacheT<VQTagLibNetworkAlbum>;

ArtistStore& artistAlbums() {
    static auto* const store = new ArtistStore("musicbrainzalbums");
    return *store;
}
ArtistStore& artistNames() {
    static auto* const store = new ArtistStore("musicbrainzartists");
    return *store;
}
ReleaseStore& releaseDetails() {
    static auto* const store = new ReleaseStore("musicbrainzreleases");
    return *store;
}
const LibraryCache cache([] {
    artistAlbums().clear();
    artistNames().clear();
    releaseDetails().clear();
});

// Only one lookup of a kind is made at a time, so that who asks for the same finds it in the store.
template <typename Lookup, typename Result>
std::optional<Result> run(VQProcessInterface& process, VQTagLibNetworkObjectCacheT<Result>& store,
                          const std::string& key, Lookup&& lookup) {
    static auto* const queue = new VQNetworkPacing;
    lookup.setPacing(queue);
    VQTagLibNetworkCacheInterfaceObjectT<Result> binding(lookup.found, store, key);
    if (VQTagLibNetworkRequestRun(process, binding, lookup) == NetworkRequest_Failed) return std::nullopt;
    return std::move(lookup.found);
}

void showArtist(VQProcessInterface& process, const std::string& name) {
    process.setMessage("Getting albums for artist '" + name + "'", Message_Main);
}
bool failForArtist(VQProcessInterface& process, const std::string& name) {
    process.setMessage("Could not get albums for artist '" + name + "'", Message_Main);
    return false;
}

constexpr int pageSize = 100, mostResults = 3'000;

// Takes away what does not fit, unless that is everything. Answers whether anything went.
template <typename Fits>
bool narrow(MusicBrainzArtists& artists, Fits fits) {
    const auto fitting = std::ranges::count_if(artists, fits);
    if (fitting == 0 || fitting == std::ssize(artists)) return false;
    std::erase_if(artists, std::not_fn(fits));
    return true;
}

// Leaves the artists whose names fit best and of whom enough is known.
void narrowByName(MusicBrainzArtists& artists, const std::string& wantedName) {
    const auto isPersonOrGroup = [](const VQTagLibNetworkAlbum& artist) {
        return equalsIgnoringCase(artist.type, "person") || equalsIgnoringCase(artist.type, "group");
    };
    const auto hasOrigin = [](const VQTagLibNetworkAlbum& artist) {
        return !artist.country.empty() || !artist.lifeSpanBegin.empty();
    };
    for (const unsigned matchFlags : {0, 1, 9, 13, 3, 11, 15}) {
        const auto isCalledSo = [&](const auto& artist) { return isCalled(artist, wantedName, matchFlags); };
        if (narrow(artists,
                   [&](const auto& each) {
                       return isPersonOrGroup(each) && hasOrigin(each) && isCalledSo(each);
                   }) ||
            narrow(artists, [&](const auto& each) { return isPersonOrGroup(each) && isCalledSo(each); }) ||
            narrow(artists, isCalledSo))
            return;
    }
}

// Whether the artist is Ann in "Ann feat. Bea".
bool isNamedFirst(const VQTagLibNetworkAlbum& artist, const std::string& credit) {
    const auto plain = [](const std::string& text) {
        return VQStringUnicodeLowercase(VQStringUnicodeFold(VQStringUnicodeNormalize(text)));
    };
    return std::ranges::any_of(artist.aliases, [&, text = plain(credit)](const std::string& alias) {
        const std::string name = plain(alias);
        return text.starts_with(name) && text.size() > name.size() &&
               (text[name.size()] == ' ' || text[name.size()] == ',');
    });
}

// More is known of the first, or as much, and it is the older one. This can run in a circle.
bool isRicher(const VQTagLibNetworkAlbum& a, const VQTagLibNetworkAlbum& b) {
    const int yearA = xmlNumber(a.lifeSpanBegin), yearB = xmlNumber(b.lifeSpanBegin);
    const auto score = [](const VQTagLibNetworkAlbum& artist, int year, int otherYear) {
        return artist.aliases.size() + artist.tags.size() + artist.genres.size() + (year > 0) +
               (year > 0 && year < otherYear);
    };
    return score(a, yearA, yearB) > score(b, yearB, yearA);
}

class VQTagLibNetworkMusicBrainzRequestArtistMBIDInterface : public VQTagLibNetworkRequestInterface {
  public:
    explicit VQTagLibNetworkMusicBrainzRequestArtistMBIDInterface(std::string name)
        : m_name(std::move(name)) {}

    VQTagLibNetworkAlbumList found;

    bool perform(VQProcessInterface& process, int, bool&) override {
        if (!VQMusicBrainzIsRealArtist(m_name, {})) return true;
        showArtist(process, m_name);
        const std::string words = musicBrainzQueryText(m_name);
        if (!search(process, '"' + words + '"')) return failForArtist(process, m_name);
        // Names of several words can be written in another order, or with others between them.
        const auto isLetterOrDigit = [](char c) { return isLetterByte(c) || isDigitByte(c); };
        if (!found.albums.empty() && std::ranges::all_of(m_name, isLetterOrDigit)) return true;
        return search(process, words) || failForArtist(process, m_name);
    }

  private:
    bool search(VQProcessInterface& process, const std::string& query) {
        const auto reply = VQMusicBrainzRequest(
            process, {.entity = "artist", .includes = "aliases", .limit = pageSize, .query = query});
        auto artists = reply ? VQMusicBrainzParseArtistList(*reply) : std::nullopt;
        if (!artists) return false;
        narrowByName(*artists, m_name);
        if (std::ranges::none_of(
                *artists, [&](const auto& artist) { return isCalled(artist, m_name, StringMatchSame); }))
            narrow(*artists, [&](const auto& artist) { return isNamedFirst(artist, m_name); });
        found.albums = std::move(*artists);
        const std::string name =
            VQTagLibNetworkSelectRecordings(found, VoteOncePerArtist | VoteWithoutMajority);
        if (!name.empty())
            narrow(found.albums, [&](const VQTagLibNetworkAlbum& artist) {
                return VQStringMatchFuzzy(artist.name, name, StringMatchSame);
            });
        mergeSort(found.albums, isRicher);
        return true;
    }

    std::string m_name;
};

// What finds artists with releases on the pages of a search.
class PagedLookup : public VQTagLibNetworkRequestInterface {
  public:
    VQTagLibNetworkAlbumList found;

  protected:
    // `isLast` may end it before the last page.
    template <typename IsLast>
    bool readPages(VQProcessInterface& process, std::string_view entity, const std::string& query,
                   const MusicBrainzWanted& wanted, IsLast isLast) {
        const auto parse =
            entity == "release" ? VQMusicBrainzParseReleasePage : VQMusicBrainzParseRecordingPage;
        const std::string artist(wanted.artist);
        for (int offset = 0; offset < mostResults; offset += pageSize) {
            showArtist(process, artist);
            const auto reply = VQMusicBrainzRequest(process, {.entity = entity,
                                                              .includes = "media recordings",
                                                              .limit = pageSize,
                                                              .offset = offset,
                                                              .query = query});
            const auto page = reply ? parse(*reply, wanted, found) : std::nullopt;
            if (!page) return failForArtist(process, artist);
            if (page->total <= offset + pageSize || isLast(*page)) break;
        }
        return true;
    }
};

// All releases of one artist, whatever name led there.
class ArtistReleasesLookup : public PagedLookup {
  public:
    explicit ArtistReleasesLookup(const VQTagLibNetworkAlbum& artist)
        : m_name(artist.name), m_query("arid:" + artist.id), m_id(artist.id) {}

    const std::string& key() const { return m_query; }

    bool perform(VQProcessInterface& process, int, bool&) override {
        return readPages(process, "release", m_query, {m_name, m_id, {}},
                         [](const MusicBrainzPage&) { return false; });
    }

  private:
    std::string m_name, m_query, m_id;
};

class VQTagLibNetworkMusicBrainzRequestArtistInterface : public PagedLookup {
  public:
    VQTagLibNetworkMusicBrainzRequestArtistInterface(std::string artist, std::string title, int trackNumber)
        : m_artist(std::move(artist)), m_title(std::move(title)), m_trackNumber(trackNumber) {}

    bool perform(VQProcessInterface& process, int, bool&) override {
        if (!VQMusicBrainzIsRealArtist(m_artist, {})) return true;
        if (m_title.empty()) return searchArtists(process);
        if (!searchTitle(process)) return false;
        const auto shorter = VQMusicBrainzTitleWithoutBrackets(m_title);
        if (!found.albums.empty() || !shorter) return true;
        m_title = *shorter;
        return searchTitle(process);
    }

  private:
    bool searchArtists(VQProcessInterface& process) {
        const auto artists = VQMusicBrainzFindArtistsByName(process, m_artist);
        if (!artists) return false;
        for (const VQTagLibNetworkAlbum& artist : artists->albums) {
            if (!VQMusicBrainzIsRealArtist(artist.name, artist.id)) continue;
            ArtistReleasesLookup lookup(artist);
            const auto releases = run(process, artistAlbums(), lookup.key(), lookup);
            if (!releases) return false;
            for (const VQTagLibNetworkAlbum& credited : releases->albums) {
                auto& all = musicBrainzEntryOf(credited, found).releases;
                all.insert(all.end(), credited.releases.begin(), credited.releases.end());
            }
        }
        VQMusicBrainzGroupReleases(found);
        return true;
    }

    // By the artist's name, then by the id of the best known artist of that name.
    bool searchTitle(VQProcessInterface& process) {
        if (m_title.size() < 2) return true;
        std::string query = '"' + musicBrainzQueryText(m_title) + "\" AND ";
        const std::string end = m_trackNumber > 0 ? " AND tnum:" + std::to_string(m_trackNumber) : "";
        // An id that nobody has asks for the very name.
        const bool isRead = readPages(
            process, "recording", query + "artist:\"" + musicBrainzQueryText(m_artist) + '"' + end,
            {m_artist, "-", m_title}, [](const MusicBrainzPage& page) { return page.accepted == 0; });
        if (!isRead) return false;
        if (found.albums.empty()) {
            const auto artists = VQMusicBrainzFindArtistsByName(process, m_artist);
            if (!artists) return false;
            if (artists->albums.empty()) return true;
            const VQTagLibNetworkAlbum& artist = artists->albums.front();
            const auto isEnough = [this](const MusicBrainzPage& page) {
                if (page.total < 2 * pageSize) return false;
                return found.albums.empty() ? page.offset > 3 * pageSize
                                            : page.accepted == 0 && page.offset > 2 * pageSize;
            };
            if (VQMusicBrainzIsRealArtist(artist.name, artist.id) &&
                !readPages(process, "recording", query + "arid:" + artist.id + end,
                           {artist.name, {}, m_title}, isEnough))
                return false;
        }
        VQMusicBrainzGroupReleases(found);
        return true;
    }

    std::string m_artist, m_title;
    int m_trackNumber;
};

class VQTagLibNetworkMusicBrainzRequestAlbumInterface : public VQTagLibNetworkRequestInterface {
  public:
    VQTagLibNetworkMusicBrainzRequestAlbumInterface(std::string_view albumName, std::string_view releaseId)
        : m_albumName(albumName), m_releaseId(releaseId) {}

    VQTagLibNetworkAlbum found;

    bool perform(VQProcessInterface& process, int, bool&) override {
        const std::string name = m_albumName.empty() ? "" : " '" + m_albumName + "'";
        process.setMessage("Getting details of album" + name, Message_Main);
        const auto reply = VQMusicBrainzRequest(
            process, {.entity = "release",
                      .id = m_releaseId,
                      .includes = "media recordings artist-credits recording-level-rels "
                                  "work-level-rels work-rels artist-rels tags genres isrcs",
                      .limit = pageSize});
        auto album = reply ? VQMusicBrainzParseReleaseDetails(*reply) : std::nullopt;
        if (album)
            found = std::move(*album);
        else
            process.setMessage("Could not get album information", Message_Main);
        return album.has_value();
    }

  private:
    std::string m_albumName, m_releaseId;
};

} // namespace

std::optional<VQTagLibNetworkAlbumList> VQMusicBrainzGetArtistAlbums(VQProcessInterface& process,
                                                                     std::string_view artist,
                                                                     std::string_view title,
                                                                     int trackNumber) {
    if (hasNoValue(artist)) return std::nullopt;
    const std::string artistName = VQMusicBrainzQueryName(artist, true),
                      songName = VQMusicBrainzQueryName(title, false);
    return run(process, artistAlbums(), albumKey(artistName, songName, std::to_string(trackNumber)),
               VQTagLibNetworkMusicBrainzRequestArtistInterface(artistName, songName, trackNumber));
}

std::optional<VQTagLibNetworkAlbum> VQMusicBrainzFindArtistAlbums(VQProcessInterface& process,
                                                                  std::string_view artist,
                                                                  std::string_view title, int trackNumber) {
    const auto artists = VQMusicBrainzGetArtistAlbums(process, artist, title, trackNumber);
    if (!artists || artists->albums.empty()) return std::nullopt;
    std::size_t position = 0;
    const VQTagLibNetworkAlbum* const chosen = artists->albums.size() == 1
                                                   ? &artists->albums.front()
                                                   : artists->findByName(artist, StringMatchSame, position);
    return chosen && !chosen->releases.empty() ? std::optional(*chosen) : std::nullopt;
}

std::optional<VQTagLibNetworkAlbumList> VQMusicBrainzFindArtistsByName(VQProcessInterface& process,
                                                                       std::string_view name) {
    if (hasNoValue(name)) return std::nullopt;
    const std::string searched = VQMusicBrainzQueryName(name, true);
    return run(process, artistNames(), albumKey(searched, {}),
               VQTagLibNetworkMusicBrainzRequestArtistMBIDInterface(searched));
}

std::optional<VQTagLibNetworkAlbum> VQMusicBrainzGetAlbumDetails(VQProcessInterface& process,
                                                                 std::string_view albumName,
                                                                 std::string_view releaseId) {
    if (hasNoValue(releaseId)) return std::nullopt;
    auto album = run(process, releaseDetails(), std::string(releaseId),
                     VQTagLibNetworkMusicBrainzRequestAlbumInterface(albumName, releaseId));
    if (!album || album->releases.empty() || process.isStopRequested()) return std::nullopt;
    return album;
}

} // namespace lorimel
