#pragma once

#include <atomic>
#include <condition_variable>
#include <cstdint>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "files/FileHandle.h"

namespace lorimel {

// How a file is changed in its place.
struct FileChange {
    // Whole blocks of the disk. Behind the end of the file they have zeros.
    static constexpr int blockSize = 512;
    struct Stretch {
        std::int64_t start = 0;
        std::string before, after; // of one length
    };
    std::int64_t sizeBefore = 0, sizeAfter = 0;
    std::vector<Stretch> stretches; // in their order

    // Puts blocks behind those that are there.
    void add(std::int64_t start, std::string_view before, std::string_view after);
};

// Changes songs in their places so that each of them is whole, whatever happens: a log holds the old and the
// new bytes until the song is on the disk. A change that was cut off, because the program was killed or the
// power failed, is finished from there. Any thread may use it, and each process has a log of its own.
class SaveJournal {
  public:
    static SaveJournal& shared();

    // In a folder that is the user's alone. What the running system has in memory outlives the program, but
    // not the system.
    explicit SaveJournal(std::string folder, std::string runningSystem = nameOfRunningSystem());
    static std::string nameOfRunningSystem();

    // The path has no links. Throws FileError when the disk does not take the change; then the file is as it
    // was. False, and nothing is written, when there is no room for the log.
    [[nodiscard]] bool write(const VQFileHandle& file, const std::string& path, const FileChange& change);

    // Finishes what other processes have left cut off: in one song, before it is read, or in all of them. One
    // whose disk is away is waited for. What another program has written since stays.
    void finishInterrupted(const std::string& path = {});

    // Ends when all songs are on the disk and the log is empty.
    void bringSongsToDisk();

  private:
    using Lock = std::unique_lock<std::mutex>;
    struct Group { // of entries that reach the disk together
        enum State { Waiting, OnDisk, Failed };
        std::string entries;
        std::int64_t start = 0; // in the log
        bool hasLeader = false;
        std::atomic<State> state = Waiting;
    };
    std::optional<std::int64_t> add(const VQFileHandle& file, const std::string& path,
                                    const FileChange& change);
    void leave(bool isWhole);
    bool open();
    void close();
    bool bringLogToDisk(Lock& lock);
    bool writeLog(std::int64_t start, const std::string& entries);
    void bringSongsToDisk(Lock& lock, std::int64_t longestLog);
    void empty(Lock& lock);
    void emptyWhenIdle();
    std::vector<std::string> logsOfOthers();
    void finishLog(const std::string& name);

    const std::string m_folder, m_runningSystem;
    std::mutex m_mutex;
    std::condition_variable m_changed, m_synced;
    VQFileHandle m_log;
    std::string m_name;
    std::int64_t m_end = 0, m_room = 0; // of the log, and of what is ready for it
    std::shared_ptr<Group> m_group = std::make_shared<Group>();
    std::uint64_t m_added = 0;
    int m_inWork = 0;
    bool m_isSyncing = false, m_isEmptying = false, m_isWatched = false;
    bool m_isLeft = false;                         // to be finished like that of another process
    std::map<std::uint64_t, VQFileHandle> m_disks; // a file on each disk that has songs of the log

    std::atomic<std::int64_t> m_aloneSince = 0; // when the folder was changed last; 0 if there are other logs
    std::mutex m_finishing;
    std::map<std::string, std::set<std::string>> m_waiting; // by log: songs that could not be reached
};

} // namespace lorimel
