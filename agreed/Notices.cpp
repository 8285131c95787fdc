/*
 * Compares the running program and system with values from the remote configuration, and reads
 * numbers from it with a fallback.
 */
#include "agreed/Notices.h"

#include "appinfo/RemoteConfiguration.h"
#include "text/Characters.h"

namespace lorimel {

bool VQAppNewerBuildAvailableHidden() {
    const int build = VQBaseAppInfoNetworkGetInt("VQAppLastBuildNumberHidden",
                                                 VQBaseAppInfoNetworkGetInt("VQAppLastBuildNumber"));
    // An own build number of 0 never counts as older.
    return VQAppBuildNumber() != 0 && VQAppBuildNumber() < build;
}

bool VQAppMacOSVersionEligible() {
    const std::string version = VQBaseAppInfoNetworkGetString("VQAppMacOSVersionEligible");
    const std::size_t dot = version.find('.');
    if (version.empty() || dot == version.npos) return !version.empty();
    // "12.3" asks for major 12 and minor 3, so system 12.2 fails while 12.3 and 13.0 pass.
    return VQSystemVersion::IsAtLeast(numberAtStart(version),
                                      numberAtStart(trimBlanks(std::string_view(version).substr(dot + 1))));
}

double VQBaseAppInfoNetworkGetDouble(std::string_view key, double fallback) {
    const double number = numberAtStart<double>(VQBaseAppInfoNetworkGetString(key));
    return number > 0 ? number : fallback;
}

} // namespace lorimel
