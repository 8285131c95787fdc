#include "net/Pacing.h"

#include <algorithm>
#include <chrono>
#include <map>
#include <tuple>

#include "files/Url.h"
#include "platform/Clock.h"

namespace lorimel {

namespace {

constexpr int stopTestMs = 100;
constexpr std::uint32_t shortestWaitMs = 10;

struct Queues {
    std::mutex mutex;
    std::map<std::tuple<std::string, int, std::string>, VQNetworkPacing> byHost;
};
Queues& queues() {
    static auto* const all = new Queues;
    return *all;
}

} // namespace

VQNetworkPacing& VQNetworkPacing::ofHost(std::string_view url, std::uint32_t minIntervalMs,
                                         const std::string& serviceName) {
    const VQURLParts parts = VQURLPartsFromText(url);
    const std::lock_guard lock(queues().mutex);
    const auto [place, isNew] =
        queues().byHost.try_emplace(std::tuple(asLowerCase(parts.host), parts.port, serviceName));
    VQNetworkPacing& pacing = place->second;
    if (isNew) pacing.m_name = serviceName.empty() ? parts.host : serviceName;
    if (minIntervalMs > pacing.m_minIntervalMs) pacing.m_minIntervalMs = minIntervalMs;
    return pacing;
}

void VQNetworkPacing::beginLookup(bool isOnline) {
    s_isOnline = isOnline;
    const std::lock_guard lock(queues().mutex);
    for (auto& [host, queue] : queues().byHost) {
        queue.m_failures = 0;
        queue.m_hasAnswered = false;
        queue.m_silentMs = 0;
    }
}

VQNetworkPacing::Turn::Turn(VQNetworkPacing& pacing, VQProcessInterface& process)
    : m_pacing(pacing), m_isTaken(pacing.take(process)) {}

VQNetworkPacing::Turn::~Turn() {
    if (m_isTaken) m_pacing.release();
}

bool VQNetworkPacing::take(VQProcessInterface& process) {
    const std::thread::id self = std::this_thread::get_id();
    std::unique_lock lock(m_mutex);
    if (m_queue.empty() || m_queue.front() != self) m_queue.push_back(self);
    while (m_queue.front() != self) {
        m_changed.wait_for(lock, std::chrono::milliseconds(stopTestMs));
        lock.unlock();
        const bool isStopped = process.isStopRequested();
        lock.lock();
        if (!isStopped) continue;
        m_queue.erase(std::find(m_queue.begin(), m_queue.end(), self));
        m_changed.notify_all();
        return false;
    }
    ++m_depth;
    return true;
}

void VQNetworkPacing::release() {
    const std::lock_guard lock(m_mutex);
    if (--m_depth > 0) return;
    m_queue.pop_front();
    m_changed.notify_all();
}

bool VQNetworkPacing::wait(VQProcessInterface& process) const {
    if (isLeftAlone()) return false;
    const std::int64_t pauseMs = std::max(m_minIntervalMs.load(), m_askedPauseMs.load());
    const std::int64_t left = m_lastRequestMs < 0 ? 0 : m_lastRequestMs + pauseMs - Clock::monotonicMs();
    return left < shortestWaitMs || waitForService(process, m_name, left);
}

void VQNetworkPacing::markRequest() {
    m_lastRequestMs = Clock::monotonicMs();
}

void VQNetworkPacing::markAnswer(long responseCode, long retryAfterSeconds) {
    if (responseCode > 0) m_hasAnswered = true;
    const bool isBusy = responseCode == 429 || responseCode == 503;
    m_askedPauseMs = isBusy ? std::uint32_t(std::clamp(retryAfterSeconds, 0L, 3'600L) * 1'000) : 0;
    m_silentMs += m_askedPauseMs;
}

bool waitForService(VQProcessInterface& process, const std::string& name, std::int64_t ms) {
    constexpr std::int64_t second = 1'000, longEnoughToTell = 2 * second;
    if (ms < longEnoughToTell) return process.wait(std::uint32_t(ms)) == VQWaitResult::Done;
    for (; ms > 0; ms -= second) {
        process.messageFormat(Message_Waiting, "Waiting for %s, %i s", name.c_str(),
                              int((ms + second - 1) / second));
        if (process.wait(std::uint32_t(std::min(ms, second))) == VQWaitResult::Stopped) return false;
    }
    process.setMessage({}, Message_Waiting);
    return true;
}

bool VQNetworkRetryWait(VQProcessInterface& process, const std::string& name, int attempt) {
    constexpr int firstMs = 3'000, stepMs = 2'000;
    return waitForService(process, name, firstMs + attempt * stepMs);
}

} // namespace lorimel
