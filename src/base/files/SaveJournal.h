#pragma once

#include <condition_variable>
#include <cstdint>
#include <map>
#include <memory>
#include <mutex>
#include <string>
#include <utility>

#include "files/ChangedDisks.h"
#include "files/FileChange.h"
#include "files/InterruptedSaves.h"
#include "files/SaveLog.h"
#include "files/SaveLogEntry.h"

namespace lorimel {

// Changes songs in their places so that each of them is whole, whatever happens: a log tells how to take a
// change back until the song is on the disk. Any thread may use it, and each process has a log of its own.
class SaveJournal {
  public:
    static SaveJournal& shared();

    // In a folder that is the user's alone.
    explicit SaveJournal(const std::string& folder, const std::string& runningSystem = nameOfRunningSystem());

    // The path has no links, and the file is locked. Throws FileError when the disk does not take the change;
    // then the file is as it was. False, and nothing is written, when there is no room for the log.
    [[nodiscard]] bool write(const VQFileHandle& file, const std::string& path, const FileChange& change);

    // Takes back what other processes have left cut off: in one song, before it is read, or in all of them.
    void finishInterrupted(const std::string& path = {});

    // Ends when all songs are on the disk and the log is empty.
    void bringSongsToDisk();

  private:
    using Lock = std::unique_lock<std::mutex>;
    using FileNumber = std::pair<std::uint64_t, std::uint64_t>; // of the disk, and there

    struct Protection {
        bool isBehind; // the last change must be on the disk before the next
        bool needsLog;
        SaveLog* log; // none when there is no room for it
    };
    Protection begin(const VQFileHandle& file, const FileChange& change);
    void leave(bool isWhole);
    void emptyOrWait(Lock& lock);
    void empty(Lock& lock);
    void emptyWhenIdle();
    void forget();

    const std::string m_folder, m_runningSystem;
    InterruptedSaves m_interrupted;

    std::mutex m_mutex;
    std::condition_variable m_changed;
    std::unique_ptr<SaveLog> m_log;
    ChangedDisks m_disks;
    std::map<FileNumber, std::int64_t> m_songs; // changed, and maybe not on the disk: where the one block is
    std::uint64_t m_added = 0;
    int m_inWork = 0;
    bool m_isEmptying = false, m_isWatched = false;
    bool m_isLeft = false; // the log has to be finished like that of another process
};

} // namespace lorimel
