#pragma once

#include "core/Thread.h"

// Keeps the computer awake while long jobs run; to be registered with the core at start-up. All jobs share
// one request to the desktop, which ends with the last of them. From any thread.
VQUserActivity VQNSProcessInfoUserActivityBegin();
bool VQNSProcessInfoUserActivityEnd(VQUserActivity* activity); // clears it; false when it had ended before
