#include "files/SaveJournal.h"

#include <unistd.h>

#include <QScopeGuard>
#include <algorithm>
#include <chrono>
#include <functional>
#include <optional>
#include <thread>

#include "files/FilePlace.h"
#include "files/SoleUse.h"
#include "files/SystemFolders.h"

namespace lorimel {

namespace {

constexpr std::chrono::seconds idleTime(1);

// What fails now may succeed a moment later.
bool takeBack(const VQFileHandle& file, const std::function<bool(const VQFileHandle&)>& attempt) {
    constexpr int mostAttempts = 50;
    for (int count = 1; count <= mostAttempts; ++count) try {
            if (attempt(file)) return true;
            std::this_thread::sleep_for(std::chrono::milliseconds(count / 5));
        } catch (const FileError&) {
        }
    return false;
}

bool takeBack(const VQFileHandle& file, const SaveLog& log, std::int64_t place) {
    const SaveLogContent content = log.content();
    const std::vector<SaveLogEntry> entries = content.entries();
    const auto entry = std::ranges::find(entries, place, &SaveLogEntry::place);
    return entry != entries.end() &&
           takeBack(file, [&](const VQFileHandle& song) { return entry->takeBack(song); });
}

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

// A change of one block needs no log. But no log could tell what a song looks like whose changes arrive in
// another order: the one before has to be on the disk, unless it was of the same block.
bool SaveJournal::write(const FilePlace& place, const VQFileHandle& file, const FileStamp& stamp,
                        FileChange change) {
    change.compareWith(file);
    if (change.stretches.empty() && change.size == stamp.size) return true;
    const bool isOneBlock = change.isOneBlock(stamp.size);
    const std::int64_t block = isOneBlock ? change.stretches.front().start : InLog,
                       before = begin(place, stamp, block);
    bool isWhole = true;
    const auto end = qScopeGuard([&] { leave(isWhole); });
    const bool isBehind = before != OnDisk && (before != block || before == InLog);
    if (isBehind && fdatasync(file.descriptor()) != 0) throw FileError::ofSystem();
    std::optional<std::int64_t> entry;
    std::string oldBlock(isOneBlock ? FileChange::blockSize : 0, '\0');
    readBlocks(file, std::max<std::int64_t>(block, 0), oldBlock);
    if (block == InLog || before == InLog) {
        // What others write while the old bytes are read must not get into the log as such.
        const auto add = [&](std::string piece) {
            if (FileStamp(file) != stamp) throw FileChanged();
            return m_log->add(std::move(piece));
        };
        if (m_log) entry = SaveLogEntry::write(file, stamp, change, add);
        if (!entry) return false;
    }

    const FileLease lease(file);
    const bool isSame = place.stamp() == stamp;
    try {
        if (isSame && !change.write(file)) throw FileError::ofSystem();
    } catch (const FileError&) {
        isWhole =
            entry ? takeBack(file, *m_log, *entry)
                  : takeBack(file, [&](const VQFileHandle& song) { return song.WriteAt(block, oldBlock); });
        if (entry && isWhole) m_log->markWhole(*entry);
        throw;
    }
    if (entry) m_log->markWhole(*entry);
    if (!isSame || !place.stamp().isOfSameFile(stamp)) throw FileChanged();
    return true;
}

void SaveJournal::addNew(const FilePlace& place, const FileStamp& stamp) {
    begin(place, stamp, NewFile);
    leave(true);
}

// Answers where the change before is.
std::int64_t SaveJournal::begin(const FilePlace& place, const FileStamp& stamp, std::int64_t change) {
    constexpr std::int64_t largestLog = 64 << 20; // those that have begun may still add to it
    Lock lock(m_mutex);
    while (m_isLeft || (m_log && m_log->size() > largestLog)) emptyOrWait(lock);
    ++m_added;
    ++m_inWork;
    m_disks.add(place, stamp.device);
    std::int64_t& last = m_songs.try_emplace({stamp.device, stamp.number}, OnDisk).first->second;
    const std::int64_t before = m_interrupted.areOthersRunning() ? std::int64_t(InLog) : last;
    last = before == InLog ? std::int64_t(InLog) : change;
    if (last == InLog && !m_log) m_log = SaveLog::create(m_folder, m_runningSystem);
    return before;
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
