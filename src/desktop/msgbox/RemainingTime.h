#pragma once

#include <QString>
#include <algorithm>
#include <optional>

namespace lorimel {

// Estimates the time that a job still needs from the progress it reports. What goes before the first report,
// such as a search for files, does not count.
class VQETACalculator {
  public:
    void update(double fraction);

    // -1 until two reports in a row agree on the speed. Changes at most every three seconds.
    int remainingSeconds();

  private:
    struct Report {
        qint64 time;
        double percent;
    };
    std::optional<Report> m_start;
    double m_percent = 0;
    double m_speed = 0; // percent per millisecond since then
    bool m_isSettled = false;
    int m_shownSeconds = -1;
    std::optional<qint64> m_shownAt;
};

// "Less than 2 minutes"
QString VQFormatRemainingTime(int seconds);

// Between 0 and 1; what is no number counts as 0.
constexpr double limitFraction(double fraction) {
    return fraction > 0 ? std::min(fraction, 1.0) : 0;
}

} // namespace lorimel
