#include "jobs/Mutex.h"

#include "platform/Clock.h"
#include "text/Streams.h"

namespace lorimel {

static_assert(std::is_trivially_destructible_v<VQMutex>);

void VQMutex::lock() {
    m_mutex.lock();
    m_owner.store(pthread_self(), std::memory_order_relaxed);
}

void VQMutex::unlock() {
    m_owner.store(0, std::memory_order_relaxed);
    m_mutex.unlock();
}

bool VQMutex::try_lock() {
    if (!m_mutex.try_lock()) return false;
    m_owner.store(pthread_self(), std::memory_order_relaxed);
    return true;
}

VQMutex& VQGlobalMutexAppInfo() {
    static constinit VQMutex mutex;
    return mutex;
}

std::uint32_t VQCounterNext() {
    static std::atomic<std::uint32_t> counter = 0;
    return ++counter;
}

std::string VQUniqueTimeNumber(std::int64_t time, std::uint32_t serial) {
    static std::atomic<std::uint32_t> counter = 0;
    if (time == 0) time = Clock::now().toSecsSinceEpoch();
    if (serial == 0) serial = ++counter;
    return VQStringAssignFormat("%010lld%02u", static_cast<long long>(time), serial % 99);
}

} // namespace lorimel
