#pragma once

#include <QByteArray>
#include <QList>
#include <QMap>
#include <QString>
#include <condition_variable>
#include <map>
#include <mutex>
#include <thread>
#include <vector>

using namespace Qt::StringLiterals;

namespace lorimel {

// A web server on this machine that gives prepared replies and remembers what it was asked. It runs on
// threads of its own, so that the code under test may wait for it.
class HttpServer {
  public:
    struct Request {
        QByteArray method, path;
        QMap<QByteArray, QByteArray> headers; // names in lower case
        QByteArray body;
    };
    struct Reply {
        int status = 200;
        QByteArray body;
        QMap<QByteArray, QByteArray> headers = {};
        int delayMs = 0;
        bool isCut = false; // the connection breaks in the middle of the body
    };
    static constexpr int forever = 1'000'000'000; // as a delay

    HttpServer();
    ~HttpServer();

    QString url(const QString& path = u"/"_s) const;

    // Replies to the path, with or without a query; several for one path are given in turn, the last one
    // again and again. Anything else gets a 404.
    void reply(const QByteArray& path, Reply reply);
    QList<Request> requests() const;
    int connectionCount() const;

  private:
    void serve();
    bool answer(int connection, QByteArray& data);
    bool isEndingAfter(int ms);
    Reply replyFor(const QByteArray& path);

    int m_listener = -1;
    int m_port = 0;
    mutable std::mutex m_mutex;
    std::condition_variable m_ends;
    bool m_isEnding = false;
    std::map<QByteArray, QList<Reply>> m_replies;
    QList<Request> m_requests;
    std::vector<int> m_connections;
    std::vector<std::thread> m_threads; // one for each connection
    std::thread m_acceptor;
};

} // namespace lorimel
