/*
 * Gets the settings of the online services from the configuration server and keeps them for the
 * rest of the run. The public functions read them through settingsFor(), which sends the request
 * when there is no result yet or the server's address has changed, and otherwise returns a copy of
 * the kept one. The calling job is passed along, so that stopping it ends both the wait for the
 * lock and the request. For the hosts, an address that differs from the usual one bypasses all
 * this.
 */
#include "appinfo/ServiceSettings.h"

#include <QUuid>
#include <algorithm>

#include "appinfo/MakerServer.h"
#include "files/Settings.h"
#include "jobs/LockWait.h"
#include "net/HttpRequest.h"
#include "platform/AppInfo.h"
#include "text/Characters.h"
#include "text/KeyValues.h"
#include "text/TextLines.h"

namespace lorimel {

namespace {

constexpr int mostHosts = 128, withoutLimit = 0xFFFFFF;

struct ServiceSettings {
    std::vector<VQMusicBrainzHostEntry> hosts;
    bool compresses = false;
    std::string acoustIDKey, acoustIDKey2;
    int acoustIDInterval = 400, acoustIDInterval2 = 500;
};

// Tells one installation from another, and nothing else.
std::string installationId() {
    constexpr char domain[] = "VQBaseAppInfoSetting", key[] = "InstallationId";
    std::string id = VQSettingGet(domain, key, {});
    // Made at the first request and stored, so that later ones send the same id.
    if (id.empty()) {
        id = QUuid::createUuid().toString(QUuid::WithoutBraces).toStdString();
        VQSettingSet(domain, key, id);
    }
    return id;
}

std::string textOf(const VQKeyValueList& pairs, std::string_view key) {
    const VQKeyValueEntry* entry = pairs.Find(key);
    return entry ? entry->value : std::string();
}

int numberOf(std::string_view text, int fallback) {
    const int number = numberAtStart(text);
    return number > 0 ? number : fallback;
}

// "host:port:interval:maximum"; the last two may be missing.
void addHost(std::vector<VQMusicBrainzHostEntry>& hosts, const std::string& text, int usualInterval) {
    if (text.empty() || text.starts_with('#')) return;
    std::vector<std::string> parts;
    VQTextForEachLine(text, ':', LineBlanks::Trim, [&](std::string_view part) {
        parts.emplace_back(part);
        return true;
    });
    // Guarantees that the four indices below exist; missing parts are empty and get their
    // fallbacks, and parts after the fourth are ignored.
    parts.resize(std::max<std::size_t>(parts.size(), 4));
    const int port = numberAtStart(parts[1]);
    if (parts[0].empty() || port <= 0 || port > 0xFFFF) return;
    const std::string address = port == 443  ? "https://" + parts[0]
                                : port == 80 ? "http://" + parts[0]
                                             : "http://" + parts[0] + ':' + std::to_string(port);
    hosts.push_back({address, numberOf(parts[2], usualInterval), numberOf(parts[3], withoutLimit)});
}

ServiceSettings settingsFrom(const VQKeyValueList& pairs) {
    ServiceSettings settings;
    // The limit of 10,000 holds for the common interval only: "mbd" with 20000 gives 10,000, while
    // an interval in a host's own entry is taken as it is.
    const int usualInterval = std::min(numberOf(textOf(pairs, "mbd"), int(musicBrainz.intervalMs)), 10'000);
    // Looks at "mbh0" to "mbh127". A gap in the numbers does no harm, since addHost() skips an
    // empty text.
    for (int i = 0; i < mostHosts; ++i)
        addHost(settings.hosts, textOf(pairs, "mbh" + std::to_string(i)), usualInterval);
    const std::string compresses = textOf(pairs, "mbgz");
    settings.compresses = numberAtStart(compresses) != 0 || equalsIgnoringCase(compresses, "true") ||
                          equalsIgnoringCase(compresses, "yes");
    settings.acoustIDKey = textOf(pairs, "apk");
    settings.acoustIDKey2 = textOf(pairs, "afk");
    settings.acoustIDInterval = numberOf(textOf(pairs, "apd"), settings.acoustIDInterval);
    settings.acoustIDInterval2 = numberOf(textOf(pairs, "afd"), settings.acoustIDInterval2);
    return settings;
}

VQKeyValueText request(VQProcessInterface& process) {
    VQKeyValueText pairs('=', '\n');
    const std::string url = configurationUrl(bundleIdentifier);
    // Tested before the address is put together, so no installation id is made when there is no
    // server to send it to.
    if (url.empty()) return pairs;
    // The parameters are joined with "&", so configurationUrl() must give an address that already
    // has a query.
    VQTagLibNetworkRequest request{.url = url +
                                          "&appver=" + VQCurlEscapeString(VQBaseAppInfoGetAppVersion()) +
                                          "&asrid=" + installationId()};
    request.cancelTest = [&process] { return process.isStopRequested(); };
    // After a failure the pairs stay empty, and settingsFrom() turns them into the usual values.
    if (VQTagLibNetworkHTTPPerform(request)) pairs.Parse(request.body);
    return pairs;
}

ServiceSettings settingsFor(VQProcessInterface& process) {
    static constinit VQMutex mutex;
    static auto* const shared = new std::optional<ServiceSettings>;
    static auto* const askedAddress = new std::string;
    std::unique_lock lock(mutex, std::defer_lock);
    // The lock is held during the request, so that jobs starting together share one request
    // instead of each sending its own.
    if (!VQLockWaitWithStatus(process, lock)) return {};
    const std::string address = addressOf(configurationServer);
    if (!*shared || *askedAddress != address) {
        const ServiceSettings loaded = settingsFrom(request(process));
        // A stopped request may have ended early, so its result is not kept and the next job asks
        // again. A request that failed without a stop is kept as the usual values and not repeated
        // for the same address.
        if (process.isStopRequested()) return {};
        *shared = loaded;
        *askedAddress = address;
    }
    return **shared;
}

} // namespace

std::vector<VQMusicBrainzHostEntry> VQBaseAppInfoNetworkMusicBrainzHosts(VQProcessInterface& process) {
    const std::string address = addressOf(musicBrainz);
    if (address.empty()) return {};
    if (address == musicBrainz.usualAddress)
        if (auto hosts = settingsFor(process).hosts; !hosts.empty()) return hosts;
    // Also reached when the server named no usable host or the job was stopped.
    return {{address, int(musicBrainz.intervalMs), withoutLimit}};
}

bool VQBaseAppInfoNetworkMusicBrainzGzip(VQProcessInterface& process) {
    return settingsFor(process).compresses;
}

std::string VQBaseAppInfoNetworkAcoustIDKey(VQProcessInterface& process) {
    return settingsFor(process).acoustIDKey;
}

std::string VQBaseAppInfoNetworkAcoustIDKey2(VQProcessInterface& process) {
    return settingsFor(process).acoustIDKey2;
}

int VQBaseAppInfoNetworkAcoustIDInterval(VQProcessInterface& process) {
    return settingsFor(process).acoustIDInterval;
}

int VQBaseAppInfoNetworkAcoustIDInterval2(VQProcessInterface& process) {
    return settingsFor(process).acoustIDInterval2;
}

} // namespace lorimel
