/*
 * Posts to a local test server and checks its scripted replies, its 404 for unknown paths and its
 * request log.
 */
#include "support/HttpServer.h"

#include <gtest/gtest.h>

#include <QEventLoop>
#include <QNetworkAccessManager>
#include <QNetworkReply>

using namespace Qt::StringLiterals;
using namespace lorimel;

TEST(HttpServer, GivesItsRepliesInTurnAndKeepsALog) {
    HttpServer server;
    server.reply("/a", {200, "first"});
    server.reply("/a", {503, "second"});
    QNetworkAccessManager network;
    const auto post = [&](const QString& path) {
        QNetworkRequest request(QUrl(server.url(path)));
        request.setHeader(QNetworkRequest::ContentTypeHeader, u"text/plain"_s);
        QNetworkReply* reply = network.post(request, "question");
        // The reply arrives through Qt events, so a nested loop runs until finished() ends it.
        QEventLoop loop;
        QObject::connect(reply, &QNetworkReply::finished, &loop, &QEventLoop::quit);
        loop.exec();
        const int status = reply->attribute(QNetworkRequest::HttpStatusCodeAttribute).toInt();
        // Deletion waits for an event loop, so the reply can still be read in the return
        // statement.
        reply->deleteLater();
        return QByteArray::number(status) + ' ' + reply->readAll();
    };
    EXPECT_EQ(post(u"/a?x=1"_s), "200 first");
    EXPECT_EQ(post(u"/a"_s), "503 second");
    EXPECT_EQ(post(u"/b"_s), "404 Not found");
    ASSERT_EQ(server.requests().size(), 3);
    // The query is ignored when a reply is chosen for "/a?x=1", but the log keeps it.
    EXPECT_EQ(server.requests().first().path, "/a?x=1");
    EXPECT_EQ(server.requests().first().body, "question");
}
