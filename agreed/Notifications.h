#pragma once

#include "platform/NotificationCentre.h"

namespace lorimel {

// Observing by name, as the windows and views do it. Main thread only, but for posting.

using NotificationToken = NotificationCentre::Token; // 0 is none
using NotificationBlock = NotificationCentre::Observer;

// Notifications of the name by the object, or by anybody when it is null.
NotificationToken VQNSNotificationBlockAdd(const QString& name, QObject* object, NotificationBlock block);
bool VQNSNotificationBlockRemove(NotificationToken token);

// Observes what the owner itself posts, once for each name whatever its letter case: a second time answers 0
// and changes nothing. Only `VQNSNotificationBlockRemoveUnique` ends it and makes room for another.
NotificationToken VQNSNotificationBlockAddUnique(const QString& name, QObject* owner,
                                                 NotificationBlock block);
bool VQNSNotificationBlockRemoveUnique(NotificationToken token);

// False, and nothing is posted, without a name or an object.
bool VQNSNotificationPost(const QString& name, QObject* object, const QVariantMap& info = {});

} // namespace lorimel
