#pragma once

#include "commands/TableSettings.h"

namespace lorimel {

// The window with the preferences.

bool preferencesLastVisibilityStatus(); // as it is kept from one start to the next
bool preferencesHidden();

inline void VQTableSettingsObserverRemove(NotificationCentre::Token token) {
    NotificationCentre::remove(token);
}

} // namespace lorimel
