#include "net/Outages.h"

#include <map>
#include <mutex>

#include "platform/Library.h"
#include "platform/Clock.h"

namespace lorimel {

namespace {

struct Outage {
    int failures = 0; // in a row
    std::int64_t sinceMs = 0, untilMs = 0;
    std::string failure;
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
    return Clock::monotonicMs() < outages().byService[keyOf(service)].untilMs;
}

std::string failureOf(const OnlineService& service) {
    const std::lock_guard lock(outages().mutex);
    return outages().byService[keyOf(service)].failure;
}

void markOutcome(const OnlineService& service, const std::string& failure) {
    constexpr int mostFailures = 3;
    constexpr std::int64_t patienceMs = 20'000, restMs = 300'000;
    const std::int64_t now = Clock::monotonicMs();
    const std::lock_guard lock(outages().mutex);
    Outage& outage = outages().byService[keyOf(service)];
    if (failure.empty()) {
        outage = {};
        return;
    }
    if (outage.failures++ == 0) outage.sinceMs = now;
    const bool isOut = outage.failures >= mostFailures && now - outage.sinceMs >= patienceMs;
    outage.untilMs = isOut ? now + restMs : 0;
    outage.failure = failure;
}

} // namespace lorimel
