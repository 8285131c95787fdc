/*
 * Runs work on POSIX threads and lets callers wait for descriptors, events and jobs. Stopping is
 * cooperative: Stop sets an atomic flag that Run has to look at, and Join then waits for the end.
 * VQPipeEvent wraps an eventfd whose readiness VQDescriptorWaiter polls, and the wait for a
 * process combines such an event with regular looks at the job's stop request.
 */
#include "agreed/Threads.h"

#include <poll.h>
#include <sys/eventfd.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <chrono>
#include <climits>

namespace lorimel {

VQThread::~VQThread() {
    StopAndJoin();
}

bool VQThread::Start() {
    if (IsRunning()) return false;
    Join(); // an earlier run that still sets its last flags
    m_stopRequested = false;
    // Set before the thread exists: a short Run could otherwise finish and clear the flag first,
    // and the thread would then count as running for good.
    m_running = true;

    pthread_attr_t attributes;
    pthread_attr_init(&attributes);
    if (m_stackSize > 0) pthread_attr_setstacksize(&attributes, m_stackSize);
    pthread_t thread;
    if (pthread_create(&thread, &attributes, ThreadEntry, this) == 0)
        m_thread = thread;
    else
        m_running = false;
    pthread_attr_destroy(&attributes);
    return m_thread.has_value();
}

void* VQThread::ThreadEntry(void* thread) {
    auto& self = *static_cast<VQThread*>(thread);
    try {
        self.Run();
    } catch (...) {
    }
    // m_running is cleared last, since it lets Start begin anew. The pthread still has to be
    // joined after that.
    self.m_stopRequested = true;
    self.m_running = false;
    return nullptr;
}

bool VQThread::Join() {
    if (!m_thread) return false;
    pthread_join(*m_thread, nullptr);
    m_thread.reset();
    return true;
}

void VQThread::StopAndJoin() {
    Stop();
    Join();
}

void VQThread::SetStackSize(std::size_t size) {
    constexpr std::size_t smallest = 8192, page = 4096;
    // Rounds up to whole pages: 10,000 becomes (10,000 + 4,095) / 4,096 = 3 pages, which is 12,288
    // bytes.
    m_stackSize = (std::max(size, smallest) + page - 1) / page * page;
}

std::size_t VQThreadStackRemaining() {
    // The lowest address of the stack, looked up once per thread. The stack grows down towards it,
    // so the distance from the current frame is what is left.
    thread_local const char* const end = [] {
        pthread_attr_t attributes;
        void* address = nullptr;
        std::size_t size = 0;
        if (pthread_getattr_np(pthread_self(), &attributes) == 0) {
            pthread_attr_getstack(&attributes, &address, &size);
            pthread_attr_destroy(&attributes);
        }
        return static_cast<const char*>(address);
    }();
    return static_cast<const char*>(__builtin_frame_address(0)) - end;
}

bool VQThreadLiteRunProcT(std::size_t stackSize, const std::function<void()>& function) {
    bool ran = false;
    VQThreadGenT thread([&] {
        // Refuses to run when the thread did not get the stack asked for: for 100,000 bytes more
        // than 90,000 must be left.
        if (stackSize > 0 && VQThreadStackRemaining() <= stackSize / 10 * 9) return;
        function();
        ran = true;
    });
    if (stackSize > 0) thread.SetStackSize(stackSize);
    // The order matters: ran is read after Join, when the other thread can no longer write it. An
    // exception skips the assignment and leaves it false.
    return thread.Start() && thread.Join() && ran;
}

bool VQDescriptorWaiter::select(const VQDescriptorSet& descriptors, std::uint32_t ms) {
    using namespace std::chrono;
    std::vector<pollfd> polled;
    for (const int descriptor : descriptors) polled.push_back({descriptor, POLLIN, 0});
    const auto end = steady_clock::now() + milliseconds(ms);
    int count;
    do {
        // A signal restarts poll with the time that is left, not the full time. Rounding up keeps
        // a last fraction of a millisecond from becoming 0.
        const auto left = ceil<milliseconds>(end - steady_clock::now()).count();
        const int timeout = ms == waitForever ? -1 : int(std::clamp<std::int64_t>(left, 0, INT_MAX));
        count = poll(polled.data(), polled.size(), timeout);
    } while (count < 0 && errno == EINTR);
    return count > 0 && std::any_of(polled.begin(), polled.end(),
                                    [](const pollfd& entry) { return entry.revents & ~POLLNVAL; });
}

VQPipeEvent::VQPipeEvent() {
    m_descriptor = eventfd(0, EFD_NONBLOCK | EFD_CLOEXEC);
}

VQPipeEvent::~VQPipeEvent() {
    if (m_descriptor != -1) close(m_descriptor);
}

void VQPipeEvent::notify() {
    // Nothing here reads the counter back, so the descriptor stays readable for later waits.
    eventfd_write(m_descriptor, 1);
}

bool VQProcessWaitCancellable(VQProcessInterface& process, int ms) {
    // A negative time counts as 0; cast directly, -1 would become over 4 billion milliseconds.
    return process.wait(std::uint32_t(std::max(ms, 0))) == VQWaitResult::Done;
}

VQWaitResult wait(VQProcessInterface& process, const VQPipeEvent& event, std::uint32_t ms) {
    constexpr std::uint32_t slice = 300;
    while (!process.isStopRequested()) {
        const std::uint32_t step = std::min(ms, slice);
        // 700 ms are waited as 300, 300 and 100; the last slice equals what is left and ends the
        // loop. An event and the end of the time both give Done.
        if (event.wait(step) || step == ms)
            return process.isStopRequested() ? VQWaitResult::Stopped : VQWaitResult::Done;
        ms -= step;
    }
    return VQWaitResult::Stopped;
}

} // namespace lorimel
