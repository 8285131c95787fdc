/*
 * Brings work to the application's thread through one Queue object that lives there. Posted calls
 * travel through Qt's event loop; delayed calls wait in a list that one timer serves. A thread
 * that needs an answer sleeps on a condition variable until its call has run or the queue is
 * closed. The mutex guards the closed flag and the answers, while the delayed calls have no lock
 * and belong to the main thread.
 */
#include "platform/MainQueue.h"

#include <QBasicTimer>
#include <QCoreApplication>
#include <QPointer>
#include <QThread>
#include <algorithm>
#include <condition_variable>
#include <mutex>
#include <vector>

#include "platform/Clock.h"

namespace lorimel {

namespace {

struct DelayedCall {
    qint64 due;
    // Settles which of two calls with the same due time runs first: the one added earlier.
    quint64 order;
    QPointer<QObject> owner;
    QString key;
    MainQueue::Call call;
};

// A call that another thread waits for. Whoever takes it first, the main thread or the end of the
// program, decides what the waiting thread is told.
struct AwaitedCall {
    enum State { Waiting, Running, Done, Dropped };
    State state = Waiting;
    // Borrowed from the waiting thread, so it may be followed only while that thread is still held
    // in callAndWait.
    const MainQueue::Call* call = nullptr;
};

class Queue : public QObject {
  public:
    static Queue& shared() {
        static auto* const queue = new Queue;
        return *queue;
    }

    void post(MainQueue::Call call) {
        // Queued even when posted from the main thread, so the call never runs inside post itself.
        QMetaObject::invokeMethod(this, std::move(call), Qt::QueuedConnection);
    }

    bool callAndWait(const MainQueue::Call& call) {
        // Shared with the posted function, which may still be in the event queue after this thread
        // has given up.
        auto awaited = std::make_shared<AwaitedCall>();
        awaited->call = &call;
        std::unique_lock lock(m_mutex);
        if (m_closed) return false;
        lock.unlock();
        post([this, awaited] { runAwaited(*awaited); });
        lock.lock();
        // Closing frees the thread only while the call has not begun. Once it is Running, the wait
        // lasts until Done, because the call still uses what the caller owns.
        m_answered.wait(lock, [&] {
            return awaited->state == AwaitedCall::Done ||
                   (m_closed && awaited->state == AwaitedCall::Waiting);
        });
        if (awaited->state == AwaitedCall::Done) return true;
        awaited->state = AwaitedCall::Dropped;
        return false;
    }

    bool askAndWait(std::function<void(MainQueue::Call)> ask) {
        std::unique_lock lock(m_mutex);
        if (m_closed) return false;
        // On the heap and shared, since an answer may come after the closed queue has released the
        // asking thread.
        const auto isAnswered = std::make_shared<bool>(false);
        post([this, isAnswered, ask = std::move(ask)] {
            ask([this, isAnswered] {
                std::lock_guard lock(m_mutex);
                *isAnswered = true;
                m_answered.notify_all();
            });
        });
        m_answered.wait(lock, [&] { return *isAnswered || m_closed; });
        return *isAnswered;
    }

    void setClosed(bool closed) {
        std::lock_guard lock(m_mutex);
        m_closed = closed;
        m_answered.notify_all();
    }

    void after(QObject* owner, const QString& key, int ms, MainQueue::Call call) {
        m_delayed.push_back(
            {Clock::monotonicMs() + std::max(ms, 0), m_nextOrder++, owner, key, std::move(call)});
        wakeForNext();
    }

    void cancel(QObject* owner, const QString* key) {
        std::erase_if(m_delayed, [&](const DelayedCall& waiting) {
            return waiting.owner == owner && (!key || waiting.key == *key);
        });
    }

    bool isWaiting(QObject* owner, const QString& key) const {
        return std::any_of(m_delayed.begin(), m_delayed.end(), [&](const DelayedCall& waiting) {
            return waiting.owner == owner && waiting.key == key;
        });
    }

    // Runs what is due by time, then by order. Calls added meanwhile have an order of at least
    // `newcomers` and wait for the next round, so a call that sets itself again with no delay
    // cannot keep this loop going.
    void runDue() {
        const qint64 now = Clock::monotonicMs();
        const quint64 newcomers = m_nextOrder;
        while (true) {
            auto next = m_delayed.end();
            // Searched afresh each round, because the call just run may have added or cancelled
            // others and so invalidated the iterators.
            for (auto it = m_delayed.begin(); it != m_delayed.end(); ++it) {
                if (it->due > now || it->order >= newcomers) continue;
                if (next == m_delayed.end() ||
                    std::pair(it->due, it->order) < std::pair(next->due, next->order))
                    next = it;
            }
            if (next == m_delayed.end()) break;
            // Taken out before it runs: the call may then set its own key again, and isWaiting no
            // longer counts it.
            DelayedCall due = std::move(*next);
            m_delayed.erase(next);
            if (due.owner) due.call();
        }
        wakeForNext();
    }

  private:
    Queue() {
        // The first use may come from another thread, but the timer and the posted calls must run
        // on the application's.
        if (QCoreApplication::instance()) moveToThread(QCoreApplication::instance()->thread());
    }

    void timerEvent(QTimerEvent*) override {
        // A QBasicTimer repeats until it is stopped.
        m_timer.stop();
        runDue();
    }

    void runAwaited(AwaitedCall& awaited) {
        std::unique_lock lock(m_mutex);
        if (awaited.state == AwaitedCall::Dropped) return;
        awaited.state = AwaitedCall::Running;
        lock.unlock();
        (*awaited.call)();
        lock.lock();
        awaited.state = AwaitedCall::Done;
        m_answered.notify_all();
    }

    void wakeForNext() {
        // Under a replaced clock real time means nothing, so no timer is set and runDue must be
        // called.
        if (m_delayed.empty() || Clock::isReplaced()) return;
        const auto next = std::min_element(m_delayed.begin(), m_delayed.end(),
                                           [](const auto& a, const auto& b) { return a.due < b.due; });
        // Starting again replaces the earlier timeout. An overdue call gives 0 instead of a
        // negative interval. Cancelling leaves the timer alone: it then wakes early, finds nothing
        // due and is set for the next call.
        m_timer.start(int(std::max<qint64>(next->due - Clock::monotonicMs(), 0)), Qt::PreciseTimer, this);
    }

    std::mutex m_mutex;
    std::condition_variable m_answered;
    bool m_closed = false;

    std::vector<DelayedCall> m_delayed;
    quint64 m_nextOrder = 0;
    QBasicTimer m_timer;
};

} // namespace

bool MainQueue::isMain() {
    const auto* application = QCoreApplication::instance();
    return application && QThread::currentThread() == application->thread();
}

void MainQueue::post(Call call) {
    Queue::shared().post(std::move(call));
}

bool MainQueue::callAndWait(const Call& call) {
    // Waiting here on the main thread would block the very loop that has to run the call.
    if (!isMain()) return Queue::shared().callAndWait(call);
    call();
    return true;
}

bool MainQueue::askAndWait(std::function<void(Call answered)> ask) {
    Q_ASSERT(!isMain());
    return Queue::shared().askAndWait(std::move(ask));
}

void MainQueue::after(QObject* owner, const QString& key, int ms, Call call) {
    Q_ASSERT(isMain());
    Queue::shared().after(owner, key, ms, std::move(call));
}

void MainQueue::cancel(QObject* owner, const QString& key) {
    Queue::shared().cancel(owner, &key);
}

void MainQueue::cancelAll(QObject* owner) {
    Queue::shared().cancel(owner, nullptr);
}

bool MainQueue::isWaiting(QObject* owner, const QString& key) {
    return Queue::shared().isWaiting(owner, key);
}

void MainQueue::runDue() {
    Queue::shared().runDue();
}

void MainQueue::close() {
    Queue::shared().setClosed(true);
}

void MainQueue::reopen() {
    Queue::shared().setClosed(false);
}

} // namespace lorimel
