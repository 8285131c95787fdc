/*
 * Spreads work over two thread pools and brings results back to the caller or the main thread.
 * inOrder() cuts its numbers into parts, which helpers and the calling thread claim in rising
 * order, while the calling thread alone takes the results. Work on a single task goes to the pool
 * of waiting threads, and its end is posted to the main queue.
 */
#include "jobs/Job.h"

#include <malloc.h>

#include <QCoreApplication>
#include <QThreadPool>
#include <algorithm>
#include <condition_variable>
#include <exception>
#include <mutex>
#include <vector>

#include "platform/MainQueue.h"
#include "text/Phrases.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

constexpr int threadsOfWaitingWork = 32, threadsOfSaves = 256;

// One pool has a thread for each processor. Those of the other mostly wait: for the network, for a user, or
// for the first pool.
QThreadPool& processors() {
    return *QThreadPool::globalInstance();
}

// Room for 8 * 32 + 256 = 512 threads, so that several jobs can wait at once. The pool is never
// destroyed; the post routine waits for its threads when the application object goes.
QThreadPool& waiters() {
    static auto* const pool = [] {
        auto* created = new QThreadPool;
        created->setMaxThreadCount(8 * threadsOfWaitingWork + threadsOfSaves);
        qAddPostRoutine(waitForWorkers);
        return created;
    }();
    return *pool;
}

// What the threads of one `inOrder` share, in parts of several numbers. A thread that the pool starts late
// still finds it, and that nothing is left to do.
class OrderedWork {
  public:
    // The division rounds up: 100 numbers in parts of 32 make 4 parts, the last with 4 numbers.
    OrderedWork(VQProcessInterface& job, int count, int partSize, const std::function<void(int)>& work)
        : m_job(job),
          m_work(work),
          m_count(count),
          m_partSize(partSize),
          m_parts((count + partSize - 1) / partSize),
          m_end(int(m_parts.size())) {}

    int partCount() const { return int(m_parts.size()); }

    void help() {
        std::unique_lock lock(m_mutex);
        while (workOnNext(lock)) {
        }
    }

    // The calling thread works itself instead of waiting for one of the pool.
    void takeAll(const std::function<void(int)>& take, bool waitsForOthers) {
        std::unique_lock lock(m_mutex);
        for (int part = 0; part < m_end; ++part) {
            while (part < m_end && !m_parts[part].isDone) {
                const bool isBegun = part < m_next;
                // A begun part is in other hands. If the work mostly waits, this thread waits too,
                // so as to take the result at once; otherwise it works ahead on a later part. If
                // nothing could be begun and this part was not begun either, m_end has dropped to
                // it and the loop ends.
                if (((isBegun && waitsForOthers) || !workOnNext(lock)) && part < m_next) {
                    m_awaited = part;
                    m_progress.wait(lock);
                }
            }
            if (part == m_end) return;
            lock.unlock();
            const int first = part * m_partSize;
            // Needs no lock, since nobody writes to a part that is done. If the third number of a
            // part threw, `worked` is 2: those two are still taken before the exception goes on.
            for (int index = first; index < first + m_parts[part].worked; ++index) take(index);
            if (m_parts[part].error) std::rethrow_exception(m_parts[part].error);
            lock.lock();
        }
    }

    // After this no helper touches the job or the work function, which may then go: m_end equals
    // m_next, and a late helper sees that before it uses either.
    void endAndWait() {
        std::unique_lock lock(m_mutex);
        m_end = m_next;
        m_progress.wait(lock, [this] { return m_busy == 0; });
    }

  private:
    struct Part {
        bool isDone = false;
        int worked = 0;
        std::exception_ptr error;
    };

    bool workOnNext(std::unique_lock<std::mutex>& lock) {
        if (m_next == m_end) return false;
        if (m_job.isStopRequested()) {
            m_end = m_next;
            return false;
        }
        // Claimed under the lock, so the part belongs to this thread alone until isDone is set.
        // Begun parts thus have no gaps, and m_end can be cut to m_next without losing one.
        const int number = m_next++;
        ++m_busy;
        lock.unlock();
        Part& part = m_parts[number];
        const int first = number * m_partSize, size = std::min(m_partSize, m_count - first);
        try {
            for (; part.worked < size; ++part.worked) m_work(first + part.worked);
        } catch (...) {
            part.error = std::current_exception();
        }
        lock.lock();
        if (part.error) m_end = m_next;
        part.isDone = true;
        // One wake-up is enough, because only the thread that called inOrder() ever waits here.
        if (--m_busy == 0 || number == m_awaited) m_progress.notify_one();
        return true;
    }

    // These two live only as long as there is work.
    VQProcessInterface& m_job;
    const std::function<void(int)>& m_work;

    const int m_count, m_partSize;
    std::vector<Part> m_parts;
    std::mutex m_mutex;
    std::condition_variable m_progress;
    int m_next = 0, m_end, m_busy = 0, m_awaited = 0;
};

// About eight parts for each thread even out their load: 10,000 quick numbers on 8 threads give
// parts of 156. Other work goes one by one.
int partSizeOf(Work kind, int count, int threads) {
    return kind == Work::Quick ? std::clamp(count / (8 * threads), 32, 1024) : 1;
}

} // namespace

void inOrder(VQProcessInterface& job, int count, const std::function<void(int)>& work,
             const std::function<void(int)>& take, Work kind) {
    const bool isWaiting = kind == Work::Network || kind == Work::Saves;
    QThreadPool& pool = isWaiting ? waiters() : processors();
    const int threads = kind == Work::Saves     ? threadsOfSaves
                        : kind == Work::Network ? threadsOfWaitingWork
                                                : pool.maxThreadCount();
    const auto shared = std::make_shared<OrderedWork>(job, count, partSizeOf(kind, count, threads), work);
    // Counts from 1 because the calling thread is a worker too: 3 parts need 2 helpers.
    for (int helper = 1; helper < std::min(threads, shared->partCount()); ++helper)
        pool.start([shared] { shared->help(); });
    try {
        shared->takeAll(take, isWaiting);
    } catch (...) {
        shared->endAndWait();
        throw;
    }
    shared->endAndWait();
}

void tellProgress(VQProcessInterface& job, const QString& verb, int done, int count, const char* end) {
    // The step is a tenth of the count, from 1 to 10: of 25 files every second is told, of 300
    // every tenth.
    if (done % std::clamp(count / 10, 1, 10) != 0) return;
    const int left = std::max(count - done, 1);
    const QString text = verb + u' ' + countPhrase(left, u"file"_s) + QLatin1String(end);
    job.setMessage(text.toStdString(), Message_Main);
    job.setProgress(std::min(double(done) / std::max(count, 1), 1.0));
}

// Only for use inside a catch block, since a bare throw without a current exception ends the
// program.
QString currentExceptionText() {
    QString text;
    try {
        throw;
    } catch (const std::exception& exception) {
        text = QString::fromUtf8(exception.what());
    } catch (...) {
    }
    return text.isEmpty() ? u"Unknown error"_s : text;
}

void startWaiting(std::function<void()> work) {
    waiters().start(std::move(work));
}

void startOnWorker(std::function<void()> work, std::function<void()> done) {
    // Mutable, so that both functions can be moved on to the main queue. Otherwise they would be
    // copied, and the originals destroyed on the worker.
    waiters().start([work = std::move(work), done = std::move(done)]() mutable {
        work();
        MainQueue::post([work = std::move(work), done = std::move(done)] { done(); });
    });
}

void giveMemoryBack() {
    MainQueue::post([] {
        runBehind(
            nullptr, [] { return malloc_trim(0); }, [](const Outcome<int>&) {});
    });
}

// The waiting threads come first, because their work may still hand parts to the processors' pool.
void waitForWorkers() {
    waiters().waitForDone();
    processors().waitForDone();
}

} // namespace lorimel
