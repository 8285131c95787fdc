#pragma once

#include <atomic>

#include "platform/Clock.h"
#include "platform/MainQueue.h"

namespace lorimel {

// The program's clock in the hands of a test: time stands still until it is told to pass, and a thread that
// sleeps makes it pass at once. The milliseconds go on from one test to the next, as the program's own never
// run backwards.
class FakeClock : public Clock {
  public:
    explicit FakeClock(const QDateTime& now = QDateTime(QDate(2020, 1, 15), QTime(12, 0))) : m_start(now) {
        replace(this);
    }
    ~FakeClock() override { replace(nullptr); }

    // Runs the delayed calls that become due on the way, each at its own time.
    void pass(qint64 ms) {
        for (; ms > 0; --ms) {
            ++m_ms;
            MainQueue::runDue();
        }
    }

    qint64 slept() const { return m_slept; }

  protected:
    void spend(qint64 ms) override {
        m_ms += ms;
        m_slept += ms;
    }
    qint64 readMonotonicMs() const override { return m_ms; }
    QDateTime readNow() const override { return m_start.addMSecs(m_ms - m_startMs); }

  private:
    static inline std::atomic<qint64> m_ms = 1'000'000;
    const qint64 m_startMs = m_ms;
    QDateTime m_start;
    std::atomic<qint64> m_slept = 0;
};

} // namespace lorimel
