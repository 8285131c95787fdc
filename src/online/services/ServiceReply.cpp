#include "services/ServiceReply.h"

#include <curl/curl.h>

#include <QRandomGenerator>
#include <algorithm>
#include <optional>

#include "net/Outages.h"
#include "net/Reachability.h"
#include "net/RequestRun.h"
#include "pictures/PictureReader.h"
#include "platform/Clock.h"
#include "text/Characters.h"
#include "text/JsonXml.h"
#include "text/Md5.h"
#include "text/Unicode.h"

namespace lorimel {

namespace {

constexpr std::size_t longestError = 300;

// A short reply may be an error that came with a good code.
bool isError(std::string_view reply) {
    return reply.size() <= longestError && reply.find("\"error\"") != reply.npos &&
           reply.find("not found") == reply.npos;
}

// No service answers with one, but the log-in of a public network does.
bool isWebPage(std::string_view reply) {
    reply = trimBlanks(reply.substr(0, 100));
    const auto begins = [&](std::string_view text) {
        return equalsIgnoringCase(reply.substr(0, text.size()), text);
    };
    return begins("<!doctype html") || begins("<html");
}

// Some tell it by a number of their own.
bool isKeyRefused(const VQTagLibNetworkRequest& request, std::string_view reply) {
    constexpr std::uint64_t invalidKey = 4;
    constexpr std::string_view errors[] = {"<error code=\"10\"", "<error code=\"26\""};
    if (request.responseCode == 401 || request.responseCode == 403) return true;
    if (reply.size() > longestError) return false;
    rapidjson::Document document;
    document.Parse<rapidjson::kParseIterativeFlag>(reply.data(), reply.size());
    const auto* error = document.HasParseError() ? nullptr : VQJSONObjectMember(&document, "error");
    return (error && VQJSONUnsignedMember(error, "code") == invalidKey) ||
           std::ranges::any_of(errors, [&](std::string_view text) { return reply.find(text) != reply.npos; });
}

// An album may be missing, but the page for a search may not.
bool isOtherAddress(const OnlineService& service, const VQTagLibNetworkRequest& request,
                    std::string_view reply) {
    if (&service == &coverArtArchive) return false;
    if (&service == &musicBrainz) return request.url.find("query=") != request.url.npos;
    return !trimBlanks(reply).ends_with(service.replyEnd);
}

constexpr char webPage[] = "a web page came in its place; this network may want a log-in";

std::string busyReason(std::int64_t pauseMs) {
    constexpr std::int64_t minuteMs = 60'000;
    const std::int64_t minutes = (pauseMs + minuteMs - 1) / minuteMs;
    if (pauseMs < patienceMs) return "too busy to answer";
    return "too busy to answer, and wants a pause of " +
           (minutes > 1 ? std::to_string(minutes) + " minutes" : "a minute");
}

ServiceFailure tooSlow(const VQTagLibNetworkRequest& request) {
    return {.reason = request.responseCode == 0 ? "it keeps silent" : "it is too slow",
            .tookMs = request.tookMs};
}

// Nothing when the service has answered.
std::optional<ServiceFailure> failureIn(const OnlineService& service, const VQTagLibNetworkRequest& request,
                                        std::string_view reply) {
    const long code = request.responseCode;
    const auto isFinal = [](const char* reason) { return ServiceFailure{.reason = reason, .isFinal = true}; };
    const auto isNonsense = [&](const char* reason) {
        return ServiceFailure{.reason = reason, .isFinal = failureOf(service) == reason};
    };
    switch (request.curlResult) {
        case CURLE_TOO_MANY_REDIRECTS:
            return isFinal("its address leads in a circle");
        case CURLE_PEER_FAILED_VERIFICATION:
            return isFinal("its certificate is not trusted");
        case CURLE_UNSUPPORTED_PROTOCOL:
            return isFinal("its address leads to one that is not safe");
    }
    if (request.curlResult == CURLE_OPERATION_TIMEDOUT) return tooSlow(request);
    if (code == 0)
        return ServiceFailure{.reason = request.errorText.empty() ? "no answer" : request.errorText,
                              .tookMs = request.tookMs};
    if (code == 429 || code == 503)
        return ServiceFailure{
            .reason = busyReason(request.retryAfter * 1'000),
            .pauseMs = VQNetworkPacing::ofHost(request.url, 0, service.shownName).pauseMs()};
    if (code >= 500) return ServiceFailure{.reason = "out of order", .tookMs = request.tookMs};
    if (isKeyRefused(request, reply))
        return isFinal(&service == &musicBrainz ? "it refuses to answer" : "the key is not accepted");
    if (code == 404 && isOtherAddress(service, request, reply)) return isFinal("its address is wrong");
    if (code >= 400) return std::nullopt;
    if (isWebPage(reply)) return isFinal(webPage);
    if (request.curlResult == CURLE_WRITE_ERROR) return isNonsense("its answer is too long");
    if (request.curlResult != CURLE_OK) return isNonsense("its answer was cut off");
    if (reply.empty()) return isNonsense("its answer was empty");
    if (isError(reply) || !trimBlanks(reply).ends_with(service.replyEnd))
        return isNonsense("its answer cannot be read");
    return std::nullopt;
}

class TextRequest : public VQTagLibNetworkRequestInterfaceGeneric {
  public:
    TextRequest(const OnlineService& service, VQTagLibNetworkRequest& request, std::string& reply)
        : VQTagLibNetworkRequestInterfaceGeneric(request, reply, &queueOf(service)),
          m_service(service),
          m_request(request),
          m_reply(reply) {
        setAttempts(3);
    }

    bool perform(VQProcessInterface& process, int attempt, bool& retry) override {
        const bool isDone = VQTagLibNetworkRequestInterfaceGeneric::perform(process, attempt, retry);
        const bool isAnswered = noteOutcome(process, m_service, m_request, m_reply);
        if (isDone && isAnswered) return true;
        m_reply.clear();
        retry = !isAnswered && !isOut(m_service) &&
                (m_request.responseCode != 0 || VQNetworkIsReachable(process, m_request.url));
        return false;
    }

  private:
    const OnlineService& m_service;
    VQTagLibNetworkRequest& m_request;
    std::string& m_reply;
};

// Anything else is a failure and not kept.
class PictureRequest : public VQTagLibNetworkRequestInterfaceGeneric {
  public:
    PictureRequest(const OnlineService& service, VQTagLibNetworkRequest& request, std::string& picture,
                   std::string progressText)
        : VQTagLibNetworkRequestInterfaceGeneric(request, picture, &VQNetworkPacing::ofHost(request.url),
                                                 std::move(progressText)),
          m_service(service),
          m_request(request),
          m_picture(picture) {}

    bool isWorthAsking(VQProcessInterface&) override { return !isOut(m_service); }

    bool perform(VQProcessInterface& process, int attempt, bool& retry) override {
        if (!VQTagLibNetworkRequestInterfaceGeneric::perform(process, attempt, retry)) {
            if (m_request.curlResult == CURLE_OPERATION_TIMEDOUT) markFailure(m_service, tooSlow(m_request));
            return false;
        }
        if (isPicture(m_picture)) return true;
        if (isWebPage(m_picture)) process.setError(std::string(m_service.shownName) + ": " + webPage);
        m_picture.clear();
        return false;
    }

  private:
    const OnlineService& m_service;
    const VQTagLibNetworkRequest& m_request;
    std::string& m_picture;
};

} // namespace

std::string askService(VQProcessInterface& process, const OnlineService& service,
                       VQTagLibNetworkRequest& request) {
    if (isLeftAlone(process, service)) return {};
    std::string reply;
    request.acceptCompressed = true;
    if (request.userAgent.empty()) request.userAgent = userAgent();
    TextRequest text(service, request, reply);
    if (VQTagLibNetworkRequestTry(process, text)) return reply;
    tellFailure(process, service);
    return {};
}

bool isLeftAlone(VQProcessInterface& process, const OnlineService& service) {
    const std::int64_t pauseMs = queueOf(service).leftMs();
    if (pauseMs >= patienceMs && !isOut(service))
        markFailure(service, {.reason = busyReason(pauseMs), .isFinal = true});
    if (!isOut(service)) return false;
    tellFailure(process, service);
    return true;
}

void leaveServicesAlone() {
    for (const OnlineService* service : {&musicBrainz, &coverArtArchive, &acoustID, &lastFm, &discogs})
        markFailure(*service, {.reason = {}, .isFinal = true}); // without a reason, since the user knows it
}

bool noteOutcome(VQProcessInterface& process, const OnlineService& service,
                 const VQTagLibNetworkRequest& request, std::string_view reply) {
    if (process.isStopRequested()) return false;
    const auto failure = failureIn(service, request, reply.empty() ? request.body : reply);
    failure ? markFailure(service, *failure) : markAnswer(service);
    return !failure;
}

void noteNonsense(const OnlineService& service, const std::string& reason) {
    markFailure(service, {.reason = reason, .isFinal = failureOf(service) == reason});
}

void tellFailure(VQProcessInterface& process, const OnlineService& service) {
    const std::string reason = failureOf(service);
    if (!reason.empty() && !process.isStopRequested())
        process.setError(std::string(service.shownName) + ": " + reason);
}

std::string freshnessParameter() {
    QRandomGenerator& random = *QRandomGenerator::global();
    std::string parameter = "&";
    for (int count = random.bounded(3, 15); count > 0; --count) parameter += char('a' + random.bounded(26));
    return parameter + '=' + std::to_string(Clock::now().toMSecsSinceEpoch() & 0xFFFF);
}

std::string albumKey(std::string_view artist, std::string_view album, std::string_view what) {
    VQMD5 digest;
    for (const std::string_view text : {artist, album, what}) {
        digest.update(VQStringUnicodeLowercase(text));
        digest.update({"\0", 1});
    }
    return digest.finalHex();
}

bool isPicture(const std::string& bytes) {
    return PictureReader(QByteArray::fromRawData(bytes.data(), qsizetype(bytes.size()))).isPicture();
}

std::string loadPicture(VQProcessInterface& process, const OnlineService& service, VQNetworkDiskCache& store,
                        const std::string& key, const std::string& url, const std::string& album) {
    std::string picture;
    VQTagLibNetworkRequest request{
        .url = url, .namedBy = addressOf(service), .userAgent = userAgent(), .maximumSize = mostPictureBytes};
    PictureRequest download(service, request, picture, "Getting artwork for album '" + album + "'");
    VQTagLibNetworkCacheInterfaceFile binding(picture, store, key);
    VQTagLibNetworkRequestRun(process, binding, download);
    return picture;
}

} // namespace lorimel
