#include "services/LastFm.h"

#include <algorithm>
#include <map>

#include "matching/NameMatch.h"
#include "net/ObjectStore.h"
#include "platform/Library.h"
#include "services/ReleaseRanking.h"
#include "services/ServiceReply.h"
#include "services/TagWords.h"
#include "services/XmlReply.h"
#include "text/Characters.h"

namespace lorimel {

using tinyxml2::XMLElement;

namespace {

using Albums = VQTagLibNetworkObjectCacheT<VQTagLibNetworkAlbum>;

Albums& albums() {
    static auto* const store = new Albums("lastfmalbums");
    return *store;
}
VQNetworkDiskCache& pictures() {
    static auto* const store = new VQNetworkDiskCache("lastfmpictures", Albums::threeDays);
    return *store;
}
const LibraryCache cache([] {
    albums().clear();
    pictures().removeFolder();
});

constexpr char unknown[] = "[unknown]";

std::string textOr(std::string text, const char* otherwise) {
    return text.empty() ? otherwise : text;
}

template <typename Function>
void forEachChild(const XMLElement* parent, const char* name, Function function) {
    const XMLElement* child = parent ? parent->FirstChildElement(name) : nullptr;
    for (; child; child = child->NextSiblingElement(name)) function(*child);
}

std::string largestImage(const XMLElement& album) {
    constexpr std::string_view sizes[] = {"mega", "extralarge", "", "large", "medium", "small"};
    constexpr std::string_view placeholder = "2a96cbd8b46e442fc41c2b86b821562f"; // a star on grey
    std::map<std::string, std::string> images;
    forEachChild(&album, "image", [&](const XMLElement& image) {
        const std::string url = xmlText(&image);
        if (url.find(placeholder) == url.npos) images[xmlAttributeText(&image, "size")] = url;
    });
    for (const std::string_view size : sizes)
        if (const auto image = images.find(std::string(size));
            image != images.end() && !image->second.empty())
            return image->second;
    return {};
}

VQTagLibNetworkTrack trackOf(const XMLElement& element) {
    VQTagLibNetworkTrack track;
    track.name = xmlChildText(&element, "name");
    track.duration = xmlNumber(xmlChildText(&element, "duration"));
    track.position = element.IntAttribute("rank");
    return track;
}

VQTagLibNetworkAlbum albumOf(const XMLElement& element) {
    VQTagLibNetworkAlbum album;
    album.name = textOr(xmlChildText(&element, "artist"), unknown);

    std::vector<std::string> tags;
    const auto addTag = [&](const XMLElement& tag) { tags.push_back(xmlChildText(&tag, "name")); };
    forEachChild(element.FirstChildElement("tags"), "tag", addTag);
    forEachChild(element.FirstChildElement("toptags"), "tag", addTag);
    album.tags = VQTagLibNetworkLastFMAlbumTags(tags);

    VQTagLibNetworkAlbumRelease disc;
    disc.name = textOr(xmlChildText(&element, "name"), unknown);
    disc.id = textOr(xmlChildText(&element, "mbid"), "-");
    disc.artworkURL = largestImage(element);
    album.releases.push_back(disc);
    forEachChild(element.FirstChildElement("tracks"), "track", [&](const XMLElement& each) {
        const XMLElement* artist = each.FirstChildElement("artist");
        const std::string id = xmlChildText(artist, "mbid");
        if (!id.empty() && equalsIgnoringCase(xmlChildText(artist, "name"), album.name)) album.id = id;

        VQTagLibNetworkTrack track = trackOf(each);
        const std::vector<VQTagLibNetworkTrack>& before = album.releases.back().tracks;
        const bool beginsDisc =
            track.position == 1 &&
            std::any_of(before.begin(), before.end(), [](auto& other) { return other.position == 1; });
        if (beginsDisc) album.releases.push_back(disc);
        album.releases.back().tracks.push_back(std::move(track));
    });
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

std::string albumURL(const std::string& artist, const std::string& title, const std::string& key) {
    return addressOf(lastFm) + "/2.0/?method=album.getinfo&autocorrect=1&api_key=" + VQCurlEscapeString(key) +
           "&artist=" + VQCurlEscapeString(artist) + "&album=" + VQCurlEscapeString(title) +
           freshnessParameter();
}

// Asks for the title in each form worth a search, until there is an album with a picture.
class AlbumRequest : public VQTagLibNetworkRequestInterface {
  public:
    AlbumRequest(VQTagLibNetworkAlbum& album, std::string key, std::string artist, std::string title)
        : m_album(album), m_key(std::move(key)), m_artist(std::move(artist)), m_title(std::move(title)) {
        static auto* const queue = new VQNetworkPacing;
        setPacing(queue);
    }

    bool perform(VQProcessInterface& process, int, bool&) override {
        if (VQIsVariousArtistsName(m_artist)) return true; // nothing to look for
        process.setMessage("Searching album '" + m_title + "'", Message_Main);
        std::vector<std::string> titles;
        VQStringMatchVariants(m_title, StringStripPunctuation | StringStripTrailingDigits, &titles);
        bool isAnswered = false;
        for (const std::string& title : titles) {
            VQTagLibNetworkRequest request{.url = albumURL(m_artist, title, m_key), .holdsKey = true};
            const auto found =
                VQTagLibNetworkLastFMParseAlbumXML(askService(process, lastFm, request).value_or(""));
            if (!found) break;
            if (!isAnswered || !found->releases.empty()) m_album = *found;
            isAnswered = true;
            if (!VQTagLibNetworkAlbumFirstArtworkURL(m_album).empty()) break;
        }
        return isAnswered;
    }

  private:
    VQTagLibNetworkAlbum& m_album;
    std::string m_key, m_artist, m_title;
};

} // namespace

NetworkRequestResult VQTagLibNetworkLastFMGetAlbum(VQProcessInterface& process, VQTagLibNetworkAlbum& album,
                                                   const std::string& artist, const std::string& title,
                                                   int flags) {
    album = {};
    const std::string key = VQNetworkKeyPool(lastFm).key();
    if (key.empty() || addressOf(lastFm).empty() || artist.empty() || title.empty())
        return NetworkRequest_Failed;
    AlbumRequest request(album, key, artist, title);
    VQTagLibNetworkCacheInterfaceObjectT binding(album, albums(), albumKey(artist, title));
    return VQTagLibNetworkRequestRun(process, binding, request, flags);
}

bool VQTagLibNetworkLastFMGetArtworkForAlbum(VQProcessInterface& process, std::string& picture,
                                             const std::string& artist, const std::string& title, int flags) {
    VQTagLibNetworkAlbum album;
    VQTagLibNetworkLastFMGetAlbum(process, album, artist, title, flags);
    const std::string url = VQTagLibNetworkAlbumFirstArtworkURL(album);
    picture =
        url.empty() ? url : loadPicture(process, lastFm, pictures(), albumKey(artist, title), url, title);
    return !picture.empty();
}

std::optional<VQTagLibNetworkAlbum> VQTagLibNetworkLastFMParseAlbumXML(std::string_view reply) {
    tinyxml2::XMLDocument document;
    if (!parseXML(document, reply)) return {};
    const XMLElement* root = document.FirstChildElement("lfm");
    if (!root) return {};
    if (const XMLElement* album = root->FirstChildElement("album")) return albumOf(*album);
    constexpr int notFound = 6;
    const XMLElement* error = root->FirstChildElement("error");
    if (!error || error->IntAttribute("code") != notFound) return {};
    return albumNotFound();
}

} // namespace lorimel
