#pragma once

#include <cstddef>
#include <cstdint>

namespace lorimel {

// Sends the names of counted usage events to the maker's server, when the remote configuration switches them
// on and the server has an address.

// Takes over what the configuration says about usage events.
void startUsageReports();

// Reports what waits without waiting longer.
void VQUsageEventsRequestSend();

// Ends the reports, with a last short try, and keeps the times of the events. After the event loop, before
// the application object goes.
void VQUsageEventsShutdown();

// When to report: soon after the first event, then more and more rarely, sooner when much waits.
class ReportSchedule {
  public:
    ReportSchedule(); // as the remote configuration wants it

    bool isDue(std::size_t waiting, std::int64_t secondsSinceEvent, std::int64_t secondsSinceReport) const;
    void markReport(std::size_t waiting); // whether it succeeded or not

  private:
    std::int64_t m_pause, m_longestPause, m_quietTime;
    std::size_t m_enough, m_mostEnough;
};

} // namespace lorimel
