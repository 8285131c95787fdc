/*
 * Runs work on the global thread pool and brings progress and result back through the main queue.
 * The queued functions share ownership of the job or its delivery, so the caller may drop its
 * pointer early. The mutex guards the progress slot alone.
 */
#include "platform/BackgroundJob.h"

#include <QPointer>
#include <QThreadPool>
#include <mutex>

#include "platform/MainQueue.h"

using namespace Qt::StringLiterals;

// What the main thread needs of a job. The receiver is read there alone.
struct BackgroundJob::Delivery {
    QPointer<QObject> receiver;
    // Tells a receiver that was null from the start from one destroyed since; the QPointer is null
    // in both cases.
    bool hasReceiver = false;

    std::mutex mutex;
    std::function<void()> progress;

    bool isWanted() const { return !hasReceiver || receiver; }

    void showProgress() {
        // The slot is emptied under the lock, but `show` runs without it, so the worker can post
        // again meanwhile.
        std::unique_lock lock(mutex);
        auto show = std::exchange(progress, nullptr);
        lock.unlock();
        if (show && isWanted()) show();
    }
};

BackgroundJob::Pointer BackgroundJob::start(QObject* receiver, Work work, Done done) {
    Pointer job(new BackgroundJob);
    job->m_delivery = std::make_shared<Delivery>();
    job->m_delivery->receiver = receiver;
    job->m_delivery->hasReceiver = receiver != nullptr;

    QThreadPool::globalInstance()->start([job, work = std::move(work), done = std::move(done)]() mutable {
        QString error;
        try {
            work(*job);
        } catch (const std::exception& exception) {
            error = QString::fromUtf8(exception.what());
            if (error.isEmpty()) error = u"Unknown error"_s;
        } catch (...) {
            error = u"Unknown error"_s;
        }
        // What the work holds belongs to the main thread's objects: let go of it there.
        MainQueue::post([job, error, work = std::move(work), done = std::move(done)] {
            // The last waiting progress comes before `done`. A call still queued for it then finds
            // the slot empty.
            job->m_delivery->showProgress();
            job->m_finished = true;
            if (job->m_delivery->isWanted()) done(error, job->stopRequested());
        });
    });
    return job;
}

void BackgroundJob::postProgress(std::function<void()> show) {
    std::unique_lock lock(m_delivery->mutex);
    const bool isWaiting = m_delivery->progress != nullptr;
    m_delivery->progress = std::move(show);
    lock.unlock();
    // A full slot means that a call is already queued and will take the newest function: three
    // quick posts queue one call, which runs the third.
    if (!isWaiting) MainQueue::post([delivery = m_delivery] { delivery->showProgress(); });
}

void BackgroundJob::waitForAll() {
    QThreadPool::globalInstance()->waitForDone();
}
