/*
 * Counts events in the persistent settings and decides from them when the user is asked for a
 * rating. Each call checks that an alert and its texts are there, counts the event, applies the
 * waiting rules, and hands the alert its texts together with the function that stores the answer.
 * The stored answer and its time then steer the next decision. The alert function and the event
 * threshold live in memory only, so they begin anew with each start.
 */
#include "appinfo/RatingPrompt.h"

#include <QString>

#include "appinfo/RemoteConfiguration.h"
#include "appinfo/UsageEvents.h"
#include "appinfo/WebPages.h"
#include "files/Url.h"
#include "net/Reachability.h"
#include "platform/AppInfo.h"
#include "platform/Clock.h"
#include "platform/SettingsStore.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

constexpr std::size_t shortestText = 5; // a shorter one switches the question off
constexpr double aDay = 86'400;

// What is remembered. Dates are in seconds since 1970; 0 is never.
template <typename Value>
struct Stored {
    QLatin1StringView key;

    Value operator()() const { return SettingsStore::shared()->value(key).template value<Value>(); }
    void operator()(const Value& value) const { SettingsStore::shared()->setValue(key, value); }
};
constexpr Stored<int> eventCount{"kVQRateSignificantEventCount"_L1};
constexpr Stored<double> firstUse{"kVQRateFirstUseDate"_L1}, lastAnswer{"kVQRateReminderRequestDate"_L1};
constexpr Stored<bool> isRated{"kVQRateRatedCurrentVersion"_L1}, isDeclined{"kVQRateDeclinedToRate"_L1};
constexpr Stored<QString> countedVersion{"kVQRateCurrentVersion"_L1},
    lastPage{"kVQRateReminderRequestURL"_L1};

std::function<void(const RatingAlert&)> showAlert;
int eventsUntilPrompt = 2;

double now() {
    return double(Clock::now().toMSecsSinceEpoch()) / 1000;
}

QString page() {
    const std::string url = VQBaseAppInfoNetworkGetString("VQAppRatelureURL");
    return url.size() < shortestText ? QString() : QString::fromStdString(url);
}

std::string question() {
    return VQBaseAppInfoNetworkGetString("VQAppRatelureQuestion");
}

std::string title() {
    std::string name = VQBaseAppInfoGetAppName();
    for (const char* edition : {" Free", " Trial"}) name = VQStringReplaceAll(name, edition, "");
    return VQStringReplaceAll(VQBaseAppInfoNetworkGetString("VQAppRatelureTitleFormat", "Like '%@'?"), "%@",
                              name);
}

bool isPossible() {
    return showAlert && !page().isEmpty() && question().size() >= shortestText &&
           title().size() >= shortestText;
}

// A new version begins anew, and what made it known does not count.
void count() {
    const SettingsStore::Batch batch;
    const QString version = QString::fromStdString(VQBaseAppInfoGetAppVersion());
    if (firstUse() == 0) firstUse(now());
    // On the very first call this makes the versions equal, so the event below counts as number 1
    // instead of being taken for a change of version.
    if (countedVersion().isEmpty()) countedVersion(version);
    if (countedVersion() == version) return eventCount(eventCount() + 1);
    countedVersion(version);
    firstUse(now());
    // With 0 here the waiting time runs from firstUse again. The flags for rated and declined are
    // kept.
    lastAnswer(0);
    eventCount(0);
}

bool isTimeToAsk() {
    // With the threshold at 2, the third event is the first that can lead to the question. After
    // one "Later" the count is 0 and the threshold 5, so it takes six more.
    if (eventCount() <= eventsUntilPrompt) return false;
    const double waited = now() - (lastAnswer() > 0 ? lastAnswer() : firstUse());
    const double daysBeforeReminding = VQBaseAppInfoGetStoreId().empty() ? 1 : 0;
    if (waited < daysBeforeReminding * aDay) return false;
    const double pause = VQBaseAppInfoNetworkGetInt("VQAppRatelurDaysToPromptAgain", 30) * aDay;
    const bool isSamePage = lastPage() == page();
    // After a rating, only another page and a full pause bring the question back.
    if (isRated()) return !isSamePage && waited >= pause;
    // After a refusal with a pause of 30 days, the same page waits 60 days and another one 30.
    // After "Later" neither flag is set, so no pause applies here.
    return !isDeclined() || waited >= (isSamePage ? 2 * pause : pause);
}

void take(RatingAnswer answer) {
    const QString url = page();
    if (url.isEmpty()) return;
    {
        const SettingsStore::Batch batch;
        lastAnswer(now());
        lastPage(url);
        isRated(answer == RatingAnswer::Rate);
        isDeclined(answer == RatingAnswer::Decline);
        if (answer == RatingAnswer::Later) {
            eventCount(0);
            eventsUntilPrompt += 3;
        }
    }
    if (answer == RatingAnswer::Rate) openPage(url.toStdString());
    // Indexed by the answer, so the order must be that of RatingAnswer.
    constexpr const char* events[] = {"ae_ratelure_rate", "ae_ratelure_declined", "ae_ratelure_remind"};
    VQUsageEventRecord(events[int(answer)]);
}

} // namespace

void setRatingAlert(std::function<void(const RatingAlert&)> show) {
    showAlert = std::move(show);
}

bool VQRatelureIncrementSigEvent() {
    if (!isPossible()) return false;
    count();
    // The network is tested after counting, so an event without a network still counts.
    if (!isTimeToAsk() || !VQNetworkIsReachable()) return false;
    showAlert({title(), question(), take});
    return true;
}

} // namespace lorimel
