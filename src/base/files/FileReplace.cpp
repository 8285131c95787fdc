#include "files/FileReplace.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/xattr.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <chrono>
#include <thread>
#include <vector>

#include "files/FileRename.h"
#include "files/Path.h"
#include "files/SystemFolders.h"

namespace lorimel {

namespace {

constexpr char newName[] = "lorimel-new";
constexpr char privatePrefix[] = ".lorimel-";
constexpr char accessList[] = "system.posix_acl_access";

struct stat statusOf(const VQFileHandle& file) {
    struct stat status = {};
    if (fstat(file.descriptor(), &status) != 0) throw FileError::ofSystem();
    return status;
}

// What the file system keeps beside the bytes, access lists among it. The new file has no others: those of
// the folder may allow more.
void copyAttributes(int from, int to) {
    fremovexattr(to, accessList);
    std::vector<char> names(std::size_t(std::max<ssize_t>(0, flistxattr(from, nullptr, 0))));
    const ssize_t length = flistxattr(from, names.data(), names.size());
    for (const char* name = names.data(); length > 0 && name < names.data() + length;
         name += std::char_traits<char>::length(name) + 1) {
        std::vector<char> value(std::size_t(std::max<ssize_t>(0, fgetxattr(from, name, nullptr, 0))));
        const ssize_t size = fgetxattr(from, name, value.data(), value.size());
        if (size >= 0) fsetxattr(to, name, value.data(), std::size_t(size), 0);
    }
}

bool takeOverOwner(const VQFileHandle& from, const VQFileHandle& to) {
    const struct stat old = statusOf(from), made = statusOf(to);
    if ((old.st_uid != made.st_uid || old.st_gid != made.st_gid) &&
        fchown(to.descriptor(), old.st_uid, old.st_gid) != 0)
        return false;
    copyAttributes(from.descriptor(), to.descriptor());
    const mode_t mode = old.st_mode & 0777; // not what would run as somebody else
    return fchmod(to.descriptor(), mode) == 0 || (statusOf(to).st_mode & 07777) == mode;
}

void copyBytes(VQFileHandle& from, VQFileHandle& to) {
    const off_t length = statusOf(from).st_size;
    // Asks for the room first, so that a full disk is known before a byte is changed.
    if (statusOf(to).st_size < length) {
        const int error = posix_fallocate(to.descriptor(), 0, length);
        if (error == ENOSPC || error == EDQUOT || error == EFBIG) {
            errno = error;
            throw FileError::ofSystem();
        }
    }
    from.Seek(0);
    to.Seek(0);
    std::vector<char> block(256 * 1024);
    for (off_t rest = length; rest > 0;) {
        const std::size_t count = std::size_t(std::min<off_t>(off_t(block.size()), rest));
        errno = EIO;
        if (from.Read(block.data(), count) != count || to.Write(block.data(), count) != count)
            throw FileError::ofSystem();
        rest -= off_t(count);
    }
    if (ftruncate(to.descriptor(), length) != 0) throw FileError::ofSystem();
}

// Otherwise a power failure may leave neither the old bytes nor the new ones.
void bringToDisk(const VQFileHandle& file) {
    if (fdatasync(file.descriptor()) != 0 || !file.Flush()) throw FileError::ofSystem();
}

// What fails now may succeed a moment later.
bool putBack(VQFileHandle& copy, VQFileHandle& file) {
    constexpr int mostAttempts = 20;
    for (int count = 1; count <= mostAttempts; ++count) {
        try {
            copyBytes(copy, file);
            bringToDisk(file);
            return true;
        } catch (const FileError&) {
            std::this_thread::sleep_for(std::chrono::milliseconds(count));
        }
    }
    return false;
}

// Whoever is at work in a private folder has a lock on it.
VQFileHandle openPrivate(int folder, const char* name) {
    VQFileHandle opened(openat(folder, name, O_RDONLY | O_DIRECTORY | O_NOFOLLOW | O_CLOEXEC));
    if (opened.isopen() && flock(opened.descriptor(), LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK)
        opened.Close();
    return opened;
}

void removePrivate(const VQFileHandle& opened, int folder, const char* name) {
    if (!opened.isopen()) return;
    unlinkat(opened.descriptor(), newName, 0);
    unlinkat(folder, name, AT_REMOVEDIR);
}

// Nobody may write in the private folder who could not replace the song anyway. Memory sticks give everything
// one owner and the same permissions.
bool isKeptApart(const VQFileHandle& opened, const FilePlace& place) {
    const struct stat made = statusOf(opened);
    struct stat around = {};
    if (fstat(place.folder(), &around) != 0) throw FileError::ofSystem();
    constexpr mode_t byGroup = 020, byAll = 002;
    const mode_t already = around.st_mode & S_ISVTX ? 0 : around.st_mode;
    return (made.st_uid == geteuid() || already & byAll) &&
           (made.st_mode & (byGroup | byAll) & ~already) == 0;
}

FileStamp stampAt(int folder, const char* name) {
    struct stat status;
    return fstatat(folder, name, &status, AT_SYMLINK_NOFOLLOW) == 0 ? FileStamp(status) : FileStamp();
}

FileError changedMeanwhile() {
    return FileError("Another program has changed the file at the same moment. Please try again.");
}

// The same name each time, so that what a killed program has left behind is found.
std::string privateNameFor(const FilePlace& place) {
    return privatePrefix + std::to_string(std::hash<std::string>()(place.name()));
}

// "Song (good copy).mp3"
std::string goodCopyName(const std::string& name) {
    const std::string extension = name.substr(std::min(name.rfind('.'), name.size()));
    const std::string end = " (good copy)" + extension,
                      start = name.substr(0, name.size() - extension.size());
    const bool isTooLong = start.size() + end.size() > NAME_MAX;
    return (isTooLong ? std::to_string(std::hash<std::string>()(name)) : start) + end;
}

} // namespace

FileReplacement::FileReplacement(const FilePlace& place, unsigned mode) : m_place(place) {
    // Without a name nothing is left when the program is killed.
    m_file.Reset(openat(place.folder(), ".", O_TMPFILE | O_RDWR | O_CLOEXEC, mode));
    if (m_file.isopen()) return;
    try {
        makeName();
        m_file.Reset(openat(m_private.descriptor(), newName, O_CREAT | O_EXCL | O_RDWR | O_CLOEXEC, mode));
    } catch (const FileError&) {
    }
    if (m_file.isopen()) return;
    m_isInFolder = false;
    const std::string path = VQTempFileCreate();
    m_file.Reset(::open(path.c_str(), O_RDWR | O_NOFOLLOW | O_CLOEXEC));
    if (!m_file.isopen()) throw FileError::ofSystem();
    unlink(path.c_str());
}

FileReplacement::~FileReplacement() {
    m_file.Close(); // some file systems keep a file that is still open in its folder
    dropName();
}

void FileReplacement::dropName() {
    removePrivate(m_private, m_place.folder(), m_privateName.c_str());
    m_private.Close();
}

// Others who may write in the folder can exchange what has a name there, but not what lies in a folder of
// ours.
void FileReplacement::makeName() {
    if (m_private.isopen()) return;
    removeInterrupted(m_place);
    m_privateName = privateNameFor(m_place);
    if (mkdirat(m_place.folder(), m_privateName.c_str(), 0700) != 0) throw FileError::ofSystem();
    m_private = openPrivate(m_place.folder(), m_privateName.c_str());
    if (!m_private.isopen()) throw FileError::ofSystem();
    if (!isKeptApart(m_private, m_place)) {
        dropName();
        throw FileError("The folder cannot keep the file apart.");
    }
    if (!m_file.isopen()) return;
    const std::string nameless = "/proc/self/fd/" + std::to_string(m_file.descriptor());
    if (linkat(AT_FDCWD, nameless.c_str(), m_private.descriptor(), newName, AT_SYMLINK_FOLLOW) != 0)
        throw FileError::ofSystem();
}

void FileReplacement::create() {
    bringToDisk(m_file);
    if (!m_isInFolder) throw FileError("The folder takes no new file.");
    makeName();
    if (!moveToFreeName(m_private.descriptor(), newName, m_place.folder(), m_place.name().c_str()))
        throw errno == EEXIST ? FileError("There is a file “" + m_place.name() + "” already.")
                              : FileError::ofSystem();
    dropName();
}

void FileReplacement::replace(VQFileHandle& old, const FileStamp& stamp, const std::string& keepOldAs) {
    bringToDisk(m_file);
    if (m_isInFolder && statusOf(old).st_nlink == 1 && takeOverOwner(old, m_file) &&
        exchange(stamp, keepOldAs))
        return;
    if (m_place.stamp() != stamp) throw changedMeanwhile();
    overwrite(old, keepOldAs);
}

// Only when both have changed their places can nobody have come in between.
bool FileReplacement::exchange(const FileStamp& stamp, const std::string& keepOldAs) {
    try {
        makeName();
    } catch (const FileError&) {
        return false;
    }
    const int ours = m_private.descriptor(), folder = m_place.folder();
    const char* name = m_place.name().c_str();
    if (renameat2(ours, newName, folder, name, RENAME_EXCHANGE) != 0)
        return isUnknownToFileSystem(errno) && replaceByName(stamp, keepOldAs);
    const bool isOld = stampAt(ours, newName) == stamp;
    if (!isOld || !m_place.stamp().isOfSameFile(FileStamp(m_file)) ||
        (!keepOldAs.empty() && renameat2(ours, newName, folder, keepOldAs.c_str(), RENAME_NOREPLACE) != 0)) {
        renameat2(ours, newName, folder, name, RENAME_EXCHANGE);
        throw changedMeanwhile();
    }
    return true;
}

bool FileReplacement::replaceByName(const FileStamp& stamp, const std::string& keepOldAs) {
    const int folder = m_place.folder();
    const char* name = m_place.name().c_str();
    if (m_place.stamp() != stamp) throw changedMeanwhile();
    if (!keepOldAs.empty() && linkat(folder, name, folder, keepOldAs.c_str(), 0) != 0) return false;
    if (renameat(m_private.descriptor(), newName, folder, name) == 0) return true;
    if (!keepOldAs.empty()) unlinkat(folder, keepOldAs.c_str(), 0);
    return false;
}

void FileReplacement::overwrite(VQFileHandle& old, const std::string& keepOldAs) {
    const FilePlace copyPlace(m_place, keepOldAs.empty() ? goodCopyName(m_place.name()) : keepOldAs);
    FileReplacement copy(copyPlace);
    copyBytes(old, copy.file());
    // In a folder that takes no new file the copy has no name, and a killed program cannot put it back.
    const bool isNamed = copy.m_isInFolder;
    if (isNamed)
        copy.create();
    else if (!keepOldAs.empty())
        throw FileError("The folder takes no new file.");
    try {
        copyBytes(m_file, old);
        bringToDisk(old);
    } catch (const FileError& error) {
        if (!putBack(copy.file(), old) && isNamed)
            throw FileError(std::string(error.what()) + " The good copy is “" + copyPlace.name() + "”.");
        if (isNamed) unlinkat(copyPlace.folder(), copyPlace.name().c_str(), 0);
        throw;
    }
    if (!keepOldAs.empty())
        takeOverOwner(old, copy.file());
    else if (isNamed)
        unlinkat(copyPlace.folder(), copyPlace.name().c_str(), 0);
}

void removeInterrupted(const FilePlace& place) {
    const std::string name = place.name().starts_with(privatePrefix) ? place.name() : privateNameFor(place);
    removePrivate(openPrivate(place.folder(), name.c_str()), place.folder(), name.c_str());
}

bool isInterrupted(std::string_view name) {
    return name.starts_with(privatePrefix);
}

bool hasGoodCopy(const std::string& path) {
    const std::string copy =
        path.substr(0, path.rfind('/') + 1) + goodCopyName(path.substr(path.rfind('/') + 1));
    return access(copy.c_str(), F_OK) == 0;
}

void restoreInterrupted(const FilePlace& place, VQFileHandle& file) {
    constexpr std::int64_t longestSave = 600; // seconds; what was changed later is somebody's work
    const std::string copyName = goodCopyName(place.name());
    if (stampAt(place.folder(), copyName.c_str()) == FileStamp()) return;
    const FilePlace copyPlace(place, copyName);
    VQFileHandle copy = copyPlace.open(O_RDONLY);
    // Whoever has the lock is still writing.
    if (!copy.isopen() || flock(file.descriptor(), LOCK_EX | LOCK_NB) != 0) return;
    const struct stat made = statusOf(copy), written = statusOf(file);
    const std::int64_t delay = written.st_mtim.tv_sec - made.st_ctim.tv_sec;
    if (made.st_uid != geteuid() || delay < 0 || delay > longestSave) return;
    copyBytes(copy, file);
    bringToDisk(file);
    unlinkat(copyPlace.folder(), copyPlace.name().c_str(), 0);
}

} // namespace lorimel
