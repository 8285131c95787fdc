/*
 * Fetches the bytes of a front cover for MusicBrainz ids, from a store on disk or from the
 * service. The ids are tried in turn, and lookUp ties each one to its store entry and a request.
 * The request tries the direct address of the front picture first, and only then reads the index,
 * whose addresses VQTagLibNetworkCoverArtParse puts in order. Throughout, success with empty bytes
 * means that there is no picture, which is kept apart from a failed request.
 */
#include "services/CoverArtArchive.h"

#include <algorithm>

#include "matching/NameMatch.h"
#include "net/ObjectStore.h"
#include "net/OnlineServices.h"
#include "platform/Library.h"
#include "services/ServiceReply.h"
#include "text/Characters.h"
#include "text/JsonXml.h"

namespace lorimel {

namespace {

constexpr int timeoutMs = 180'000;

// An entry without bytes says that there is no picture.
VQNetworkDiskCache& pictures() {
    // Made at the first call and never destroyed, so it can still be used while other static
    // objects are being torn down.
    static auto* const store = new VQNetworkDiskCache("coverartarchive", 259'200);
    return *store;
}
const LibraryCache cache([] { pictures().removeFolder(); });

std::string indexURL(std::string_view id) {
    // "rgid:abc" leads to "/release-group/abc", while "rid:abc" and plain "abc" both lead to
    // "/release/abc". The prefix is cut off before the rest is escaped.
    constexpr std::string_view group = "rgid:", release = "rid:";
    const bool isGroup = id.starts_with(group);
    if (isGroup)
        id.remove_prefix(group.size());
    else if (id.starts_with(release))
        id.remove_prefix(release.size());
    return addressOf(coverArtArchive) + (isGroup ? "/release-group/" : "/release/") + VQCurlEscapeString(id);
}

// Writes straight into the caller's string through a reference, so that string must outlive the
// request.
class VQTagLibNetworkCoverArtRequestInterface : public VQTagLibNetworkRequestInterface {
  public:
    VQTagLibNetworkCoverArtRequestInterface(std::string& picture, std::string_view id)
        : m_picture(picture), m_indexURL(indexURL(id)) {
        setProgressText("Getting artwork for album");
    }

    bool perform(VQProcessInterface& process, int, bool&) override {
        // One failed download marks the whole attempt, even if later ones merely find nothing.
        // Otherwise a lost connection would pass for an album without artwork.
        bool hasFailed = false;
        const auto download = [&](const std::string& url) {
            const auto found = downloadPicture(process, coverArtArchive, queueOf(coverArtArchive), url,
                                               "Downloading artwork", timeoutMs);
            hasFailed |= !found;
            m_picture = found.value_or("");
            return !m_picture.empty();
        };
        // When this address works, the index needn't be read at all.
        if (download(m_indexURL + "/front-500")) return true;
        VQTagLibNetworkRequest request{.url = m_indexURL, .timeoutMs = timeoutMs};
        const auto index = askService(process, coverArtArchive, request);
        if (!index) return false;
        // Text that is no index is treated like an index without pictures. Addresses are tried in
        // order until one yields bytes.
        for (std::string url : VQTagLibNetworkCoverArtParse(*index).value_or(std::vector<std::string>())) {
            // The index was written before the service spoke https.
            if (url.starts_with("http://") && m_indexURL.starts_with("https://")) url.insert(4, "s");
            if (download(url)) return true;
        }
        if (!hasFailed) process.setMessage("Artwork not found", Message_Main);
        // True here comes with an empty picture: the service has answered and has none.
        return !hasFailed;
    }

  private:
    std::string& m_picture;
    std::string m_indexURL;
};

NetworkRequestResult lookUp(VQProcessInterface& process, std::string& picture, const std::string& id,
                            int flags) {
    picture.clear();
    if (id.empty()) return NetworkRequest_Failed;
    // The entry is named by the id as it was given, prefix included, and shares the string that
    // the request fills.
    VQTagLibNetworkCacheInterfaceFile binding(picture, pictures(), id);
    VQTagLibNetworkCoverArtRequestInterface request(picture, id);
    return VQTagLibNetworkRequestRun(process, binding, request, flags);
}

} // namespace

NetworkRequestResult VQTagLibNetworkCoverArtGetArtwork(VQProcessInterface& process, std::string& picture,
                                                       const std::vector<std::string>& ids, int flags) {
    picture.clear();
    // Without an address for the service, only the store can answer.
    if (addressOf(coverArtArchive).empty()) flags = NetworkRequest_Cache;
    // Flags of 0, the default, count as leave to use the network.
    const bool usesNetwork = flags == 0 || flags & NetworkRequest_Network;
    NetworkRequestResult result = NetworkRequest_Failed;
    for (const std::string& id : ids) {
        result = lookUp(process, picture, id, flags);
        // A failure while the network is allowed ends the search, as the next id would ask the
        // same service again. In a search of the store alone, a failure only moves on to the next
        // id. The result is that of the last id tried, or a failure when there were no ids.
        if (!picture.empty() || (usesNetwork && result == NetworkRequest_Failed)) break;
    }
    return result;
}

std::optional<std::vector<std::string>> VQTagLibNetworkCoverArtParse(std::string_view index) {
    rapidjson::Document document;
    document.Parse<rapidjson::kParseIterativeFlag>(index.data(), index.size());
    const auto* images = document.HasParseError() ? nullptr : VQJSONArrayMember(&document, "images");
    if (!images) return std::nullopt;

    // The "large" thumbnail is preferred, and "500" is the substitute when it is missing.
    const auto thumbnail = [](const rapidjson::Value& image) {
        const std::string_view large = VQJSONNestedStringMember(&image, "thumbnails", "large");
        return large.empty() ? VQJSONNestedStringMember(&image, "thumbnails", "500") : large;
    };
    const auto original = [](const rapidjson::Value& image) { return VQJSONStringMember(&image, "image"); };
    const auto largest = [](const rapidjson::Value& image) {
        return VQJSONNestedStringMember(&image, "thumbnails", "1200");
    };
    // The rows run from best to worst. They form the outer loop below, so the kind of picture
    // counts more than its place in the index: an approved thumbnail of the third image comes
    // before an unapproved one of the first.
    const struct {
        bool onlyApproved;
        std::string_view (*url)(const rapidjson::Value& image);
    } choices[] = {
        {true, thumbnail}, {false, thumbnail}, {true, original}, {true, largest}, {false, original}};

    std::vector<std::string> urls;
    for (const auto& choice : choices)
        for (const rapidjson::Value& image : images->GetArray()) {
            if (VQJSONUnsignedMember(&image, "front") == 0) continue;
            if (choice.onlyApproved && VQJSONUnsignedMember(&image, "approved") == 0) continue;
            const std::string_view url = choice.url(image);
            const auto isSame = [url](const std::string& other) { return equalsIgnoringCase(other, url); };
            // An approved image fits the rows with and without approval, so its address turns up
            // twice; it keeps the earlier, better place.
            if (!hasNoValue(url) && std::ranges::none_of(urls, isSame)) urls.emplace_back(url);
        }
    return urls;
}

} // namespace lorimel
