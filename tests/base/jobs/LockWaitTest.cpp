/*
 * Checks that waiting for a taken mutex shows a status again and again until the job is stopped,
 * and that a free one is taken without any. The test holds the mutex itself and lets another
 * thread ask for it.
 */
#include "jobs/LockWait.h"

#include <gmock/gmock.h>

#include <future>
#include <string>
#include <vector>

#include "jobs/ProcessInterface.h"

using namespace lorimel;

namespace {

using testing::Each;

// Stops when it was told three times that the job waits.
class Impatient : public VQProcessInterfaceStd {
  public:
    // Clearing statuses makes the job willing to go on again.
    bool isStopRequested() override { return statuses.size() == 3; }
    void setStatus(std::string_view text) override { statuses.emplace_back(text); }

    std::vector<std::string> statuses;
};

bool tryFromAnotherThread(VQMutex& mutex, VQProcessInterface& process, int sliceMs = 1) {
    // Another thread is needed because the mutex lets its holder in again at once. get waits for
    // that thread, so statuses needs no lock.
    return std::async(std::launch::async,
                      [&] {
                          std::unique_lock lock(mutex, std::defer_lock);
                          return VQLockWaitWithStatus(process, lock, sliceMs);
                      })
        .get();
}

} // namespace

TEST(VQLockWaitWithStatus, ShowsThatItWaitsUntilItIsStopped) {
    VQMutex mutex;
    std::unique_lock held(mutex, std::defer_lock);
    Impatient process;
    ASSERT_TRUE(VQLockWaitWithStatus(process, held));
    EXPECT_TRUE(process.statuses.empty());

    EXPECT_FALSE(tryFromAnotherThread(mutex, process));
    EXPECT_EQ(process.statuses.size(), 3u);
    EXPECT_THAT(process.statuses, Each("W:"));

    process.statuses.clear();
    // With a negative slice it gives up at once, without a status.
    EXPECT_FALSE(tryFromAnotherThread(mutex, process, -1));
    EXPECT_TRUE(process.statuses.empty());

    held.unlock();
    EXPECT_TRUE(tryFromAnotherThread(mutex, process));
    EXPECT_EQ(mutex.owner(), pthread_t(0)) << "held longer than its lock";
}
