#include "services/CoverArtArchive.h"

#include <curl/curl.h>

#include <algorithm>

#include "matching/NameMatch.h"
#include "net/ObjectStore.h"
#include "net/OnlineServices.h"
#include "net/Outages.h"
#include "platform/Library.h"
#include "services/ServiceReply.h"
#include "text/Characters.h"
#include "text/JsonXml.h"

namespace lorimel {

namespace {

constexpr int timeoutMs = 180'000;

// An entry without bytes says that there is no picture.
VQNetworkDiskCache& pictures() {
    static auto* const store = new VQNetworkDiskCache("coverartarchive", 259'200);
    return *store;
}
const LibraryCache cache([] { pictures().removeFolder(); });

std::string indexURL(std::string_view id) {
    constexpr std::string_view group = "rgid:", release = "rid:";
    const bool isGroup = id.starts_with(group);
    if (isGroup)
        id.remove_prefix(group.size());
    else if (id.starts_with(release))
        id.remove_prefix(release.size());
    return addressOf(coverArtArchive) + (isGroup ? "/release-group/" : "/release/") + VQCurlEscapeString(id);
}

class VQTagLibNetworkCoverArtRequestInterface : public VQTagLibNetworkRequestInterface {
  public:
    VQTagLibNetworkCoverArtRequestInterface(std::string& picture, std::string_view id)
        : m_picture(picture), m_indexURL(indexURL(id)) {
        setAttempts(3);
        setPacing(&queueOf(coverArtArchive));
        setProgressText("Getting artwork for album");
    }

    bool isWorthAsking(VQProcessInterface& process) override {
        return !isLeftAlone(process, coverArtArchive);
    }

    bool perform(VQProcessInterface& process, int, bool& retry) override {
        Answer answer = download(process, m_indexURL + "/front-500");
        if (answer != Answer::Found && answer != Answer::Unreachable && !isOut(coverArtArchive)) {
            const Answer ofIndex = searchIndex(process);
            if (ofIndex != Answer::None) answer = ofIndex;
        }
        if (answer == Answer::None) process.setMessage("Artwork not found", Message_Main);
        retry = answer == Answer::Busy && !isOut(coverArtArchive);
        return answer == Answer::Found || answer == Answer::None;
    }

  private:
    enum class Answer { Found, None, Failure, Busy, Unreachable };

    // What went wrong when there is no reply.
    static Answer answerOf(const VQTagLibNetworkRequest& request) {
        const long code = request.responseCode;
        const bool isTooLarge = request.curlResult == CURLE_WRITE_ERROR;
        if (code == 0) return Answer::Unreachable;
        if (code == 429 || code > 500) return Answer::Busy;
        return isTooLarge || (code >= 400 && code < 500) ? Answer::None : Answer::Failure;
    }

    Answer get(VQProcessInterface& process, const std::string& url, std::size_t maximumSize,
               const char* progressText, std::string& reply) {
        VQTagLibNetworkRequest request{.url = url,
                                       .timeoutMs = timeoutMs,
                                       .namedBy = addressOf(coverArtArchive),
                                       .userAgent = userAgent(),
                                       .maximumSize = maximumSize};
        VQTagLibNetworkRequestInterfaceGeneric generic(request, reply, pacing(), progressText);
        const bool isDone = VQTagLibNetworkRequestTry(process, generic);
        const Answer answer = isDone ? Answer::Found : answerOf(request);
        if (answer == Answer::None) {
            markAnswer(coverArtArchive);
            return answer;
        }
        const bool isAnswered = noteOutcome(process, coverArtArchive, request, reply);
        return answer == Answer::Found && !isAnswered ? Answer::Failure : answer;
    }

    Answer download(VQProcessInterface& process, const std::string& url) {
        const Answer answer = get(process, url, mostPictureBytes, "Downloading artwork", m_picture);
        if (answer != Answer::Found || isPicture(m_picture)) return answer;
        m_picture.clear();
        return Answer::None;
    }

    Answer searchIndex(VQProcessInterface& process) {
        constexpr std::size_t mostIndexBytes = 4 << 20;
        std::string index;
        Answer answer = get(process, m_indexURL, mostIndexBytes, "Requesting artwork", index);
        if (answer != Answer::Found) return answer;
        const auto urls = VQTagLibNetworkCoverArtParse(index);
        if (!urls) {
            noteNonsense(coverArtArchive, "its answer cannot be read");
            return Answer::Failure;
        }
        answer = Answer::None;
        for (std::string url : *urls) {
            // The index was written before the service spoke https.
            if (url.starts_with("http://") && m_indexURL.starts_with("https://")) url.insert(4, "s");
            const Answer next = download(process, url);
            if (next == Answer::Found || process.isStopRequested()) return next;
            if (next != Answer::None) answer = next;
        }
        return answer;
    }

    std::string& m_picture;
    std::string m_indexURL;
};

NetworkRequestResult lookUp(VQProcessInterface& process, std::string& picture, const std::string& id,
                            int flags) {
    picture.clear();
    if (id.empty()) return NetworkRequest_Failed;
    VQTagLibNetworkCacheInterfaceFile binding(picture, pictures(), id);
    VQTagLibNetworkCoverArtRequestInterface request(picture, id);
    const NetworkRequestResult result = VQTagLibNetworkRequestRun(process, binding, request, flags);
    if (result == NetworkRequest_Failed && flags != NetworkRequest_Cache)
        tellFailure(process, coverArtArchive);
    return result;
}

} // namespace

NetworkRequestResult VQTagLibNetworkCoverArtGetArtwork(VQProcessInterface& process, std::string& picture,
                                                       const std::vector<std::string>& ids, int flags) {
    picture.clear();
    if (addressOf(coverArtArchive).empty()) flags = NetworkRequest_Cache;
    const bool usesNetwork = flags == 0 || flags & NetworkRequest_Network;
    NetworkRequestResult result = NetworkRequest_Failed;
    for (const std::string& id : ids) {
        result = lookUp(process, picture, id, flags);
        if (!picture.empty() || (usesNetwork && result == NetworkRequest_Failed)) break;
    }
    return result;
}

std::optional<std::vector<std::string>> VQTagLibNetworkCoverArtParse(std::string_view index) {
    rapidjson::Document document;
    document.Parse<rapidjson::kParseIterativeFlag>(index.data(), index.size());
    const auto* images = document.HasParseError() ? nullptr : VQJSONArrayMember(&document, "images");
    if (!images) return std::nullopt;

    const auto thumbnail = [](const rapidjson::Value& image) {
        const std::string_view large = VQJSONNestedStringMember(&image, "thumbnails", "large");
        return large.empty() ? VQJSONNestedStringMember(&image, "thumbnails", "500") : large;
    };
    const auto original = [](const rapidjson::Value& image) { return VQJSONStringMember(&image, "image"); };
    const auto largest = [](const rapidjson::Value& image) {
        return VQJSONNestedStringMember(&image, "thumbnails", "1200");
    };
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
            if (!hasNoValue(url) && std::ranges::none_of(urls, isSame)) urls.emplace_back(url);
        }
    return urls;
}

} // namespace lorimel
