/*
 * Sends the static calls of Clock to the system's clock or to a replacement, chosen anew at each
 * call.
 */
#include "platform/Clock.h"

#include <atomic>
#include <chrono>
#include <thread>

namespace lorimel {

namespace {

class SystemClock : public Clock {
    qint64 readMonotonicMs() const override {
        using namespace std::chrono;
        return duration_cast<milliseconds>(steady_clock::now().time_since_epoch()).count();
    }
    QDateTime readNow() const override { return QDateTime::currentDateTime(); }
    void spend(qint64 ms) override { std::this_thread::sleep_for(std::chrono::milliseconds(ms)); }
};

std::atomic<Clock*> replacement = nullptr;

} // namespace

void Clock::replace(Clock* clock) {
    replacement = clock;
}

bool Clock::isReplaced() {
    return replacement != nullptr;
}

Clock& Clock::current() {
    static auto* const system = new SystemClock;
    // Read once into a local: between two reads another thread could set the replacement to null,
    // which would then be dereferenced.
    Clock* clock = replacement;
    return clock ? *clock : *system;
}

} // namespace lorimel
