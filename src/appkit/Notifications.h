#pragma once

#include "platform/NotificationCentre.h"

// Observing by name, as the windows and views do it. Main thread only, but for posting.

using VQNotificationToken = NotificationCentre::Token; // 0 is none
using VQNotificationBlock = NotificationCentre::Observer;

// Notifications of the name by the object, or by anybody when it is null.
VQNotificationToken VQNSNotificationBlockAdd(const QString& name, QObject* object, VQNotificationBlock block);
bool VQNSNotificationBlockRemove(VQNotificationToken token);

// Observes what the owner itself posts, once for each name whatever its letter case: a second time answers 0
// and changes nothing. Only `VQNSNotificationBlockRemoveUnique` ends it and makes room for another.
VQNotificationToken VQNSNotificationBlockAddUnique(const QString& name, QObject* owner,
                                                   VQNotificationBlock block);
bool VQNSNotificationBlockRemoveUnique(VQNotificationToken token);

// False, and nothing is posted, without a name or an object.
bool VQNSNotificationPost(const QString& name, QObject* object, const QVariantMap& info = {});
