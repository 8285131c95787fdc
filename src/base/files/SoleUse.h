#pragma once

#include <fcntl.h>

#include <cstdint>
#include <utility>

#include "files/FileHandle.h"
#include "files/FilePlace.h"

namespace lorimel {

// While it lives, whoever opens the file waits, or whoever opens it to write. There are none for files of
// others, nor on some network disks.
class FileLease {
  public:
    // Against writers alone only for a file that is not open to be written here.
    enum Against : short { Everybody = F_WRLCK, Writers = F_RDLCK };
    FileLease(const VQFileHandle& file, Against against);
    ~FileLease();
    FileLease(const FileLease&) = delete;
    FileLease& operator=(const FileLease&) = delete;

    // Somebody has the file open in that way.
    bool isRefused() const { return m_isRefused; }
    // Somebody waits, and will get this file whatever has its name by then.
    bool isWanted() const;

  private:
    const int m_file;
    const Against m_against;
    bool m_isHeld, m_isRefused;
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
