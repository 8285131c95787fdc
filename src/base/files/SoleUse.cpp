#include "files/SoleUse.h"

#include <fcntl.h>

#include <cerrno>
#include <chrono>
#include <csignal>
#include <string>
#include <thread>

#include "files/SystemFolders.h"

namespace lorimel {

namespace {

// Asks until somebody who has it gives it back. False also where there are no locks at all: `errno` tells.
template <typename Ask>
bool askFor(std::chrono::milliseconds longestWait, Ask ask) {
    const auto end = std::chrono::steady_clock::now() + longestWait;
    while (!ask()) {
        if (errno != EAGAIN || std::chrono::steady_clock::now() > end) return false;
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return true;
}

} // namespace

FileLease::FileLease(const VQFileHandle& file) : m_file(file.descriptor()) {
    constexpr std::chrono::milliseconds longestWait(300);
    m_isHeld = askFor(longestWait, [&] {
        // Who asks for the file sends a signal. The usual one ends the program, this one is ignored.
        fcntl(m_file, F_SETSIG, SIGURG);
        return fcntl(m_file, F_SETLEASE, F_WRLCK) == 0;
    });
}

FileLease::~FileLease() {
    if (m_isHeld) fcntl(m_file, F_SETLEASE, F_UNLCK);
}

bool FileLease::isWanted() const {
    return m_isHeld && fcntl(m_file, F_GETLEASE) != F_WRLCK;
}

SaveLock::SaveLock(const FileStamp& song) {
    constexpr std::chrono::seconds longestWait(30);
    static const std::string& path = *new std::string(VQAppSupportFolder({}) + "/Saving.lock");
    m_file.Reset(open(path.c_str(), O_RDWR | O_CREAT | O_NOFOLLOW | O_CLOEXEC, 0600));
    struct flock lock = {};
    lock.l_type = F_WRLCK;
    lock.l_start = off_t((song.number ^ song.device << 40) & INT64_MAX);
    lock.l_len = 1;
    const auto isLocked = [&] { return fcntl(m_file.descriptor(), F_OFD_SETLK, &lock) == 0; };
    if (!askFor(longestWait, isLocked) && errno == EAGAIN)
        throw FileError("The file is being saved already.");
}

} // namespace lorimel
