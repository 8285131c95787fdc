/*
 * Measures how many threads a Disk lets read at once, and checks that FileWork reads its files on
 * other threads without losing or repeating any. Work may begin as soon as it is added; finish
 * tells the caller about each file that was read, and both finish and the destructor return only
 * when nobody reads any more. The lambdas here depend on that, because they refer to local
 * variables. Counters that several threads touch are atomic.
 */
#include "jobs/FileWork.h"

#include <gtest/gtest.h>

#include <QThread>
#include <atomic>
#include <fstream>
#include <stdexcept>
#include <thread>
#include <vector>

#include "jobs/Disk.h"
#include "jobs/Job.h"
#include "support/EventLoop.h"

using namespace lorimel;

namespace {

using namespace std::chrono_literals;

class StoppableJob : public VQProcessInterfaceStd {
  public:
    bool isStopRequested() override { return isStopped; }
    std::atomic<bool> isStopped = false;
};

// Answers everybody after the same time.
void askSlowDisk() {
    QThread::usleep(10'000);
}

void askMemory() {}

// Counts the threads that hold a turn at the same moment and returns the highest count. All 25
// threads take two turns each, with three requests per turn.
int mostAtOnce(const std::shared_ptr<Disk>& disk, void (*request)()) {
    constexpr int threads = 25, songs = 2;
    std::atomic<int> reading = 0, most = 0;
    std::vector<std::unique_ptr<QThread>> all;
    for (int i = 0; i < threads; ++i) {
        all.emplace_back(QThread::create([&] {
            for (int song = 0; song < songs; ++song) {
                const Disk::Reader reader(disk);
                int now = ++reading;
                // A failed exchange loads the present maximum into before, so the loop ends once
                // most is at least now.
                for (int before = most; before < now && !most.compare_exchange_weak(before, now);) {
                }
                for (int i = 0; i < 3; ++i) request();
                // Counted down while the reader still holds its turn; otherwise the next thread
                // could be counted together with this one.
                --reading;
            }
        }));
        all.back()->start();
    }
    // The threads use local variables of this function and must have ended before those go.
    for (const auto& thread : all) thread->wait();
    return most;
}

} // namespace

TEST(Disk, HasAsManyReadersAsServeItBest) {
    const int processors = QThread::idealThreadCount();
    const struct {
        const char* name;
        Disk::Kind kind;
        void (*request)();
        int readers;
    } cases[] = {
        {"network drive", Disk::Network, askSlowDisk, 32},
        {"slow disk without an arm", Disk::WithoutArm, askSlowDisk, 32},
        {"disk with an arm", Disk::WithArm, askSlowDisk, 1},
        {"disk whose songs are in memory", Disk::WithArm, askMemory, processors},
        {"network drive whose songs are in memory", Disk::Network, askMemory, processors},
        {"fast disk", Disk::WithoutArm, askMemory, processors},
    };
    for (const auto& [name, kind, request, readers] : cases) {
        const auto disk = std::make_shared<Disk>(kind);
        const int most = mostAtOnce(disk, request);
        EXPECT_EQ(disk->readers(), readers) << name;
        // The number of readers follows from how fast the answers come, so for memory only the
        // final number is checked.
        if (request == askSlowDisk) {
            EXPECT_LE(most, readers) << name;
        }
    }
}

// Whoever opens songs would wait for ever if a reader kept the only turn.
TEST(Disk, GetsTheTurnBackFromAReaderThatFindsItFast) {
    const auto disk = std::make_shared<Disk>(Disk::WithArm);
    // Shared with the detached threads, which may outlive this test if the wait below fails.
    const auto ended = std::make_shared<std::atomic<int>>(0);
    int begun = 0;
    for (const bool isSlow : {false, true, false}) {
        while (disk->isSlow() != isSlow) { // on a busy machine memory seems slow, too
            std::thread([=] {
                {
                    const Disk::Reader turn(disk);
                    isSlow ? askSlowDisk() : askMemory();
                }
                ++*ended;
            }).detach();
            ++begun;
            ASSERT_TRUE(waitUntil([&] { return *ended == begun; }));
        }
    }
}

TEST(FileWork, ReadsEachFileOnceAndTellsOfAll) {
    StoppableJob job;
    std::vector<std::atomic<int>> read(3'000);
    std::vector<int> told;
    FileWork work(job);
    for (std::atomic<int>& file : read) work.add("/tmp/file", [&] { ++file; });
    // told is a plain vector, so these calls must come one at a time. The last one names 2'999,
    // counted from 0.
    work.finish([&](int done) { told.push_back(done); });
    for (const std::atomic<int>& file : read) ASSERT_EQ(file, 1);
    ASSERT_EQ(told.size(), read.size());
    EXPECT_EQ(told.back(), int(read.size()) - 1);
    work.finish(); // nothing is left
}

TEST(FileWork, FinishesWhatWasBegunAndLeavesTheRest) {
    StoppableJob job;
    std::atomic<int> begun = 0, finished = 0;
    const auto read = [&] {
        ++begun;
        QThread::usleep(100);
        ++finished;
    };
    {
        FileWork abandoned(job);
        for (int i = 0; i < 10'000; ++i) abandoned.add("/tmp/file", read);
        // Reading goes on before anybody calls finish, and the end of the block then destroys the
        // work with most files still waiting.
        ASSERT_TRUE(waitUntil([&] { return finished > 10; }));
    }
    const int atEnd = finished;
    EXPECT_EQ(begun, atEnd);
    EXPECT_LT(atEnd, 10'000);

    FileWork stopped(job);
    for (int i = 0; i < 10'000; ++i) stopped.add("/tmp/file", read);
    int told = 0;
    stopped.finish([&](int) {
        ++told;
        // Stopped at the first report. Files already being read are still finished and told, so
        // the two counts must agree.
        job.isStopped = true;
    });
    EXPECT_EQ(begun, finished);
    EXPECT_EQ(finished - atEnd, told);
    EXPECT_LT(told, 10'000);
    // A reader left behind would raise finished only now, after the first comparison.
    waitForWorkers();
    EXPECT_EQ(finished - atEnd, told);
}

TEST(FileWork, AnExceptionReachesTheCallerWhenNobodyReadsAnyMore) {
    StoppableJob job;
    std::atomic<int> reading = 0;
    FileWork work(job);
    for (int i = 0; i < 1'000; ++i)
        work.add("/tmp/file", [&, i] {
            ++reading;
            QThread::usleep(100);
            --reading;
            // Thrown after the count went down, so reading can be 0 even though this file failed.
            if (i == 70) throw std::runtime_error("disk on fire");
        });
    EXPECT_THROW(work.finish(), std::runtime_error);
    EXPECT_EQ(reading, 0);
}
