#include "files/InterruptedSaves.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <cerrno>

#include "files/Directory.h"
#include "files/FilePlace.h"
#include "files/Path.h"
#include "files/SaveLogEntry.h"
#include "files/SoleUse.h"
#include "platform/Clock.h"

namespace lorimel {

namespace {

constexpr std::int64_t longestWaitForSong = 90 * 24 * 3600; // seconds

enum class Song { Finished, NotThere, CutOff }; // as long as its disk does not answer

// What the disk has just taken counts, and not what the system remembers of it.
bool isOnDisk(const VQFileHandle& file) {
    return file.Sync() && posix_fadvise(file.descriptor(), 0, 0, POSIX_FADV_DONTNEED) == 0;
}

// False when the disk does not take it.
bool finishCutOff(const SaveLogEntry& entry, SaveLogEntry::Find found, const VQFileHandle& file) {
    return (found == SaveLogEntry::TooLong ? entry.cutEnd(file) : entry.takeBack(file)) && isOnDisk(file);
}

Song finishSong(const SaveLogEntry& entry, const std::string& path) {
    Song song = Song::NotThere;
    try {
        const FilePlace place(path);
        const FileStamp stamp = place.stamp();
        if (!entry.canBeOf(stamp, path)) return song;
        const SaveLock lock(stamp);
        const VQFileHandle file = place.open(O_RDWR);
        if (!file.isopen()) return song;
        const FileLease lease(file, FileLease::Everybody);
        const bool isCertain = entry.isCertainlyOf(stamp, path);
        if (isCertain) song = Song::CutOff;
        // Nothing may read ahead to where a file ends too early.
        posix_fadvise(file.descriptor(), 0, 0, POSIX_FADV_RANDOM);
        if (!isOnDisk(file)) return song;
        const SaveLogEntry::Find found = entry.lookAt(file);
        if (found == SaveLogEntry::Torn || found == SaveLogEntry::TooLong)
            return finishCutOff(entry, found, file) ? Song::Finished : Song::CutOff;
        // Disks that come back may give a number to another song.
        const bool isSettled = path == entry.path || (isCertain && found != SaveLogEntry::Other);
        return isSettled ? Song::Finished : Song::NotThere;
    } catch (const FileError&) {
        return song;
    }
}

// Some disks know no births and number their files anew each time.
std::int64_t markOfPath(const std::string& path) {
    return std::int64_t(std::hash<std::string>()(path));
}

} // namespace

InterruptedSaves::InterruptedSaves(std::string folder) : m_folder(std::move(folder)) {}

bool InterruptedSaves::finish(const std::string& path, const NameOfLog& ownLog) {
    const std::vector<std::string> logs = logsOfOthers(ownLog);
    if (logs.empty()) {
        m_areOthersRunning = false;
        return true;
    }
    const std::string song = path.empty() ? path : FilePlace::resolve(path);
    const std::int64_t birthmark = FileStamp(AT_FDCWD, song.c_str()).birthmark();
    const std::lock_guard lock(m_mutex);
    bool areOthersRunning = false, isCutOff = false;
    for (const std::string& name : logs) {
        const auto waiting = m_waiting.find(name);
        const bool isFirstTime = song.empty() || waiting == m_waiting.end();
        if (isFirstTime || waiting->second.contains(birthmark) || waiting->second.contains(markOfPath(song)))
            areOthersRunning |= !finishLog(name, song, isFirstTime, isCutOff);
    }
    m_areOthersRunning = areOthersRunning;
    return !isCutOff;
}

// Asked before every song is read, so mostly that costs a look at the time of the folder.
std::vector<std::string> InterruptedSaves::logsOfOthers(const NameOfLog& ownLog) {
    const FileStamp folder(AT_FDCWD, m_folder.c_str());
    if (folder.writtenAt == m_aloneSince) return {};
    const std::string own = ownLog();
    std::vector<std::string> logs;
    for (VQDirectoryEnumeratorAll entries(m_folder); entries.IsOpen(); entries.Next())
        if (!entries.IsDotEntry() && entries.EntryName() != own) logs.emplace_back(entries.EntryName());
    m_aloneSince = logs.empty() && !folder.isOfThisMoment() ? folder.writtenAt : 0;
    return logs;
}

// A process that runs has a lock on its log, where there are locks.
bool InterruptedSaves::finishLog(const std::string& name, const std::string& song, bool isFirstTime,
                                 bool& isCutOff) {
    const std::string path = VQPathJoin::JoinEntry(m_folder, name);
    const VQFileHandle log = FilePlace(path).open(O_RDWR);
    if (!log.isopen()) return true;
    if (flock(log.descriptor(), LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK) return false;
    const FileStamp stamp(log);
    const SaveLogContent content(log, std::int64_t(log.Size()));
    const std::vector<SaveLogEntry> entries = content.entries();

    std::set<FileStamp::Id> later; // each song was on the disk before its next save
    std::set<std::int64_t> waiting;
    std::vector<std::int64_t> settled;
    for (auto last = entries.rbegin(); last != entries.rend(); ++last) {
        const SaveLogEntry& entry = *last;
        const bool isLast = later.insert(entry.song.id()).second;
        if (entry.isSettled) continue;
        const auto finish = [&](const std::string& at) {
            const Song found = finishSong(entry, at);
            isCutOff |= found == Song::CutOff && at == song;
            return found == Song::Finished;
        };
        if (!isLast || (isFirstTime && finish(entry.path)) || (!song.empty() && finish(song)))
            settled.push_back(entry.place);
        else
            waiting.insert({entry.song.birthmark(), markOfPath(entry.path)});
    }
    const std::int64_t age = Clock::now().toSecsSinceEpoch() - stamp.writtenAt / 1'000'000'000;
    if (waiting.empty() || age > longestWaitForSong) {
        unlink(path.c_str());
        m_waiting.erase(name);
        return true;
    }
    for (const std::int64_t place : settled) log.WriteAt(place, {&SaveLogEntry::settled, 1});
    m_waiting[name] = std::move(waiting);
    return true;
}

} // namespace lorimel
