/*
 * Checks threads, waiting on descriptors, events built on pipes, and calls on a stack of a chosen
 * size. Much of it is about timing: short sleeps and loops bring about moments that would
 * otherwise be rare, such as a start during the end of the last run. Several waits have no time
 * limit, so an error there shows as a test that hangs and not as a failed check.
 */
#include "agreed/Threads.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <signal.h>
#include <unistd.h>

#include <chrono>
#include <iostream>
#include <stdexcept>
#include <string>
#include <thread>

#include "files/FileHandle.h"
#include "jobs/Mutex.h"
#include "platform/Library.h"

using namespace std::chrono_literals;
using namespace lorimel;

namespace {

// Works on a member of its own until it is stopped.
class Worker : public VQThread {
  public:
    // Run uses m_text, which is destroyed before the base class destructor begins. The thread must
    // therefore be gone by the end of this body.
    ~Worker() override { StopAndJoin(); }

  protected:
    void Run() override {
        while (!IsStopRequested()) m_text += "x";
    }

  private:
    std::string m_text;
};

} // namespace

TEST(VQThread, GoesThroughItsStates) {
    Worker worker;
    // There is nothing to join before the first start.
    EXPECT_FALSE(worker.Join());
    ASSERT_TRUE(worker.Start());
    EXPECT_FALSE(worker.Start());
    EXPECT_TRUE(worker.IsRunning());
    worker.Stop();
    EXPECT_TRUE(worker.Join());
    EXPECT_FALSE(worker.IsRunning());
    // The request to stop outlasts the run, but it must not keep the next start from working.
    EXPECT_TRUE(worker.IsStopRequested());
    EXPECT_TRUE(worker.Start());
}

TEST(VQThread, AnExceptionEndsItQuietly) {
    // An exception that leaves the function of a plain std::thread ends the whole process; here
    // the thread just finishes and can be joined.
    VQThreadGenT thread([] { throw std::runtime_error("disk on fire"); });
    ASSERT_TRUE(thread.Start());
    EXPECT_TRUE(thread.Join());
    EXPECT_FALSE(thread.IsRunning());
}

// A thread that is still ending would stop the new run with its last flags.
TEST(VQThread, ANewRunBeginsWhenTheLastThreadIsGone) {
    // It is static because a local class cannot use the automatic variables of the function around
    // it.
    static std::atomic<int> ended = 0;
    struct Farewell {
        ~Farewell() {
            // This destructor runs after the thread's function has returned. The sleep stretches
            // that moment, so a run begun too early would read the old count.
            std::this_thread::sleep_for(20ms);
            ++ended;
        }
    };
    std::vector<int> endedBefore;
    VQThreadGenT thread([&] {
        thread_local Farewell farewell;
        endedBefore.push_back(ended);
    });
    // Start fails while the last run is still ending, so it is tried until it works. Run 0 then
    // sees 0 farewells, run 1 sees 1 and run 2 sees 2.
    for (int run = 0; run < 3; ++run)
        while (!thread.Start()) std::this_thread::yield();
    thread.Join();
    EXPECT_EQ(endedBefore, (std::vector{0, 1, 2}));
}

// The objects of the process outlive a thread that nobody stops.
TEST(VQThreadDeathTest, TheProgramQuitsWhileAThreadRuns) {
    // In this style the child process starts the test program afresh instead of going on from a
    // fork.
    testing::FLAGS_gtest_death_test_style = "threadsafe";
    const auto quit = [] {
        static VQMutex mutex;
        static std::atomic<int> rounds = 0;
        // The thread object is never deleted, so no destructor stops or joins it at exit.
        static auto* const thread = new VQThreadGenT([] {
            while (true) {
                const std::lock_guard lock(mutex);
                ++rounds;
            }
        });
        thread->Start();
        while (rounds < 1000) std::this_thread::yield();
        // After 1000 rounds the thread is surely in its loop, and it goes on taking the mutex
        // while the statics are torn down.
        std::exit(0);
    };
    EXPECT_EXIT(quit(), testing::ExitedWithCode(0), "");
}

TEST(VQDescriptorWaiter, WaitsForDescriptorsOfAnyNumber) {
    VQRaiseOpenFileLimit();
    int ends[2];
    ASSERT_EQ(pipe(ends), 0);
    // F_DUPFD gives the lowest free number from 2000 up, which the raised limit has to allow. It
    // lies beyond the 1024 descriptors that an fd_set usually holds.
    const VQFileHandle reader(ends[0]), high(fcntl(ends[0], F_DUPFD, 2'000));
    VQFileHandle writer(ends[1]);
    ASSERT_GE(high.descriptor(), 2'000);
    EXPECT_FALSE(VQDescriptorWaiter::select({high.descriptor()}, 0));
    writer.Write("x", 1);
    // The -1 is passed over and does not spoil the wait for the other descriptor.
    EXPECT_TRUE(VQDescriptorWaiter::select({-1, high.descriptor()}, waitForever));
    EXPECT_FALSE(VQDescriptorWaiter::select({}, 1));
}

// Or this test never ends.
TEST(VQDescriptorWaiter, SignalsNeitherEndNorProlongTheWait) {
    struct sigaction action = {}, before;
    // The handler does nothing, but without one SIGUSR1 would end the process.
    action.sa_handler = [](int) {};
    sigaction(SIGUSR1, &action, &before);
    VQPipeEvent event;
    std::atomic<bool> isOver = false;
    // The init capture is evaluated here, on the waiting thread, so the signals go to it and not
    // to the sender.
    std::thread sender([&, waiting = pthread_self()] {
        for (int count = 0; !isOver; ++count) {
            pthread_kill(waiting, SIGUSR1);
            std::this_thread::sleep_for(10ms);
            if (count == 10) event.notify();
        }
    });
    EXPECT_TRUE(event.wait(waitForever));
    // Signals still arrive every 10 ms. A wait that began its time anew after each of them would
    // never run out.
    EXPECT_FALSE(VQPipeEvent().wait(100));
    isOver = true;
    // The sender must be gone before the old handler comes back, or a late signal would meet that
    // one.
    sender.join();
    sigaction(SIGUSR1, &before, nullptr);
}

TEST(VQPipeEvent, StaysNotified) {
    VQPipeEvent event;
    EXPECT_FALSE(event.wait(0));
    event.notify();
    EXPECT_TRUE(event.wait(0));
    // Waiting does not use the notification up.
    EXPECT_TRUE(event.wait(waitForever));
}

TEST(VQPipeEvent, EndsTheWaitOfAJob) {
    VQPipeEvent event;
    VQProcessInterfaceStd nobody;
    // The result is Done when the time runs out as well as after a notification.
    EXPECT_EQ(wait(nobody, event, 1), VQWaitResult::Done);
    event.notify();
    EXPECT_EQ(wait(nobody, event, waitForever), VQWaitResult::Done) << "at once, or this test never ends";
}

TEST(Threads, RunsAFunctionOnALargeStack) {
    std::size_t stack = 0;
    EXPECT_TRUE(VQThreadLiteRunProcT(16'000'000, [&] { stack = VQThreadStackRemaining(); }));
    // At least 90 percent of the requested 16,000,000 bytes must still be free when the function
    // begins.
    EXPECT_GT(stack, 14'400'000);
    EXPECT_LT(stack, 17'000'000);
    EXPECT_TRUE(VQThreadLiteRunProcT(0, [] {}));
    EXPECT_FALSE(VQThreadLiteRunProcT(0, [] { throw std::runtime_error("half done"); }));
}
