/*
 * Holds the maker's servers, whose usual addresses come from the build, and puts together the
 * address from which this version's configuration is fetched.
 */
#include "appinfo/MakerServer.h"

#include "net/HttpRequest.h"
#include "platform/AppInfo.h"

namespace lorimel {

const OnlineService configurationServer{"Configuration", LORIMEL_CONFIGURATION_URL, 0};
const OnlineService usageServer{"UsageReports", LORIMEL_USAGE_URL, 0};

std::string configurationIdentifier() {
    return std::string(bundleIdentifier) + '-' + VQBaseAppInfoGetAppVersion();
}

std::string configurationUrl(std::string_view identifier) {
    const std::string server = addressOf(configurationServer);
    // Without this, an empty server would leave a path without a host.
    if (server.empty()) return {};
    return server + "/appconf/" + VQCurlEscapeString(identifier) +
           "?abn=" + std::to_string(VQAppBuildNumber()) + "&ovn=" + VQSystemVersion::GetString() +
           "&appid=" + VQCurlEscapeString(VQBaseAppInfoGetAppKeyLwr());
}

} // namespace lorimel
