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
constexpr std::uint32_t firstBusyMs = 2'000, longestBusyMs = 60'000;
constexpr long longestRetryAfter = 86'400; // seconds

} // namespace

VQNetworkPacing& VQNetworkPacing::ofHost(std::string_view url, std::uint32_t minIntervalMs,
                                         const std::string& serviceName) {
    static std::mutex mutex;
    static auto* const all = new std::map<std::tuple<std::string, int, std::string>, VQNetworkPacing>;
    const VQURLParts parts = VQURLPartsFromText(url);
    const std::lock_guard lock(mutex);
    const auto [place, isNew] =
        all->try_emplace(std::tuple(asLowerCase(parts.host), parts.port, serviceName));
    VQNetworkPacing& pacing = place->second;
    if (isNew) pacing.m_name = serviceName.empty() ? parts.host : serviceName;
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

std::uint32_t VQNetworkPacing::pauseMs() const {
    return std::max(m_minIntervalMs.load(), m_busyMs.load());
}

std::int64_t VQNetworkPacing::leftMs() const {
    return m_lastRequestMs < 0 ? 0 : m_lastRequestMs + pauseMs() - Clock::monotonicMs();
}

bool VQNetworkPacing::wait(VQProcessInterface& process) const {
    const std::int64_t left = leftMs();
    return left < shortestWaitMs || waitForService(process, m_name, left);
}

bool VQNetworkPacing::waitBeforeRedirect(VQProcessInterface& process) const {
    return process.wait(m_minIntervalMs) == VQWaitResult::Done;
}

void VQNetworkPacing::markRequest() {
    m_lastRequestMs = Clock::monotonicMs();
}

void VQNetworkPacing::markAnswer(long responseCode, long retryAfterSeconds) {
    if (responseCode != 429 && responseCode != 503) {
        if (responseCode != 0) m_busyMs = 0;
        return;
    }
    const auto askedMs = std::uint32_t(std::clamp(retryAfterSeconds, 0L, longestRetryAfter) * 1'000);
    m_busyMs = std::max(std::clamp(2 * std::min(m_busyMs.load(), longestBusyMs), firstBusyMs, longestBusyMs),
                        askedMs);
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
