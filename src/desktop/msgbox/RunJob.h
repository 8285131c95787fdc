#pragma once

#include <QWidget>

#include "jobs/Job.h"
#include "jobs/UserActivity.h"
#include "msgbox/ProgressBox.h"

namespace lorimel {

// Long work that shows its progress on a page and can be stopped there: `run(job)` on a worker, then
// `done(outcome)` on the main thread, after the box has gone, if the receiver still lives.
//
//   runJob(this, page, u"Exporting..."_s, [songs](VQProcessInterface& job) { return exportAll(job, songs); },
//          [this](const Outcome<int>& rows) { ... });
//
// `run` gets copies of what it works on, never records. Without a page nothing is shown and nobody is asked.
template <typename Run, typename Done>
void runJob(QObject* receiver, QWidget* page, const QString& title, Run run, Done done);

// What takes long only for many songs: as a job, or at once on this thread.
template <typename Run, typename Done>
void runJobOrNow(bool isLong, QObject* receiver, QWidget* page, const QString& title, Run run, Done done);

// ---- How that is done

// Begins and ends on the main thread; the process is for the worker.
class ShownJob {
  public:
    ShownJob(QWidget* page, const QString& title);
    ~ShownJob() { end(); }
    void end();

    std::unique_ptr<VQProcessInterface> process;

  private:
    VQProgressBox m_box;
    UserActivity m_activity; // the computer stays awake
};

template <typename Run, typename Done>
void runJob(QObject* receiver, QWidget* page, const QString& title, Run run, Done done) {
    using Value = std::decay_t<std::invoke_result_t<Run&, VQProcessInterface&>>;
    const auto job = std::make_shared<ShownJob>(page, title);
    runBehind(
        nullptr, [job, run = std::move(run)]() mutable { return run(*job->process); },
        [job, done = heardBy(receiver, std::move(done))](Outcome<Value> outcome) mutable {
            outcome.wasStopped = job->process->isStopRequested();
            job->end();
            done(std::move(outcome));
        });
}

template <typename Run, typename Done>
void runJobOrNow(bool isLong, QObject* receiver, QWidget* page, const QString& title, Run run, Done done) {
    if (isLong) return runJob(receiver, page, title, std::move(run), std::move(done));
    VQProcessInterfaceStd job;
    Outcome<std::decay_t<std::invoke_result_t<Run&, VQProcessInterface&>>> outcome;
    try {
        outcome.value = run(job);
    } catch (...) {
        outcome.error = currentExceptionText();
    }
    done(std::move(outcome));
}

} // namespace lorimel
