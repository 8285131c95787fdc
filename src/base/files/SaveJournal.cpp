#include "files/SaveJournal.h"

#include <unistd.h>

#include <QScopeGuard>
#include <chrono>
#include <optional>
#include <thread>

#include "files/FilePlace.h"
#include "files/SaveLogEntry.h"
#include "files/SystemFolders.h"

namespace lorimel {

namespace {

constexpr std::int64_t inLog = -1; // in place of the one block that was changed
constexpr std::chrono::seconds idleTime(1);

} // namespace

SaveJournal& SaveJournal::shared() {
    static auto* const journal = new SaveJournal(VQAppSupportFolder("Saving"));
    return *journal;
}

SaveJournal::SaveJournal(const std::string& folder, const std::string& runningSystem)
    : m_folder(FilePlace::resolve(folder)),
      m_runningSystem(runningSystem),
      m_interrupted(m_folder, m_runningSystem) {}

void SaveJournal::finishInterrupted(const std::string& path) {
    Lock lock(m_mutex);
    const std::string ownLog = m_log ? m_log->name() : std::string();
    lock.unlock();
    m_interrupted.finish(path, ownLog);
}

bool SaveJournal::write(const VQFileHandle& file, const std::string& path, const FileChange& change) {
    bool isWhole = true;
    const Protection protection = begin(file, change);
    const auto end = qScopeGuard([&] { leave(isWhole); });
    if (protection.isBehind && fdatasync(file.descriptor()) != 0) throw FileError::ofSystem();
    std::optional<std::int64_t> entry;
    if (protection.needsLog) {
        if (protection.log) entry = protection.log->add(SaveLogEntry::of(path, change));
        if (!entry) return false;
    }

    std::optional<FileError> error;
    if (!change.write(file)) {
        error = FileError::ofSystem();
        isWhole = change.takeBack(file);
    }
    if (entry && isWhole) protection.log->markWhole(*entry);
    if (error) throw *error;
    return true;
}

// The disk writes a block as a whole, so a change of one block needs no log. But no log could tell what a
// song looks like whose earlier changes arrive in another order: either all that are under way are in the
// log, or they are of the same block, or the song is brought to the disk in between.
SaveJournal::Protection SaveJournal::begin(const VQFileHandle& file, const FileChange& change) {
    const FileStamp stamp(file);
    Lock lock(m_mutex);
    while (m_isLeft || (m_log && m_log->size() > largestSaveLog)) emptyOrWait(lock);
    ++m_added;
    ++m_inWork;
    m_disks.add(stamp, file);
    const std::int64_t block = change.isOneBlock() ? change.stretches.front().start : inLog;
    const auto [song, isFirst] = m_songs.try_emplace({stamp.device, stamp.number}, block);
    const bool isBehind = song->second != inLog && song->second != block;
    if (isBehind) song->second = block;
    const bool needsLog = song->second == inLog;
    if (needsLog && !m_log) m_log = SaveLog::create(m_folder, m_runningSystem);
    return {isBehind, needsLog, m_log.get()};
}

void SaveJournal::leave(bool isWhole) {
    const Lock lock(m_mutex);
    m_isLeft |= !isWhole;
    if (--m_inWork > 0) return;
    if (m_isLeft && !m_isEmptying) forget();
    m_changed.notify_all();
    if (m_isWatched || m_songs.empty()) return;
    m_isWatched = true;
    std::thread([this] { emptyWhenIdle(); }).detach();
}

void SaveJournal::bringSongsToDisk() {
    Lock lock(m_mutex);
    while (!m_songs.empty()) emptyOrWait(lock);
}

void SaveJournal::emptyOrWait(Lock& lock) {
    if (m_inWork > 0 || m_isEmptying)
        m_changed.wait(lock);
    else
        empty(lock);
}

// Unless songs are added meanwhile.
void SaveJournal::empty(Lock& lock) {
    m_isEmptying = true;
    const std::uint64_t added = m_added;
    const ChangedDisks disks = m_disks;
    lock.unlock();
    const bool isDone = disks.sync();
    lock.lock();
    if (!isDone && m_log) {
        m_log->distrust();
        m_isLeft = true;
    }
    if (m_added == added) forget();
    m_isEmptying = false;
    m_changed.notify_all();
}

void SaveJournal::forget() {
    if (m_log && !m_isLeft) m_log->remove();
    m_log.reset();
    m_disks = {};
    m_songs.clear();
    m_isLeft = false;
}

void SaveJournal::emptyWhenIdle() {
    Lock lock(m_mutex);
    for (std::uint64_t added = 0; !m_songs.empty();) {
        if (m_inWork == 0 && !m_isEmptying && added == m_added) {
            empty(lock);
            continue;
        }
        added = m_added;
        lock.unlock();
        std::this_thread::sleep_for(idleTime);
        lock.lock();
    }
    m_isWatched = false;
}

} // namespace lorimel
