#include "files/SaveJournal.h"

#include <unistd.h>

#include <QScopeGuard>
#include <algorithm>
#include <chrono>
#include <thread>

#include "files/FilePlace.h"
#include "files/SoleUse.h"
#include "files/SystemFolders.h"

namespace lorimel {

namespace {

constexpr std::chrono::seconds idleTime(1);

// What fails now may succeed a moment later.
bool takeBack(const SaveLog& log, std::int64_t place, const VQFileHandle& file) {
    constexpr int mostAttempts = 50;
    const SaveLogContent content = log.content();
    const std::vector<SaveLogEntry> entries = content.entries();
    const auto entry = std::ranges::find(entries, place, &SaveLogEntry::place);
    for (int count = 1; count <= mostAttempts && entry != entries.end(); ++count) try {
            if (entry->takeBack(file)) return true;
            std::this_thread::sleep_for(std::chrono::milliseconds(count / 5));
        } catch (const FileError&) {
        }
    return false;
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

bool SaveJournal::write(const FilePlace& place, const VQFileHandle& file, const FileStamp& stamp,
                        FileChange change) {
    const bool isBehind = begin(place, stamp, true);
    bool isWhole = true;
    const auto end = qScopeGuard([&] { leave(isWhole); });
    if (isBehind && fdatasync(file.descriptor()) != 0) throw FileError::ofSystem();
    if (!m_log) return false;
    const auto entry =
        SaveLogEntry::write(file, change, [this](std::string piece) { return m_log->add(std::move(piece)); });
    if (!entry) return false;
    if (*entry == 0) return true;

    const FileLease lease(file);
    const bool isSame = place.stamp() == stamp;
    try {
        if (isSame && !change.write(file)) throw FileError::ofSystem();
    } catch (const FileError&) {
        isWhole = takeBack(*m_log, *entry, file);
        if (isWhole) m_log->markWhole(*entry);
        throw;
    }
    m_log->markWhole(*entry);
    if (!isSame || !place.stamp().isOfSameFile(stamp)) throw FileChanged();
    return true;
}

void SaveJournal::addNew(const FilePlace& place, const FileStamp& stamp) {
    begin(place, stamp, false);
    leave(true);
}

bool SaveJournal::begin(const FilePlace& place, const FileStamp& stamp, bool needsLog) {
    constexpr std::int64_t largestLog = 64 << 20; // those that have begun may still add to it
    Lock lock(m_mutex);
    while (m_isLeft || (m_log && m_log->size() > largestLog)) emptyOrWait(lock);
    ++m_added;
    ++m_inWork;
    m_disks.add(place, stamp.device);
    if (needsLog && !m_log) m_log = SaveLog::create(m_folder, m_runningSystem);
    return !m_songs.emplace(stamp.device, stamp.number).second || m_interrupted.areOthersRunning();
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
