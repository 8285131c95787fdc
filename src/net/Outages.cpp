/*
 * Keeps count of failures in a row for each service, so that callers can leave a failing one alone
 * for a while. They report each outcome with markOutcome and ask isOut; the mutex guards the
 * shared map.
 */
#include "net/Outages.h"

#include <map>
#include <mutex>

#include "core/Library.h"
#include "platform/Clock.h"

namespace lorimel {

namespace {

struct Outage {
    int failures = 0;
    std::int64_t untilMs = 0;
    std::string failure;
};

struct Outages {
    std::mutex mutex;
    std::map<std::string, Outage> byService;
};
Outages& outages() {
    // Never deleted, so that it can still be used while other statics are destroyed.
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

// An empty failure means success and clears the count. Failures one and two set no rest, the third
// sets one of 300,000 ms, five minutes. The count outlasts the rest, so a fourth failure starts
// another at once.
void markOutcome(const OnlineService& service, const std::string& failure) {
    constexpr int mostFailures = 3;
    constexpr std::int64_t restMs = 300'000;
    const std::lock_guard lock(outages().mutex);
    Outage& outage = outages().byService[keyOf(service)];
    const int failures = failure.empty() ? 0 : outage.failures + 1;
    outage = {failures, failures < mostFailures ? 0 : Clock::monotonicMs() + restMs, failure};
}

} // namespace lorimel
