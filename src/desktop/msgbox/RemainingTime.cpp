/*
 * Turns reported fractions into an average speed since the first report, and that into seconds
 * left and a phrase. Reports go to update first; remainingSeconds renews its number only while the
 * speed is settled, and otherwise repeats the last one.
 */
#include "msgbox/RemainingTime.h"

#include <cmath>
#include <limits>

#include "platform/Clock.h"
#include "text/Phrases.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

constexpr double agreement = 0.1;
constexpr double slowest = 0.000001;
constexpr qint64 updateEveryMs = 3000;

} // namespace

void VQETACalculator::update(double fraction) {
    const double percent = 100 * limitFraction(fraction);
    if (!m_start) {
        m_start = {Clock::monotonicMs(), percent};
        m_percent = percent;
    }
    if (percent <= m_percent) return;
    m_percent = percent;
    m_isSettled = false;
    const qint64 elapsed = Clock::monotonicMs() - m_start->time;
    if (elapsed <= 0) return;
    const double speed = (percent - m_start->percent) / double(elapsed);
    // The speed is above 0 here. The first one is compared with 0, which gives 1 and never
    // settles; 0.00205 after 0.002 differs by 2.4 % and does.
    m_isSettled = std::abs(speed - m_speed) / speed < agreement;
    m_speed = speed;
}

int VQETACalculator::remainingSeconds() {
    const double left = 100 - m_percent;
    if (!m_isSettled || m_speed < slowest || left <= 0.01) return m_shownSeconds;
    // With 60 percent left at 0.002 per millisecond this is 30.
    const double seconds = left / m_speed / 1000;
    if (seconds > std::numeric_limits<int>::max()) return m_shownSeconds;
    const qint64 now = Clock::monotonicMs();
    if (!m_shownAt || now - *m_shownAt > updateEveryMs) {
        m_shownAt = now;
        m_shownSeconds = int(seconds);
    }
    return m_shownSeconds;
}

QString VQFormatRemainingTime(int seconds) {
    const int hours = seconds / 3600, minutes = seconds % 3600 / 60;
    if (seconds <= 10) return u"About 5 seconds"_s;
    if (seconds < 60) return u"Less than a minute"_s;
    if (seconds <= 90) return u"About a minute"_s;
    // From here on halves decide: 9000 seconds are "About 2 hours", 9660 "Less than 3 hours".
    if (minutes > 30) return u"Less than "_s + countPhrase(hours + 1, u"hour"_s);
    if (hours > 0) return u"About "_s + countPhrase(hours, u"hour"_s);
    if (seconds % 60 > 30) return u"Less than "_s + countPhrase(minutes + 1, u"minute"_s);
    return u"About "_s + countPhrase(minutes, u"minute"_s);
}

} // namespace lorimel
