#pragma once

#include "files/FileHandle.h"
#include "files/FilePlace.h"

namespace lorimel {

// While it lives, nobody else has the file open: whoever opens it waits. There are none on network disks, for
// files of others, and while somebody keeps the file open.
class FileLease {
  public:
    explicit FileLease(const VQFileHandle& file);
    ~FileLease();
    FileLease(const FileLease&) = delete;
    FileLease& operator=(const FileLease&) = delete;

    // Somebody waits, and will get this file whatever has its name by then.
    bool isWanted() const;

  private:
    const int m_file;
    bool m_isHeld = false;
};

// Only one of our own processes and threads saves a song at a time. The lock lies in a folder of the user's,
// where nobody else can take it.
class SaveLock {
  public:
    SaveLock() = default;
    // Waits for whoever has it, and throws FileError when that takes too long.
    explicit SaveLock(const FileStamp& song);

  private:
    VQFileHandle m_file;
};

} // namespace lorimel
