/*
 * Records named events, each name at most once per interval, for listeners and for a list that is
 * taken away elsewhere. A name is normalized, filtered and compared with its last time; only when
 * it counts does it join the list and reach the listeners. Nothing is recorded until
 * VQUsageEventsConfigure() enables it, and the first enabling also restores the times saved in a
 * file, so that the interval holds across starts. The recorder and the listeners have separate
 * locks, which are never held together.
 */
#include "appinfo/UsageEvents.h"

#include <algorithm>
#include <atomic>
#include <cstdint>
#include <map>
#include <mutex>
#include <optional>
#include <utility>

#include "files/FileBytes.h"
#include "files/FileHandle.h"
#include "files/Path.h"
#include "files/SystemFolders.h"
#include "jobs/Mutex.h"
#include "platform/Clock.h"
#include "text/Characters.h"
#include "text/Codecs.h"
#include "text/PackedStrings.h"
#include "text/TextLines.h"

namespace lorimel {

namespace {

constexpr std::size_t longestName = 259;
constexpr std::int64_t defaultInterval = 10'800; // seconds

std::atomic<bool> isEnabled = false;
std::atomic<std::int64_t> lastTime = 0;

// Parts of names. Nothing included means that all are.
struct Filter {
    std::vector<std::string> included, excluded;

    // An exclusion beats an inclusion: with "play" included and "playlist" excluded, "play_file"
    // passes and "playlist_open" does not.
    bool accepts(const std::string& name) const {
        const auto isPart = [&](const std::string& part) { return name.find(part) != name.npos; };
        return (included.empty() || std::any_of(included.begin(), included.end(), isPart)) &&
               std::none_of(excluded.begin(), excluded.end(), isPart);
    }
};

struct Recorder {
    Filter filter;
    std::map<std::string, std::int64_t> times;
    std::vector<std::string> pending;
    std::int64_t interval = defaultInterval;
    bool isRestored = false;
};

constinit VQMutex mutex; // guards the recorder

Recorder& recorder() {
    static auto* const shared = new Recorder;
    return *shared;
}

std::int64_t now() {
    return Clock::now().toSecsSinceEpoch();
}

struct Listeners {
    std::mutex mutex;
    std::map<int, UsageEventListener> byToken; // in the order in which they came
    int lastToken = 0;
};

Listeners& listeners() {
    static auto* const all = new Listeners;
    return *all;
}

// Called without a lock: a listener may record events, or add another one.
void notify(const std::vector<std::string>& names) {
    // Since a copy is called, a listener removed in the meantime may still get this one call.
    std::unique_lock lock(listeners().mutex);
    const auto told = listeners().byToken;
    lock.unlock();
    for (const auto& [token, call] : told) call(names);
}

std::string normalized(std::string_view name) {
    constexpr std::string_view separators = "_&*$#@-+=.,?!";
    std::string result;
    // Each run of separators, blanks and characters outside ASCII becomes one "_", with none at
    // the start or end: "  Play-File!" gives "play_file".
    for (const char character : name.substr(0, longestName)) {
        const bool isWord =
            character > ' ' && character <= '~' && separators.find(character) == separators.npos;
        if (isWord)
            result += VQCharToLower(character);
        else if (!result.empty() && result.back() != '_')
            result += '_';
    }
    if (result.ends_with('_')) result.pop_back();
    return result;
}

std::vector<std::string> patterns(const std::string& list) {
    std::vector<std::string> found;
    VQTextForEachLine(list, ',', LineBlanks::Trim, [&](std::string_view piece) {
        // An empty piece would be part of every name, and as an exclusion would reject them all.
        // Lower case is needed because the names are normalized to it.
        if (!piece.empty()) found.push_back(asLowerCase(piece));
        return true;
    });
    return found;
}

bool count(const std::string& name) {
    const std::lock_guard lock(mutex);
    Recorder& all = recorder();
    // Comes before the lookup in the map, so that rejected names leave no entry there.
    if (!all.filter.accepts(name)) return false;
    // A new name gets 0 here, which is long past the interval, so it counts at once. A refused
    // event leaves the time alone: with 10,800 seconds, events at 0, 9,000 and 12,000 count the
    // first and the third.
    std::int64_t& time = all.times[name];
    if (now() - time < all.interval) return false;
    time = now();
    all.pending.push_back(name);
    return true;
}

std::string timesPath() {
    const std::string folder = VQSystemFolders::TemporaryDirectory();
    return folder.empty() ? folder : VQPathJoin::Join(folder, "DiscogsTempKey.bin");
}

void restoreTimes() {
    const auto lines = VQStringListUnpack(VQFileLoad(timesPath()).value_or(""));
    if (!lines) return;
    const std::lock_guard lock(mutex);
    for (const std::string& line : *lines) {
        // A line is "name:seconds". Times that are in the future or older than the interval are
        // dropped, as they could not hold back an event correctly.
        const std::size_t colon = line.find(':');
        if (colon == 0 || colon == line.npos) continue;
        const std::int64_t time = numberAtStart<std::int64_t>(std::string_view(line).substr(colon + 1));
        const std::int64_t age = now() - time;
        if (time > 0 && age >= 0 && age < recorder().interval) recorder().times[line.substr(0, colon)] = time;
    }
}

} // namespace

void VQUsageEventRecord(std::string_view name) {
    if (!VQUsageEventsIsEnabled()) return;
    const std::string event = normalized(name);
    if (event.empty()) return;
    // Set for refused and filtered events as well, so it tells of activity and not of what was
    // counted.
    lastTime = now();
    if (count(event)) notify({event});
}

void VQUsageEventRecordWithSuffix(std::string_view name, std::string_view word) {
    if (!VQUsageEventsIsEnabled() || name.empty()) return;
    VQUsageEventRecord(std::string(name).append("_").append(word));
}

void VQUsageEventRecordWithNumber(std::string_view name, int number) {
    if (!VQUsageEventsIsEnabled()) return;
    VQUsageEventRecord(name);
    // -3 and 3 both add "_3", and 0 adds nothing to the plain name. The wider type is there
    // because the absolute value of the smallest int does not fit in an int.
    if (number != 0) VQUsageEventRecordWithSuffix(name, std::to_string(std::abs(std::int64_t(number))));
}

bool VQUsageEventsIsEnabled() {
    return isEnabled.load(std::memory_order_relaxed);
}

void VQUsageEventsConfigure(bool enabledByDefault, const UsageEventsLookup& configured) {
    const auto number = [&](std::string_view key, std::int64_t fallback) {
        const std::int64_t value = configured ? numberAtStart<std::int64_t>(configured(key)) : 0;
        return value > 0 ? value : fallback;
    };
    const std::int64_t interval = number("VQAppAn002", defaultInterval);
    // The setting can switch recording on, but a 0 there does not overrule enabledByDefault.
    const bool enables = number("VQAppAn001", 0) > 0 || enabledByDefault;
    std::optional<Filter> filter;
    // Looked up before the lock is taken, so that the caller's function never runs under it.
    // Without a lookup the former filter stays, while the interval returns to its default.
    if (configured) filter = {patterns(configured("VQAppAn108")), patterns(configured("VQAppAn109"))};

    std::unique_lock lock(mutex);
    if (filter) recorder().filter = std::move(*filter);
    // Must be set before restoreTimes(), which uses it to tell which times still matter.
    recorder().interval = interval;
    isEnabled = enables;
    // The flag is touched only when recording is enabled, so a first call that leaves it off does
    // not use up the one restoring.
    const bool mustRestore = enables && !std::exchange(recorder().isRestored, true);
    lock.unlock();
    if (!mustRestore) return;
    restoreTimes();
    // The listeners hear of restored names, too, although these do not become pending again.
    const auto names = VQUsageEventsListRecent();
    if (!names.empty()) notify(names);
}

std::vector<std::string> VQUsageEventsListRecent() {
    const std::lock_guard lock(mutex);
    std::vector<std::string> names;
    for (const auto& [name, time] : recorder().times) names.push_back(name);
    return names;
}

int VQUsageEventListenerAdd(UsageEventListener listener) {
    std::unique_lock lock(listeners().mutex);
    const int token = ++listeners().lastToken;
    listeners().byToken[token] = listener;
    lock.unlock();
    // The listener is registered before the list is read, so no event in between is missed, though
    // one may be told twice.
    if (const auto names = VQUsageEventsListRecent(); !names.empty()) listener(names);
    return token;
}

void VQUsageEventListenerRemove(int token) {
    const std::lock_guard lock(listeners().mutex);
    listeners().byToken.erase(token);
}

std::vector<std::string> takePendingUsageEvents() {
    const std::lock_guard lock(mutex);
    return std::exchange(recorder().pending, {});
}

void giveBackUsageEvents(std::vector<std::string> names) {
    const std::lock_guard lock(mutex);
    // Names come back only into an empty list; when new events have been counted since they were
    // taken, the returned ones are dropped.
    if (recorder().pending.empty()) recorder().pending = std::move(names);
}

std::size_t pendingUsageEventCount() {
    const std::lock_guard lock(mutex);
    return recorder().pending.size();
}

std::int64_t lastTimeOfUsageEvents() {
    return lastTime;
}

bool VQUsageEventsSaveTimes() {
    std::vector<std::string> lines;
    std::unique_lock lock(mutex);
    for (const auto& [name, time] : recorder().times) {
        const std::int64_t age = now() - time;
        // Expired times are left out, since restoreTimes() would not take them.
        if (age > 0 && age < recorder().interval) lines.push_back(name + ':' + std::to_string(time));
    }
    // The file is written without the lock, so recording does not wait for the disk.
    lock.unlock();
    const std::string packed = VQStringListPack(lines);
    VQLockedFileWriter file(timesPath(), 0);
    return file.Write(packed.data(), packed.size()) == packed.size();
}

} // namespace lorimel
