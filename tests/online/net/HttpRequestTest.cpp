/*
 * Sends real HTTP requests to a test server and checks what VQTagLibNetworkHTTPPerform leaves in
 * the request: result code, body, error text and final address. It covers repeated tries,
 * cancelling, redirects, credentials, compression and the kinds of address it accepts. The server
 * records what it was asked and the clock adds up the waiting time, so tests can count tries and
 * pauses.
 */
#include "net/HttpRequest.h"

#include <curl/curl.h>
#include <gtest/gtest.h>

#include <stdexcept>

#include "platform/AppInfo.h"
#include "support/FakeClock.h"
#include "support/HttpServer.h"
#include "support/TempFolder.h"

using namespace testing;
using namespace lorimel;

namespace {

// GoogleTest builds a new fixture for each test, but within a test the one request is used again.
// Options such as timeoutMs, maximumSize or cancelTest therefore stay in force for later calls,
// and the order of steps matters.
struct HttpRequest : Test {
    FakeClock clock;
    HttpServer server;
    VQTagLibNetworkRequest request;

    bool get(const char* path) {
        request.url = server.url(QString::fromLatin1(path)).toStdString();
        return VQTagLibNetworkHTTPPerform(request);
    }
};

// qCompress puts four bytes with the length in front of the zlib data. They must go, since
// "deflate" in HTTP means the bare zlib stream.
QByteArray packed(const std::string& text) {
    return qCompress(reinterpret_cast<const uchar*>(text.data()), qsizetype(text.size())).mid(4);
}

} // namespace

TEST_F(HttpRequest, RepeatsWhatAGatewayCouldNotDeliver) {
    // The replies for one path are served in the order they were added, so the third try succeeds.
    for (const int status : {502, 504, 200}) server.reply("/", {status, status == 200 ? "ok" : "bad"});
    EXPECT_TRUE(get("/"));
    EXPECT_EQ(request.body, "ok");
    EXPECT_EQ(server.requests().size(), 3);
    // Three tries have two pauses between them, 3,000 and 6,000 ms.
    EXPECT_EQ(clock.slept(), 3'000 + 6'000);
    EXPECT_EQ(server.connectionCount(), 1) << "the connection is kept";

    server.reply("/silent", {200, "", {}, HttpServer::forever});
    request.timeoutMs = 50;
    EXPECT_FALSE(get("/silent"));
    EXPECT_EQ(request.curlResult, CURLE_OPERATION_TIMEDOUT);
    // The clock keeps adding up: a time-out is also tried three times, which brings another 9,000
    // ms.
    EXPECT_EQ(clock.slept(), 2 * (3'000 + 6'000));
}

TEST_F(HttpRequest, LeavesOtherFailuresToTheCaller) {
    // A 503 is not repeated. The caller gets the waiting time and the body although the call
    // fails, and can decide for itself.
    server.reply("/busy", {503, "later", {{"Retry-After", "7"}}});
    EXPECT_FALSE(get("/busy"));
    EXPECT_EQ(request.responseCode, 503);
    EXPECT_EQ(request.curlResult, CURLE_HTTP_RETURNED_ERROR);
    EXPECT_EQ(request.retryAfter, 7);
    EXPECT_EQ(request.body, "later");
    EXPECT_NE(request.errorText, "");

    server.reply("/cut", {200, "half of it", {}, 0, true});
    EXPECT_FALSE(get("/cut"));
    EXPECT_EQ(request.curlResult, CURLE_PARTIAL_FILE);
    // "large" has five bytes, one more than allowed.
    request.maximumSize = 4;
    server.reply("/large", {200, "large"});
    EXPECT_FALSE(get("/large"));
    EXPECT_EQ(request.curlResult, CURLE_WRITE_ERROR);
    // An exception must not pass through curl's C code, so it has to come out as a write error.
    // The one-byte reply is within the limit of 4 still set, so the sink alone causes this
    // failure.
    request.bodySink = [](std::string_view) { throw std::runtime_error("full"); };
    server.reply("/sink", {200, "1"});
    EXPECT_FALSE(get("/sink"));
    EXPECT_EQ(request.curlResult, CURLE_WRITE_ERROR);

    // Four calls made four requests without a pause, so none of these failures was tried again.
    EXPECT_EQ(server.requests().size(), 4);
    EXPECT_EQ(clock.slept(), 0);
}

TEST_F(HttpRequest, CanBeStoppedAtAnyMoment) {
    server.reply("/", {200, "", {}, HttpServer::forever});
    // This turns true once the server has the first request, so the first call stops while waiting
    // for the reply. The second stops before it sends anything, which is why the count stays at 1.
    request.cancelTest = [&] { return !server.requests().isEmpty(); };
    EXPECT_FALSE(get("/"));
    EXPECT_EQ(request.curlResult, CURLE_ABORTED_BY_CALLBACK) << "not by its time-out";
    EXPECT_FALSE(get("/")) << "before the first try";
    EXPECT_EQ(request.curlResult, CURLE_ABORTED_BY_CALLBACK);
    EXPECT_EQ(server.requests().size(), 1);

    server.reply("/bad", {502, "bad"});
    // The first 502 leads to a pause of 3,000 ms. The condition holds once more than 1,000 ms have
    // passed, so no second try follows, and the total of two requests includes the one to "/".
    request.cancelTest = [&] { return clock.slept() > 1'000; };
    EXPECT_FALSE(get("/bad")) << "between two tries";
    EXPECT_EQ(request.curlResult, CURLE_ABORTED_BY_CALLBACK);
    EXPECT_EQ(request.body, "");
    EXPECT_EQ(server.requests().size(), 2);

    // 64 MiB of one letter pack into very little data, which may arrive in one piece. The body can
    // stay below 2 MiB only if cancelTest is also asked during unpacking, not just between pieces
    // from the network.
    constexpr std::size_t many = 64 << 20, few = 1 << 20;
    server.reply("/huge", {200, packed(std::string(many, 'x')), {{"Content-Encoding", "deflate"}}});
    request.acceptCompressed = true;
    request.cancelTest = [&] { return request.body.size() > few; };
    EXPECT_FALSE(get("/huge")) << "while it unpacks";
    EXPECT_EQ(request.curlResult, CURLE_ABORTED_BY_CALLBACK);
    EXPECT_LT(request.body.size(), 2 * few);
}

TEST_F(HttpRequest, LeavesACircle) {
    server.reply("/a", {302, "", {{"Location", "/b"}}});
    server.reply("/b", {302, "", {{"Location", "/a"}}});
    EXPECT_FALSE(get("/a"));
    EXPECT_EQ(request.curlResult, CURLE_TOO_MANY_REDIRECTS);
    // /a, /b and /a again are asked before the request gives up.
    EXPECT_EQ(server.requests().size(), 3);
}

TEST_F(HttpRequest, AKeyIsForOneHost) {
    HttpServer other;
    other.reply("/", {200, "found"});
    server.reply("/from", {302, "", {{"Location", "/to"}}});
    server.reply("/to", {302, "", {{"Location", other.url().toLatin1()}}});
    // The header goes along from /from to /to on the same server, but must be gone when the
    // redirect leads to the other one.
    request.authorization = "token=secret";
    EXPECT_TRUE(get("/from"));
    EXPECT_EQ(request.body, "found");
    for (const HttpServer::Request& asked : server.requests())
        EXPECT_EQ(asked.headers["authorization"], "token=secret");
    EXPECT_FALSE(other.requests().at(0).headers.contains("authorization"));

    // With holdsKey the redirect to the other server is not followed at all: the call succeeds
    // with the 302 itself, and the other server still has its one earlier request.
    request.holdsKey = true;
    EXPECT_TRUE(get("/to"));
    EXPECT_EQ(request.responseCode, 302);
    EXPECT_EQ(other.requests().size(), 1);
}

TEST_F(HttpRequest, SendsWhatTheServicesWant) {
    // The address is cut at the first #, so neither part reaches the server or effectiveURL.
    server.reply("/from", {302, "", {{"Location", "/to/file#part#two"}}});
    server.reply("/to/file", {200, "found", {{"Content-Type", "text/xml"}}});
    request.method = VQTagLibNetworkRequest::Post;
    request.postBody = "a=b";
    EXPECT_TRUE(get("/from"));
    EXPECT_EQ(request.effectiveURL, server.url(u"/to/file"_s).toStdString());
    EXPECT_EQ(request.contentType, "text/xml");
    for (const HttpServer::Request& asked : server.requests()) {
        // The method and body survive the 302, where many clients, curl by default among them,
        // would go on with GET.
        EXPECT_EQ(asked.method, "POST");
        EXPECT_EQ(asked.body, "a=b");
        EXPECT_EQ(asked.headers["accept-language"], "en-US,en;q=0.5");
        EXPECT_EQ(asked.headers["user-agent"].toStdString(), VQBaseAppInfoGetUserAgent());
        EXPECT_FALSE(asked.headers.contains("accept-encoding"));
    }
    // Escaping works on UTF-8 bytes, so é becomes %C3%A9, while the unreserved signs -._~ stay.
    EXPECT_EQ(VQCurlEscapeString("AC/DC \"é\"-._~"), "AC%2FDC%20%22%C3%A9%22-._~");
}

TEST_F(HttpRequest, ReadsCompressedReplies) {
    const std::string text(1000, 'x');
    server.reply("/", {200, packed(text), {{"Content-Encoding", "deflate"}}});
    // refuseGzip alone still offers deflate. It stays set for the second call, where
    // acceptCompressed takes precedence and gzip is offered again.
    request.refuseGzip = true;
    EXPECT_TRUE(get("/"));
    EXPECT_EQ(request.body, text);
    request.acceptCompressed = true;
    EXPECT_TRUE(get("/"));
    EXPECT_EQ(request.body, text);
    EXPECT_EQ(server.requests()[0].headers["accept-encoding"], "gzip;q=0,deflate,sdch");
    EXPECT_EQ(server.requests()[1].headers["accept-encoding"], "gzip,deflate,sdch");

    // The reply unpacks to 20 MiB, and no maximumSize is set here, yet the body must end at 16 MiB
    // at the latest and the call must fail.
    server.reply("/bomb", {200, packed(std::string(20 << 20, 'x')), {{"Content-Encoding", "deflate"}}});
    EXPECT_FALSE(get("/bomb"));
    EXPECT_LE(request.body.size(), 16u << 20);
}

TEST_F(HttpRequest, OpensNothingButWebAddresses) {
    const TempFolder folder;
    const QByteArray secret = "file://" + folder.write(u"secret"_s, "secret").toUtf8();
    // A web address must not lead to a local file by way of a redirect either.
    server.reply("/", {302, "", {{"Location", secret}}});
    EXPECT_FALSE(get("/"));
    for (const std::string& url : {secret.toStdString(), std::string(), std::string("not an address")}) {
        // The address is set directly because get() would put the server's address in front.
        request.url = url;
        EXPECT_FALSE(VQTagLibNetworkHTTPPerform(request)) << url;
        EXPECT_EQ(request.body, "");
        EXPECT_NE(request.errorText, "");
    }
}
