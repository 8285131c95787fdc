#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string_view>
#include <utility>

namespace lorimel {

// An open file. Failures show in the results: closed, 0 bytes, -1 for a position.
class VQFileHandle {
  public:
    VQFileHandle() = default;
    explicit VQFileHandle(int descriptor) : m_descriptor(descriptor) {}
    explicit VQFileHandle(std::string_view path) { Open(path); }
    VQFileHandle(VQFileHandle&& other) noexcept : m_descriptor(std::exchange(other.m_descriptor, -1)) {}
    VQFileHandle& operator=(VQFileHandle&& other) noexcept;
    ~VQFileHandle() { Close(); }

    // For reading.
    bool Open(std::string_view path);
    void Reset(int descriptor);
    void Close() { Reset(-1); }
    bool isopen() const { return m_descriptor != -1; }
    int descriptor() const { return m_descriptor; }

    // Fewer bytes than asked for mean the end of the file, a full disk or an error.
    std::size_t Read(void* buffer, std::size_t count);
    std::size_t Write(const void* data, std::size_t count);

    // At a place of the file, wherever the others are. The second one writes everything or is false.
    std::size_t ReadAt(std::int64_t offset, void* buffer, std::size_t count) const;
    bool WriteAt(std::int64_t offset, std::string_view bytes) const;

    // Some network folders tell only here that a disk is full or a share used up. It costs nothing elsewhere.
    bool Flush() const;

    // For songs that are changed in their places, one after the other: FAT would bring a part of a new length
    // to the disk while it is made, and whoever changes that again makes Linux write-protect the disk.
    bool Sync() const;
    bool SetSize(std::int64_t size) const;

    std::int64_t Seek(std::uint64_t offset);
    std::int64_t Skip(std::int64_t offset);
    std::uint64_t Tell() const;
    std::uint64_t Size() const;

  private:
    int m_descriptor = -1;
};

// A new or emptied file under a shared lock; closed when somebody else does not share it.
class VQLockedFileWriter : public VQFileHandle {
  public:
    VQLockedFileWriter() = default;
    VQLockedFileWriter(std::string_view path, unsigned timeoutMs) { Open(path, timeoutMs); }
    bool Open(std::string_view path, unsigned timeoutMs);
};

// Opens what lies there as open() does. A pipe among the songs does not keep us waiting, but a song that
// somebody is just saving does for a moment.
int openWithoutWaiting(int folder, const char* path, int flags, unsigned mode = 0);

// Tries the operation of flock() in growing intervals. False when somebody else still holds the file at the
// end; true also where the file system knows no locks.
bool VQFileLockWait(int descriptor, int operation, unsigned timeoutMs);

} // namespace lorimel
