#include "net/Pacing.h"

#include <algorithm>
#include <chrono>
#include <map>

#include "files/Url.h"
#include "platform/Clock.h"

namespace lorimel {

namespace {

constexpr int stopTestMs = 100;
constexpr std::uint32_t shortestWaitMs = 10;
constexpr std::uint32_t firstBusyMs = 2'000, longestBusyMs = 60'000, longestRetryAfterMs = 300'000;

} // namespace

VQNetworkPacing& VQNetworkPacing::ofHost(std::string_view url, std::uint32_t minIntervalMs) {
    static std::mutex mutex;
    static auto* const all = new std::map<std::pair<std::string, int>, VQNetworkPacing>;
    const VQURLParts parts = VQURLPartsFromText(url);
    const std::lock_guard lock(mutex);
    VQNetworkPacing& pacing = (*all)[{asLowerCase(parts.host), parts.port}];
    if (minIntervalMs > pacing.m_minIntervalMs) pacing.m_minIntervalMs = minIntervalMs;
    return pacing;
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

std::uint32_t VQNetworkPacing::intervalMs() const {
    return std::max(m_minIntervalMs.load(), m_busyMs);
}

bool VQNetworkPacing::wait(VQProcessInterface& process) const {
    if (m_lastRequestMs < 0) return true;
    const std::int64_t left = m_lastRequestMs + intervalMs() - Clock::monotonicMs();
    return left < shortestWaitMs || VQProcessWaitCancellable(process, int(left));
}

void VQNetworkPacing::markRequest() {
    m_lastRequestMs = Clock::monotonicMs();
}

void VQNetworkPacing::markAnswer(long responseCode, long retryAfterSeconds) {
    if (responseCode != 429 && responseCode != 503) {
        if (responseCode != 0) m_busyMs = 0;
        return;
    }
    const auto askedMs = std::uint32_t(std::clamp<long>(retryAfterSeconds, 0, longestRetryAfterMs / 1'000));
    m_busyMs = std::max(std::clamp(2 * m_busyMs, firstBusyMs, longestBusyMs), askedMs * 1'000);
}

bool VQProcessWaitCancellable(VQProcessInterface& process, int ms) {
    for (; ms > 0; ms -= stopTestMs) {
        if (process.isStopRequested()) return false;
        Clock::sleep(stopTestMs);
    }
    return true;
}

bool VQNetworkRetryWait(VQProcessInterface& process, int attempt, int baseMs, int stepMs) {
    process.setMessage("Could not make request, retrying again...", Message_Main);
    return VQProcessWaitCancellable(process, baseMs + attempt * stepMs);
}

} // namespace lorimel
