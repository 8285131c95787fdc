#pragma once

#include <QCoreApplication>
#include <QDeadlineTimer>
#include <QThread>

namespace lorimel {

// Lets the main thread work until the condition holds; false when it does not within the time.
template <typename Condition>
bool waitUntil(Condition condition, int ms = 10'000) {
    const QDeadlineTimer deadline(ms);
    while (!condition()) {
        if (deadline.hasExpired()) return false;
        QCoreApplication::processEvents(QEventLoop::AllEvents, 20);
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
        QThread::msleep(1);
    }
    return true;
}

inline void runPendingEvents() {
    for (int turn = 0; turn < 5; ++turn) {
        QCoreApplication::processEvents();
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    }
}

} // namespace lorimel
