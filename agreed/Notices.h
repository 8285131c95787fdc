#pragma once

#include <string_view>

#include "platform/AppInfo.h"

namespace lorimel {

// More of what the remote configuration tells. All false until there is one.

// Like VQAppNewerBuildAvailable, by a number of its own if there is one.
bool VQAppNewerBuildAvailableHidden();
bool VQAppMacOSVersionEligible();

namespace VQSystemVersion {

constexpr bool IsAtLeast(int major, int minor) {
    return major < Major || (major == Major && minor <= Minor);
}

} // namespace VQSystemVersion

// The fallback also in place of 0 and less.
double VQBaseAppInfoNetworkGetDouble(std::string_view key, double fallback = 0);

} // namespace lorimel
