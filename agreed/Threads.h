#pragma once

#include <pthread.h>

#include <atomic>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <optional>
#include <utility>
#include <vector>

#include "jobs/ProcessInterface.h"

namespace lorimel {

// A thread with work of its own. Start, Join and the destructor belong to the owner's thread.
class VQThread {
  public:
    VQThread() = default;
    VQThread(const VQThread&) = delete;
    VQThread& operator=(const VQThread&) = delete;
    // Every class that is no longer abstract calls StopAndJoin first thing in its own destructor: here the
    // members that Run works on are gone.
    virtual ~VQThread();

    // False when it runs already or there is no thread to be had.
    bool Start();
    // Asks the work to end; Run looks at IsStopRequested between its steps.
    void Stop() { m_stopRequested = true; }
    bool Join();
    void StopAndJoin();

    bool IsRunning() const { return m_running; }
    bool IsStopRequested() const { return m_stopRequested; }

    // At least 8,192 bytes, in whole pages; counts from the next start.
    void SetStackSize(std::size_t size);

  protected:
    // An exception ends the thread quietly.
    virtual void Run() = 0;

  private:
    static void* ThreadEntry(void* thread);

    std::optional<pthread_t> m_thread;
    std::atomic<bool> m_stopRequested = false, m_running = false;
    std::size_t m_stackSize = 0;
};

// Runs a function object.
template <typename Function>
class VQThreadGenT final : public VQThread {
  public:
    explicit VQThreadGenT(Function function) : m_function(std::move(function)) {}
    ~VQThreadGenT() override { StopAndJoin(); }

  protected:
    void Run() override { m_function(); }

  private:
    Function m_function;
};

// What is left of the calling thread's stack.
std::size_t VQThreadStackRemaining();

// Runs the function on a thread with that much stack (0: the usual) and waits for it. False when it did not
// run to its end.
bool VQThreadLiteRunProcT(std::size_t stackSize, const std::function<void()>& function);

using VQDescriptorSet = std::vector<int>;

class VQDescriptorWaiter {
  public:
    // Whether one of the descriptors can be read within that many milliseconds.
    static bool select(const VQDescriptorSet& descriptors, std::uint32_t ms);
    bool wait(std::uint32_t ms) const { return select({m_descriptor}, ms); }

  protected:
    int m_descriptor = -1;
};

// Once notified, every wait returns at once.
class VQPipeEvent : public VQDescriptorWaiter {
  public:
    VQPipeEvent();
    ~VQPipeEvent();
    VQPipeEvent(const VQPipeEvent&) = delete;
    VQPipeEvent& operator=(const VQPipeEvent&) = delete;

    void notify();
};

// False when the job was stopped.
bool VQProcessWaitCancellable(VQProcessInterface& process, int ms);

// Ends when the event comes, when the time is over, and within 300 ms of a stop.
VQWaitResult wait(VQProcessInterface& process, const VQPipeEvent& event, std::uint32_t ms);

} // namespace lorimel
