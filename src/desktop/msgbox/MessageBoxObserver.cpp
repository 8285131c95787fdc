/*
 * Keeps callbacks in a list under one mutex and calls them in the order in which they were added,
 * until one returns something other than 0.
 */
#include "msgbox/MessageBoxObserver.h"

#include <algorithm>
#include <mutex>
#include <vector>

namespace lorimel {

namespace {

constexpr size_t mostObservers = 16;

struct Observer {
    VQMessageBoxObserverCallback call;
    void* userData;
    // Both parts count: the same function with other user data is another observer.
    bool operator==(const Observer&) const = default;
};

std::mutex mutex;

// Never deleted, so it outlasts the destructors of static objects.
std::vector<Observer>& observers() {
    static auto* const list = new std::vector<Observer>;
    return *list;
}

} // namespace

void VQMessageBoxObserverAdd(VQMessageBoxObserverCallback observer, void* userData) {
    const std::lock_guard lock(mutex);
    auto& all = observers();
    const Observer added{observer, userData};
    // A seventeenth pair is dropped without telling the caller.
    if (all.size() < mostObservers && std::find(all.begin(), all.end(), added) == all.end())
        all.push_back(added);
}

intptr_t VQMessageBoxObserverRaise(int event, Alert* alert) {
    std::unique_lock lock(mutex);
    // Called from a copy, so that a list growing meanwhile does not upset the loop. An observer
    // added now hears the next event.
    const auto all = observers();
    lock.unlock(); // an observer may add another
    for (const Observer& observer : all)
        if (const intptr_t answer = observer.call(event, alert, observer.userData)) return answer;
    return 0;
}

} // namespace lorimel
