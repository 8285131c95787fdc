#include "files/InterruptedSaves.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>

#include "files/ChangedDisks.h"
#include "files/Directory.h"
#include "files/FilePlace.h"
#include "files/Path.h"
#include "files/SaveLogEntry.h"
#include "platform/Clock.h"

namespace lorimel {

namespace {

constexpr std::int64_t longestWaitForDisk = 90 * 24 * 3600; // seconds

using Saves = std::vector<const SaveLogEntry*>; // of one song, in their order

// What a song can look like between the first of its saves and the last.
class SongStates {
  public:
    SongStates(const VQFileHandle& file, const Saves& saves)
        : m_file(file), m_saves(saves), m_sizes{saves.front()->sizeBefore} {
        for (const SaveLogEntry* save : saves) {
            for (const ChangedBlock& changed : save->blocks) {
                Block& block = m_blocks[changed.start];
                block.states.resize(m_sizes.size(),
                                    block.states.empty() ? changed.before : block.states.back());
                block.states.push_back(changed.after);
            }
            m_sizes.push_back(save->sizeAfter);
        }
        for (auto& [start, block] : m_blocks) {
            block.states.resize(m_sizes.size(), block.states.back());
            block.bytes.resize(FileChange::blockSize);
            file.ReadAt(start, block.bytes.data(), block.bytes.size());
        }
    }

    // Only a file that nobody else has changed.
    bool takeBack() {
        const std::int64_t size = std::int64_t(m_file.Size());
        const auto [least, most] = std::ranges::minmax(m_sizes);
        if (size < least || size > most) return true;
        for (std::size_t state = 0; state < m_sizes.size(); ++state)
            if (m_sizes[state] == size && isIn(state)) return true;
        for (auto save = m_saves.rbegin(); save != m_saves.rend(); ++save)
            for (const ChangedBlock& changed : (*save)->blocks)
                if (Block& block = m_blocks[changed.start]; block.checksum() == changed.after)
                    block.bytes = changed.takeBack(block.bytes);
        return !isIn(0) || write();
    }

  private:
    struct Block {
        std::vector<std::uint64_t> states; // checksums, before the first save and after each
        std::string bytes;
        std::uint64_t checksum() const { return ChangedBlock::checksumOf(bytes); }
    };

    bool isIn(std::size_t state) const {
        return std::ranges::all_of(m_blocks, [&](const auto& block) {
            return block.second.checksum() == block.second.states[state];
        });
    }

    bool write() const {
        FileBlocks blocks;
        for (const auto& [start, block] : m_blocks) blocks[start] = block.bytes;
        return writeBlocks(m_file, blocks, m_sizes.front());
    }

    const VQFileHandle& m_file;
    const Saves& m_saves;
    std::vector<std::int64_t> m_sizes;
    std::map<std::int64_t, Block> m_blocks;
};

// False when the song cannot be reached, or somebody is at work on it.
bool takeBack(const std::string& path, const Saves& saves, ChangedDisks& disks) try {
    const VQFileHandle file = FilePlace(path).open(O_RDWR);
    if (!file.isopen() || flock(file.descriptor(), LOCK_EX | LOCK_NB) != 0) return false;
    disks.add(FileStamp(file), file);
    return saves.empty() || SongStates(file, saves).takeBack();
} catch (const FileError&) {
    return false;
}

} // namespace

InterruptedSaves::InterruptedSaves(std::string folder, std::string runningSystem)
    : m_folder(std::move(folder)), m_runningSystem(std::move(runningSystem)) {}

void InterruptedSaves::finish(const std::string& path, const std::string& ownLog) {
    std::vector<std::string> logs = logsOfOthers(ownLog);
    if (logs.empty()) return;
    std::ranges::sort(logs); // by their times
    const std::string song = path.empty() ? path : FilePlace::resolve(path);
    const std::lock_guard lock(m_mutex);
    for (const std::string& name : logs) {
        const auto waiting = m_waiting.find(name);
        if (song.empty() || waiting == m_waiting.end() || waiting->second.contains(song)) finishLog(name);
    }
}

// Asked before every song is read, so mostly that costs a look at the time of the folder.
std::vector<std::string> InterruptedSaves::logsOfOthers(const std::string& ownLog) {
    const auto nanoseconds = [](const timespec& time) { return time.tv_sec * 1'000'000'000 + time.tv_nsec; };
    struct stat status;
    if (stat(m_folder.c_str(), &status) != 0) return {};
    const std::int64_t changed = nanoseconds(status.st_mtim);
    if (changed == m_aloneSince) return {};
    timespec now; // of the clock that files get their times from: a later change will have another one
    clock_gettime(CLOCK_REALTIME_COARSE, &now);

    std::vector<std::string> logs;
    for (VQDirectoryEnumeratorAll entries(m_folder); entries.IsOpen(); entries.Next())
        if (!entries.IsDotEntry() && entries.EntryName() != ownLog) logs.emplace_back(entries.EntryName());
    m_aloneSince = logs.empty() && nanoseconds(now) > changed ? changed : 0;
    return logs;
}

// A process that runs has a lock on its log.
void InterruptedSaves::finishLog(const std::string& name) {
    const std::string path = VQPathJoin::JoinEntry(m_folder, name);
    const VQFileHandle log(::open(path.c_str(), O_RDWR | O_NOFOLLOW | O_NONBLOCK | O_CLOEXEC));
    struct stat status;
    if (!log.isopen() || fstat(log.descriptor(), &status) != 0 || !S_ISREG(status.st_mode) ||
        status.st_uid != geteuid() || flock(log.descriptor(), LOCK_EX | LOCK_NB) != 0)
        return;
    std::string content(std::size_t(std::min(status.st_size, 2 * largestSaveLog)), '\0');
    content.resize(log.ReadAt(0, content.data(), content.size()));
    const bool isOfRunningSystem = content.starts_with(m_runningSystem);

    const std::vector<SaveLogEntry> entries = SaveLogEntry::allIn(content);
    std::map<std::string, Saves> songs;
    for (const SaveLogEntry& entry : entries) {
        if (entry.state == SaveLogEntry::Settled) continue;
        Saves& saves = songs[entry.path];
        if (entry.state == SaveLogEntry::Begun || !isOfRunningSystem) saves.push_back(&entry);
    }
    std::set<std::string> waiting;
    ChangedDisks disks;
    for (const auto& [song, saves] : songs)
        if (!takeBack(song, saves, disks) && !saves.empty()) waiting.insert(song);
    if (!disks.sync()) return;
    const bool isOld = Clock::now().toSecsSinceEpoch() - status.st_mtim.tv_sec > longestWaitForDisk;
    if (waiting.empty() || isOld) {
        unlink(path.c_str());
        m_waiting.erase(name);
        return;
    }
    const char state = SaveLogEntry::Settled;
    for (const SaveLogEntry& entry : entries)
        if (!waiting.contains(entry.path)) log.WriteAt(entry.place, {&state, 1});
    m_waiting[name] = std::move(waiting);
}

} // namespace lorimel
