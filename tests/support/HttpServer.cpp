/*
 * Serves HTTP/1.1 on the loopback address. One thread accepts connections and starts another for
 * each, which reads a request, records it, picks the prepared reply and sends it, again and again
 * until the client leaves, a reply is cut or the server ends. Tests and these threads share the
 * replies, requests and connections under one mutex, which is not held while a socket is read or
 * written.
 */
#include "support/HttpServer.h"

#include <arpa/inet.h>
#include <sys/socket.h>
#include <unistd.h>

#include <chrono>

using namespace Qt::StringLiterals;
using namespace lorimel;

HttpServer::HttpServer() {
    m_listener = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    sockaddr_in address = {};
    address.sin_family = AF_INET;
    // The port stays zero, so the system picks a free one, which getsockname reads back for url().
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t length = sizeof address;
    if (bind(m_listener, reinterpret_cast<sockaddr*>(&address), length) != 0 || listen(m_listener, 16) != 0 ||
        getsockname(m_listener, reinterpret_cast<sockaddr*>(&address), &length) != 0)
        qFatal("Cannot start the test server");
    m_port = ntohs(address.sin_port);
    m_acceptor = std::thread([this] { serve(); });
}

HttpServer::~HttpServer() {
    // Makes the blocked accept4 fail, which ends serve(). Once the acceptor is joined, no
    // connection or thread can be added while the loops below go through them.
    shutdown(m_listener, SHUT_RDWR);
    m_acceptor.join();
    {
        const std::lock_guard lock(m_mutex);
        // Wakes replies that wait out their delay; the shutdowns wake threads blocked in recv or
        // send.
        m_isEnding = true;
        m_ends.notify_all();
        for (const int connection : m_connections) shutdown(connection, SHUT_RDWR);
    }
    // Joined without the mutex, which a thread may still need to finish its request.
    for (std::thread& thread : m_threads) thread.join();
    for (const int connection : m_connections) close(connection);
    close(m_listener);
}

QString HttpServer::url(const QString& path) const {
    return u"http://127.0.0.1:%1"_s.arg(m_port) + path;
}

void HttpServer::reply(const QByteArray& path, Reply reply) {
    std::lock_guard lock(m_mutex);
    m_replies[path].append(std::move(reply));
}

QList<HttpServer::Request> HttpServer::requests() const {
    std::lock_guard lock(m_mutex);
    return m_requests;
}

int HttpServer::connectionCount() const {
    std::lock_guard lock(m_mutex);
    return int(m_connections.size());
}

void HttpServer::serve() {
    while (true) {
        const int connection = accept4(m_listener, nullptr, nullptr, SOCK_CLOEXEC);
        if (connection < 0) return;
        const std::lock_guard lock(m_mutex);
        m_connections.push_back(connection);
        m_threads.emplace_back([this, connection] {
            QByteArray data;
            while (answer(connection, data)) continue;
            // The client sees the end now, but the descriptor is closed only in the destructor, so
            // its number cannot be reused while the list still holds it.
            shutdown(connection, SHUT_RDWR);
        });
    }
}

bool HttpServer::isEndingAfter(int ms) {
    std::unique_lock lock(m_mutex);
    return m_ends.wait_for(lock, std::chrono::milliseconds(ms), [this] { return m_isEnding; });
}

// The caller holds the mutex. With replies A and B prepared, three requests get A, B and B: the
// last one is never taken out, so a list once filled stays filled.
HttpServer::Reply HttpServer::replyFor(const QByteArray& path) {
    auto found = m_replies.find(path);
    // "/a?x=1" falls back to "/a". Without a query, left(-1) gives the whole path and the search
    // fails again.
    if (found == m_replies.end()) found = m_replies.find(path.left(path.indexOf('?')));
    if (found == m_replies.end()) return {404, "Not found"};
    return found->second.size() > 1 ? found->second.takeFirst() : found->second.first();
}

// Answers one request; `data` keeps what comes after it. False when the connection is over.
bool HttpServer::answer(int connection, QByteArray& data) {
    const auto readMore = [&] {
        char block[4096];
        const ssize_t count = recv(connection, block, sizeof block, 0);
        if (count > 0) data.append(block, count);
        return count > 0;
    };
    while (!data.contains("\r\n\r\n"))
        if (!readMore()) return false;

    Request request;
    const qsizetype headEnd = data.indexOf("\r\n\r\n");
    QList<QByteArray> lines = data.left(headEnd).split('\n');
    const QList<QByteArray> first = lines.takeFirst().trimmed().split(' ');
    request.method = first.value(0);
    request.path = first.value(1);
    for (const QByteArray& line : lines) {
        const qsizetype colon = line.indexOf(':');
        request.headers[line.left(colon).trimmed().toLower()] = line.mid(colon + 1).trimmed();
    }
    const qsizetype bodyLength = request.headers.value("content-length").toLongLong();
    // The 4 is the blank line: a head of 100 bytes and a body of 20 need 124.
    while (data.size() < headEnd + 4 + bodyLength)
        if (!readMore()) return false;
    request.body = data.mid(headEnd + 4, bodyLength);
    data.remove(0, headEnd + 4 + bodyLength);

    std::unique_lock lock(m_mutex);
    m_requests.append(request);
    const Reply reply = replyFor(request.path);
    // Released before the delay, as isEndingAfter() locks the same mutex and other connections
    // must go on meanwhile.
    lock.unlock();

    if (isEndingAfter(reply.delayMs)) return false;
    QByteArray head = "HTTP/1.1 " + QByteArray::number(reply.status) +
                      " Reply\r\nContent-Length: " + QByteArray::number(reply.body.size()) + "\r\n";
    for (auto it = reply.headers.begin(); it != reply.headers.end(); ++it)
        head += it.key() + ": " + it.value() + "\r\n";
    // The head still announces the full length: of 10 bytes a cut reply sends 5, then the
    // connection ends.
    const QByteArray all =
        head + "\r\n" + (reply.isCut ? reply.body.first(reply.body.size() / 2) : reply.body);
    for (qsizetype sent = 0; sent < all.size();) {
        // May take only a part, hence the loop; the flag turns a vanished client into an error
        // instead of a SIGPIPE that ends the tests.
        const ssize_t count = send(connection, all.constData() + sent, all.size() - sent, MSG_NOSIGNAL);
        if (count <= 0) return false;
        sent += count;
    }
    return !reply.isCut;
}
