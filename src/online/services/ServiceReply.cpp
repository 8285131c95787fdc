/*
 * Sends requests to online services and decides whether what came back is an answer, a failure, or
 * worth another try. Text requests and picture downloads both wrap their request in a
 * ServiceRequest and hand it to VQTagLibNetworkRequestTry. Its perform judges an attempt after the
 * transfer, tells the pacing of the hosts how it went and keeps the reason of a failure, which
 * tellFailure passes to the job. Pictures of albums are looked for in the disk store before they
 * are downloaded.
 */
#include "services/ServiceReply.h"

#include <curl/curl.h>

#include <QRandomGenerator>

#include "pictures/PictureReader.h"
#include "platform/Clock.h"
#include "text/Characters.h"
#include "text/Md5.h"
#include "text/Unicode.h"

namespace lorimel {

namespace {

// A short reply may be an error that came with a good code.
bool isError(std::string_view reply) {
    // A longer reply is taken as real data in which the word may occur by chance. "not found" is
    // an answer, not an error.
    constexpr std::size_t longestError = 300;
    return reply.size() <= longestError && reply.find("\"error\"") != reply.npos &&
           reply.find("not found") == reply.npos;
}

// Empty when the service has answered; to know nothing is an answer, too.
std::string failureIn(const VQTagLibNetworkRequest& request, std::string_view reply,
                      std::string_view replyEnd) {
    // The order matters: 404 and most replies of 400 mean that nothing is known and must leave
    // before the general check for 400 and above, as must 429. The transfer result is looked at
    // after the codes, and the text last.
    const long code = request.responseCode;
    if (code == 404 || (code == 400 && reply.find("API key") == reply.npos)) return {};
    if (code == 429 || code == 503) return "too busy to answer";
    if (code >= 500) return "out of order";
    if (code >= 400) return "it does not accept the program or its key";
    if (request.curlResult == CURLE_WRITE_ERROR) return "its answer is too long";
    if (request.curlResult != CURLE_OK) return request.errorText;
    // The expected end shows that the reply is complete; one that was cut off fails here. An empty
    // replyEnd accepts any end.
    if (isError(reply) || !trimBlanks(reply).ends_with(replyEnd)) return "its answer cannot be read";
    return {};
}

// Who refuses to answer, leads in a circle or sends something else will do so again.
bool isWorthAnotherTry(const VQTagLibNetworkRequest& request, std::string_view reply) {
    // Among error codes, 429 and those from 500 up may pass with time. A long reply with the wrong
    // end is a failure, but is not asked for again.
    const long code = request.responseCode;
    if (code >= 400) return code == 429 || code >= 500;
    if (request.curlResult == CURLE_OK) return reply.empty() || isError(reply);
    return request.curlResult != CURLE_TOO_MANY_REDIRECTS && request.curlResult != CURLE_WRITE_ERROR;
}

// fromRawData does not copy, so the bytes must stay in place while the reader lives, here until
// the end of the expression.
bool isPicture(const std::string& bytes) {
    return PictureReader(QByteArray::fromRawData(bytes.data(), qsizetype(bytes.size()))).isPicture();
}

} // namespace

bool ServiceRequest::perform(VQProcessInterface& process, int attempt, bool& retry) {
    VQTagLibNetworkRequestInterfaceGeneric::perform(process, attempt, retry);
    // With an error code the text lies in the body of the request. It has to be moved before the
    // two judgements below, which look for "API key" and "error" in it.
    if (m_request.responseCode >= 400) m_output.swap(m_request.body);
    m_failure = failureIn(m_request, m_output, m_replyEnd);
    // The service cannot help it when a host fails that it leads to.
    VQNetworkPacing& host = answeringHost();
    // A success clears both the asked service and the host that answered; a failure is charged to
    // the host alone.
    if (m_failure.empty()) {
        pacing()->markSuccess();
        host.markSuccess();
    } else {
        host.markFailures(m_request.tries);
    }
    m_isFinal = !isWorthAnotherTry(m_request, m_output);
    // Replaces what the base class decided. No further try is made once either host is to be left
    // alone, even if the failure might pass.
    retry = !m_isFinal && !host.isLeftAlone() && !pacing()->isLeftAlone();
    return m_failure.empty();
}

// A job that was told to stop gets no error, since a broken transfer is then expected.
void tellFailure(VQProcessInterface& process, const OnlineService& service, const std::string& failure) {
    if (!failure.empty() && !process.isStopRequested())
        process.setError(std::string(service.shownName) + ": " + failure);
}

std::optional<std::string> askService(VQProcessInterface& process, const OnlineService& service,
                                      VQTagLibNetworkRequest& request) {
    // A user agent that the caller has set is kept. An empty text in the result is still an
    // answer; only a failure gives nullopt.
    request.acceptCompressed = true;
    if (request.userAgent.empty()) request.userAgent = userAgent();
    std::string reply;
    ServiceRequest attempts(request, reply, queueOf(service), service.replyEnd);
    attempts.setAttempts(3);
    if (VQTagLibNetworkRequestTry(process, attempts)) return reply;
    tellFailure(process, service, attempts.failure());
    return std::nullopt;
}

// Gives 3 to 14 random letters, as the upper bound is exclusive, and the low 16 bits of the time
// in milliseconds, such as "&kqz=51234". It starts with "&", so the address must already have a
// parameter.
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
        // The zero byte ends each text, so that "ab" with "c" and "a" with "bc" get different
        // keys. The length is given because the view would otherwise stop at the zero.
        digest.update({"\0", 1});
    }
    return digest.finalHex();
}

std::optional<std::string> downloadPicture(VQProcessInterface& process, const OnlineService& service,
                                           VQNetworkPacing& queue, const std::string& url,
                                           const std::string& progressText, int timeoutMs) {
    VQTagLibNetworkRequest request{
        .url = url, .timeoutMs = timeoutMs, .userAgent = userAgent(), .maximumSize = mostPictureBytes};
    std::string bytes;
    ServiceRequest attempt(request, bytes, queue, {});
    attempt.setProgressText(progressText);
    // A 404 counts as an answer, so the page that came with it can stand in these bytes; isPicture
    // turns it into an empty result.
    if (VQTagLibNetworkRequestTry(process, attempt)) return isPicture(bytes) ? bytes : std::string();
    // Trying again would not make it smaller, so this counts as "no picture" and the job gets no
    // error.
    if (request.curlResult == CURLE_WRITE_ERROR) return std::string(); // too large
    tellFailure(process, service, attempt.failure());
    return std::nullopt;
}

// A stored picture that is no longer fresh is fetched anew. A failed download and a missing
// picture both end as an empty text, which is not stored, so the next call asks again.
std::string loadPicture(VQProcessInterface& process, const OnlineService& service, VQNetworkDiskCache& store,
                        const std::string& key, const std::string& url, const std::string& album) {
    std::string picture;
    if (store.read(key, picture) == VQNetworkDiskCache::Fresh) return picture;
    picture = downloadPicture(process, service, VQNetworkPacing::ofHost(url), url,
                              "Getting artwork for album '" + album + "'")
                  .value_or("");
    if (!picture.empty()) store.write(key, picture);
    return picture;
}

} // namespace lorimel
