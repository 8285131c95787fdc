/*
 * Performs HTTP requests with libcurl and blocks the caller until there is a reply, a failure or a
 * stop. VQTagLibNetworkHTTPPerform resets the results and lets a Transfer borrow a Channel from
 * the shared pool, set its options once and go through up to three tries. The channel then goes
 * back, so that a later request to the same host may find a connection open. libcurl hands headers
 * and body to takeHeader and takeBody by way of callMember; what these refuse ends as a write
 * error, which transfer() translates.
 */
#include "net/HttpRequest.h"

#include <curl/curl.h>

#include <QByteArray>
#include <algorithm>
#include <memory>
#include <mutex>
#include <set>
#include <utility>
#include <vector>

#include "files/Url.h"
#include "platform/AppInfo.h"
#include "platform/Clock.h"
#include "text/Characters.h"

namespace lorimel {

namespace {

// The pause grows with the number of the try: 3 s after the first, 6 s after the second.
constexpr int mostTries = 3, pauseStepMs = 3'000, threeHoursMs = 10'800'000;
constexpr int stopTestMs = 100;

constexpr const char* headerLines[] = {
    "Cache-Control: max-age=0",
    "Upgrade-Insecure-Requests: 1",
    "Accept: text/html,application/xhtml+xml,application/xml;q=0.9,image/webp,*/*;q=0.8",
    "Accept-Language: en-US,en;q=0.5",
    "Accept-Charset: ISO-8859-1,utf-8;q=0.7,*;q=0.7",
};

// A transfer of libcurl's with the connections that it has open.
struct Channel {
    std::string host;
    // The open connections belong to the multi handle, so it stays with the easy one between
    // requests. Members are destroyed in reverse order, which cleans up easy first, as libcurl
    // wants it.
    std::unique_ptr<CURLM, CURLMcode (*)(CURLM*)> multi{curl_multi_init(), curl_multi_cleanup};
    std::unique_ptr<CURL, void (*)(CURL*)> easy{curl_easy_init(), curl_easy_cleanup};
};

// The channels that nobody uses, with the latest behind.
class ChannelPool {
  public:
    static ChannelPool& shared() {
        // Never deleted, so a thread that gives a channel back while the program ends still finds
        // the pool. The first call also runs curl_global_init, before the pool makes a channel.
        static auto* const pool = new ChannelPool;
        return *pool;
    }

    std::unique_ptr<Channel> take(const std::string& host) {
        const std::lock_guard lock(m_mutex);
        // Searches from the back, where the channel used last stands; its connections have had the
        // least time to be closed.
        const auto found = std::find_if(m_idle.rbegin(), m_idle.rend(),
                                        [&](const auto& channel) { return channel->host == host; });
        if (found == m_idle.rend()) return std::make_unique<Channel>(Channel{host});
        std::unique_ptr<Channel> channel = std::move(*found);
        m_idle.erase(std::next(found).base());
        return channel;
    }

    void giveBack(std::unique_ptr<Channel> channel) {
        curl_easy_reset(channel->easy.get());
        std::unique_ptr<Channel> oldest; // closes its connections outside the lock
        const std::lock_guard lock(m_mutex);
        m_idle.push_back(std::move(channel));
        if (m_idle.size() <= mostIdle) return;
        oldest = std::move(m_idle.front());
        m_idle.erase(m_idle.begin());
    }

  private:
    static constexpr std::size_t mostIdle = 12;

    ChannelPool() { curl_global_init(CURL_GLOBAL_ALL); }

    std::mutex m_mutex;
    std::vector<std::unique_ptr<Channel>> m_idle;
};

std::string hostOf(const std::string& url) {
    VQURLParts parts = VQURLPartsFromText(url);
    parts.path = "/";
    return VQURLPartsToText(parts);
}

// One performance of a request, from the first try to the last.
class Transfer {
  public:
    explicit Transfer(VQTagLibNetworkRequest& request)
        : m_request(request), m_channel(ChannelPool::shared().take(hostOf(request.url))) {
        if (m_channel->easy && m_channel->multi) setOptions();
    }
    ~Transfer() {
        curl_slist_free_all(m_headers);
        // A channel that lacks a handle is dropped instead of going back to the pool, where take()
        // would hand it out again.
        if (m_channel->easy && m_channel->multi) ChannelPool::shared().giveBack(std::move(m_channel));
    }
    Transfer(const Transfer&) = delete;
    Transfer& operator=(const Transfer&) = delete;

    void run() {
        if (!m_channel->easy || !m_channel->multi) {
            m_request.curlResult = CURLE_FAILED_INIT;
            return;
        }
        for (int number = 1;; ++number) {
            m_request.tries = number;
            m_request.body.clear();
            m_request.curlResult = isStopped() ? CURLE_ABORTED_BY_CALLBACK : tryOnce();
            if (number == mostTries || !isWorthAnotherTry()) break;
            if (!pause(number * pauseStepMs)) {
                // Until here curlResult holds the failure of the last try, which would hide the
                // stop from the caller.
                m_request.curlResult = CURLE_ABORTED_BY_CALLBACK;
                m_request.body.clear();
                break;
            }
        }
        readFacts();
    }

  private:
    template <typename Value>
    void set(CURLoption option, Value value) {
        // The option decides which type libcurl reads from the variable arguments, so numbers must
        // come as long or curl_off_t: 32L, not 32.
        curl_easy_setopt(m_channel->easy.get(), option, value);
    }
    template <typename Value>
    Value info(CURLINFO what) const {
        Value value = {};
        curl_easy_getinfo(m_channel->easy.get(), what, &value);
        return value;
    }

    void addHeader(const char* line) { m_headers = curl_slist_append(m_headers, line); }

    // Runs once for all tries. libcurl copies the strings that it gets here, but neither the body
    // of a post nor the list of headers; these have to outlive the transfers.
    void setOptions() {
        const VQTagLibNetworkRequest& request = m_request;
        set(CURLOPT_URL, request.url.c_str());
        set(CURLOPT_PROTOCOLS_STR, "http,https");
        set(CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
        set(CURLOPT_FOLLOWLOCATION, long(!request.holdsKey));
        set(CURLOPT_MAXREDIRS, 32L);
        set(CURLOPT_CONNECTTIMEOUT_MS, 60'000L);
        set(CURLOPT_TIMEOUT_MS, long(request.timeoutMs < 1 ? threeHoursMs : request.timeoutMs));
        set(CURLOPT_NOSIGNAL, 1L);
        set(CURLOPT_QUICK_EXIT, 1L); // a stop does not wait for a name server
        const std::string agent = request.userAgent.empty() ? VQBaseAppInfoGetUserAgent() : request.userAgent;
        set(CURLOPT_USERAGENT, agent.c_str());
        if (!request.referer.empty()) set(CURLOPT_REFERER, request.referer.c_str());
        if (request.method == VQTagLibNetworkRequest::Post) {
            set(CURLOPT_POST, 1L);
            set(CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(request.postBody.size()));
            set(CURLOPT_POSTFIELDS, request.postBody.data());
            set(CURLOPT_POSTREDIR, long(CURL_REDIR_POST_ALL));
        }

        for (const char* line : headerLines) addHeader(line);
        if (request.acceptCompressed) {
            set(CURLOPT_ACCEPT_ENCODING, "gzip,deflate,sdch");
        } else if (request.refuseGzip) {
            // This line replaces the one that libcurl would send, while the option below still
            // makes it unpack deflate.
            addHeader("Accept-Encoding: gzip;q=0,deflate,sdch");
            set(CURLOPT_ACCEPT_ENCODING, "deflate");
        }
        // Redirects take it along to the same host alone.
        if (!request.authorization.empty()) addHeader(("Authorization: " + request.authorization).c_str());
        set(CURLOPT_HTTPHEADER, m_headers);

        set(CURLOPT_WRITEFUNCTION, &callMember<&Transfer::takeBody>);
        set(CURLOPT_WRITEDATA, this);
        set(CURLOPT_HEADERFUNCTION, &callMember<&Transfer::takeHeader>);
        set(CURLOPT_HEADERDATA, this);
    }

    // What libcurl calls. A block that is not taken whole ends the transfer.
    template <bool (Transfer::*member)(std::string_view)>
    static std::size_t callMember(const char* data, std::size_t size, std::size_t count, void* transfer) {
        // An exception must not pass through the C code of libcurl. A refusal does not return 0,
        // since for an empty block that would mean success.
        try {
            const bool isTaken = (static_cast<Transfer*>(transfer)->*member)({data, size * count});
            return isTaken ? size * count : CURL_WRITEFUNC_ERROR;
        } catch (...) {
            return CURL_WRITEFUNC_ERROR;
        }
    }

    bool takeHeader(std::string_view line) {
        if (m_request.headerSink) m_request.headerSink(line);
        noteByte();
        // The same Location line twice in one try is taken for a circle: from A to B, back to A
        // and to B again, and the third redirect is refused.
        m_isCircle = isRedirect(line) && !m_redirects.insert(std::string(line)).second;
        return !m_isCircle;
    }

    bool takeBody(std::string_view bytes) {
        if (isStopped()) return false; // a few bytes can unpack into gigabytes
        noteByte();
        // Redirect and error pages go to the body even when there is a sink, so a 504 leaves the
        // sink unfed and may be tried again.
        const bool isForSink = m_request.bodySink && info<long>(CURLINFO_RESPONSE_CODE) < 300;
        m_received += bytes.size();
        // The count starts at 0 in each transfer. A reply of exactly maximumSize passes; the block
        // that goes beyond it is not delivered.
        if (m_received > m_request.maximumSize) return false;
        if (isForSink) {
            m_hasFedSink = true;
            m_request.bodySink(bytes);
        } else {
            m_request.body += bytes;
        }
        return true;
    }

    // Who says that the host behind it is silent is no better.
    bool hasGatewayFailed() const {
        const long status = info<long>(CURLINFO_RESPONSE_CODE);
        return status == 502 || status == 504;
    }

    void noteByte() {
        // The page of a failed gateway does not count as a sign of life: after 20 s of waiting for
        // a 504, silentMs keeps these 20 s.
        if (!hasGatewayFailed()) m_lastByteMs = Clock::monotonicMs();
    }

    bool isStopped() const { return m_request.cancelTest && m_request.cancelTest(); }

    bool pause(int ms) const {
        constexpr int slice = 300;
        for (; ms > 0; ms -= slice) {
            if (isStopped()) return false;
            Clock::sleep(std::min(ms, slice));
        }
        return true;
    }

    bool isWorthAnotherTry() const {
        // A sink cannot give back what it has taken; another try would feed it the beginning
        // twice.
        if (m_hasFedSink) return false;
        switch (m_request.curlResult) {
            case CURLE_HTTP_RETURNED_ERROR:
                return hasGatewayFailed();
            case CURLE_OPERATION_TIMEDOUT:
            case CURLE_SEND_ERROR:
            case CURLE_RECV_ERROR:
                return true;
            default:
                return false;
        }
    }

    int tryOnce() {
        int result = transfer();
        // A failure of HTTP/2 itself gets one more transfer over HTTP/1.1, which does not count as
        // a try. The option stays on the handle for the tries that follow.
        if (result == CURLE_HTTP2 || result == CURLE_HTTP2_STREAM) {
            set(CURLOPT_HTTP_VERSION, long(CURL_HTTP_VERSION_1_1));
            m_request.body.clear();
            if (!m_hasFedSink) result = transfer();
        }
        // To libcurl a 404 with its page is a success. The error is made only here, so the body
        // still holds the page.
        return result == CURLE_OK && info<long>(CURLINFO_RESPONSE_CODE) >= 400 ? CURLE_HTTP_RETURNED_ERROR
                                                                               : result;
    }

    int transfer() {
        CURLM* const multi = m_channel->multi.get();
        CURL* const easy = m_channel->easy.get();
        m_received = 0;
        m_redirects.clear();
        if (curl_multi_add_handle(multi, easy) != CURLM_OK) return CURLE_FAILED_INIT;
        // The silence of earlier tries is the base for this one. The pauses between them do not
        // count, as the clock starts anew below.
        const std::int64_t silentBefore = m_request.silentMs;
        m_lastByteMs = Clock::monotonicMs();
        int result = CURLE_ABORTED_BY_CALLBACK, running = 1;
        while (running > 0 && !isStopped()) {
            if (curl_multi_perform(multi, &running) != CURLM_OK) break;
            if (const char* url = info<const char*>(CURLINFO_EFFECTIVE_URL)) m_request.effectiveURL = url;
            if (m_request.progressHook)
                m_request.progressHook(double(info<curl_off_t>(CURLINFO_SIZE_DOWNLOAD_T)),
                                       double(info<curl_off_t>(CURLINFO_CONTENT_LENGTH_DOWNLOAD_T)));
            // Waits 100 ms at most, so that a stop is noticed and silentMs goes on growing while
            // nothing arrives.
            if (running > 0) curl_multi_poll(multi, nullptr, 0, stopTestMs, nullptr);
            m_request.silentMs = silentBefore + Clock::monotonicMs() - m_lastByteMs;
        }
        int left = 0;
        // Has to come before the handle is removed, which makes the message invalid.
        if (const CURLMsg* message = curl_multi_info_read(multi, &left)) result = message->data.result;
        // Refusals by the callbacks all arrive as write errors. A stop and a circle get codes of
        // their own here; a reply that is too large or a sink that threw keeps the write error.
        if (result == CURLE_WRITE_ERROR && isStopped()) result = CURLE_ABORTED_BY_CALLBACK;
        if (result == CURLE_WRITE_ERROR && m_isCircle) result = CURLE_TOO_MANY_REDIRECTS;
        curl_multi_remove_handle(multi, easy);
        return result;
    }

    void readFacts() {
        m_request.responseCode = info<long>(CURLINFO_RESPONSE_CODE);
        m_request.retryAfter = long(info<curl_off_t>(CURLINFO_RETRY_AFTER));
        if (const char* type = info<const char*>(CURLINFO_CONTENT_TYPE)) m_request.contentType = type;
        const std::size_t folderEnd = m_request.effectiveURL.find_last_of("/\\");
        // Looks for the "#" only behind the last slash: "/a#b" becomes "/a", while "/#/b" stays
        // whole.
        const std::size_t fragment =
            m_request.effectiveURL.find('#', folderEnd == std::string::npos ? 0 : folderEnd);
        if (fragment != std::string::npos) m_request.effectiveURL.resize(fragment);
    }

    VQTagLibNetworkRequest& m_request;
    std::unique_ptr<Channel> m_channel;
    curl_slist* m_headers = nullptr;
    std::size_t m_received = 0;
    std::int64_t m_lastByteMs = 0;
    std::set<std::string> m_redirects; // of this try
    bool m_hasFedSink = false, m_isCircle = false;
};

} // namespace

bool VQTagLibNetworkHTTPPerform(VQTagLibNetworkRequest& request) {
    request.body.clear();
    request.responseCode = request.retryAfter = 0;
    request.silentMs = 0;
    request.contentType.clear();
    request.effectiveURL = request.url;
    if (request.url.empty())
        request.curlResult = CURLE_URL_MALFORMAT;
    else
        Transfer(request).run();
    const auto result = CURLcode(request.curlResult);
    request.errorText = result == CURLE_OK ? "" : curl_easy_strerror(result);
    return result == CURLE_OK;
}

bool isRedirect(std::string_view headerLine) {
    return equalsIgnoringCase(headerLine.substr(0, 9), "location:");
}

std::string VQCurlEscapeString(std::string_view text) {
    // Works on bytes and leaves letters, digits and "-._~" as they are: "a b&c" becomes
    // "a%20b%26c".
    return QByteArray(text.data(), qsizetype(text.size())).toPercentEncoding().toStdString();
}

} // namespace lorimel
