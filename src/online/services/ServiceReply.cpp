#include "services/ServiceReply.h"

#include <QRandomGenerator>

#include "net/Outages.h"
#include "net/Reachability.h"
#include "net/RequestRun.h"
#include "pictures/PictureReader.h"
#include "platform/Clock.h"
#include "text/Characters.h"
#include "text/Md5.h"
#include "text/Unicode.h"

namespace lorimel {

namespace {

// A short reply may be an error that came with a good code.
bool isError(std::string_view reply) {
    constexpr std::size_t longestError = 300;
    return reply.size() <= longestError && reply.find("\"error\"") != reply.npos &&
           reply.find("not found") == reply.npos;
}

bool isKeyRefused(const VQTagLibNetworkRequest& request) {
    return request.responseCode == 401 || request.responseCode == 403;
}

std::string reasonOf(const VQTagLibNetworkRequest& request) {
    if (isKeyRefused(request)) return "the key is not accepted";
    if (request.responseCode == 429 || request.responseCode == 503) return "too busy to answer";
    if (request.responseCode >= 500) return "out of order";
    if (request.responseCode != 0) return "a web page came in its place; this network may want a log-in";
    return request.errorText.empty() ? "no answer" : request.errorText;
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
        noteOutcome(process, m_service, m_request, m_reply);
        if (isDone && isWebPage(m_reply)) return true;
        if (isDone && !m_reply.empty() && !isError(m_reply)) return true;
        m_reply.clear();
        // What the service refuses now it refuses again, unless it was only busy.
        const long code = m_request.responseCode;
        retry = code == 0 ? VQNetworkIsReachable(process, m_request.url)
                          : code < 400 || code == 429 || code >= 500;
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
    PictureRequest(VQTagLibNetworkRequest& request, std::string& picture, std::string progressText)
        : VQTagLibNetworkRequestInterfaceGeneric(request, picture, &VQNetworkPacing::ofHost(request.url),
                                                 std::move(progressText)),
          m_picture(picture) {}

    bool perform(VQProcessInterface& process, int attempt, bool& retry) override {
        if (!VQTagLibNetworkRequestInterfaceGeneric::perform(process, attempt, retry)) return false;
        if (isPicture(m_picture)) return true;
        m_picture.clear();
        return false;
    }

  private:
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
    if (VQTagLibNetworkRequestTry(process, text) && !isWebPage(reply)) return reply;
    tellFailure(process, service);
    return {};
}

bool isLeftAlone(VQProcessInterface& process, const OnlineService& service) {
    if (!isOut(service)) return false;
    tellFailure(process, service);
    return true;
}

void noteOutcome(VQProcessInterface& process, const OnlineService& service,
                 const VQTagLibNetworkRequest& request, std::string_view reply) {
    if (process.isStopRequested()) return;
    const long code = request.responseCode;
    const bool isWorking =
        code != 0 && code != 429 && code < 500 && !isKeyRefused(request) && !isWebPage(reply);
    markOutcome(service, isWorking ? std::string() : reasonOf(request));
}

void tellFailure(VQProcessInterface& process, const OnlineService& service) {
    const std::string reason = failureOf(service);
    if (!reason.empty() && !process.isStopRequested())
        process.setError(std::string(service.shownName) + ": " + reason);
}

bool isWebPage(std::string_view reply) {
    reply = trimBlanks(reply.substr(0, 100));
    const auto begins = [&](std::string_view text) {
        return equalsIgnoringCase(reply.substr(0, text.size()), text);
    };
    return begins("<!doctype html") || begins("<html");
}

bool isRefused(const VQTagLibNetworkRequest& request) {
    return (request.responseCode == 0 && request.curlResult != 0) || isKeyRefused(request);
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

std::string loadPicture(VQProcessInterface& process, VQNetworkDiskCache& store, const std::string& key,
                        const std::string& url, const std::string& album) {
    std::string picture;
    VQTagLibNetworkRequest request{.url = url, .userAgent = userAgent(), .maximumSize = mostPictureBytes};
    PictureRequest download(request, picture, "Getting artwork for album '" + album + "'");
    VQTagLibNetworkCacheInterfaceFile binding(picture, store, key);
    VQTagLibNetworkRequestRun(process, binding, download);
    return picture;
}

} // namespace lorimel
