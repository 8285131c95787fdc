/*
 * Checks that jobs which keep the computer awake share a single request to the desktop and release
 * it when the last one ends. The fixture starts a private D-Bus daemon and points the session
 * address at it; Desktop registers there as the screen saver service and counts. Requests and
 * releases cross process boundaries, so the counts are awaited and not read at once.
 */
#include "appkit/ProcessActivity.h"

#include <gtest/gtest.h>

#include <QDBusConnection>
#include <QDBusConnectionInterface>
#include <QDBusContext>
#include <QDBusMessage>
#include <QDBusServiceWatcher>
#include <QProcess>
#include <thread>

#include "support/EventLoop.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

// A desktop that counts who keeps it awake.
class Desktop : public QObject, protected QDBusContext {
    Q_OBJECT
    Q_CLASSINFO("D-Bus Interface", "org.freedesktop.ScreenSaver")
  public:
    explicit Desktop(const QString& address) : m_bus(QDBusConnection::connectToBus(address, u"desktop"_s)) {
        m_bus.registerService(u"org.freedesktop.ScreenSaver"_s);
        m_bus.registerObject(u"/org/freedesktop/ScreenSaver"_s, this, QDBusConnection::ExportAllSlots);
        m_watcher.setConnection(m_bus);
        // A request is given back when the caller's connection leaves the bus. This class offers
        // no other way to lower the count.
        connect(&m_watcher, &QDBusServiceWatcher::serviceUnregistered, this, [this] { --active; });
    }
    ~Desktop() override { QDBusConnection::disconnectFromBus(u"desktop"_s); }

    int requests = 0, active = 0;

  public Q_SLOTS:
    uint Inhibit(const QString&, const QString&) {
        ++requests;
        ++active;
        // The sender's unique bus name is watched, so its disconnection can be noticed later.
        m_watcher.addWatchedService(message().service());
        return 1;
    }

  private:
    QDBusConnection m_bus;
    QDBusServiceWatcher m_watcher;
};

class ProcessActivityTest : public testing::Test {
  protected:
    ProcessActivityTest() {
        // Without forking, the daemon stays a direct child and kill() in the destructor reaches
        // it. Its first line of output is the address to connect to.
        bus.start(u"dbus-daemon"_s, {u"--session"_s, u"--print-address"_s, u"--nofork"_s});
        bus.waitForReadyRead();
        address = QString::fromUtf8(bus.readLine()).trimmed();
        qputenv("DBUS_SESSION_BUS_ADDRESS", address.toUtf8());
        qputenv("DBUS_SYSTEM_BUS_ADDRESS", "unix:path=/nowhere");
    }
    ~ProcessActivityTest() override {
        bus.kill();
        bus.waitForFinished();
        qunsetenv("DBUS_SESSION_BUS_ADDRESS");
        qunsetenv("DBUS_SYSTEM_BUS_ADDRESS");
    }

    QProcess bus;
    QString address;
};

TEST_F(ProcessActivityTest, JobsShareOneRequest) {
    Desktop desktop(address);
    const QString probe = u"probe"_s;
    const auto sessionBus = QDBusConnection::connectToBus(QDBusConnection::SessionBus, probe);
    // Looks for the fake service through a fresh session connection. If it isn't visible there,
    // requests would never reach Desktop and the counts would mean nothing.
    const bool isOurs = sessionBus.interface()->isServiceRegistered(u"org.freedesktop.ScreenSaver"_s);
    QDBusConnection::disconnectFromBus(probe);
    if (!isOurs) GTEST_SKIP() << "The window system has already connected to another bus";

    UserActivity first = VQNSProcessInfoUserActivityBegin(), second = nullptr;
    std::thread([&] { second = VQNSProcessInfoUserActivityBegin(); }).join();
    ASSERT_TRUE(waitUntil([&] { return desktop.active == 1; }));
    EXPECT_TRUE(VQNSProcessInfoUserActivityEnd(&first));
    // The first call cleared the handle through its pointer, so ending it twice can't take away
    // the share of the second job.
    EXPECT_FALSE(VQNSProcessInfoUserActivityEnd(&first));
    runPendingEvents();
    EXPECT_EQ(desktop.active, 1);
    EXPECT_TRUE(VQNSProcessInfoUserActivityEnd(&second));
    EXPECT_TRUE(waitUntil([&] { return desktop.active == 0; }));
    // Two jobs, one of them from another thread, made one request. A job that begins after the
    // release needs a new one, hence 2 below.
    EXPECT_EQ(desktop.requests, 1);

    UserActivity third = VQNSProcessInfoUserActivityBegin();
    EXPECT_TRUE(waitUntil([&] { return desktop.requests == 2; }));
    EXPECT_TRUE(VQNSProcessInfoUserActivityEnd(&third));
}

TEST_F(ProcessActivityTest, WorksWithoutADesktop) {
    qputenv("DBUS_SESSION_BUS_ADDRESS", "unix:path=/nowhere");
    // Beginning still hands out a handle that can be ended, although no bus answers.
    UserActivity activity = VQNSProcessInfoUserActivityBegin();
    EXPECT_TRUE(VQNSProcessInfoUserActivityEnd(&activity));
}

#include "ProcessActivityTest.moc"
