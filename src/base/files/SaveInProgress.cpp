/*
 * Counts the saves under way, so that the end of the program can hold back new ones and wait for
 * the rest.
 */
#include "files/SaveInProgress.h"

#include <chrono>
#include <condition_variable>
#include <mutex>

namespace lorimel {

namespace {

struct Saves {
    std::mutex mutex;
    std::condition_variable changed;
    int count = 0;
    bool isEnding = false;
};

Saves& saves() {
    static auto* const all = new Saves;
    return *all;
}

} // namespace

SaveInProgress::SaveInProgress() {
    std::unique_lock lock(saves().mutex);
    // Waiting releases the mutex, which lets running saves count down. Nothing resets isEnding, so
    // this wait lasts until the process ends.
    saves().changed.wait(lock, [] { return !saves().isEnding; });
    ++saves().count;
}

SaveInProgress::~SaveInProgress() {
    const std::lock_guard lock(saves().mutex);
    if (--saves().count == 0) saves().changed.notify_all();
}

bool SaveInProgress::finishAll() {
    constexpr std::chrono::seconds longestWait(20);
    std::unique_lock lock(saves().mutex);
    saves().isEnding = true;
    return saves().changed.wait_for(lock, longestWait, [] { return saves().count == 0; });
}

} // namespace lorimel
