/*
 * Answers from the settings how an online service is reached: its address, its pacing, the user
 * agent and the key to use. One key is drawn at random from those listed for a service, and the
 * choice is kept in the settings for three days, across runs.
 */
#include "net/OnlineServices.h"

#include <QRandomGenerator>
#include <vector>

#include "core/AppInfo.h"
#include "core/Characters.h"
#include "core/Settings.h"
#include "core/Url.h"
#include "platform/Clock.h"

namespace {

constexpr char domain[] = "Services";
constexpr std::int64_t threeDays = 259'200;

// The last string is the one being filled, and a separator starts another only if it has text. So
// "ab, cd" gives "ab" and "cd", and the empty string that "ab," leaves at the end is removed.
std::vector<std::string> keysOf(const std::string& service) {
    std::vector<std::string> keys(1);
    for (const char character : VQSettingGet(domain, service + "Keys", {})) {
        if (!VQIsSpaceOrControl(character) && character != ',')
            keys.back() += character;
        else if (!keys.back().empty())
            keys.emplace_back();
    }
    if (keys.back().empty()) keys.pop_back();
    return keys;
}

} // namespace

namespace lorimel {

std::string addressOf(const OnlineService& service) {
    std::string address(VQStrTrim(VQSettingGet(domain, service.name, service.usualAddress)));
    while (address.ends_with('/')) address.pop_back();
    // An empty address stays empty, so that callers can test for it.
    if (address.empty() || address.find("://") != address.npos) return address;
    return "https://" + address;
}

VQNetworkPacing& queueOf(const OnlineService& service) {
    return VQNetworkPacing::ofHost(addressOf(service), service.intervalMs);
}

std::string userAgent() {
    const std::string own = VQSettingGet(domain, "UserAgent", {});
    if (!own.empty()) return own;
    return VQBaseAppInfoGetAppName() + '/' + VQBaseAppInfoGetAppVersion() + " ( " +
           VQBaseAppInfoGetHomeURL() + " )";
}

} // namespace lorimel

std::string VQNetworkKeyPool::key() {
    const std::lock_guard lock(m_mutex);
    // Once chosen, the key stays in m_key and the settings are not read again. An empty list is
    // not remembered, so keys entered later are found.
    if (m_key) return *m_key;
    const std::vector<std::string> keys = keysOf(m_name);
    if (keys.empty()) return {};

    const std::int64_t now = Clock::now().toSecsSinceEpoch();
    const std::int64_t chosen =
        VQNumberAtStart<std::int64_t>(VQSettingGet("VQTagLibNetworkKeyTime", m_name, {}));
    std::int32_t index = VQSettingGetInt("VQTagLibNetworkKeyIndex", m_name, -1);
    // Draws anew when the stored choice is absent, too old or beyond the list: index 2 no longer
    // fits once two keys are left. The time is written only here, so the three days count from the
    // draw and not from the last use.
    if (chosen <= 0 || now - chosen > threeDays || index < 0 || std::size_t(index) >= keys.size()) {
        index = QRandomGenerator::global()->bounded(std::int32_t(keys.size()));
        VQSettingSet("VQTagLibNetworkKeyTime", m_name, std::to_string(now));
        VQSettingSetInt("VQTagLibNetworkKeyIndex", m_name, index);
    }
    m_key = keys[std::size_t(index)];
    return *m_key;
}
