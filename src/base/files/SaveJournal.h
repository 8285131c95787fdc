#pragma once

#include <atomic>
#include <condition_variable>
#include <cstdint>
#include <memory>
#include <mutex>
#include <set>
#include <string>
#include <utility>

#include "files/ChangedDisks.h"
#include "files/FileChange.h"
#include "files/InterruptedSaves.h"
#include "files/SaveLog.h"

namespace lorimel {

// Changes songs in their places so that each of them is whole, whatever happens: a log tells how to take a
// change back until the song is on the disk. Any thread may use it, and each process has a log of its own.
class SaveJournal {
  public:
    static SaveJournal& shared();

    // In a folder that is the user's alone.
    explicit SaveJournal(const std::string& folder);

    // Of a file that is open and had this state when the change was made up, which must still be so. Throws
    // FileError when the disk does not take the change; then the file is as it was. Nothing is written,
    // either, when there is no room for the log, or while others have the file open: readers are spared a
    // mixture, unless there is no other way.
    enum Others { AreSpared, DoNotCount };
    enum class Result { Written, InUse, WithoutLog };
    [[nodiscard]] Result write(const FilePlace& place, const VQFileHandle& file, const FileStamp& stamp,
                               FileChange change, Others others = AreSpared);

    // The same for a song that has a new file now: its name may not be on the disk yet.
    void addNew(const FilePlace& place, const FileStamp& stamp);

    // Takes back what has been left cut off: in one song, before it is read, or in all of them. False when
    // the disk of that song does not take it yet.
    bool finishInterrupted(const std::string& path = {});

    // Ends when all songs are on the disk and the log is empty.
    void bringSongsToDisk();

  private:
    using Lock = std::unique_lock<std::mutex>;

    bool begin(const FilePlace& place, const FileStamp& stamp);
    void leave(bool isWhole);
    void add(const FilePlace& place, const FileStamp& stamp);
    SaveLog* log();
    void emptyOrWait(Lock& lock);
    void empty(Lock& lock);
    void emptyWhenIdle();
    void forget();

    const std::string m_folder;
    InterruptedSaves m_interrupted;

    std::mutex m_mutex;
    std::condition_variable m_changed;
    std::unique_ptr<SaveLog> m_log; // once a change needs it
    // What may not be on the disk yet:
    ChangedDisks m_disks;
    std::set<FileStamp::Id> m_songs; // changed in their places
    std::uint64_t m_added = 0;       // these and new files
    int m_inWork = 0;
    bool m_isEmptying = false, m_isWatched = false;
    std::atomic<bool> m_isLeft = false; // the log has to be finished like that of another process
};

} // namespace lorimel
