#pragma once

#include <pthread.h>

#include <atomic>
#include <mutex>

namespace lorimel {

// A recursive lock that tells whether somebody holds it. Take it with std::lock_guard.
//
// A process-wide one is a plain static object: it is there before any code runs and is never destroyed, so
// that threads may use it to the very end.
class VQMutex {
  public:
    constexpr VQMutex() = default;
    VQMutex(const VQMutex&) = delete;
    VQMutex& operator=(const VQMutex&) = delete;

    void lock();
    void unlock();
    bool try_lock();

    // The thread that locked it last, 0 after any unlock. A hint: it may be outdated at once.
    pthread_t owner() const { return m_owner.load(std::memory_order_relaxed); }

  private:
    std::recursive_mutex m_mutex;
    std::atomic<pthread_t> m_owner = 0;
};

} // namespace lorimel
