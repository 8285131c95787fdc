#include "files/FileReplace.h"

#include <fcntl.h>
#include <sys/xattr.h>
#include <unistd.h>

#include <QScopeGuard>
#include <algorithm>
#include <cerrno>
#include <chrono>
#include <optional>
#include <vector>

#include "files/FileRename.h"
#include "files/SaveJournal.h"
#include "files/SoleUse.h"
#include "files/SystemFolders.h"

namespace lorimel {

namespace {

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
    from.Seek(0);
    std::vector<char> block(256 * 1024);
    for (off_t rest = statusOf(from).st_size; rest > 0;) {
        const std::size_t count = std::size_t(std::min<off_t>(off_t(block.size()), rest));
        errno = EIO;
        if (from.Read(block.data(), count) != count || to.Write(block.data(), count) != count)
            throw FileError::ofSystem();
        rest -= off_t(count);
    }
}

// Otherwise a power failure may leave neither the old bytes nor the new ones.
void bringToDisk(const VQFileHandle& file) {
    if (fdatasync(file.descriptor()) != 0 || !file.Flush()) throw FileError::ofSystem();
}

} // namespace

FileReplacement::FileReplacement(const FilePlace& place, unsigned mode)
    : m_place(place), m_private(PrivateFolder::beside(place)) {
    // Without a name nothing is left when the program is killed.
    m_file.Reset(openat(place.folder(), ".", O_TMPFILE | O_RDWR | O_CLOEXEC, mode));
    if (m_file.isopen()) return;
    try {
        makeName();
        m_file.Reset(
            openat(m_private->descriptor(), m_name.c_str(), O_CREAT | O_EXCL | O_RDWR | O_CLOEXEC, mode));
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
    if (!m_name.empty()) unlinkat(m_private->descriptor(), m_name.c_str(), 0);
}

void FileReplacement::makeName() {
    if (!m_name.empty()) return;
    m_name = m_private->newName();
    if (m_file.isopen() && !linkInto(m_private->descriptor(), m_name)) throw FileError::ofSystem();
}

bool FileReplacement::linkInto(int folder, const std::string& name) const {
    const std::string file = FilePlace::linkTo(m_file);
    return linkat(AT_FDCWD, file.c_str(), folder, name.c_str(), AT_SYMLINK_FOLLOW) == 0;
}

void FileReplacement::create() {
    bringToDisk(m_file);
    if (!m_isInFolder) throw FileError("The folder takes no new file.");
    const int folder = m_place.folder();
    const std::string& name = m_place.name();
    const bool isMade = m_name.empty()
                            ? linkInto(folder, name)
                            : moveToFreeName(m_private->descriptor(), m_name.c_str(), folder, name.c_str());
    if (!isMade)
        throw errno == EEXIST ? FileError("There is a file “" + name + "” already.") : FileError::ofSystem();
    m_name.clear();
}

void FileReplacement::replace(VQFileHandle& old, const FileStamp& stamp, const std::string& keepOldAs) {
    bringToDisk(m_file);
    const bool canReplace = m_isInFolder && statusOf(old).st_nlink == 1 && takeOverOwner(old, m_file);
    if (!canReplace || !exchange(old, stamp, keepOldAs)) overwrite(old, stamp, keepOldAs);
}

// Only when both have changed their places can nobody have come in between. Whoever waited for the song at
// this moment gets the old file, which must then have its place.
bool FileReplacement::exchange(VQFileHandle& old, const FileStamp& stamp, const std::string& keepOldAs) {
    try {
        makeName();
    } catch (const FileError&) {
        return false;
    }
    // Others may go on reading the old file. Whoever has it open to write may be in the middle of that,
    // unless he has written nothing for a while.
    constexpr std::chrono::seconds longestPause(3);
    std::optional<FileLease> lease(std::in_place, old);
    VQFileHandle reading;
    const auto openAgain = qScopeGuard([&] {
        lease.reset();
        if (reading.isopen()) old.Reset(::open(FilePlace::linkTo(reading).c_str(), O_RDWR | O_CLOEXEC));
    });
    if (lease->isRefused()) {
        reading.Reset(::open(FilePlace::linkTo(old).c_str(), O_RDONLY | O_CLOEXEC));
        old.Close();
        lease.emplace(reading, FileLease::Writers, longestPause - stamp.timeSinceWritten());
    }
    if (m_place.stamp() != stamp) throw FileChanged();
    const int ours = m_private->descriptor(), folder = m_place.folder();
    const char *name = m_place.name().c_str(), *newName = m_name.c_str();
    if (!renameWithFlags(ours, newName, folder, name, RENAME_EXCHANGE)) {
        if (!isUnknownToFileSystem(errno) || !replaceByName(keepOldAs)) return false;
        rememberWithoutFlags(folder, name, RENAME_EXCHANGE);
        return true;
    }
    const bool isOld = FileStamp(ours, newName).hasSameBytes(stamp) && !lease->isWanted();
    if (!isOld || !m_place.stamp().isOfSameFile(FileStamp(m_file)) ||
        (!keepOldAs.empty() && renameat2(ours, newName, folder, keepOldAs.c_str(), RENAME_NOREPLACE) != 0)) {
        renameat2(ours, newName, folder, name, RENAME_EXCHANGE);
        throw FileChanged();
    }
    return true;
}

bool FileReplacement::replaceByName(const std::string& keepOldAs) {
    const int folder = m_place.folder();
    const char* name = m_place.name().c_str();
    if (!keepOldAs.empty() && linkat(folder, name, folder, keepOldAs.c_str(), 0) != 0) return false;
    if (renameat(m_private->descriptor(), m_name.c_str(), folder, name) == 0) {
        m_name.clear();
        return true;
    }
    if (!keepOldAs.empty()) unlinkat(folder, keepOldAs.c_str(), 0);
    return false;
}

void FileReplacement::overwrite(VQFileHandle& old, const FileStamp& stamp, const std::string& keepOldAs) {
    const FilePlace copyPlace(m_place, keepOldAs);
    if (!keepOldAs.empty()) {
        FileReplacement copy(copyPlace);
        copyBytes(old, copy.file());
        takeOverOwner(old, copy.file());
        copy.create();
    }
    const std::int64_t size = std::int64_t(m_file.Size()), length = std::max(size, stamp.size);
    FileChange change{
        size, {{0, (length + FileChange::blockSize - 1) / FileChange::blockSize * FileChange::blockSize}}};
    change.read = [this](std::int64_t start, char* target, std::int64_t count) {
        errno = EIO;
        if (m_file.ReadAt(start, target, std::size_t(count)) != std::size_t(count))
            throw FileError::ofSystem();
    };
    try {
        if (SaveJournal::shared().write(m_place, old, stamp, std::move(change), SaveJournal::InAnyCase))
            return;
        throw FileError::ofSystem();
    } catch (const FileError&) {
        if (!keepOldAs.empty()) unlinkat(copyPlace.folder(), keepOldAs.c_str(), 0);
        throw;
    }
}

} // namespace lorimel
