#include "appkit/ProcessActivity.h"

#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusPendingCall>
#include <memory>
#include <mutex>

#include "platform/AppInfo.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

constexpr auto connectionName = "userActivity"_L1;

// Asks the desktop not to lock the screen, and the system not to fall asleep by itself. Both forget the
// request when the connection it came through closes, so there is nothing to take back. Where there is no
// such service the computer does as it always does.
class WakefulSystem {
  public:
    WakefulSystem() {
        const QString name = VQBundleGetName(), reason = u"Working on media files"_s;
        auto toDesktop = QDBusMessage::createMethodCall(u"org.freedesktop.ScreenSaver"_s,
                                                        u"/org/freedesktop/ScreenSaver"_s,
                                                        u"org.freedesktop.ScreenSaver"_s, u"Inhibit"_s);
        toDesktop << name << reason;
        m_screen.asyncCall(toDesktop);

        auto toSystem =
            QDBusMessage::createMethodCall(u"org.freedesktop.login1"_s, u"/org/freedesktop/login1"_s,
                                           u"org.freedesktop.login1.Manager"_s, u"Inhibit"_s);
        toSystem << u"idle"_s << name << reason << u"block"_s;
        m_idleLock = std::make_unique<QDBusPendingCall>(m_system.asyncCall(toSystem));
    }
    ~WakefulSystem() {
        QDBusConnection::disconnectFromBus(m_screen.name());
        QDBusConnection::disconnectFromBus(m_system.name());
    }

  private:
    QDBusConnection m_screen =
        QDBusConnection::connectToBus(QDBusConnection::SessionBus, connectionName + "Screen"_L1);
    QDBusConnection m_system =
        QDBusConnection::connectToBus(QDBusConnection::SystemBus, connectionName + "System"_L1);
    std::unique_ptr<QDBusPendingCall> m_idleLock; // its answer holds the lock open
};

struct Activity {
    std::mutex mutex;
    int users = 0;
    std::unique_ptr<WakefulSystem> system;
};

Activity& activity() {
    static auto* const activity = new Activity;
    return *activity;
}

} // namespace

UserActivity VQNSProcessInfoUserActivityBegin() {
    Activity& shared = activity();
    const std::lock_guard lock(shared.mutex);
    if (shared.users++ == 0) shared.system = std::make_unique<WakefulSystem>();
    return &shared;
}

bool VQNSProcessInfoUserActivityEnd(UserActivity* token) {
    if (!token || !std::exchange(*token, nullptr)) return false;
    Activity& shared = activity();
    const std::lock_guard lock(shared.mutex);
    if (shared.users == 0) return false;
    if (--shared.users == 0) shared.system.reset();
    return true;
}

} // namespace lorimel
