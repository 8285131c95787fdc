#pragma once

#include <algorithm>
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
// order in which they came, with a pause in between. Who does not answer is left alone until the next lookup
// begins; else thousands of songs would wait for the same host, one after the other.
class VQNetworkPacing {
  public:
    explicit VQNetworkPacing(std::uint32_t minIntervalMs = 0) : m_minIntervalMs(minIntervalMs) {}

    // The queue of the URL's host, made when it is first asked for. It keeps the longest interval it was
    // ever asked for. A service has its own queue also where it shares a host with others.
    static VQNetworkPacing& ofHost(std::string_view url, std::uint32_t minIntervalMs = 0,
                                   const std::string& serviceName = {});

    // Gives all hosts another chance, and none without a network.
    static void beginLookup(bool isOnline = true);
    bool isLeftAlone() const { return !s_isOnline || m_failures >= mostFailures || timeLeftMs() < 0; }
    void leaveAlone() { m_failures = mostFailures; }

    // How long who is asked now may keep silent.
    std::int64_t patienceMs() const { return std::max(shortestPatienceMs, timeLeftMs()); }
    static constexpr std::int64_t shortestPatienceMs = 30'000;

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

    // These belong to who has the turn. False when the job was stopped or the host is left alone.
    bool wait(VQProcessInterface& process) const;
    void waitBeforeRedirect(VQProcessInterface& process) const { process.wait(m_minIntervalMs); }
    void markRequest();
    void markSilence(std::int64_t ms) { m_silentMs += ms; }
    void endSilence() { m_silentMs = 0; }
    void markFailures(int tries) { m_failures += tries; }
    void markSuccess() { m_failures = 0; }
    // Without a code no whole answer has come. A busy host gets the pause that it asks for, as a part of its
    // silence.
    void markAnswer(long responseCode, long retryAfterSeconds = 0);

    const std::string& name() const { return m_name; } // of the service or the host

  private:
    bool take(VQProcessInterface& process);
    void release();

    // Not much before its first answer to a lookup.
    std::int64_t timeLeftMs() const { return (m_hasAnswered ? 150'000 : shortestPatienceMs) - m_silentMs; }

    std::mutex m_mutex;
    std::condition_variable m_changed;
    std::deque<std::thread::id> m_queue; // in front: who has the turn
    int m_depth = 0;

    static constexpr int mostFailures = 10; // tries in a row: several requests with all of their attempts
    static inline std::atomic<bool> s_isOnline = true;

    std::atomic<std::uint32_t> m_minIntervalMs;
    std::atomic<std::uint32_t> m_askedPauseMs = 0;
    std::int64_t m_lastRequestMs = -1; // never
    std::atomic<int> m_failures = 0;
    std::atomic<bool> m_hasAnswered = false;
    std::atomic<std::int64_t> m_silentMs = 0; // while somebody waited, since a request was done
    std::string m_name;
};

// They tell for whom the job waits, and how long. False when it was stopped.
bool waitForService(VQProcessInterface& process, const std::string& name, std::int64_t ms);
bool VQNetworkRetryWait(VQProcessInterface& process, const std::string& name, int attempt);

} // namespace lorimel
