/*
 * Looks up an album on Last.fm by artist and title, and loads its picture. AlbumRequest asks for
 * the title in several forms; the parser turns a reply into an album with one release for each
 * disc. An album without releases is the answer "not found", whereas an empty optional means that
 * there was no usable answer. The picture lookup starts with the album lookup and takes the first
 * artwork address from it. Albums and pictures have separate stores, both keyed by albumKey().
 */
#include "services/LastFm.h"

#include <tinyxml2.h>

#include <algorithm>

#include "core/Characters.h"
#include "core/Library.h"
#include "core/TextEncoding.h"
#include "matching/NameMatch.h"
#include "net/ObjectStore.h"
#include "services/ReleaseRanking.h"
#include "services/ServiceReply.h"
#include "services/TagWords.h"

using namespace lorimel;
using tinyxml2::XMLElement;

namespace {

using Albums = VQTagLibNetworkObjectCacheT<VQTagLibNetworkAlbum>;

// Made on first use and never deleted, so the store does not depend on the order in which static
// objects are destroyed.
Albums& albums() {
    static auto* const store = new Albums("lastfmalbums");
    return *store;
}
VQNetworkDiskCache& pictures() {
    static auto* const store = new VQNetworkDiskCache("lastfmpictures", Albums::threeDays);
    return *store;
}
const VQLibraryCache cache([] {
    albums().clear();
    pictures().removeFolder();
});

constexpr char unknown[] = "[unknown]";

// The parent may be null, as for a track without an artist. A missing element and one without text
// give an empty string as well.
std::string textOf(const XMLElement* parent, const char* name) {
    const XMLElement* element = parent ? parent->FirstChildElement(name) : nullptr;
    const char* text = element ? element->GetText() : nullptr;
    return text ? VQStringAssignText(text) : std::string();
}

std::string textOr(std::string text, const char* otherwise) {
    return text.empty() ? otherwise : text;
}

// Calls back with each `name` in the list that lies below the album.
template <typename Function>
void forEach(const XMLElement& album, const char* list, const char* name, Function function) {
    const XMLElement* parent = album.FirstChildElement(list);
    for (const XMLElement* child = parent ? parent->FirstChildElement(name) : nullptr; child;
         child = child->NextSiblingElement(name))
        function(*child);
}

// Sizes are listed from best to worst, and each address is put at the index of its size, so the
// order in the reply does not matter. With small, large and extralarge given, slots 5, 3 and 1 are
// filled and slot 1 wins.
std::string largestImage(const XMLElement& album) {
    constexpr std::string_view sizes[] = {"mega", "extralarge", "", "large", "medium", "small"};
    constexpr char placeholder[] = "2a96cbd8b46e442fc41c2b86b821562f"; // a star on grey
    std::string found[std::size(sizes)];
    for (const XMLElement* image = album.FirstChildElement("image"); image;
         image = image->NextSiblingElement("image")) {
        const char* size = image->Attribute("size");
        // An image without a size attribute counts as "", which ranks between extralarge and
        // large. Sizes not in the list are passed over.
        const auto* const place = std::find(std::begin(sizes), std::end(sizes), size ? size : "");
        const char* url = image->GetText();
        // Leaving out the placeholder makes the album count as one without a picture, so
        // AlbumRequest goes on with the next title.
        if (place != std::end(sizes) && url && !std::strstr(url, placeholder))
            found[place - sizes] = VQStringAssignText(url);
    }
    const std::string* const best =
        std::find_if(std::begin(found), std::end(found), [](const std::string& url) { return !url.empty(); });
    return best == std::end(found) ? std::string() : *best;
}

VQTagLibNetworkTrack trackOf(const XMLElement& element) {
    VQTagLibNetworkTrack track;
    track.name = textOf(&element, "name");
    track.duration = std::max(0, VQNumberAtStart(textOf(&element, "duration")));
    // A missing rank gives 0, which does not begin a disc.
    track.position = element.IntAttribute("rank");
    return track;
}

VQTagLibNetworkAlbum albumOf(const XMLElement& element) {
    VQTagLibNetworkAlbum album;
    // The name of the album object is the artist; the title goes into the releases.
    album.name = textOr(textOf(&element, "artist"), unknown);

    std::vector<std::string> tags;
    const auto addTag = [&](const XMLElement& tag) { tags.push_back(textOf(&tag, "name")); };
    forEach(element, "tags", "tag", addTag);
    forEach(element, "toptags", "tag", addTag);
    album.tags = VQTagLibNetworkLastFMAlbumTags(tags);

    // Serves as the pattern for further discs, so it is completed before the tracks are read and
    // gets none itself. The first copy is added at once, which keeps back() valid in the loop.
    VQTagLibNetworkAlbumRelease disc;
    disc.name = textOr(textOf(&element, "name"), unknown);
    disc.id = textOr(textOf(&element, "mbid"), "-");
    disc.artworkURL = largestImage(element);
    album.releases.push_back(disc);
    forEach(element, "tracks", "track", [&](const XMLElement& each) {
        const XMLElement* artist = each.FirstChildElement("artist");
        const std::string id = textOf(artist, "mbid");
        // Only a track by the album's own artist supplies the id; a guest's id would be wrong for
        // the album.
        if (!id.empty() && VQStrCaseEqual(textOf(artist, "name"), album.name)) album.id = id;

        VQTagLibNetworkTrack track = trackOf(each);
        const std::vector<VQTagLibNetworkTrack>& before = album.releases.back().tracks;
        // A second track ranked 1 opens a new disc: ranks 1, 2, 3, 1, 2 give discs of 3 and 2
        // tracks. This is worked out before push_back(), which may move the releases and
        // invalidate `before`.
        const bool beginsDisc =
            track.position == 1 &&
            std::any_of(before.begin(), before.end(), [](auto& other) { return other.position == 1; });
        if (beginsDisc) album.releases.push_back(disc);
        album.releases.back().tracks.push_back(std::move(track));
    });
    // Numbered at the end, when the count of discs is known: the example above gives 1 of 2 and 2
    // of 2.
    for (std::size_t i = 0; i < album.releases.size(); ++i) {
        VQTagLibNetworkAlbumRelease& release = album.releases[i];
        release.discNumber = int(i + 1);
        release.discCount = int(album.releases.size());
        release.trackCount = int(release.tracks.size());
    }
    return album;
}

VQTagLibNetworkAlbum albumNotFound() {
    VQTagLibNetworkAlbum album;
    album.name = unknown;
    return album;
}

// Names are escaped, since an "&" in a title would otherwise begin a new parameter.
std::string albumURL(const std::string& artist, const std::string& title, const std::string& key) {
    return addressOf(lastFm) + "/2.0/?method=album.getinfo&autocorrect=1&api_key=" + VQCurlEscapeString(key) +
           "&artist=" + VQCurlEscapeString(artist) + "&album=" + VQCurlEscapeString(title) +
           freshnessParameter();
}

// Asks for the title in each form worth a search, until there is an album with a picture.
class AlbumRequest : public VQTagLibNetworkRequestInterface {
  public:
    // The album is held by reference and filled in place, so it has to outlive the request.
    AlbumRequest(VQTagLibNetworkAlbum& album, std::string key, std::string artist, std::string title)
        : m_album(album), m_key(std::move(key)), m_artist(std::move(artist)), m_title(std::move(title)) {
        setPacing(&queueOf(lastFm));
    }

    bool perform(VQProcessInterface& process, int, bool&) override {
        if (VQIsVariousArtistsName(m_artist)) return true; // nothing to look for
        process.setMessage("Searching album '" + m_title + "'", VQMessage_Main);
        std::vector<std::string> titles;
        VQStringMatchVariants(m_title, kVQStringStripPunctuation | kVQStringStripTrailingDigits, &titles);
        bool isAnswered = false;
        for (const std::string& title : titles) {
            VQTagLibNetworkRequest request;
            request.url = albumURL(m_artist, title, m_key);
            const std::optional<VQTagLibNetworkAlbum> found = ask(process, request);
            // The first answer is taken even if it is "not found"; later ones replace it only if
            // they have releases. So a hit for the second form replaces a miss for the first, but
            // a later miss does not wipe out a hit.
            if (found && (!isAnswered || !found->releases.empty())) m_album = *found;
            isAnswered |= found.has_value();
            // After a refusal the other forms are not tried.
            if (isRefused(request) || !VQTagLibNetworkAlbumFirstArtworkURL(m_album).empty()) break;
        }
        return isAnswered;
    }

  private:
    // The request belongs to the caller, who tests it for a refusal after the reply has been
    // parsed.
    static std::optional<VQTagLibNetworkAlbum> ask(VQProcessInterface& process,
                                                   VQTagLibNetworkRequest& request) {
        const std::string reply = askService(process, lastFm, request);
        // "Not found" comes as an error, too.
        return VQTagLibNetworkLastFMParseAlbumXML(reply.empty() ? request.body : reply);
    }

    VQTagLibNetworkAlbum& m_album;
    std::string m_key, m_artist, m_title;
};

} // namespace

VQNetworkRequestResult VQTagLibNetworkLastFMGetAlbum(VQProcessInterface& process, VQTagLibNetworkAlbum& album,
                                                     const std::string& artist, const std::string& title,
                                                     int flags) {
    // Cleared first, so an early return leaves nothing of an earlier album behind.
    album = {};
    const std::string key = VQNetworkKeyPool(lastFm).key();
    // Without a key, an address or either name, the store is not consulted either.
    if (key.empty() || addressOf(lastFm).empty() || artist.empty() || title.empty())
        return VQNetworkRequest_Failed;
    AlbumRequest request(album, key, artist, title);
    // Request and binding are given the same album: one fills it, the other links it with its
    // entry in the store.
    VQTagLibNetworkCacheInterfaceObjectT binding(album, albums(), albumKey(artist, title));
    return VQTagLibNetworkRequestRun(process, binding, request, flags);
}

bool VQTagLibNetworkLastFMGetArtworkForAlbum(VQProcessInterface& process, std::string& picture,
                                             const std::string& artist, const std::string& title, int flags) {
    VQTagLibNetworkAlbum album;
    // The result needs no check: an album that was not found has no address, and then the picture
    // is emptied and false returned.
    VQTagLibNetworkLastFMGetAlbum(process, album, artist, title, flags);
    const std::string url = VQTagLibNetworkAlbumFirstArtworkURL(album);
    picture = url.empty() ? url : loadPicture(process, pictures(), albumKey(artist, title), url, title);
    return !picture.empty();
}

std::optional<VQTagLibNetworkAlbum> VQTagLibNetworkLastFMParseAlbumXML(std::string_view reply) {
    tinyxml2::XMLDocument document;
    // The length is passed along because a string_view need not end in a null character.
    if (document.Parse(reply.data(), reply.size()) != tinyxml2::XML_SUCCESS) return {};
    const XMLElement* root = document.FirstChildElement("lfm");
    if (!root) return {};
    if (const XMLElement* album = root->FirstChildElement("album")) return albumOf(*album);
    constexpr int notFound = 6;
    const XMLElement* error = root->FirstChildElement("error");
    // Code 6 is an answer that can be kept. Other errors give an empty optional, so perform() does
    // not count them as answered.
    if (!error || error->IntAttribute("code") != notFound) return {};
    return albumNotFound();
}
