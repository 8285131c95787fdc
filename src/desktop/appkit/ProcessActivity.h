#pragma once

#include "jobs/UserActivity.h"

namespace lorimel {

// Keeps the computer awake while long jobs run; to be registered with the core at start-up. All jobs share
// one request to the desktop, which ends with the last of them. From any thread.
UserActivity VQNSProcessInfoUserActivityBegin();
bool VQNSProcessInfoUserActivityEnd(UserActivity* activity); // clears it; false when it had ended before

} // namespace lorimel
