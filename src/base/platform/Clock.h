#pragma once

#include <QDateTime>

namespace lorimel {

// The program's two clocks and its pauses, replaceable as one by a test.
class Clock {
  public:
    virtual ~Clock() = default;

    // Milliseconds that only ever grow; for durations and delays.
    static qint64 monotonicMs() { return current().readMonotonicMs(); }
    static QDateTime now() { return current().readNow(); }
    static void sleep(qint64 ms) { current().spend(ms); }

    // Null puts the system's clock back. The clock must outlive its use.
    static void replace(Clock* clock);
    static bool isReplaced();

  protected:
    virtual qint64 readMonotonicMs() const = 0;
    virtual QDateTime readNow() const = 0;
    virtual void spend(qint64 ms) = 0;

  private:
    static Clock& current();
};

} // namespace lorimel
