/*
 * Passes observers and posts on to NotificationCentre, and keeps a list of the observations that
 * may exist once per owner and name. An entry leaves the list by its token, or at a later unique
 * addition once its owner is gone. The list has no lock, so the calls that use it must stay on one
 * thread.
 */
#include "agreed/Notifications.h"

#include <QPointer>
#include <algorithm>
#include <vector>

namespace lorimel {

namespace {

struct UniqueObservation {
    NotificationToken token;
    QPointer<QObject> owner;
    QString name;
};

std::vector<UniqueObservation>& uniqueObservations() {
    // Allocated once and never freed, so it can still be used while other statics are destroyed at
    // exit.
    static auto* const observations = new std::vector<UniqueObservation>;
    return *observations;
}

} // namespace

NotificationToken VQNSNotificationBlockAdd(const QString& name, QObject* object, NotificationBlock block) {
    return NotificationCentre::add(name, object, std::move(block));
}

bool VQNSNotificationBlockRemove(NotificationToken token) {
    if (token == 0) return false;
    NotificationCentre::remove(token);
    return true;
}

NotificationToken VQNSNotificationBlockAddUnique(const QString& name, QObject* owner,
                                                 NotificationBlock block) {
    if (name.isEmpty() || !owner) return 0;
    auto& observations = uniqueObservations();
    // In entries of destroyed owners the QPointer has become null, so a new object at the same
    // address is not taken for the old owner.
    std::erase_if(observations, [](const UniqueObservation& observation) { return !observation.owner; });
    const bool isObserved =
        std::any_of(observations.begin(), observations.end(), [&](const auto& observation) {
            return observation.owner == owner && observation.name.compare(name, Qt::CaseInsensitive) == 0;
        });
    if (isObserved) return 0;
    const NotificationToken token = VQNSNotificationBlockAdd(name, owner, std::move(block));
    observations.push_back({token, owner, name});
    return token;
}

bool VQNSNotificationBlockRemoveUnique(NotificationToken token) {
    const auto removed = std::erase_if(uniqueObservations(), [&](const UniqueObservation& observation) {
        return observation.token == token;
    });
    // A token that is not in the list, such as one from VQNSNotificationBlockAdd, gives false and
    // its observation goes on.
    return removed > 0 && VQNSNotificationBlockRemove(token);
}

bool VQNSNotificationPost(const QString& name, QObject* object, const QVariantMap& info) {
    if (name.isEmpty() || !object) return false;
    NotificationCentre::post(name, object, info);
    return true;
}

} // namespace lorimel
