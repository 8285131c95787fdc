/*
 * Reads queued files on worker threads, with a queue and a thread count for each disk. add()
 * queues a file and starts threads as far as the disk allows, and each thread takes files from its
 * queue until that is empty. finish() waits and tells progress on the caller's thread. Queues,
 * counts and the error lie in one shared object under one mutex, which is let go of during a read
 * and while progress is told.
 */
#include "jobs/FileWork.h"

#include <chrono>
#include <condition_variable>
#include <deque>
#include <exception>
#include <map>
#include <mutex>

#include "jobs/Disk.h"
#include "jobs/Job.h"

namespace lorimel {

namespace {

struct Files {
    std::shared_ptr<Disk> disk;
    std::deque<std::function<void()>> waiting = {};
    int threads = 0;
};

} // namespace

// A thread that the pool starts late still finds it, and that nothing is left to do.
struct FileWork::Shared : std::enable_shared_from_this<Shared> {
    explicit Shared(VQProcessInterface& watched) : job(watched) {}

    VQProcessInterface& job; // lives as long as there is work
    std::mutex mutex = {};
    std::condition_variable isIdle = {};
    std::map<const Disk*, Files> disks = {};
    std::string folder = {}; // of the file that was added last
    Files* filesThere = nullptr;
    int waiting = 0, busy = 0, done = 0, told = 0;
    std::exception_ptr error = {};
    bool isComplete = false, isOver = false;

    // Needs the mutex held. A fast disk gets one thread for four waiting files, and until finish()
    // is called one less than it could have: with 8 readers, no threads yet and 5 files, that is
    // min(5, 2, 4), so 2 start.
    void startThreads(Files& files) {
        const int left = int(files.waiting.size());
        int most = std::min(files.disk->readers(), files.threads + left);
        if (!files.disk->isSlow()) {
            // Those that are awake have soon read a few more, and whoever adds files needs a processor too.
            constexpr int aFew = 4;
            most = std::min({most, (left + aFew - 1) / aFew, std::max(1, most - !isComplete)});
        }
        for (; files.threads < most; ++files.threads)
            startWaiting([shared = shared_from_this(), &files] { shared->readAll(files); });
    }

    void readAll(Files& files) {
        std::unique_lock lock(mutex);
        while (!files.waiting.empty()) {
            std::function<void()> read = std::move(files.waiting.front());
            files.waiting.pop_front();
            --waiting;
            ++busy;
            lock.unlock();
            std::exception_ptr failure;
            bool isStopped = false;
            try {
                const Disk::Reader reader(files.disk);
                isStopped = job.isStopRequested();
                if (!isStopped) read();
            } catch (...) {
                failure = std::current_exception();
            }
            // Destroyed without the lock, as this may run code of the caller, and before `busy`
            // falls, so that the destructor's wait also covers what the function holds.
            read = {};
            lock.lock();
            --busy;
            done += !isStopped && !failure;
            if (failure) error = failure;
            if (isStopped || failure) leaveRest();
            startThreads(files);
            if (waiting + busy == 0) isIdle.notify_all();
        }
        // Still under the lock that saw the queue empty, so the next add() finds the right count
        // and starts a thread again.
        --files.threads;
    }

    void leaveRest() {
        for (auto& [disk, files] : disks) files.waiting.clear();
        waiting = 0;
    }
};

FileWork::FileWork(VQProcessInterface& job) : m_shared(std::make_shared<Shared>(job)) {}

FileWork::~FileWork() {
    std::unique_lock lock(m_shared->mutex);
    // A read that still runs may call add(), which must queue nothing more now that the job may
    // soon be gone.
    m_shared->isOver = true;
    m_shared->leaveRest();
    m_shared->isIdle.wait(lock, [this] { return m_shared->busy == 0; });
}

void FileWork::add(const std::string& path, std::function<void()> read) {
    Shared& shared = *m_shared;
    std::unique_lock lock(shared.mutex);
    // "/m/a.mp3" gives 3, the folder "/m/". Without a slash, npos + 1 wraps to 0 and the folder is
    // empty.
    const std::size_t folderLength = path.rfind('/') + 1;
    if (!shared.filesThere || path.compare(0, folderLength, shared.folder) != 0) {
        // Reads go on while the disk is looked up. Folder and queue are then set together under
        // the lock, so they match.
        lock.unlock();
        std::string folder = path.substr(0, folderLength);
        const std::shared_ptr<Disk> disk = Disk::of(folder);
        lock.lock();
        shared.folder = std::move(folder);
        shared.filesThere = &shared.disks.try_emplace(disk.get(), Files{disk}).first->second;
    }
    if (shared.isOver) return;
    shared.filesThere->waiting.push_back(std::move(read));
    ++shared.waiting;
    shared.startThreads(*shared.filesThere);
}

void FileWork::finish(const std::function<void(int)>& tell) {
    constexpr std::chrono::milliseconds pause(20); // nobody is woken for each file
    Shared& shared = *m_shared;
    std::unique_lock lock(shared.mutex);
    shared.isComplete = true;
    for (auto& [disk, files] : shared.disks) shared.startThreads(files);
    const auto isFinished = [&] { return shared.waiting + shared.busy == 0; };
    for (bool isLast = false; !isLast;) {
        isLast = shared.isIdle.wait_for(lock, pause, isFinished);
        const int done = shared.done;
        lock.unlock();
        for (; shared.told < done; ++shared.told) tell(shared.told);
        lock.lock();
    }
    // Taken out as it is thrown, so a second finish() does not throw it again.
    if (shared.error) std::rethrow_exception(std::exchange(shared.error, {}));
}

} // namespace lorimel
