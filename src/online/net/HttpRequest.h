#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

namespace lorimel {

// One request and what came back. Made in place, performed on a thread that may wait, and used again as often
// as one likes.
struct VQTagLibNetworkRequest {
    std::string url; // http and https; an empty one fails at once
    enum Method { Get, Post } method = Get;
    int timeoutMs = 30'000; // for each try with its redirects; without one below 1

    std::string authorization = {}; // a header that only the host of the URL gets
    bool holdsKey = false;          // in the URL or the body: no redirect is followed

    std::string userAgent = {}; // empty: the program's own
    std::string referer = {};
    std::string postBody = {};
    bool acceptCompressed = false, refuseGzip = false;
    std::size_t maximumSize = 16 << 20; // unpacked; a larger reply fails

    // All may be missing. The calls come on the thread of the request; one that throws fails it.
    std::function<void(std::string_view line)> headerSink = {};
    std::function<void(std::string_view bytes)> bodySink = {}; // takes the reply instead of `body`
    std::function<bool()> cancelTest = {};                     // asked ten times a second
    std::function<void(double received, double expected)> progressHook = {};

    std::string body = {};
    long responseCode = 0; // 0: no answer
    int curlResult = 0;    // of the last try; 0 when it went well
    long retryAfter = 0;   // the seconds that a busy server asks for
    int tries = 0;
    std::int64_t silentMs = 0; // what its tries have waited, each since its last byte; grows meanwhile
    std::string errorText = {}, contentType = {};
    std::string effectiveURL = {}; // where redirects have led, without its fragment in the end
};

// Three tries at most: when a gateway fails, after a time-out, and when the connection breaks. Anything else
// is up to the caller. False after a stop, too.
bool VQTagLibNetworkHTTPPerform(VQTagLibNetworkRequest& request);

bool isRedirect(std::string_view headerLine);

// For values in a query.
std::string VQCurlEscapeString(std::string_view text);

} // namespace lorimel
