#include "files/SoleUse.h"

#include <fcntl.h>
#include <linux/magic.h>
#include <sys/statfs.h>

#include <cerrno>
#include <chrono>
#include <csignal>
#include <mutex>
#include <string>
#include <thread>
#include <unordered_set>

#include "files/SystemFolders.h"

namespace lorimel {

namespace {

// These refuse every lease as if somebody had the file open.
bool refusesAllLeases(int file) {
    struct statfs system;
    if (fstatfs(file, &system) != 0) return false;
    const auto type = std::uint32_t(system.f_type);
    return type == NFS_SUPER_MAGIC || type == SMB_SUPER_MAGIC || type == SMB2_SUPER_MAGIC ||
           type == CIFS_SUPER_MAGIC;
}

// Asks until somebody who has it gives it back. False also where there are no locks at all: `errno` tells.
template <typename Ask>
bool askFor(Ask ask) {
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(30);
    while (!ask()) {
        if (errno != EAGAIN || std::chrono::steady_clock::now() > end) return false;
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return true;
}

// One file tells other processes, which lock a byte for each song. The system knows no threads there.
struct Locks {
    VQFileHandle file{open((VQAppSupportFolder({}) + "/Saving.lock").c_str(),
                           O_RDWR | O_CREAT | O_NOFOLLOW | O_CLOEXEC, 0600)};
    std::mutex mutex;
    std::unordered_set<std::int64_t> ofThisProcess;
};
Locks& locks() {
    static auto* const all = new Locks;
    return *all;
}

bool lockByte(std::int64_t byte, short type) {
    struct flock lock = {};
    lock.l_type = type;
    lock.l_start = byte;
    lock.l_len = 1;
    return fcntl(locks().file.descriptor(), F_OFD_SETLK, &lock) == 0;
}

} // namespace

FileLease::FileLease(const VQFileHandle& file, Against against)
    : m_file(file.descriptor()), m_against(against) {
    // Who asks for the file sends a signal. The usual one ends the program, this one is ignored.
    fcntl(m_file, F_SETSIG, SIGURG);
    m_isHeld = fcntl(m_file, F_SETLEASE, m_against) == 0;
    m_isRefused = !m_isHeld && errno == EAGAIN && !refusesAllLeases(m_file);
}

FileLease::~FileLease() {
    if (m_isHeld) fcntl(m_file, F_SETLEASE, F_UNLCK);
}

bool FileLease::isWanted() const {
    return m_isHeld && fcntl(m_file, F_GETLEASE) != m_against;
}

// Begins as an empty one, so that it is released should this fail.
SaveLock::SaveLock(const FileStamp& song) : SaveLock() {
    const std::int64_t byte = std::int64_t(song.number ^ song.device << 40) & INT64_MAX;
    const auto isFree = [byte] {
        const std::lock_guard turn(locks().mutex);
        errno = EAGAIN;
        return locks().ofThisProcess.insert(byte).second;
    };
    if (askFor(isFree)) m_song = byte;
    if (m_song == none || (!askFor([&] { return lockByte(byte, F_WRLCK); }) && errno == EAGAIN))
        throw FileError("The file is being saved already.");
}

SaveLock::~SaveLock() {
    if (m_song == none) return;
    lockByte(m_song, F_UNLCK);
    const std::lock_guard turn(locks().mutex);
    locks().ofThisProcess.erase(m_song);
}

} // namespace lorimel
