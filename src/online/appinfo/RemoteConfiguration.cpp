/*
 * Fills one shared set of "key=value" pairs from the disk or the server and answers lookups from
 * it. A stored copy that is recent enough is applied at once; otherwise a loader thread asks the
 * server, stores what it gets and applies it, with the stored copy as its last resort. Applying
 * pairs releases the waiting observers, which run on the main thread. At the end the loader must
 * be stopped before the pairs are cleared, or its thread could fill them again.
 */
#include "appinfo/RemoteConfiguration.h"

#include <QPointer>
#include <atomic>
#include <cstdlib>
#include <mutex>
#include <string>
#include <thread>
#include <utility>
#include <vector>

#include "appinfo/MakerServer.h"
#include "files/Settings.h"
#include "jobs/Mutex.h"
#include "net/HttpRequest.h"
#include "net/Reachability.h"
#include "platform/Clock.h"
#include "platform/MainQueue.h"
#include "text/Characters.h"
#include "text/KeyValues.h"
#include "text/TextEncoding.h"

namespace lorimel {

namespace {

VQMutex& VQGlobalMutexAppInfo() {
    static constinit VQMutex mutex;
    return mutex;
}

constexpr char domain[] = "VQBaseAppInfoSetting", timeKey[] = "VQBaseAppInfoSettingTimeStamp",
               dataKey[] = "VQBaseAppInfoSettingData";
constexpr std::int64_t aDay = 86'400;
constexpr int mostAttempts = 3, pauseMs = 10'000;

using Pairs = VQKeyValueText;

// The stored copy has a zero appended, which must not end up in the last value.
Pairs parsed(std::string_view text) {
    Pairs pairs('=', '\n');
    pairs.Parse(textBeforeZero(text));
    return pairs;
}

std::int64_t now() {
    return Clock::now().toSecsSinceEpoch();
}

struct Observer {
    QPointer<QObject> owner;
    // A QPointer is null both without an owner and after the owner's end; this flag tells the two
    // apart.
    bool hasOwner;
    std::function<void()> call;

    void operator()() const {
        // Tested when the call runs, not when it is posted, because the owner may go while the
        // call waits in the queue.
        if (!hasOwner || owner) call();
    }
};

void callOnMain(Observer observer) {
    if (MainQueue::isMain())
        observer();
    else
        MainQueue::post(std::move(observer));
}

// The configuration, guarded by the lock that it shares with the links made of it.
class Configuration {
  public:
    // Never deleted, so it can still be used while static objects are being destroyed.
    static Configuration& shared() {
        static auto* const configuration = new Configuration;
        return *configuration;
    }

    bool isThere() const {
        const std::lock_guard lock(VQGlobalMutexAppInfo());
        return !m_pairs.entries.empty();
    }

    std::string value(std::string_view key) const {
        const std::lock_guard lock(VQGlobalMutexAppInfo());
        const VQKeyValueEntry* entry = m_pairs.Find(key);
        return entry ? entry->value : std::string();
    }

    bool apply(Pairs pairs) {
        // Empty pairs are refused, so that entries being present can stand for "there is a
        // configuration".
        if (pairs.entries.empty()) return false;
        std::unique_lock lock(VQGlobalMutexAppInfo());
        m_pairs = std::move(pairs);
        // Taken under the same lock as the new pairs: an observer added at that moment either is
        // in this list or finds the pairs in add(), so it is neither lost nor called twice.
        const std::vector<Observer> observers = std::exchange(m_observers, {});
        // The observers run without the lock, since they are likely to read values, which takes
        // it.
        lock.unlock();
        for (const Observer& observer : observers) callOnMain(observer);
        return true;
    }
    bool applyStored() { return apply(parsed(VQSettingGetData(domain, dataKey))); }

    void add(Observer observer) {
        {
            const std::lock_guard lock(VQGlobalMutexAppInfo());
            if (m_pairs.entries.empty()) return m_observers.push_back(std::move(observer));
        }
        callOnMain(std::move(observer));
    }
    void clear() {
        const std::lock_guard lock(VQGlobalMutexAppInfo());
        m_observers.clear();
        m_pairs.entries.clear();
    }

  private:
    Pairs m_pairs{'=', '\n'};
    std::vector<Observer> m_observers;
};

class Loader : private VQProcessInterfaceStd {
  public:
    static Loader& shared() {
        static auto* const loader = new Loader;
        return *loader;
    }

    void load(std::string url) {
        // Set before the thread starts, so a second call during a load does nothing, and
        // isRunning() is true from the start.
        if (m_isRunning.exchange(true)) return;
        m_isStopped = false;
        // Assigning joins a former thread first; that one has already cleared m_isRunning and is
        // at its end.
        m_thread = std::jthread([this, url = std::move(url)] {
            run(url);
            m_isRunning = false;
        });
    }

    void stop() {
        // The pauses see this flag through isStopRequested() and the request through its
        // cancelTest, so the join does not wait for all attempts.
        m_isStopped = true;
        if (m_thread.joinable()) m_thread.join();
    }

    bool isRunning() const { return m_isRunning; }

  private:
    bool isStopRequested() override { return m_isStopped; }

    void run(const std::string& url) {
        // Without a network an old copy is better than none, and the new one is for the next start.
        bool isApplied = !VQNetworkIsReachable() && Configuration::shared().applyStored();
        // Three failures mean two pauses of 10 seconds between them, then the stored copy, however
        // old it is. Waiting for the network does not use up an attempt.
        for (int attempt = 0; attempt < mostAttempts; ++attempt) {
            if (attempt > 0 && wait(pauseMs) == VQWaitResult::Stopped) return;
            if (!waitForNetwork()) return;
            Pairs pairs = request(url);
            if (m_isStopped) return;
            if (pairs.entries.empty()) continue;
            // When the old copy is in use already, the new pairs stay on the disk only, where
            // request() has put them.
            if (!isApplied) Configuration::shared().apply(std::move(pairs));
            return;
        }
        if (!isApplied) Configuration::shared().applyStored();
    }

    // A little longer when it has just appeared. False when the program ends.
    bool waitForNetwork() {
        constexpr int periodMs = 3'000;
        if (VQNetworkIsReachable()) return true;
        while (!VQNetworkIsReachable())
            if (wait(periodMs) == VQWaitResult::Stopped) return false;
        return wait(periodMs) == VQWaitResult::Done;
    }

    Pairs request(const std::string& url) {
        VQTagLibNetworkRequest request{.url = url};
        request.cancelTest = [this] { return m_isStopped.load(); };
        // Empty pairs are the sign of failure, which makes run() try again.
        if (!VQTagLibNetworkHTTPPerform(request)) return parsed({});
        Pairs pairs = parsed(request.body);
        // An answer without a single pair must not replace a good copy on the disk.
        if (!pairs.entries.empty()) {
            VQSettingSet(domain, timeKey, std::to_string(now()));
            VQSettingSetData(domain, dataKey, request.body + '\0');
        }
        return pairs;
    }

    std::jthread m_thread;
    std::atomic<bool> m_isRunning = false, m_isStopped = false;
};

} // namespace

void VQBaseAppInfoNetworkLoadStored(std::string_view identifier) {
    std::string url = configurationUrl(identifier);
    if (url.empty() || Configuration::shared().isThere()) return;
    const std::int64_t age = now() - numberAtStart<std::int64_t>(VQSettingGet(domain, timeKey, {}));
    // The absolute value also rejects a time far in the future: with the clock set back a week,
    // the age is -604,800 and the server is asked. An empty copy makes applyStored() fail, which
    // leads to the server, too.
    if (std::abs(age) < aDay && Configuration::shared().applyStored()) return;
    Loader::shared().load(std::move(url));
}

void endRemoteConfiguration() {
    Loader::shared().stop();
    Configuration::shared().clear();
}

bool VQBaseAppInfoNetworkIsLoadFinished() {
    return Configuration::shared().isThere();
}

bool isRemoteConfigurationSettled() {
    return !Loader::shared().isRunning() || VQBaseAppInfoNetworkIsLoadFinished();
}

std::string VQBaseAppInfoNetworkGetString(std::string_view key, std::string_view fallback) {
    const std::string value = Configuration::shared().value(key);
    return value.empty() ? std::string(fallback) : value;
}

int VQBaseAppInfoNetworkGetInt(std::string_view key, int fallback) {
    const int number = numberAtStart(Configuration::shared().value(key));
    return number > 0 ? number : fallback;
}

void VQBaseAppInfoNetworkObserverAdd(QObject* owner, std::function<void()> call) {
    Configuration::shared().add({owner, owner != nullptr, std::move(call)});
}

} // namespace lorimel
