#include "app/SingleInstance.h"

#include <gtest/gtest.h>

#include <QLocalSocket>
#include <thread>

#include "support/EventLoop.h"
#include "support/TempFolder.h"

using namespace Qt::StringLiterals;

class SingleInstanceTest : public testing::Test {
  protected:
    SingleInstanceTest() : first(folder.path()) {
        EXPECT_FALSE(first.handOver({"/a.mp3"}));
        first.listen([this](const SingleInstance::Paths& paths) { received.push_back(paths); });
    }

    TempFolder folder;
    SingleInstance first;
    std::vector<SingleInstance::Paths> received;
};

TEST_F(SingleInstanceTest, ALaterProcessHandsItsFilesToTheFirst) {
    const std::vector<SingleInstance::Paths> sent = {
        {"/music/a b.mp3", "/music/\xff\n.flac"}, {}, SingleInstance::Paths(50'000, "/music/long name")};
    for (const SingleInstance::Paths& paths : sent) {
        std::atomic<bool> isDone = false;
        std::thread later([&] {
            SingleInstance second(folder.path());
            EXPECT_TRUE(second.handOver(paths));
            isDone = true;
        });
        EXPECT_TRUE(waitUntil([&] { return isDone.load(); }));
        later.join();
    }
    EXPECT_EQ(received, sent);
}

TEST_F(SingleInstanceTest, MalformedMessagesAreDropped) {
    const QByteArray messages[] = {
        QByteArray("\0\0\0\6/a.mp3", 10),           // no zero byte at the end
        QByteArray("\0\0\0\6a.mp3\0", 10),          // not absolute
        QByteArray("\0\0\0\2/a\0 and more", 16),    // longer than it says
        QByteArray("\xff\xff\xff\xff/a.mp3\0", 11), // longer than can be
        QByteArray("\0\0\0\4/a\0\0", 8),            // an empty path
    };
    for (const QByteArray& message : messages) {
        QLocalSocket client;
        client.connectToServer(folder.path(u"lorimel.socket"_s));
        ASSERT_TRUE(client.waitForConnected(1000));
        client.write(message);
        EXPECT_TRUE(waitUntil([&] { return client.state() == QLocalSocket::UnconnectedState; }))
            << message.toHex().toStdString();
    }
    EXPECT_TRUE(received.empty());
}

TEST(SingleInstance, TheNextProcessTakesOverWhatACrashLeftBehind) {
    const TempFolder folder;
    folder.write(u"lorimel.socket"_s);
    SingleInstance next(folder.path());
    EXPECT_FALSE(next.handOver({}));
    int messages = 0;
    next.listen([&](const auto&) { ++messages; });
    QLocalSocket client;
    client.connectToServer(folder.path(u"lorimel.socket"_s));
    ASSERT_TRUE(client.waitForConnected(1000));
    client.write(QByteArray(4, 0));
    EXPECT_TRUE(waitUntil([&] { return messages == 1; }));
}
