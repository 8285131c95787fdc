#pragma once

namespace lorimel {

// The window with the preferences.

bool preferencesLastVisibilityStatus(); // as it is kept from one start to the next
bool preferencesHidden();

} // namespace lorimel
