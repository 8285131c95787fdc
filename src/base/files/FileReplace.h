#pragma once

#include <mutex>
#include <shared_mutex>
#include <string>

#include "files/FilePlace.h"

namespace lorimel {

class FileLease;

// The new version of a file, which nobody sees before it is complete. All methods throw FileError; then the
// old file is as it was.
class FileReplacement {
  public:
    // Where a file cannot be without a name, one that takes the place of another lies at home, and where it
    // cannot exchange its name, the log does. Many share the room there; `Alone` waits until it is the only
    // one, and until no other log needs room either.
    enum Kind { OfOldFile, OfOldFileAlone, NewFile };
    explicit FileReplacement(const FilePlace& place, Kind kind = OfOldFile, unsigned mode = 0600);
    ~FileReplacement();
    FileReplacement(const FileReplacement&) = delete;
    FileReplacement& operator=(const FileReplacement&) = delete;

    VQFileHandle& file() { return m_file; } // to be written
    [[noreturn]] void refuse() const;       // what the last call of the system did not take
    // Begins it with the bytes of the old file, which both share on the disk. On btrfs alone: others that can
    // do so have lost data. False when it is still empty.
    bool clone(const VQFileHandle& original);
    // Makes it a copy of that file.
    void copy(const VQFileHandle& original);

    // Takes the place of the old file, with its owner, permissions and attributes, when both can exchange
    // their names at once. Else the old file is changed in its place, and where that cannot be, it steps
    // aside. Throws FileInUse when it has another state now, or, if writers come first, while somebody has it
    // open to write.
    enum Writers { ComeFirst, DoNotCount };
    void replace(const FileStamp& old, Writers writers = ComeFirst);
    // Takes a name that is free.
    void create();

    // What a killed program has left beside the songs, when nobody can be at work on it any more.
    static void removeLeftover(const std::string& path);

  private:
    void waitForRoomAtHome(Kind kind);
    void openAtHome();
    bool makeName();
    bool linkAs(const std::string& name) const;
    bool exchange(const FileStamp& old, const FileLease& lease);
    void overwrite(const FileStamp& old, Writers writers, bool isRead);
    void stepInto(const FileStamp& old, Writers writers);

    const FilePlace& m_place;
    VQFileHandle m_file;
    std::string m_name; // a hidden one beside the old file, while it has that
    bool m_isAtHome = false;
    std::shared_lock<std::shared_mutex> m_roomAtHome;
    std::unique_lock<std::shared_mutex> m_allRoomAtHome;
};

} // namespace lorimel
