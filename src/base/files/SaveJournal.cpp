#include "files/SaveJournal.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <QScopeGuard>
#include <chrono>
#include <optional>
#include <thread>

#include "files/FilePlace.h"
#include "files/SoleUse.h"
#include "files/SystemFolders.h"

namespace lorimel {

namespace {

constexpr std::chrono::seconds idleTime(1);

// What fails now may succeed a moment later.
bool takeBack(const VQFileHandle& file, std::string_view log, std::int64_t place) {
    constexpr int mostAttempts = 50;
    const std::vector<SaveLogEntry> entries = SaveLogEntry::allIn(log, std::size_t(place));
    for (int count = 1; count <= mostAttempts && !entries.empty(); ++count) try {
            if (entries.front().takeBack(file)) return true;
            std::this_thread::sleep_for(std::chrono::milliseconds(count / 5));
        } catch (const FileError&) {
        }
    return false;
}

// FAT and exFAT write down in any order how long a file is and where it goes on. Whoever reads or cuts one
// that is longer than what there is of it makes Linux write-protect the disk. Whoever syncs the folder brings
// all of that to the disk but for the new length.
bool makeRoom(const FilePlace& place, const VQFileHandle& file, std::int64_t size) {
    if (size <= std::int64_t(file.Size())) return true;
    if (!file.SetSize(size)) return false;
    VQFileHandle(openat(place.folder(), ".", O_RDONLY | O_CLOEXEC)).Sync();
    return true;
}

} // namespace

SaveJournal& SaveJournal::shared() {
    static auto* const journal = new SaveJournal(VQAppSupportFolder("Saving"));
    return *journal;
}

SaveJournal::SaveJournal(const std::string& folder)
    : m_folder(FilePlace::resolve(folder)), m_interrupted(m_folder) {}

bool SaveJournal::finishInterrupted(const std::string& path) {
    if (m_isLeft) // asked before every song is read
        for (Lock lock(m_mutex); m_isLeft;) emptyOrWait(lock);
    return m_interrupted.finish(path, [this] {
        const Lock lock(m_mutex);
        return m_log ? m_log->name() : std::string();
    });
}

// No log could tell what a song looks like whose changes arrive in another order: the one before has to be on
// the disk. A change of one block needs no log, unless one that tells of others is still there.
SaveJournal::Result SaveJournal::write(const FilePlace& place, const VQFileHandle& file,
                                       const FileStamp& stamp, FileChange change, Others others) {
    const bool isBehind = begin(place, stamp);
    bool isWhole = true;
    const auto end = qScopeGuard([&] { leave(isWhole); });
    if (isBehind && !file.Sync()) throw FileError::ofSystem();
    const FileLease lease(file, FileLease::Everybody);
    if (lease.isRefused() && others == AreSpared) return Result::InUse;
    SaveLog* log = nullptr;
    std::string kept; // instead of the log
    const auto add = [&](std::string piece) -> std::optional<std::int64_t> {
        if (!isBehind && change.isWrittenAtOnce(stamp.size)) {
            kept = std::move(piece);
            return 0;
        }
        // What others have written meanwhile must not get into the log as the old bytes.
        if (FileStamp(file) != stamp) throw FileInUse();
        if (!log) log = this->log();
        return log ? log->add(std::move(piece)) : std::nullopt;
    };
    const std::optional<std::int64_t> entry = SaveLogEntry::write(file, stamp, change, add);
    if (!entry) return Result::WithoutLog;

    const bool isSame = place.stamp() == stamp;
    try {
        if (isSame && !(makeRoom(place, file, change.size) && change.write(file)))
            throw FileError::ofSystem();
    } catch (...) {
        change = {}; // with what it was read from, which may take the room for the old bytes
        isWhole = takeBack(file, log ? log->content().bytes() : std::string_view(kept), *entry);
        throw;
    }
    if (!isSame || !place.stamp().isOfSameFile(stamp)) throw FileInUse();
    return Result::Written;
}

// True when the change before may not be on the disk yet. Where many wait for that, it is done for all at
// once.
bool SaveJournal::begin(const FilePlace& place, const FileStamp& stamp) {
    constexpr std::int64_t largestLog = 64 << 20; // those that have begun may still add to it
    constexpr std::size_t manySongs = 16;
    const FileStamp::Id song = stamp.id();
    Lock lock(m_mutex);
    const auto isOneOfMany = [&] {
        return (m_inWork == 0 || m_isEmptying) && m_songs.size() > manySongs && m_songs.contains(song);
    };
    while (m_isLeft || (m_log && m_log->size() > largestLog) || isOneOfMany()) emptyOrWait(lock);
    add(place, stamp);
    ++m_inWork;
    const bool isFirst = m_songs.insert(song).second;
    return !isFirst || m_interrupted.areOthersRunning();
}

void SaveJournal::leave(bool isWhole) {
    const Lock lock(m_mutex);
    if (!isWhole) m_isLeft = true;
    if (--m_inWork > 0) return;
    if (m_isLeft && !m_isEmptying) forget();
    m_changed.notify_all();
}

void SaveJournal::addNew(const FilePlace& place, const FileStamp& stamp) {
    const Lock lock(m_mutex);
    add(place, stamp);
}

void SaveJournal::add(const FilePlace& place, const FileStamp& stamp) {
    m_disks.add(place, stamp.device);
    ++m_added;
    if (m_isWatched) return;
    std::thread([this] { emptyWhenIdle(); }).detach();
    m_isWatched = true;
}

// None when there is no room for it.
SaveLog* SaveJournal::log() {
    const Lock lock(m_mutex);
    if (!m_log) m_log = SaveLog::create(m_folder);
    return m_log.get();
}

void SaveJournal::bringSongsToDisk() {
    Lock lock(m_mutex);
    while (m_added > 0) emptyOrWait(lock);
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
    const bool isDone = disks.sync().empty();
    lock.lock();
    if (!isDone && m_log) m_isLeft = true;
    if (m_added == added) forget();
    m_isEmptying = false;
    m_changed.notify_all();
}

void SaveJournal::forget() {
    if (m_log && !m_isLeft) m_log->remove();
    if (m_isLeft) utimensat(AT_FDCWD, m_folder.c_str(), nullptr, 0); // who looks for logs looks again
    m_log.reset();
    m_disks = {};
    m_songs.clear();
    m_added = 0;
    m_isLeft = false;
}

void SaveJournal::emptyWhenIdle() {
    Lock lock(m_mutex);
    for (std::uint64_t added = 0; m_added > 0;) {
        if (m_inWork == 0 && !m_isEmptying && added == m_added) empty(lock);
        added = m_added;
        m_changed.wait_for(lock, idleTime, [] { return false; });
    }
    m_isWatched = false;
}

} // namespace lorimel
