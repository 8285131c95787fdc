#include "files/SaveJournal.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>
#include <zlib.h>

#include <QDataStream>
#include <QIODevice>
#include <QtEndian>
#include <algorithm>
#include <cerrno>
#include <chrono>
#include <thread>

#include "files/Directory.h"
#include "files/FileInfo.h"
#include "files/FileReplace.h"
#include "files/Path.h"
#include "files/SystemFolders.h"
#include "platform/Clock.h"

namespace lorimel {

namespace {

constexpr std::int64_t largestLog = 64 << 20;
constexpr std::int64_t longestWaitForDisk = 90 * 24 * 3600; // seconds
constexpr std::chrono::seconds idleTime(1);
constexpr int blockSize = FileChange::blockSize;

// The log begins with the name of the running system. Each entry is its state, the length and the checksum of
// what follows, and the change.
enum State : char {
    Begun = 'b',
    Whole = 'w',  // in the memory of the running system
    Settled = 's' // on the disk, or somebody else's now
};
constexpr int nameLength = 36, lengthAt = 1, checksumAt = 5, headLength = 9;

std::uint32_t checksumOf(QByteArrayView bytes) {
    return std::uint32_t(crc32_z(0, reinterpret_cast<const Bytef*>(bytes.data()), std::size_t(bytes.size())));
}

QByteArray bytesOf(const std::string& text) {
    return QByteArray::fromRawData(text.data(), qsizetype(text.size()));
}

QByteArray entryOf(const std::string& path, const FileChange& change) {
    QByteArray entry(headLength, Begun);
    QDataStream stream(&entry, QIODevice::Append);
    stream << bytesOf(path) << qint64(change.sizeBefore) << qint64(change.sizeAfter);
    for (const FileChange::Stretch& stretch : change.stretches)
        stream << qint64(stretch.start) << bytesOf(stretch.before) << bytesOf(stretch.after);
    const QByteArrayView content = QByteArrayView(entry).sliced(headLength);
    qToBigEndian(quint32(content.size()), entry.data() + lengthAt);
    qToBigEndian(checksumOf(content), entry.data() + checksumAt);
    return entry;
}

struct Entry {
    std::int64_t start; // in the log
    State state;
    std::string path;
    FileChange change;
};

bool isSound(const FileChange& change) {
    return change.sizeBefore >= 0 && change.sizeAfter >= 0 &&
           std::ranges::all_of(change.stretches, [](const FileChange::Stretch& stretch) {
               return stretch.start >= 0 && stretch.start % blockSize == 0 && !stretch.before.empty() &&
                      stretch.before.size() % blockSize == 0 && stretch.before.size() == stretch.after.size();
           });
}

// What the power failure has cut off was not yet acted upon, nor was what follows.
std::vector<Entry> entriesOf(const QByteArray& log) {
    std::vector<Entry> entries;
    for (qsizetype start = nameLength; start + headLength < log.size();) {
        const char* head = log.constData() + start;
        const qsizetype length = qFromBigEndian<quint32>(head + lengthAt);
        if (length > log.size() - start - headLength) break;
        const QByteArray content = QByteArray::fromRawData(head + headLength, length);
        if (checksumOf(content) != qFromBigEndian<quint32>(head + checksumAt)) break;
        Entry entry{start, State(*head), {}, {}};
        QDataStream stream(content);
        QByteArray path, before, after;
        qint64 sizeBefore = 0, sizeAfter = 0, position = 0;
        stream >> path >> sizeBefore >> sizeAfter;
        entry.path = path.toStdString();
        entry.change = {sizeBefore, sizeAfter, {}};
        while (!stream.atEnd() && stream.status() == QDataStream::Ok) {
            stream >> position >> before >> after;
            entry.change.stretches.push_back({position, before.toStdString(), after.toStdString()});
        }
        if (stream.status() != QDataStream::Ok || !isSound(entry.change)) break;
        entries.push_back(std::move(entry));
        start += headLength + length;
    }
    return entries;
}

// Of a stretch that starts there, what lies in a file of that size.
std::string_view within(std::int64_t size, std::int64_t start, std::string_view bytes) {
    return bytes.substr(0,
                        std::size_t(std::clamp<std::int64_t>(size - start, 0, std::int64_t(bytes.size()))));
}

// From the end, since only there the file can grow.
bool writeChange(const VQFileHandle& file, const FileChange& change) {
    return std::all_of(change.stretches.rbegin(), change.stretches.rend(),
                       [&](const FileChange::Stretch& stretch) {
                           return file.WriteAt(stretch.start,
                                               within(change.sizeAfter, stretch.start, stretch.after));
                       }) &&
           (change.sizeAfter == change.sizeBefore || ftruncate(file.descriptor(), change.sizeAfter) == 0) &&
           file.Flush();
}

// What a song can look like between the first of several saves and the last.
class SongStates {
  public:
    explicit SongStates(const std::vector<const FileChange*>& changes)
        : m_sizes{changes.front()->sizeBefore} {
        for (const FileChange* change : changes) {
            for (const FileChange::Stretch& stretch : change->stretches)
                for (std::size_t at = 0; at < stretch.before.size(); at += blockSize) {
                    auto& states = m_blocks[stretch.start + std::int64_t(at)];
                    const auto block = [&](const std::string& bytes) {
                        return std::string_view(bytes).substr(at, blockSize);
                    };
                    states.resize(m_sizes.size(), states.empty() ? block(stretch.before) : states.back());
                    states.push_back(block(stretch.after));
                }
            m_sizes.push_back(change->sizeAfter);
        }
        for (auto& [start, states] : m_blocks) states.resize(m_sizes.size(), states.back());
    }

    // What fails now may succeed a moment later.
    bool takeBack(const VQFileHandle& file) const {
        constexpr int mostAttempts = 50;
        for (int count = 1; count <= mostAttempts; ++count) {
            if (bring(file, 0)) return true;
            std::this_thread::sleep_for(std::chrono::milliseconds(count / 5));
        }
        return false;
    }

    // Only a file that nobody else has changed is finished.
    bool finish(const VQFileHandle& file) const {
        if (!isCutOff(file)) return true;
        return (bring(file, m_sizes.size() - 1) || bring(file, 0)) && fdatasync(file.descriptor()) == 0;
    }

  private:
    static std::string blockAt(const VQFileHandle& file, std::int64_t start) {
        std::string block(blockSize, '\0');
        file.ReadAt(start, block.data(), block.size());
        return block;
    }

    // The disk writes whole blocks; a killed program may have ended in one.
    static bool isBetween(std::string_view found, std::string_view before, std::string_view after) {
        const auto end = std::size_t(std::ranges::mismatch(found, after).in1 - found.begin());
        return found.substr(end) == before.substr(end);
    }

    bool isCutOff(const VQFileHandle& file) const {
        const std::int64_t size = std::int64_t(file.Size());
        const auto [least, most] = std::ranges::minmax(m_sizes);
        if (size < least || size > most) return false;
        std::vector<bool> isWhole(m_sizes.size());
        for (std::size_t state = 0; state < m_sizes.size(); ++state) isWhole[state] = m_sizes[state] == size;
        for (const auto& [start, states] : m_blocks) {
            const std::string found = blockAt(file, start);
            bool isKnown = false;
            for (std::size_t state = 0; state < states.size(); ++state) {
                isKnown |= isBetween(found, states[state], states[std::min(state + 1, states.size() - 1)]);
                if (found != states[state]) isWhole[state] = false;
            }
            if (!isKnown) return false;
        }
        return std::ranges::find(isWhole, true) == isWhole.end();
    }

    bool bring(const VQFileHandle& file, std::size_t state) const {
        return std::all_of(m_blocks.rbegin(), m_blocks.rend(),
                           [&](const auto& block) {
                               return blockAt(file, block.first) == block.second[state] ||
                                      file.WriteAt(block.first,
                                                   within(m_sizes[state], block.first, block.second[state]));
                           }) &&
               ftruncate(file.descriptor(), m_sizes[state]) == 0 && file.Flush();
    }

    std::vector<std::int64_t> m_sizes;
    std::map<std::int64_t, std::vector<std::string_view>> m_blocks;
};

// False when the song cannot be reached, or somebody is at work on it.
bool finishSong(const std::string& path, const std::vector<const FileChange*>& changes) try {
    const FilePlace place(path);
    const VQFileHandle file = place.open(O_RDWR);
    return file.isopen() && flock(file.descriptor(), LOCK_EX | LOCK_NB) == 0 &&
           SongStates(changes).finish(file);
} catch (const FileError&) {
    return false;
}

} // namespace

void FileChange::add(std::int64_t start, std::string_view before, std::string_view after) {
    if (stretches.empty() || stretches.back().start + std::int64_t(stretches.back().before.size()) != start)
        stretches.push_back({start, {}, {}});
    stretches.back().before += before;
    stretches.back().after += after;
}

SaveJournal& SaveJournal::shared() {
    static auto* const journal = new SaveJournal(VQAppSupportFolder("Saving"));
    return *journal;
}

SaveJournal::SaveJournal(std::string folder, std::string runningSystem)
    : m_folder(FilePlace::resolve(folder)), m_runningSystem(std::move(runningSystem)) {}

std::string SaveJournal::nameOfRunningSystem() {
    std::string name(nameLength, '?');
    VQFileHandle("/proc/sys/kernel/random/boot_id").Read(name.data(), name.size());
    return name;
}

// Saving

bool SaveJournal::write(const VQFileHandle& file, const std::string& path, const FileChange& change) {
    const std::optional<std::int64_t> entry = add(file, path, change);
    if (!entry) return false;
    const bool isWritten = writeChange(file, change);
    const FileError error = FileError::ofSystem();
    const bool isWhole = isWritten || SongStates({&change}).takeBack(file);
    const char state = Whole;
    if (isWhole) m_log.WriteAt(*entry, {&state, 1});
    leave(isWhole);
    if (!isWritten) throw error;
    return true;
}

std::optional<std::int64_t> SaveJournal::add(const VQFileHandle& file, const std::string& path,
                                             const FileChange& change) {
    QByteArray entry = entryOf(path, change);
    if (entry.size() > largestLog) return std::nullopt;
    const FileStamp stamp(file);
    Lock lock(m_mutex);
    bringSongsToDisk(lock, largestLog);
    if (!m_log.isopen() && !open()) return std::nullopt;
    const std::shared_ptr<Group> group = m_group;
    const std::int64_t place = std::int64_t(group->entries.size());
    group->entries.append(entry.data(), std::size_t(entry.size()));
    entry.clear(); // a cover is large, and many wait here
    ++m_added;
    ++m_inWork;
    // Opened anew, since a copy would share the lock of the song.
    if (VQFileHandle& disk = m_disks[stamp.device]; !disk.isopen())
        disk.Open("/proc/self/fd/" + std::to_string(file.descriptor()));
    if (bringLogToDisk(lock)) return group->start + place;
    leave(true);
    return std::nullopt;
}

// Another process that finds it before it is locked takes it for one that was left, and removes it.
bool SaveJournal::open() {
    constexpr int mostAttempts = 10;
    for (int count = 0; count < mostAttempts; ++count) {
        m_name = std::to_string(Clock::now().toMSecsSinceEpoch()) + '-' + std::to_string(getpid()) + '-' +
                 std::to_string(count);
        const std::string path = VQPathJoin::JoinEntry(m_folder, m_name);
        m_log.Reset(::open(path.c_str(), O_RDWR | O_CREAT | O_EXCL | O_NOFOLLOW | O_CLOEXEC, 0600));
        if (!m_log.isopen()) return false;
        if (flock(m_log.descriptor(), LOCK_EX | LOCK_NB) != 0 || !VQFileSystem::PathExists(path)) continue;
        if (!m_log.WriteAt(0, m_runningSystem)) break;
        fsync(VQFileHandle(m_folder).descriptor());
        m_end = nameLength;
        return true;
    }
    close();
    return false;
}

void SaveJournal::close() {
    if (!m_isLeft) unlink(VQPathJoin::JoinEntry(m_folder, m_name).c_str());
    m_log.Close();
    m_name.clear();
    m_disks.clear();
    m_end = m_room = 0;
    m_isLeft = false;
}

// The first of a group does it for all that come until the group before is done. The others wait without the
// lock, since hundreds of them go on at the same moment.
bool SaveJournal::bringLogToDisk(Lock& lock) {
    const std::shared_ptr<Group> group = m_group;
    if (std::exchange(group->hasLeader, true)) {
        lock.unlock();
        group->state.wait(Group::Waiting);
        return group->state == Group::OnDisk;
    }
    m_synced.wait(lock, [this] { return !m_isSyncing; });
    m_isSyncing = true;
    m_group = std::make_shared<Group>();
    group->start = m_end;
    m_end += std::int64_t(group->entries.size());
    const bool isSound = !m_isLeft; // else nobody would read what follows
    lock.unlock();
    const bool isOnDisk = isSound && writeLog(group->start, group->entries);
    const bool isCutBack = !isOnDisk && ftruncate(m_log.descriptor(), group->start) == 0;
    lock.lock();
    if (!isOnDisk) m_end = m_room = group->start;
    m_isLeft |= !isOnDisk && !isCutBack;
    m_isSyncing = false;
    m_synced.notify_one();
    lock.unlock();
    group->state = isOnDisk ? Group::OnDisk : Group::Failed;
    group->state.notify_all();
    return isOnDisk;
}

// What lies in a part that was written before reaches the disk in a fraction of the time. An entry of zeros
// is none.
bool SaveJournal::writeLog(std::int64_t start, const std::string& entries) {
    constexpr std::int64_t least = 1 << 17, most = 1 << 22;
    const std::int64_t size = std::int64_t(entries.size()), end = start + size,
                       ahead = std::clamp(2 * end, least, most);
    if (end > m_room && size < ahead && m_log.WriteAt(end, std::string(std::size_t(ahead), '\0')))
        m_room = end + ahead;
    return m_log.WriteAt(start, entries) && fdatasync(m_log.descriptor()) == 0;
}

void SaveJournal::leave(bool isWhole) {
    const Lock lock(m_mutex);
    m_isLeft |= !isWhole;
    if (--m_inWork > 0) return;
    if (m_isLeft && !m_isEmptying) close();
    m_changed.notify_all();
    if (m_isWatched || !m_log.isopen()) return;
    m_isWatched = true;
    std::thread([this] { emptyWhenIdle(); }).detach();
}

void SaveJournal::bringSongsToDisk() {
    Lock lock(m_mutex);
    bringSongsToDisk(lock, 0);
}

void SaveJournal::bringSongsToDisk(Lock& lock, std::int64_t longestLog) {
    while (m_isLeft || m_end + std::int64_t(m_group->entries.size()) > longestLog) {
        if (m_inWork > 0 || m_isEmptying)
            m_changed.wait(lock);
        else
            empty(lock);
    }
}

// Unless songs are added meanwhile.
void SaveJournal::empty(Lock& lock) {
    m_isEmptying = true;
    const std::uint64_t added = m_added;
    std::vector<int> disks;
    for (const auto& [device, file] : m_disks) disks.push_back(file.descriptor());
    lock.unlock();
    const bool isDone = std::ranges::all_of(disks, [](int disk) { return syncfs(disk) == 0; });
    lock.lock();
    if (!isDone) { // nothing that the log calls whole needs to be so
        m_log.WriteAt(0, std::string(nameLength, '?'));
        m_isLeft = true;
    }
    if (m_added == added) close();
    m_isEmptying = false;
    m_changed.notify_all();
}

void SaveJournal::emptyWhenIdle() {
    Lock lock(m_mutex);
    for (std::uint64_t added = 0; m_log.isopen();) {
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

// Finishing

// Asked before every song is read, so mostly that costs a look at the time of the folder.
std::vector<std::string> SaveJournal::logsOfOthers() {
    const auto nanoseconds = [](const timespec& time) { return time.tv_sec * 1'000'000'000 + time.tv_nsec; };
    struct stat status;
    if (stat(m_folder.c_str(), &status) != 0) return {};
    const std::int64_t changed = nanoseconds(status.st_mtim);
    if (changed == m_aloneSince) return {};
    timespec now; // of the clock that files get their times from: a later change will have another one
    clock_gettime(CLOCK_REALTIME_COARSE, &now);

    std::vector<std::string> logs;
    for (VQDirectoryEnumeratorAll entries(m_folder); entries.IsOpen(); entries.Next())
        if (!entries.IsDotEntry()) logs.emplace_back(entries.EntryName());
    const Lock lock(m_mutex);
    std::erase(logs, m_name);
    m_aloneSince = logs.empty() && nanoseconds(now) > changed ? changed : 0;
    return logs;
}

void SaveJournal::finishInterrupted(const std::string& path) {
    std::vector<std::string> logs = logsOfOthers();
    if (logs.empty()) return;
    std::ranges::sort(logs); // by their times
    const std::string song = path.empty() ? path : FilePlace::resolve(path);
    const std::lock_guard lock(m_finishing);
    for (const std::string& name : logs) {
        const auto waiting = m_waiting.find(name);
        if (song.empty() || waiting == m_waiting.end() || waiting->second.contains(song)) finishLog(name);
    }
}

// A process that runs has a lock on its log.
void SaveJournal::finishLog(const std::string& name) {
    const std::string path = VQPathJoin::JoinEntry(m_folder, name);
    const VQFileHandle log(::open(path.c_str(), O_RDWR | O_NOFOLLOW | O_NONBLOCK | O_CLOEXEC));
    struct stat status;
    if (!log.isopen() || fstat(log.descriptor(), &status) != 0 || !S_ISREG(status.st_mode) ||
        status.st_uid != geteuid() || flock(log.descriptor(), LOCK_EX | LOCK_NB) != 0)
        return;
    QByteArray content(std::min<qsizetype>(status.st_size, 2 * largestLog), '\0');
    content.truncate(qsizetype(log.ReadAt(0, content.data(), std::size_t(content.size()))));
    const bool isOfRunningSystem = content.startsWith(bytesOf(m_runningSystem));

    const std::vector<Entry> entries = entriesOf(content);
    std::map<std::string, std::vector<const Entry*>> songs;
    for (const Entry& entry : entries)
        if (entry.state == Begun || (entry.state == Whole && !isOfRunningSystem))
            songs[entry.path].push_back(&entry);
    std::set<std::string> waiting;
    for (const auto& [song, saves] : songs) {
        std::vector<const FileChange*> changes;
        for (const Entry* save : saves) changes.push_back(&save->change);
        if (!finishSong(song, changes)) {
            waiting.insert(song);
            continue;
        }
        const char state = Settled;
        for (const Entry* save : saves) log.WriteAt(save->start, {&state, 1});
    }
    const bool isOld = Clock::now().toSecsSinceEpoch() - status.st_mtim.tv_sec > longestWaitForDisk;
    if (waiting.empty() || isOld) {
        unlink(path.c_str());
        m_waiting.erase(name);
    } else {
        m_waiting[name] = std::move(waiting);
    }
}

} // namespace lorimel
