/*
 * Searches Discogs for the editions of an album and fetches a picture of it. The album search
 * tries each form of the title as master and as release, runs every request through a store of
 * results, and has bestAlbum choose and order what came back. The picture function builds on that
 * search and keeps the bytes in a second store. Without a usable key the search gives up before it
 * touches store or network.
 */
#include "services/Discogs.h"

#include <algorithm>

#include "matching/NameMatch.h"
#include "net/ObjectStore.h"
#include "platform/Library.h"
#include "services/DiscogsReply.h"
#include "services/Narrowing.h"
#include "services/ReleaseRanking.h"
#include "services/ServiceReply.h"
#include "text/MergeSort.h"

namespace lorimel {

namespace {

using Searches = VQTagLibNetworkObjectCacheT<VQTagLibNetworkAlbumList>;

Searches& searches() {
    static auto* const store = new Searches("discogssearches");
    return *store;
}
VQNetworkDiskCache& pictures() {
    static auto* const store = new VQNetworkDiskCache("discogspictures", Searches::threeDays);
    return *store;
}
const LibraryCache cache([] {
    searches().clear();
    pictures().removeFolder();
});

// A personal token, or a key and its secret with a colon between them, as they go into the header; nothing
// when the setting holds anything else.
std::string authorization() {
    const std::string key = VQNetworkKeyPool(discogs).key();
    const std::size_t colon = key.find(':');
    // A comma is refused because it separates the fields of the header below.
    if (key.empty() || key.find(',') != key.npos) return {};
    if (colon == key.npos) return "Discogs token=" + key;
    // Exactly one colon with text on both sides is accepted: "abc:def" gives key "abc" and secret
    // "def", while ":def", "abc:" and "a:b:c" give nothing.
    if (colon != key.rfind(':') || colon == 0 || colon + 1 == key.size()) return {};
    return "Discogs key=" + key.substr(0, colon) + ", secret=" + key.substr(colon + 1);
}

class SearchRequest : public VQTagLibNetworkRequestInterface {
  public:
    SearchRequest(VQTagLibNetworkAlbumList& list, const std::string& url, const std::string& authorization)
        : m_list(list) {
        m_request.url = url;
        m_request.authorization = authorization;
        // Static, so all searches share one pacing object, although each has a request object of
        // its own.
        static auto* const queue = new VQNetworkPacing;
        setPacing(queue);
    }

    bool perform(VQProcessInterface& process, int, bool&) override {
        // A failed request becomes an empty text, which is no JSON, so both kinds of failure end
        // as "nothing found" here. The caller's list is replaced only after a successful parse.
        std::optional<VQTagLibNetworkAlbumList> found =
            VQTagLibNetworkDiscogsParseResults(askService(process, discogs, m_request).value_or(""));
        if (found) m_list = std::move(*found);
        return found.has_value();
    }

  private:
    VQTagLibNetworkAlbumList& m_list;
    VQTagLibNetworkRequest m_request;
};

// Words that match loosely count as the same, and the spelling that came first stays.
void addNew(std::vector<std::string>& words, const std::vector<std::string>& more) {
    for (const std::string& word : more) {
        const auto isSame = [&](const std::string& other) {
            return VQStringMatchFuzzy(other, word, StringMatchSame);
        };
        if (!hasNoValue(word) && std::ranges::none_of(words, isSame)) words.push_back(word);
    }
}

// The album among the results of a search. Its editions share their genres.
VQTagLibNetworkAlbum bestAlbum(VQTagLibNetworkAlbumList list, const std::string& artist,
                               const std::string& title) {
    VQTagLibNetworkResultsNarrowArtists(list, artist);
    // The parser also lists artists without any album, so the first one that has releases is
    // taken.
    const auto found = std::ranges::find_if(
        list.albums, [](const VQTagLibNetworkAlbum& each) { return !each.releases.empty(); });
    if (found == list.albums.end()) return {};

    VQTagLibNetworkAlbum album = std::move(*found);
    VQTagLibNetworkAlbumNarrowReleases(album, title);
    // Sorted before the words are gathered, so the genres of the preferred edition come first in
    // the shared list.
    mergeSort(album.releases, [](const auto& a, const auto& b) {
        return VQMusicBrainzCompareReleaseEntries(a, b, ReleaseOrderWithoutTypes);
    });
    for (const VQTagLibNetworkAlbumRelease& release : album.releases) {
        addNew(album.genres, release.genres);
        addNew(album.tags, release.tags);
    }
    // A second pass, because the shared list is complete only after the last edition. Within a
    // single pass the first editions would get just a part of it.
    for (VQTagLibNetworkAlbumRelease& release : album.releases) {
        release.genres = album.genres;
        release.tags = album.tags;
    }
    return album;
}

} // namespace

std::string VQTagLibNetworkDiscogsSearchURL(const std::string& artist, const std::string& title,
                                            DiscogsSearchType type) {
    std::string url = addressOf(discogs) + "/database/search?";
    // An artist name that stands for many is left out, and the title alone has to find the album.
    // Artist "Ann" and title "Sun" as a master give "artist=Ann&release_title=Sun&type=master"
    // after the question mark.
    if (!artist.empty() && !VQIsVariousArtistsName(artist))
        url += "artist=" + VQCurlEscapeString(artist) + '&';
    if (!title.empty()) url += "release_title=" + VQCurlEscapeString(title) + '&';
    url += type == DiscogsSearch_Masters ? "type=master" : "type=release";
    return url + freshnessParameter();
}

NetworkRequestResult VQTagLibNetworkSearchAlbum(VQProcessInterface& process, VQTagLibNetworkAlbum& album,
                                                const std::string& artist, const std::string& title,
                                                int flags) {
    // Cleared before the checks, so the caller finds no old album after an early failure.
    album = {};
    const std::string key = authorization();
    if (key.empty() || addressOf(discogs).empty() || artist.empty() || title.empty())
        return NetworkRequest_Failed;

    std::vector<DiscogsSearchType> types{DiscogsSearch_Masters, DiscogsSearch_Releases};
    // For various artists only releases are searched, which halves the number of requests.
    if (VQIsVariousArtistsName(artist)) types = {DiscogsSearch_Releases};
    std::vector<std::string> names;
    VQStringMatchVariants(title, StringStripPunctuation | StringStripTrailingDigits, &names);

    NetworkRequestResult result = NetworkRequest_Failed;
    for (const std::string& name : names) {
        process.setMessage("Searching album '" + name + "'", Message_Main);
        for (const DiscogsSearchType type : types) {
            VQTagLibNetworkAlbumList list;
            SearchRequest search(list, VQTagLibNetworkDiscogsSearchURL(artist, name, type) + "&per_page=100",
                                 key);
            // The key contains the type, so the answers for masters and releases of one title are
            // stored apart.
            VQTagLibNetworkCacheInterfaceObjectT binding(list, searches(),
                                                         albumKey(artist, name, std::to_string(type)));
            // Binding and request both refer to the same list, so it may be moved from only after
            // this call.
            const NetworkRequestResult searched = VQTagLibNetworkRequestRun(process, binding, search, flags);
            VQTagLibNetworkAlbum found = bestAlbum(std::move(list), artist, name);
            // An answer with editions replaces whatever was there. An empty one is taken only
            // while there are no editions yet, so it can't wipe out an earlier find, and album and
            // result stay from the same search.
            if (album.releases.empty() || !found.releases.empty()) {
                album = std::move(found);
                result = searched;
            }
            // A failure ends the search, as does the first artwork address. If an earlier search
            // had found editions, its result is returned and not the failure.
            if (searched == NetworkRequest_Failed || !VQTagLibNetworkAlbumFirstArtworkURL(album).empty())
                return result;
        }
    }
    return result;
}

bool VQTagLibNetworkDiscogsGetArtworkForAlbum(VQProcessInterface& process, std::string& picture,
                                              const std::string& artist, const std::string& title,
                                              int flags) {
    VQTagLibNetworkAlbum album;
    // The result isn't needed: an album without an artwork address leads to an empty picture
    // whether the search failed or found nothing.
    VQTagLibNetworkSearchAlbum(process, album, artist, title, flags);
    const std::string url = VQTagLibNetworkAlbumFirstArtworkURL(album);
    picture =
        url.empty() ? url : loadPicture(process, discogs, pictures(), albumKey(artist, title), url, title);
    return !picture.empty();
}

} // namespace lorimel
