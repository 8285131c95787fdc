/*
 * Acts on two values of the remote configuration: a page to open once and the number of the latest
 * build.
 */
#include "appinfo/Notices.h"

#include <cstdint>
#include <string>

#include "appinfo/RemoteConfiguration.h"
#include "appinfo/WebPages.h"
#include "files/Settings.h"
#include "platform/AppInfo.h"
#include "platform/Clock.h"

namespace lorimel {

namespace {

void openThankPage() {
    constexpr char domain[] = "VQBaseAppInfoSetting", timeKey[] = "VQAppThPgTimeStamp";
    const std::string url = VQBaseAppInfoNetworkGetString("VQAppThPg");
    // An empty address leaves no time stamp, so a later configuration can still open its page.
    if (url.empty() || VQSettingGetInt(domain, timeKey, 0) != 0) return;
    VQSettingSet(domain, timeKey, std::to_string(Clock::now().toSecsSinceEpoch()));
    openPage(url);
}

} // namespace

void VQAppThankPageShow() {
    VQBaseAppInfoNetworkObserverAdd(nullptr, openThankPage);
}

bool VQAppNewerBuildAvailable() {
    // Build number 0 never counts as outdated.
    return VQAppBuildNumber() != 0 && VQAppBuildNumber() < VQBaseAppInfoNetworkGetInt("VQAppLastBuildNumber");
}

} // namespace lorimel
