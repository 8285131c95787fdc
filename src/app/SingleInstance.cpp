/*
 * Makes sure that one process for each display receives the files of later ones. A lock file
 * decides which process that is, and a local socket beside it carries the messages. handOver()
 * comes first: it either gets the lock or sends its start to the holder. The process that holds
 * the lock then calls listen(), and serve() reads, checks and answers one message for each
 * connection.
 */
#include "app/SingleInstance.h"

#include <QCryptographicHash>
#include <QDeadlineTimer>
#include <QLocalSocket>
#include <QThread>
#include <QtEndian>
#include <algorithm>
#include <optional>

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

// A message is its length in four bytes, then the permission, the command and each path with a zero byte
// behind it. It is answered with one byte.
constexpr int lengthSize = 4;
// 64 MiB. A client that announces more is cut off instead of waited for.
constexpr quint32 longestMessage = 64 << 20;
constexpr char taken = 1;
constexpr int answerMs = 3000;

// The length goes in last, when it is known, and does not count its own four bytes. Without
// permission and command, the path "/a" gives 1 + 1 + 3 bytes, so the length is 5.
QByteArray messageOf(const SingleInstance::Start& start) {
    QByteArray message(lengthSize, 0);
    const auto append = [&](const std::string& text) {
        message.append(text.c_str(), qsizetype(text.size() + 1));
    };
    append(start.permissionToComeForward);
    append(start.command);
    for (const std::string& path : start.paths) append(path);
    qToBigEndian(quint32(message.size() - lengthSize), message.data());
    return message;
}

std::optional<SingleInstance::Start> startOf(QByteArrayView content) {
    // The zero at the end is what lets the loop find an end for each text. Empty texts count: two
    // zero bytes are a valid start without permission, command and paths.
    if (content.isEmpty() || content.back() != 0) return std::nullopt;
    std::vector<std::string> texts;
    for (auto begin = content.begin(); begin != content.end();) {
        const auto end = std::find(begin, content.end(), 0);
        texts.emplace_back(begin, end);
        begin = end + 1;
    }
    if (texts.size() < 2) return std::nullopt;
    const SingleInstance::Start start{{texts.begin() + 2, texts.end()}, texts[0], texts[1]};
    const bool isValid =
        std::ranges::all_of(start.paths, [](const std::string& path) { return path.starts_with('/'); });
    return isValid ? std::optional(start) : std::nullopt;
}

// A display may be named by a path.
QString fileName(const QByteArray& display) {
    return "/lorimel-"_L1 +
           QString::fromLatin1(QCryptographicHash::hash(display, QCryptographicHash::Md5).toHex());
}

} // namespace

SingleInstance::SingleInstance(const QString& folder, const QByteArray& display)
    : m_socket(folder + fileName(display) + ".socket"_L1), m_lock(folder + fileName(display) + ".lock"_L1) {
    m_lock.setStaleLockTime(0); // it is held as long as the program runs
}

bool SingleInstance::handOver(const Start& start) {
    // The other process may just be starting, or ending.
    for (const QDeadlineTimer deadline(answerMs); !deadline.hasExpired(); QThread::msleep(50)) {
        // The lock is tried in each round before sending, so a holder that ends in the meantime is
        // replaced. An error other than a lock held elsewhere does not pass with waiting, and this
        // process goes on without the lock.
        if (m_lock.tryLock()) return false;
        if (m_lock.error() != QLockFile::LockFailedError) return false;
        if (send(start)) return true;
    }
    return false;
}

bool SingleInstance::send(const Start& start) const {
    QLocalSocket socket;
    socket.connectToServer(m_socket);
    if (!socket.waitForConnected(answerMs)) return false;
    socket.write(messageOf(start));
    char answer = 0;
    // A connection alone proves little, as the holder may end before it reads. Only its answer
    // counts as handed over.
    return socket.waitForReadyRead(answerMs) && socket.getChar(&answer) && answer == taken;
}

void SingleInstance::listen(std::function<void(const Start&)> receive) {
    if (!m_lock.isLocked()) return;
    m_receive = std::move(receive);
    QObject::connect(&m_server, &QLocalServer::newConnection, [this] {
        while (QLocalSocket* client = m_server.nextPendingConnection()) serve(client);
    });
    m_server.setSocketOptions(QLocalServer::UserAccessOption);
    // Holding the lock, which was checked above, is what allows this: no other running process can
    // be listening on the socket.
    QLocalServer::removeServer(m_socket);            // of a process that has crashed
    if (!m_server.listen(m_socket)) m_lock.unlock(); // others need not wait for an answer
}

void SingleInstance::serve(QLocalSocket* client) {
    QObject::connect(client, &QLocalSocket::disconnected, client, &QObject::deleteLater);
    const auto read = [this, client] {
        if (client->bytesAvailable() < lengthSize) return;
        const auto length = qFromBigEndian<quint32>(client->peek(lengthSize).constData());
        // peek() leaves the length in the buffer, so this is worked out afresh whenever data
        // arrives. With a length of 5 and 7 bytes there, 2 are missing and the client is waited
        // for; a negative number means too many bytes and ends the connection.
        const qint64 missing = qint64(length) + lengthSize - client->bytesAvailable();
        if (length <= longestMessage && missing > 0) return;
        const auto start = missing == 0 ? startOf(client->readAll().mid(lengthSize)) : std::nullopt;
        if (!start) return client->abort();
        // The sender waits for this byte, so it is answered before the start is worked on.
        client->putChar(taken);
        client->disconnectFromServer();
        m_receive(*start);
    };
    QObject::connect(client, &QLocalSocket::readyRead, client, read);
    // Data may have arrived before readyRead was connected, and no further signal would come for
    // it.
    read();
}

} // namespace lorimel
