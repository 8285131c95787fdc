#pragma once

#include <QObject>
#include <QString>
#include <functional>

namespace lorimel {

// Work for the main thread: calls that wait their turn there, and delayed calls that belong to an object.
class MainQueue {
  public:
    using Call = std::function<void()>;

    static bool isMain();

    // Runs the call on the main thread, after those posted before it. From any thread.
    static void post(Call call);

    // Runs the call on the main thread and waits for it; at once when that is the calling thread.
    // False means no answer: the program is ending and the call did not and will not run.
    [[nodiscard]] static bool callAndWait(const Call& call);

    // Runs `ask` on the main thread and waits until it, or whoever it handed `answered` to, has called that.
    // Not for the main thread. False means that the program is ending and no answer came.
    [[nodiscard]] static bool askAndWait(std::function<void(Call answered)> ask);

    // Runs the call after the delay unless it is cancelled or the owner is destroyed first. The key names
    // the call for `cancel`; several calls may wait under one key. Main thread only, like the two below.
    static void after(QObject* owner, const QString& key, int ms, Call call);
    static void cancel(QObject* owner, const QString& key);
    static void cancelAll(QObject* owner);
    static bool isWaiting(QObject* owner, const QString& key);

    // Runs the delayed calls that have become due; the queue does it by itself, a replaced clock asks for it.
    static void runDue();

    // Releases every thread that waits for the main thread, now and later. Called when the application quits.
    static void close();
    static void reopen();
};

} // namespace lorimel
