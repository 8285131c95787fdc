/*
 * Owns a file descriptor and wraps the calls of the system on it. Reading and writing go through
 * `transfer`, which joins partial steps; the calls with an offset leave the position of the file
 * alone, the others move it. Paths are opened by `openWithoutWaiting`, which limits how long a
 * file kept by somebody else can hold us up. A writer also takes a shared lock before it empties
 * its file, and changes of length and syncs take turns across all handles.
 */
#include "files/FileHandle.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <chrono>
#include <mutex>
#include <thread>

#include "files/SystemPath.h"

namespace lorimel {

namespace {

constexpr mode_t readableAndWritable = 0666; // reduced by the creation mask

int openPath(std::string_view path, int flags) {
    return openWithoutWaiting(AT_FDCWD, SystemPath(path), flags, readableAndWritable);
}

// Repeats a call of read() or write() until everything is done or nothing happens any more.
template <typename Call>
std::size_t transfer(std::size_t count, Call call) {
    // After a step of 3 out of 10 bytes the next call gets done = 3 and 7 left. EINTR means that a
    // signal came before anything was moved, so the same step is tried again.
    std::size_t done = 0;
    while (done < count) {
        const ssize_t step = call(done, count - done);
        if (step < 0 && errno == EINTR) continue;
        if (step <= 0) break;
        done += step;
    }
    return done;
}

// One for all files, since the length of one must not change while another is synced. It is never
// destroyed, so that threads still running at the end of the program can use it.
std::mutex& lengths() {
    static auto* const mutex = new std::mutex;
    return *mutex;
}

// A file that somebody else may be writing is not emptied.
VQFileHandle openToReplace(std::string_view path, unsigned timeoutMs) {
    // Without O_TRUNC, which would empty the file before the lock is held. When opening fails, the
    // descriptor is -1: the lock call reports an error other than EWOULDBLOCK and so passes, then
    // ftruncate() fails and the result is closed.
    VQFileHandle file(openPath(path, O_RDWR | O_CREAT));
    if (!VQFileLockWait(file.descriptor(), LOCK_SH | LOCK_NB, timeoutMs) ||
        ftruncate(file.descriptor(), 0) != 0)
        file.Close();
    return file;
}

} // namespace

VQFileHandle& VQFileHandle::operator=(VQFileHandle&& other) noexcept {
    if (this != &other) Reset(std::exchange(other.m_descriptor, -1));
    return *this;
}

// Takes ownership. The descriptor must not be the one held already, since that is closed first.
void VQFileHandle::Reset(int descriptor) {
    if (isopen()) close(m_descriptor);
    m_descriptor = descriptor;
}

bool VQFileHandle::Open(std::string_view path) {
    Reset(openPath(path, O_RDONLY));
    return isopen();
}

std::size_t VQFileHandle::Read(void* buffer, std::size_t count) {
    return transfer(count, [&](std::size_t done, std::size_t left) {
        return read(m_descriptor, static_cast<char*>(buffer) + done, left);
    });
}

std::size_t VQFileHandle::Write(const void* data, std::size_t count) {
    return transfer(count, [&](std::size_t done, std::size_t left) {
        return write(m_descriptor, static_cast<const char*>(data) + done, left);
    });
}

std::size_t VQFileHandle::ReadAt(std::int64_t offset, void* buffer, std::size_t count) const {
    return transfer(count, [&](std::size_t done, std::size_t left) {
        return pread(m_descriptor, static_cast<char*>(buffer) + done, left, offset + std::int64_t(done));
    });
}

bool VQFileHandle::WriteAt(std::int64_t offset, std::string_view bytes) const {
    return transfer(bytes.size(), [&](std::size_t done, std::size_t left) {
               return pwrite(m_descriptor, bytes.data() + done, left, offset + std::int64_t(done));
           }) == bytes.size();
}

bool VQFileHandle::Flush() const {
    // Closing a duplicate makes the file system report delayed write errors, while the handle
    // itself stays open.
    return close(dup(m_descriptor)) == 0;
}

bool VQFileHandle::Sync() const {
    const std::lock_guard turn(lengths());
    return fdatasync(m_descriptor) == 0;
}

bool VQFileHandle::SetSize(std::int64_t size) const {
    const std::lock_guard turn(lengths());
    return ftruncate(m_descriptor, size) == 0;
}

std::int64_t VQFileHandle::Seek(std::uint64_t offset) {
    return lseek(m_descriptor, std::int64_t(offset), SEEK_SET);
}

std::int64_t VQFileHandle::Skip(std::int64_t offset) {
    return lseek(m_descriptor, offset, SEEK_CUR);
}

std::uint64_t VQFileHandle::Tell() const {
    // A failed lseek() gives -1, which would become a huge number without the lower bound of 0.
    return std::max<std::int64_t>(lseek(m_descriptor, 0, SEEK_CUR), 0);
}

std::uint64_t VQFileHandle::Size() const {
    struct stat status;
    return fstat(m_descriptor, &status) == 0 ? status.st_size : 0;
}

bool VQLockedFileWriter::Open(std::string_view path, unsigned timeoutMs) {
    Close();
    // The lock belongs to the open file, so it moves along with the descriptor and lasts until
    // that is closed.
    VQFileHandle::operator=(openToReplace(path, timeoutMs));
    return isopen();
}

int openWithoutWaiting(int folder, const char* path, int flags, unsigned mode) {
    // Ours last for a moment. Another user who has one may keep it for 45 seconds, and then has others, too.
    constexpr std::chrono::milliseconds longestWait(3'000), waitAfterThat(20);
    // Shared by all calls and threads: after one wait has run out in vain, further files that are
    // kept cost 20 ms each instead of 3 seconds.
    static std::atomic<bool> isSomethingKept = false;
    const auto end = std::chrono::steady_clock::now() + (isSomethingKept ? waitAfterThat : longestWait);
    for (bool hasWaited = false;; hasWaited = true) {
        // With O_NONBLOCK, a file on which another program holds a lease fails with EWOULDBLOCK
        // instead of blocking, and the holder is asked to give it up.
        const int file = openat(folder, path, flags | O_CLOEXEC | O_NONBLOCK, mode);
        const bool isKept = file < 0 && errno == EWOULDBLOCK;
        if (isKept && std::chrono::steady_clock::now() < end) {
            std::this_thread::sleep_for(std::chrono::microseconds(200));
            continue;
        }
        // A file that opens at the first try says nothing about those who keep files, so only one
        // that had to be waited for brings back the long wait.
        if (isKept || hasWaited) isSomethingKept = isKept;
        return file;
    }
}

bool VQFileLockWait(int descriptor, int operation, unsigned timeoutMs) {
    // For 100 ms the pauses are 4, 8, 16, 32 and 64 ms; the last try follows after 124 ms, as 128
    // is above the limit. For 0 there are two tries, 1 ms apart. The operation needs LOCK_NB, or
    // flock() itself would wait without limit.
    for (unsigned delay = timeoutMs / 32 + 1;; delay *= 2) {
        if (flock(descriptor, operation) == 0 || errno != EWOULDBLOCK) return true;
        if (delay > std::max(timeoutMs, 1u)) return false;
        std::this_thread::sleep_for(std::chrono::milliseconds(delay));
    }
}

} // namespace lorimel
