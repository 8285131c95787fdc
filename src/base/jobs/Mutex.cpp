/*
 * Notes the owner beside a recursive mutex. It is written only while the mutex is held, so a
 * thread that unlocks cannot wipe out the entry of the next owner.
 */
#include "jobs/Mutex.h"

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

} // namespace lorimel
