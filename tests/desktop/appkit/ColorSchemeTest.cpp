#include "appkit/ColorScheme.h"

#include <gtest/gtest.h>

#include <QApplication>
#include <QDBusMessage>
#include <QDBusVariant>
#include <QDBusVirtualObject>
#include <QPalette>
#include <QProcess>
#include <QThread>

#include "support/EventLoop.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

// The desktop's settings, on a thread of their own: the program waits for the answer.
class Portal : public QDBusVirtualObject {
  public:
    explicit Portal(const QString& address) : m_bus(QDBusConnection::connectToBus(address, u"portal"_s)) {
        // The object is registered before the service name, so whoever finds the name also finds
        // the object.
        m_bus.registerVirtualObject(path, this);
        m_bus.registerService(u"org.freedesktop.portal.Desktop"_s);
        moveToThread(&m_thread);
        m_thread.start();
    }
    ~Portal() override {
        // The thread must have ended before its object and connection go away.
        m_thread.quit();
        m_thread.wait();
        QDBusConnection::disconnectFromBus(u"portal"_s);
    }

    void tell(const QString& key, uint value) {
        QDBusMessage signal =
            QDBusMessage::createSignal(path, u"org.freedesktop.portal.Settings"_s, u"SettingChanged"_s);
        signal << u"org.freedesktop.appearance"_s << key << QVariant::fromValue(QDBusVariant(value));
        m_bus.send(signal);
    }

    QString introspect(const QString&) const override { return {}; }
    bool handleMessage(const QDBusMessage& question, const QDBusConnection& bus) override {
        // The answer to "Read" is a variant inside a variant, whereas the signal carries a single
        // one.
        const QVariant isDark = QVariant::fromValue(QDBusVariant(1U));
        return question.member() == u"Read"_s &&
               bus.send(question.createReply(QVariant::fromValue(QDBusVariant(isDark))));
    }

  private:
    const QString path = u"/org/freedesktop/portal/desktop"_s;
    QDBusConnection m_bus;
    QThread m_thread;
};

TEST(ColorScheme, IsThatOfTheDesktop) {
    QProcess daemon;
    daemon.start(u"dbus-daemon"_s, {u"--session"_s, u"--print-address"_s, u"--nofork"_s});
    // The daemon prints its address once it listens, so this also waits until it can be used.
    ASSERT_TRUE(daemon.waitForReadyRead());
    const QString address = QString::fromUtf8(daemon.readLine()).trimmed();
    const auto isDark = [] { return QApplication::palette().color(QPalette::Base).lightness() < 128; };
    {
        // The inner block ends the portal while the daemon is still running.
        Portal portal(address);
        ASSERT_FALSE(isDark());
        followColorScheme(QDBusConnection::connectToBus(address, u"program"_s));
        // No waiting is needed here, as the first answer is fetched within the call. Later changes
        // arrive as signals and need the event loop.
        EXPECT_TRUE(isDark());
        portal.tell(u"color-scheme"_s, 0);
        EXPECT_TRUE(waitUntil([&] { return !isDark(); }));
        portal.tell(u"color-scheme"_s, 1);
        EXPECT_TRUE(waitUntil(isDark));
        portal.tell(u"contrast"_s, 0);
        // Both 0, no preference, and 2, prefer light, must give a light palette; 1 is dark.
        portal.tell(u"color-scheme"_s, 2);
        EXPECT_TRUE(waitUntil([&] { return !isDark(); }));
    }
    QDBusConnection::disconnectFromBus(u"program"_s);
    daemon.kill();
    daemon.waitForFinished();
}
