#pragma once

#include <atomic>
#include <condition_variable>
#include <cstdint>
#include <deque>
#include <mutex>
#include <string>
#include <string_view>
#include <thread>

#include "jobs/ProcessInterface.h"

namespace lorimel {

// The queue in front of one host, shared by the whole program: its requests are made one at a time, in the
// order in which they came, with a pause in between. A host that says it is busy gets longer and longer ones.
class VQNetworkPacing {
  public:
    explicit VQNetworkPacing(std::uint32_t minIntervalMs = 0) : m_minIntervalMs(minIntervalMs) {}

    // The queue of the URL's host, made when it is first asked for. It keeps the longest interval it was
    // ever asked for.
    static VQNetworkPacing& ofHost(std::string_view url, std::uint32_t minIntervalMs = 0);

    // Stands in the queue until it is this thread's turn, and keeps the turn while it exists. A thread that
    // has the turn gets it again at once. Without a turn the job was stopped.
    class Turn {
      public:
        Turn(VQNetworkPacing& pacing, VQProcessInterface& process);
        ~Turn();
        Turn(const Turn&) = delete;
        Turn& operator=(const Turn&) = delete;
        explicit operator bool() const { return m_isTaken; }

      private:
        VQNetworkPacing& m_pacing;
        bool m_isTaken;
    };

    // These belong to who has the turn. `wait` answers false when the job was stopped.
    bool wait(VQProcessInterface& process) const;
    void markRequest();
    // Lengthens the pauses after "too many requests" and "unavailable", else ends what was lengthened.
    void markAnswer(long responseCode, long retryAfterSeconds = 0);

  private:
    bool take(VQProcessInterface& process);
    void release();

    std::uint32_t intervalMs() const;

    std::mutex m_mutex;
    std::condition_variable m_changed;
    std::deque<std::thread::id> m_queue; // in front: who has the turn
    int m_depth = 0;

    std::atomic<std::uint32_t> m_minIntervalMs;
    std::uint32_t m_busyMs = 0;
    std::int64_t m_lastRequestMs = -1; // never
};

// Both answer false when the job was stopped. The second says that it is going to try again.
bool VQProcessWaitCancellable(VQProcessInterface& process, int ms);
bool VQNetworkRetryWait(VQProcessInterface& process, int attempt, int baseMs = 3'000, int stepMs = 2'000);

} // namespace lorimel
