/*
 * Holds on to a file by an open folder and a name in it, so that later opening and stamping do not
 * walk the path again. The constructor refuses links anywhere in the folder's path, so a path that
 * may contain some goes through `resolve` first. Failures of the system become a `FileError` by
 * way of errno, which has to be read before another call changes it. Paths to open files come from
 * their entries in /proc, and `openWithin` leaves it to the system to keep a path below its
 * folder.
 */
#include "files/FilePlace.h"

#include <fcntl.h>
#include <linux/openat2.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <cerrno>
#include <climits>
#include <filesystem>

#include "files/Path.h"

namespace lorimel {

namespace {

// O_PATH gives a descriptor that serves only as a starting point for other calls, so the folder
// need not be readable.
constexpr unsigned folderFlags = O_PATH | O_DIRECTORY | O_CLOEXEC;

// Where the system does not know how to resolve a path in that way, its last name may be no link.
VQFileHandle openResolved(int folder, const std::string& path, unsigned flags, unsigned resolve) {
    open_how how = {};
    how.flags = flags;
    how.resolve = resolve;
    VQFileHandle file(int(syscall(SYS_openat2, folder, path.c_str(), &how, sizeof how)));
    // EPERM counts as well, because a sandbox may refuse system calls it does not know with that
    // answer.
    if (!file.isopen() && (errno == ENOSYS || errno == EPERM))
        file.Reset(openat(folder, path.c_str(), int(flags | O_NOFOLLOW)));
    return file;
}

} // namespace

FileError FileError::ofSystem() {
    switch (errno) {
        case ENOSPC:
            return FileError("The disk is full.");
        case EDQUOT:
            return FileError("Your share of the disk is full.");
        case EFBIG:
            return FileError("The file is too large for the disk.");
        case EACCES:
        case EPERM:
            return FileError("You are not permitted to change the file.");
        case EROFS:
            return FileError("The disk is write-protected.");
        case ENOENT:
        case ENOTDIR:
            return FileError("The file is gone.");
        case EIO:
        case ENOTCONN:
        case ESTALE:
        case ETIMEDOUT:
        case EHOSTDOWN:
            return FileError("The disk does not answer.");
        case EWOULDBLOCK:
            return FileInUse();
        case ELOOP:
            return FileError("A link has taken the place of the file.");
        default:
            return FileError("The disk does not take the file.");
    }
}

FilePlace::FilePlace(const std::string& path)
    : m_folder(openResolved(AT_FDCWD, VQPath::GetFolderFromPath(path), folderFlags, RESOLVE_NO_SYMLINKS)),
      m_name(path.substr(path.rfind('/') + 1)) {
    if (!m_folder.isopen()) throw FileError::ofSystem();
}

FilePlace::FilePlace(const FilePlace& other, std::string name)
    : m_folder(fcntl(other.folder(), F_DUPFD_CLOEXEC, 0)), m_name(std::move(name)) {}

std::string FilePlace::resolve(const std::string& path) {
    std::error_code error;
    const std::string whole = std::filesystem::canonical(path, error).string();
    if (!error) return whole;
    // A new file fails above because it does not exist, so only its folder is resolved. For
    // /link/new, with /link leading to /a, the folder /link/ becomes /a and the result is /a/new.
    // Without a slash, `npos` + 1 is 0 and the whole path is the name. If the folder cannot be
    // resolved either, the path comes back as it was.
    const std::size_t slash = path.rfind('/');
    const std::string folder = slash == path.npos ? "." : path.substr(0, slash + 1);
    const std::string wholeFolder = std::filesystem::canonical(folder, error).string();
    return error ? path : wholeFolder + '/' + path.substr(slash + 1);
}

std::string FilePlace::linkTo(const VQFileHandle& file) {
    // Good only within this process and while the handle stays open.
    return "/proc/self/fd/" + std::to_string(file.descriptor());
}

std::string FilePlace::pathOf(const VQFileHandle& file) {
    const std::string link = linkTo(file);
    std::array<char, PATH_MAX> path;
    const ssize_t length = readlink(link.c_str(), path.data(), path.size());
    // readlink() adds no zero at the end, so the length counts; its -1 on failure becomes an empty
    // path.
    return {path.data(), std::size_t(std::max<ssize_t>(length, 0))};
}

VQFileHandle FilePlace::open(int flags) const {
    VQFileHandle file(openWithoutWaiting(folder(), m_name.c_str(), flags | O_NOFOLLOW));
    // Pipes and devices can be opened too, so the kind is checked on the open file, where nobody
    // can exchange it any more. errno is set after closing, which might change it, and makes
    // `ofSystem` report the file as gone.
    if (file.isopen() && !FileStamp(file).isOrdinary()) {
        file.Close();
        errno = ENOENT;
    }
    return file;
}

VQFileHandle openWithin(const std::string& folder, const std::string& path) {
    constexpr unsigned flags = O_RDONLY | O_CLOEXEC | O_NONBLOCK; // a pipe would keep us waiting
    // Needed only while the path is resolved; the file returned stays open after this is closed.
    const VQFileHandle top(::open(folder.c_str(), int(folderFlags)));
    return openResolved(top.descriptor(), path, flags, RESOLVE_BENEATH);
}

} // namespace lorimel
