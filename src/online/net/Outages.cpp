#include "net/Outages.h"

#include <map>
#include <mutex>

#include "platform/Clock.h"
#include "platform/Library.h"

namespace lorimel {

namespace {

struct Outage {
    std::string failure;
    std::int64_t sinceMs = 0;
    bool isOut = false;
};

struct Outages {
    std::mutex mutex;
    std::map<std::string, Outage> byService;
};
Outages& outages() {
    static auto* const all = new Outages;
    return *all;
}

// Another address may do better.
std::string keyOf(const OnlineService& service) {
    return service.name + addressOf(service);
}

const LibraryCache cache(forgetOutages);

} // namespace

void forgetOutages() {
    const std::lock_guard lock(outages().mutex);
    outages().byService.clear();
}

bool isOut(const OnlineService& service) {
    const std::lock_guard lock(outages().mutex);
    return outages().byService[keyOf(service)].isOut;
}

std::string failureOf(const OnlineService& service) {
    const std::lock_guard lock(outages().mutex);
    return outages().byService[keyOf(service)].failure;
}

void markFailure(const OnlineService& service, const ServiceFailure& failure) {
    const std::int64_t now = Clock::monotonicMs();
    const std::lock_guard lock(outages().mutex);
    Outage& outage = outages().byService[keyOf(service)];
    if (outage.failure.empty()) outage.sinceMs = now - failure.tookMs;
    outage.failure = failure.reason;
    outage.isOut |= failure.isFinal || now + failure.pauseMs - outage.sinceMs >= patienceMs;
}

void markAnswer(const OnlineService& service) {
    const std::lock_guard lock(outages().mutex);
    outages().byService.erase(keyOf(service));
}

} // namespace lorimel
