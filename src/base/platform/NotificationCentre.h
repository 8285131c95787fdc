#pragma once

#include <QObject>
#include <QString>
#include <QVariantMap>
#include <functional>

namespace lorimel {

// Named notifications between objects that do not know each other.
class NotificationCentre {
  public:
    using Token = quint64; // 0 is no observation
    struct Notification {
        QString name;
        QObject* sender;
        QVariantMap info;
    };
    using Observer = std::function<void(const Notification&)>;

    // Observes the notifications of that name by `sender`, or by anybody when it is null. The observation
    // ends with `remove`, and by itself when the sender or `owner` (may be null) is destroyed.
    // Main thread only, like `remove`.
    static Token add(QObject* owner, const QString& name, QObject* sender, Observer observer);
    static Token add(const QString& name, QObject* sender, Observer observer);
    static void remove(Token token);

    // From the main thread the observers have run when this returns; from another thread they run later,
    // and not at all when the sender is gone by then.
    static void post(const QString& name, QObject* sender, const QVariantMap& info = {});
};

} // namespace lorimel
