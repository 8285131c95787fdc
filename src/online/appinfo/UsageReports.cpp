#include "appinfo/UsageReports.h"

#include <algorithm>
#include <condition_variable>
#include <mutex>
#include <optional>
#include <string>
#include <thread>

#include "appinfo/MakerServer.h"
#include "appinfo/RemoteConfiguration.h"
#include "appinfo/UsageEvents.h"
#include "files/Settings.h"
#include "net/HttpRequest.h"
#include "net/Reachability.h"
#include "platform/AppInfo.h"
#include "platform/Clock.h"
#include "text/KeyValues.h"
#include "text/PackedStrings.h"

namespace lorimel {

ReportSchedule::ReportSchedule()
    : m_pause(VQBaseAppInfoNetworkGetInt("VQAppAn003", 300)),
      m_longestPause(VQBaseAppInfoNetworkGetInt("VQAppAn004", 1'800)),
      m_quietTime(VQBaseAppInfoNetworkGetInt("VQAppAn007", 30)),
      m_enough(std::size_t(VQBaseAppInfoNetworkGetInt("VQAppAn005", 1))),
      m_mostEnough(std::size_t(VQBaseAppInfoNetworkGetInt("VQAppAn006", 32))) {}

bool ReportSchedule::isDue(std::size_t waiting, std::int64_t secondsSinceEvent,
                           std::int64_t secondsSinceReport) const {
    return waiting > 0 && secondsSinceEvent >= m_quietTime &&
           (waiting >= m_enough || secondsSinceReport >= m_pause);
}

void ReportSchedule::markReport(std::size_t waiting) {
    if (waiting >= m_enough)
        m_enough = std::min(2 * m_enough, m_mostEnough);
    else
        m_pause = std::min(2 * m_pause, m_longestPause);
}

namespace {

constexpr int mostFailures = 3, mostTries = 10;
constexpr int pauseMs = 3'000, busyPauseMs = 5'000, longestPauseMs = 3'600'000;
constexpr int lastTryMs = 1'000; // the user waits for the program to end
constexpr char domain[] = "VQSetting", reportTimeKey[] = "LastIntroToolTipTimeStamp2";

std::int64_t now() {
    return Clock::now().toSecsSinceEpoch();
}

// One try. Answers how long to wait before the next one, 0 when the report has arrived.
int report(const std::string& url, int timeoutMs, const std::function<bool()>& isStopped, bool& isBusy) {
    VQTagLibNetworkRequest request{.url = url, .timeoutMs = timeoutMs, .cancelTest = isStopped};
    VQKeyValueText reply(':', '\n');
    const bool isAnswered = VQTagLibNetworkHTTPPerform(request) && reply.Parse(request.body);
    isBusy = isAnswered && reply.GetNumber("Status") == 3;
    if (!isAnswered) return request.responseCode == 503 ? busyPauseMs : pauseMs;
    if (!isBusy) return 0;
    const double asked = reply.GetNumber("WaitPeriod");
    return asked >= 1 ? int(std::min<double>(asked, longestPauseMs)) : pauseMs;
}

class Sender : private VQProcessInterfaceStd {
  public:
    static Sender& shared() {
        static auto* const sender = new Sender;
        return *sender;
    }

    void start() {
        const std::lock_guard lock(m_mutex);
        if (m_thread.joinable() || addressOf(usageServer).empty()) return;
        m_isStopped = false;
        m_thread = std::thread([this] { run(); });
    }

    void sendNow() {
        const std::lock_guard lock(m_mutex);
        m_mustSend = true;
        m_wakes.notify_all();
    }

    void stop() {
        if (!m_thread.joinable()) return;
        {
            const std::lock_guard lock(m_mutex);
            m_isStopped = true;
            m_wakes.notify_all();
        }
        m_thread.join();
        m_thread = {};
        if (!m_hasFailed && VQNetworkIsReachable()) sendOnce();
    }

  private:
    static constexpr std::chrono::seconds wakesEvery{5};

    bool isStopRequested() override { return m_isStopped; }

    void run() {
        ReportSchedule schedule;
        std::unique_lock lock(m_mutex);
        while (!m_isStopped) {
            m_wakes.wait_for(lock, wakesEvery, [this] { return m_isStopped || m_mustSend; });
            const bool mustSend = std::exchange(m_mustSend, false);
            lock.unlock();
            const std::size_t waiting = pendingUsageEventCount();
            const std::int64_t lastReport = VQSettingGetInt(domain, reportTimeKey, 0);
            const bool isDue = schedule.isDue(waiting, now() - lastTimeOfUsageEvents(), now() - lastReport);
            if (((mustSend && waiting > 0) || isDue) && VQNetworkIsReachable()) {
                m_hasFailed = !send();
                if (!mustSend) schedule.markReport(waiting);
            }
            lock.lock();
        }
    }

    // With the pauses that the server wants between the tries.
    bool send() {
        return deliver([this](const std::string& url) {
            int pause = 0;
            for (int tries = 0, failures = 0; tries < mostTries && failures < mostFailures; ++tries) {
                if (wait(std::uint32_t(pause)) == VQWaitResult::Stopped) return false;
                bool isBusy = false;
                pause = report(
                    url, 10'000, [this] { return m_isStopped.load(); }, isBusy);
                if (pause == 0) return true;
                failures = isBusy ? 0 : failures + 1;
            }
            return false;
        });
    }

    bool sendOnce() {
        const std::int64_t end = Clock::monotonicMs() + lastTryMs;
        return deliver([end](const std::string& url) {
            bool isBusy = false;
            return report(
                       url, lastTryMs, [end] { return Clock::monotonicMs() >= end; }, isBusy) == 0;
        });
    }

    static bool deliver(const std::function<bool(const std::string& url)>& request) {
        std::vector<std::string> names = takePendingUsageEvents();
        if (names.empty()) return true;
        const bool isDone = request(addressOf(usageServer) +
                                    "/report?app=" + VQCurlEscapeString(VQBaseAppInfoGetAppKeyLwr()) +
                                    "&events=" + VQStringListPack(names));
        VQSettingSet(domain, reportTimeKey, std::to_string(now()));
        if (!isDone) giveBackUsageEvents(std::move(names));
        return isDone;
    }

    std::mutex m_mutex;
    std::condition_variable m_wakes;
    std::atomic<bool> m_isStopped = false;
    bool m_mustSend = false, m_hasFailed = false;
    std::thread m_thread;
};

} // namespace

void startUsageReports() {
    VQUsageEventsConfigure(false, [](std::string_view key) { return VQBaseAppInfoNetworkGetString(key); });
    if (VQUsageEventsIsEnabled()) Sender::shared().start();
}

void VQUsageEventsRequestSend() {
    if (VQUsageEventsIsEnabled()) Sender::shared().sendNow();
}

void VQUsageEventsShutdown() {
    if (!VQUsageEventsIsEnabled()) return;
    Sender::shared().stop();
    VQUsageEventsSaveTimes();
}

} // namespace lorimel
