/*
 * Checks against a local server which HTTP failures a request repeats by itself and which it hands
 * back, with a fake clock in place of real waiting.
 */
#include "net/HttpRequest.h"

#include <curl/curl.h>
#include <gtest/gtest.h>

#include "support/FakeClock.h"
#include "support/HttpServer.h"

namespace {

struct HttpRequest : testing::Test {
    FakeClock clock;
    HttpServer server;
    VQTagLibNetworkRequest request;

    bool get(const char* path) {
        request.url = server.url(QString::fromLatin1(path)).toStdString();
        return VQTagLibNetworkHTTPPerform(request);
    }
};

} // namespace

TEST_F(HttpRequest, RepeatsWhatAGatewayCouldNotDeliver) {
    for (const int status : {502, 502, 200}) server.reply("/", {status, status == 200 ? "ok" : "bad"});
    EXPECT_TRUE(get("/"));
    EXPECT_EQ(request.body, "ok");
    EXPECT_EQ(server.requests().size(), 3);
    // Two failures mean two pauses in milliseconds, the second twice as long.
    EXPECT_EQ(clock.slept(), 3'000 + 6'000);
}

TEST_F(HttpRequest, LeavesOtherFailuresToTheCaller) {
    // Even with a Retry-After header a 503 is not repeated. The caller gets the seconds, the body
    // and the error.
    server.reply("/busy", {503, "later", {{"Retry-After", "7"}}});
    EXPECT_FALSE(get("/busy"));
    EXPECT_EQ(request.responseCode, 503);
    EXPECT_EQ(request.curlResult, CURLE_HTTP_RETURNED_ERROR);
    EXPECT_EQ(request.retryAfter, 7);
    EXPECT_EQ(request.body, "later");
    EXPECT_NE(request.errorText, "");
    EXPECT_EQ(server.requests().size(), 1);
    EXPECT_EQ(clock.slept(), 0);
}
