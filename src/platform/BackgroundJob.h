#pragma once

#include <QObject>
#include <QString>
#include <atomic>
#include <functional>
#include <memory>
#include <optional>
#include <utility>

// Work on a thread of the pool whose result comes back to the main thread.
//
//   auto job = BackgroundJob::run<int>(this, [](BackgroundJob& job) { ... return count; },
//                                      [this](BackgroundJob::Outcome<int> outcome) { ... });
class BackgroundJob : public std::enable_shared_from_this<BackgroundJob> {
  public:
    template <typename Result>
    struct Outcome {
        std::optional<Result> value; // missing when the work ended by an exception
        QString error;               // what the exception said
        bool stopped = false;        // somebody asked the job to stop
    };
    using Pointer = std::shared_ptr<BackgroundJob>;

    // `work` runs on a worker thread, `done` afterwards on the main thread. When the receiver has been
    // destroyed by then, `done` and waiting progress are dropped; a null receiver always gets them.
    // To be called on the main thread.
    template <typename Result>
    static Pointer run(QObject* receiver, std::function<Result(BackgroundJob&)> work,
                       std::function<void(Outcome<Result>)> done) {
        auto outcome = std::make_shared<Outcome<Result>>();
        return start(
            receiver, [outcome, work = std::move(work)](BackgroundJob& job) { outcome->value = work(job); },
            [outcome, done = std::move(done)](const QString& error, bool stopped) {
                outcome->error = error;
                outcome->stopped = stopped;
                done(std::move(*outcome));
            });
    }

    void stop() { m_stopRequested = true; }
    bool stopRequested() const { return m_stopRequested; }
    bool isFinished() const { return m_finished; }

    // Called by the work: runs `show` on the main thread. When the main thread lags behind, only the
    // newest call is run.
    void postProgress(std::function<void()> show);

    // Ends when no job runs any more; for the end of the program and for tests.
    static void waitForAll();

  private:
    using Work = std::function<void(BackgroundJob&)>;
    using Done = std::function<void(const QString& error, bool stopped)>;
    struct Delivery;

    BackgroundJob() = default;
    static Pointer start(QObject* receiver, Work work, Done done);

    std::atomic<bool> m_stopRequested = false;
    std::atomic<bool> m_finished = false;
    std::shared_ptr<Delivery> m_delivery;
};
