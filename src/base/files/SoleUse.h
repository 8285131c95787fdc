#pragma once

#include <cstdint>
#include <utility>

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
    SaveLock(SaveLock&& other) noexcept : m_song(std::exchange(other.m_song, none)) {}
    SaveLock& operator=(SaveLock&& other) noexcept {
        std::swap(m_song, other.m_song);
        return *this;
    }
    ~SaveLock();

  private:
    static constexpr std::int64_t none = -1;
    std::int64_t m_song = none; // its byte in the lock file
};

} // namespace lorimel
