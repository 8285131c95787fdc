#include "appinfo/Notices.h"

#include <cstdint>
#include <string>

#include "appinfo/RemoteConfiguration.h"
#include "appinfo/WebPages.h"
#include "files/Settings.h"
#include "files/Url.h"
#include "platform/AppInfo.h"
#include "platform/Clock.h"
#include "text/Characters.h"
#include "text/Dates.h"

namespace lorimel {

namespace {

void openThankPage() {
    constexpr char domain[] = "VQBaseAppInfoSetting", timeKey[] = "VQAppThPgTimeStamp";
    const std::string url = VQBaseAppInfoNetworkGetString("VQAppThPg");
    // Nobody clicks on this address, so it must not lead to anything but a page.
    const std::string scheme = asLowerCase(VQURLSplit(url).scheme);
    if ((scheme != "http" && scheme != "https") || VQSettingGetInt(domain, timeKey, 0) != 0) return;
    VQSettingSet(domain, timeKey, std::to_string(Clock::now().toSecsSinceEpoch()));
    openPage(url);
}

bool isOlderThan(int build) {
    return VQAppBuildNumber() != 0 && VQAppBuildNumber() < build;
}

} // namespace

void VQAppThankPageShow() {
    VQBaseAppInfoNetworkObserverAdd(nullptr, openThankPage);
}

bool VQAppNewerBuildAvailable() {
    return isOlderThan(VQBaseAppInfoNetworkGetInt("VQAppLastBuildNumber"));
}

bool VQAppNewerBuildAvailableHidden() {
    return isOlderThan(VQBaseAppInfoNetworkGetInt("VQAppLastBuildNumberHidden",
                                                  VQBaseAppInfoNetworkGetInt("VQAppLastBuildNumber")));
}

bool VQAppMacOSVersionEligible() {
    const std::string version = VQBaseAppInfoNetworkGetString("VQAppMacOSVersionEligible");
    const std::size_t dot = version.find('.');
    if (version.empty() || dot == version.npos) return !version.empty();
    return VQSystemVersion::IsAtLeast(numberAtStart(version),
                                      numberAtStart(trimBlanks(std::string_view(version).substr(dot + 1))));
}

} // namespace lorimel
