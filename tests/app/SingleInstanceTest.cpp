/*
 * Checks how a later process finds the first one through a socket in a shared folder and hands
 * over its files. An instance calls handOver first: true means that another took the message,
 * false means that nobody did and it should listen itself. The tests cover whole messages,
 * malformed bytes written straight to the socket, separate displays, and a socket file left behind
 * by a crash.
 */
#include "app/SingleInstance.h"

#include <gtest/gtest.h>

#include <QDir>
#include <QLocalSocket>
#include <QTemporaryDir>
#include <thread>

#include "support/EventLoop.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

// The path of a socket has room for a hundred bytes.
struct ShortFolder : QTemporaryDir {
    ShortFolder() : QTemporaryDir(u"/tmp/XXXXXX"_s) {}
};

static QString socketIn(const QTemporaryDir& folder) {
    // Sockets are listed only with QDir::System. The file is found by its ending, so the tests
    // need not know its name.
    return folder.filePath(
        QDir(folder.path()).entryList({u"*.socket"_s}, QDir::System | QDir::Files).value(0));
}

class SingleInstanceTest : public testing::Test {
  protected:
    // The folder is declared before the instance that uses it, so it is made earlier and removed
    // later.
    SingleInstanceTest() : first(folder.path(), ":0") {
        EXPECT_FALSE(first.handOver({{"/a.mp3"}}));
        first.listen([this](const SingleInstance::Start& start) { received.push_back(start); });
    }

    const ShortFolder folder;
    SingleInstance first;
    std::vector<SingleInstance::Start> received;
};

TEST_F(SingleInstanceTest, ALaterProcessHandsItsFilesToTheFirst) {
    // The samples hold a space, a byte that is not valid UTF-8, a line break, a command without
    // files, and 50,000 paths of 16 characters, too much to count on a single read.
    const std::vector<SingleInstance::Start> sent = {
        {{"/music/a b.mp3", "/music/\xff\n.flac"}, "files/7_TIME123"},
        {{}, {}, "newWindow"},
        {std::vector<std::string>(50'000, "/music/long name"), {}}};
    for (const SingleInstance::Start& start : sent) {
        std::atomic<bool> isDone = false;
        // The second instance waits for an answer that the first gives from the event loop of this
        // thread, so it needs a thread of its own.
        std::thread later([&] {
            SingleInstance second(folder.path(), ":0");
            EXPECT_TRUE(second.handOver(start));
            isDone = true;
        });
        EXPECT_TRUE(waitUntil([&] { return isDone.load(); }));
        later.join();
    }
    EXPECT_EQ(received, sent);
}

TEST_F(SingleInstanceTest, MalformedMessagesAreDropped) {
    // A message starts with its length in four bytes, highest first. In the first sample \10 is
    // octal for 8: two zero bytes and the six of "/a.mp3". The sizes are given because a zero byte
    // would otherwise end the text.
    const QByteArray messages[] = {
        QByteArray("\0\0\0\10\0\0/a.mp3", 12),          // no zero byte at the end
        QByteArray("\0\0\0\10\0\0a.mp3\0", 12),         // not absolute
        QByteArray("\0\0\0\4\0\0/a\0 and more", 18),    // longer than it says
        QByteArray("\xff\xff\xff\xff\0\0/a.mp3\0", 13), // longer than can be
        QByteArray("\0\0\0\6\0\0/a\0\0", 10),           // an empty path
        QByteArray(4, '\0'),                            // nothing
    };
    for (const QByteArray& message : messages) {
        QLocalSocket client;
        client.connectToServer(socketIn(folder));
        ASSERT_TRUE(client.waitForConnected(1000));
        client.write(message);
        // The listener shows that it has dropped a message by closing the connection.
        EXPECT_TRUE(waitUntil([&] { return client.state() == QLocalSocket::UnconnectedState; }))
            << message.toHex().toStdString();
    }
    EXPECT_TRUE(received.empty());
}

TEST_F(SingleInstanceTest, AnotherDisplayHasWindowsOfItsOwn) {
    SingleInstance other(folder.path(), "host:10");
    EXPECT_FALSE(other.handOver({{"/a.mp3"}}));
}

TEST(SingleInstance, TheNextProcessTakesOverWhatACrashLeftBehind) {
    const ShortFolder folder;
    {
        SingleInstance crashed(folder.path(), ":0");
        EXPECT_FALSE(crashed.handOver({}));
        crashed.listen([](const auto&) {});
        const QString socket = socketIn(folder);
        // Under another name the socket file outlasts the end of the instance, as it would after a
        // crash. It gets its old name back below.
        ASSERT_TRUE(QFile::rename(socket, socket + u'~'));
    }
    const QString left = folder.filePath(QDir(folder.path()).entryList({u"*~"_s}, QDir::System).value(0));
    ASSERT_TRUE(QFile::rename(left, left.chopped(1)));
    SingleInstance next(folder.path(), ":0");
    EXPECT_FALSE(next.handOver({}));
    int messages = 0;
    next.listen([&](const auto&) { ++messages; });
    QLocalSocket client;
    client.connectToServer(socketIn(folder));
    ASSERT_TRUE(client.waitForConnected(1000));
    // The smallest message that is accepted: a length of 2 and two zero bytes, with no files.
    client.write(QByteArray("\0\0\0\2\0\0", 6));
    EXPECT_TRUE(waitUntil([&] { return messages == 1; }));
}
