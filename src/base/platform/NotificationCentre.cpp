/*
 * Keeps observers in lists by name and calls those that match a posted notification. The lists
 * have no lock, so posts from other threads go through MainQueue and touch them on the main
 * thread. Dead observations are swept out when their name is next posted.
 */
#include "platform/NotificationCentre.h"

#include <QHash>
#include <QPointer>
#include <algorithm>
#include <memory>
#include <vector>

#include "platform/MainQueue.h"

namespace lorimel {

namespace {

struct Observation {
    NotificationCentre::Token token;
    QString name;
    QPointer<QObject> owner, sender;
    // A QPointer is null both when none was given and when its object is destroyed; these flags
    // tell the two apart.
    bool hasOwner, hasSender;
    NotificationCentre::Observer call;

    bool isAlive() const { return call && (!hasOwner || owner) && (!hasSender || sender); }
};

// Observers of one name in the order in which they came. A removed one loses its call, so that a post
// under way passes over it.
using Observations = std::vector<std::shared_ptr<Observation>>;

QHash<QString, Observations>& observationsByName() {
    static auto* const observations = new QHash<QString, Observations>;
    return *observations;
}

void notify(const NotificationCentre::Notification& notification) {
    auto& all = observationsByName();
    const auto found = all.find(notification.name);
    if (found == all.end()) return;
    std::erase_if(*found, [](const auto& observation) { return !observation->isAlive(); });
    // Observers may add, remove or post while they run, which changes the list. The copy keeps
    // this loop valid, and observers added during a post do not hear it.
    const Observations observations = *found;
    for (const auto& observation : observations) {
        if (!observation->isAlive()) continue;
        if (observation->hasSender && observation->sender != notification.sender) continue;
        // Without the copy, removal would destroy the function while it runs.
        const auto call = observation->call; // it may remove itself
        call(notification);
    }
}

} // namespace

NotificationCentre::Token NotificationCentre::add(QObject* owner, const QString& name, QObject* sender,
                                                  Observer observer) {
    Q_ASSERT(MainQueue::isMain());
    static Token lastToken = 0;
    observationsByName()[name].push_back(std::make_shared<Observation>(Observation{
        ++lastToken, name, owner, sender, owner != nullptr, sender != nullptr, std::move(observer)}));
    return lastToken;
}

NotificationCentre::Token NotificationCentre::add(const QString& name, QObject* sender, Observer observer) {
    return add(nullptr, name, sender, std::move(observer));
}

void NotificationCentre::remove(Token token) {
    // A token does not tell its name, so the lists are searched in turn.
    for (auto& observations : observationsByName()) {
        const auto found = std::find_if(observations.begin(), observations.end(),
                                        [&](const auto& observation) { return observation->token == token; });
        if (found == observations.end()) continue;
        (*found)->call = nullptr;
        observations.erase(found);
        return;
    }
}

void NotificationCentre::post(const QString& name, QObject* sender, const QVariantMap& info) {
    if (MainQueue::isMain()) {
        notify({name, sender, info});
        return;
    }
    // Remembers whether there was a sender, since one destroyed before delivery would otherwise
    // look like a post without any.
    MainQueue::post([name, sender = QPointer<QObject>(sender), hadSender = sender != nullptr, info] {
        if (!hadSender || sender) notify({name, sender, info});
    });
}

} // namespace lorimel
