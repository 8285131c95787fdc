#include "net/OnlineServices.h"

#include <QRandomGenerator>
#include <iterator>
#include <sstream>
#include <vector>

#include "files/Settings.h"
#include "files/Url.h"
#include "jobs/Mutex.h"
#include "platform/AppInfo.h"
#include "platform/Clock.h"
#include "text/Characters.h"

namespace lorimel {

namespace {

constexpr char domain[] = "Services";
constexpr std::int64_t threeDays = 259'200;

std::vector<std::string> keysOf(const std::string& service) {
    std::istringstream words(VQSettingGet(domain, service + "Keys", {}));
    return {std::istream_iterator<std::string>(words), {}};
}

} // namespace

std::string addressOf(const OnlineService& service) {
    std::string address(trimBlanks(VQSettingGet(domain, service.name, service.usualAddress)));
    while (address.ends_with('/')) address.pop_back();
    if (address.empty() || address.find("://") != address.npos) return address;
    return "https://" + address;
}

VQNetworkPacing& queueOf(const OnlineService& service) {
    return VQNetworkPacing::ofHost(addressOf(service), service.intervalMs, service.shownName);
}

std::string userAgent() {
    const std::string own = VQSettingGet(domain, "UserAgent", {});
    if (!own.empty()) return own;
    return VQBaseAppInfoGetAppName() + '/' + VQBaseAppInfoGetAppVersion() + " ( " +
           VQBaseAppInfoGetHomeURL() + " )";
}

std::string VQNetworkKeyPool::key() const {
    static constinit VQMutex mutex;
    const std::lock_guard lock(mutex);
    const std::vector<std::string> keys = keysOf(m_name);
    if (keys.empty()) return {};

    constexpr char timeKey[] = "VQTagLibNetworkKeyTime", indexKey[] = "VQTagLibNetworkKeyIndex";
    const std::int64_t now = Clock::now().toSecsSinceEpoch();
    const std::int64_t chosen = numberAtStart<std::int64_t>(VQSettingGet(timeKey, m_name, {}));
    std::int32_t index = VQSettingGetInt(indexKey, m_name, -1);
    if (chosen <= 0 || now - chosen > threeDays || index < 0 || std::size_t(index) >= keys.size()) {
        index = QRandomGenerator::global()->bounded(std::int32_t(keys.size()));
        VQSettingSet(timeKey, m_name, std::to_string(now));
        VQSettingSetInt(indexKey, m_name, index);
    }
    return keys[std::size_t(index)];
}

} // namespace lorimel
