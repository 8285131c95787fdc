#pragma once

#include <QObject>
#include <QString>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <type_traits>
#include <utility>

#include "jobs/ProcessInterface.h"
#include "platform/Receiver.h"

namespace lorimel {

// How a job ended. Without a value it failed, and `error` tells why. A stopped job has the value it had got
// to.
template <typename Value>
struct Outcome {
    std::optional<Value> value;
    QString error;
    bool wasStopped = false;
};

enum class Work {
    Quick, // in memory: each takes less time than waking a thread
    Files,
    Saves,   // wait for a disk that writes for many at once, so on hundreds of threads
    Network, // mostly waits, so on more threads than there are processors
};

// Does `work` for each number below the count on all processors, and then `take` for it on this thread, in
// order. A stopped job begins no more work; what was begun is still finished and taken. An exception ends it
// and is thrown to the caller, when no thread works any more.
void inOrder(VQProcessInterface& job, int count, const std::function<void(int)>& work,
             const std::function<void(int)>& take, Work kind = Work::Files);

// Tells "Opening 3 files..." with what is left, and how far that is; of many every tenth time.
void tellProgress(VQProcessInterface& job, const QString& verb, int done, int count, const char* end = "");

// `run()` on a worker, then `done(outcome)` on the main thread if the receiver still lives; without a
// receiver always. For what needs no progress box; `runJob` shows one. From the main thread.
template <typename Run, typename Done>
void runBehind(QObject* receiver, Run run, Done done);

// The allocator keeps what many small things have taken, until this is called. What else goes with them on
// the main thread goes first.
void giveMemoryBack();

// Ends when no worker runs any more; for the end of the program and for tests.
void waitForWorkers();

// ---- How that is done

QString currentExceptionText();
// On a thread that may wait.
void startWaiting(std::function<void()> work);
// What the two hold is let go of on the main thread, since it may belong to objects there.
void startOnWorker(std::function<void()> work, std::function<void()> done);

template <typename Run, typename Done>
void runBehind(QObject* receiver, Run run, Done done) {
    using Value = std::decay_t<std::invoke_result_t<Run&>>;
    const auto outcome = std::make_shared<Outcome<Value>>();
    startOnWorker(
        [outcome, run = std::move(run)]() mutable {
            try {
                outcome->value = run();
            } catch (...) {
                outcome->error = currentExceptionText();
            }
        },
        [outcome, done = heardBy(receiver, std::move(done))]() mutable { done(std::move(*outcome)); });
}

} // namespace lorimel
