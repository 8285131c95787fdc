#include "files/FileReplace.h"

#include <fcntl.h>
#include <linux/fs.h>
#include <sys/ioctl.h>
#include <sys/xattr.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <climits>
#include <memory>
#include <random>
#include <vector>

#include "files/FileRename.h"
#include "files/SaveJournal.h"
#include "files/SoleUse.h"
#include "files/SystemFolders.h"
#include "platform/Clock.h"

namespace lorimel {

namespace {

constexpr char hidden[] = ".lorimel-", accessList[] = "system.posix_acl_access";

struct stat statusOf(const VQFileHandle& file) {
    struct stat status = {};
    if (fstat(file.descriptor(), &status) != 0) throw FileError::ofSystem();
    return status;
}

// What the file system keeps beside the bytes, access lists among it. The new file has no others: those of
// the folder may allow more.
void copyAttributes(int from, int to) {
    fremovexattr(to, accessList);
    std::vector<char> names(XATTR_LIST_MAX), value(XATTR_SIZE_MAX);
    const char* const end = names.data() + std::max<ssize_t>(0, flistxattr(from, names.data(), names.size()));
    for (const char* name = names.data(); name < end; name += std::char_traits<char>::length(name) + 1) {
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

bool isFull(int error) {
    return error == ENOSPC || error == EDQUOT;
}

// Otherwise a power failure may leave neither the old bytes nor the new ones.
void bringToDisk(const VQFileHandle& file) {
    if (fdatasync(file.descriptor()) != 0 || !file.Flush()) throw FileError::ofSystem();
}

} // namespace

FileReplacement::FileReplacement(const FilePlace& place, Kind kind, unsigned mode) : m_place(place) {
    if (kind == OfOldFileAlone) waitForRoomAtHome(kind);
    // Without a name nothing is left when the program is killed.
    m_file.Reset(openat(place.folder(), ".", O_TMPFILE | O_RDWR | O_CLOEXEC, mode));
    if (m_file.isopen()) return;
    if (isFull(errno)) throw FileError::ofSystem();
    if (kind != NewFile) {
        waitForRoomAtHome(kind);
        openAtHome();
        return;
    }
    makeName();
    m_file.Reset(openat(place.folder(), m_name.c_str(), O_CREAT | O_EXCL | O_RDWR | O_CLOEXEC, mode));
    if (m_file.isopen()) return;
    m_name.clear();
    throw isFull(errno) ? FileError::ofSystem() : FileError("The folder takes no new file.");
}

void FileReplacement::waitForRoomAtHome(Kind kind) {
    static auto* const room = new std::shared_mutex;
    if (m_roomAtHome || m_allRoomAtHome) return;
    if (kind == OfOldFileAlone) {
        m_allRoomAtHome = std::unique_lock(*room);
        SaveJournal::shared().bringSongsToDisk();
    } else {
        m_roomAtHome = std::shared_lock(*room);
    }
}

// A power failure may leave a stick with a file that shares its blocks with songs, and whoever deletes it
// harms them.
void FileReplacement::openAtHome() {
    m_isAtHome = true;
    const std::string home = VQAppSupportFolder({});
    m_file.Reset(::open(home.c_str(), O_TMPFILE | O_RDWR | O_CLOEXEC, 0600));
    if (m_file.isopen()) return;
    const std::string path = VQTempFileCreateInFolder(home);
    m_file.Reset(::open(path.c_str(), O_RDWR | O_NOFOLLOW | O_CLOEXEC));
    if (!m_file.isopen()) throw HomeIsFull();
    unlink(path.c_str());
}

void FileReplacement::refuse() const {
    if (m_isAtHome) throw HomeIsFull();
    throw FileError::ofSystem();
}

FileReplacement::~FileReplacement() {
    m_file.Close(); // some file systems keep a file that is still open in its folder
    if (!m_name.empty()) unlinkat(m_place.folder(), m_name.c_str(), 0);
}

bool FileReplacement::clone(const VQFileHandle& original) {
    return ioctl(m_file.descriptor(), FICLONE, original.descriptor()) == 0;
}

bool FileReplacement::makeName() {
    if (!m_name.empty()) return true;
    static std::atomic<std::uint64_t> next = std::uint64_t(std::random_device()()) << 32;
    const std::string name = hidden + std::to_string(++next); // never that of another program
    if (m_file.isopen() && !linkAs(name)) return false;
    m_name = name;
    return true;
}

bool FileReplacement::linkAs(const std::string& name) const {
    const std::string file = FilePlace::linkTo(m_file);
    return linkat(AT_FDCWD, file.c_str(), m_place.folder(), name.c_str(), AT_SYMLINK_FOLLOW) == 0;
}

void FileReplacement::removeLeftover(const std::string& path) {
    constexpr std::int64_t longestSave = 24 * 3600; // seconds, of another computer
    const std::size_t nameStart = path.rfind('/') + 1;
    const std::string name = path.substr(nameStart);
    const bool isOurs = name.starts_with(hidden) && name.size() >= sizeof hidden + 10 &&
                        name.find_first_not_of("0123456789", sizeof hidden - 1) == name.npos;
    if (!isOurs) return;
    // Where a file needs a name, a power failure may have left one that shares its blocks with songs.
    const std::string folder = path.substr(0, nameStart);
    if (!VQFileHandle(::open(folder.c_str(), O_TMPFILE | O_RDWR | O_CLOEXEC, 0600)).isopen()) return;
    // When it was written does not count: that can be an old song.
    const std::int64_t changedAt = FileStamp(AT_FDCWD, path.c_str()).changedAt / 1'000'000'000;
    if (Clock::now().toSecsSinceEpoch() - changedAt > longestSave) unlink(path.c_str());
}

void FileReplacement::create() {
    bringToDisk(m_file);
    const int folder = m_place.folder();
    const std::string& name = m_place.name();
    const bool isMade =
        m_name.empty() ? linkAs(name) : moveToFreeName(folder, m_name.c_str(), folder, name.c_str());
    if (!isMade)
        throw errno == EEXIST ? FileError("There is a file “" + name + "” already.") : FileError::ofSystem();
    m_name.clear();
}

void FileReplacement::copy(const VQFileHandle& original) {
    std::vector<char> block(256 * 1024);
    std::int64_t done = 0;
    for (std::size_t count; (count = original.ReadAt(done, block.data(), block.size())) > 0;) {
        if (m_file.Write(block.data(), count) != count) throw FileError::ofSystem();
        done += std::int64_t(count);
    }
    const struct stat status = statusOf(original);
    errno = EIO;
    if (done < status.st_size) throw FileError::ofSystem();
    takeOverOwner(original, m_file);
    const struct timespec times[] = {status.st_atim, status.st_mtim};
    futimens(m_file.descriptor(), times);
}

void FileReplacement::replace(const FileStamp& old, Writers writers) {
    if (!m_isAtHome) bringToDisk(m_file);
    bool isRead = false;
    {
        const VQFileHandle file = m_place.open(O_RDONLY);
        if (!file.isopen()) throw FileError::ofSystem();
        const bool canReplace = !m_isAtHome && statusOf(file).st_nlink == 1 && takeOverOwner(file, m_file);
        const FileLease lease(file, FileLease::Writers);
        if (lease.isRefused() && writers == ComeFirst) throw FileInUse();
        if (canReplace && exchange(old, lease)) return;
        isRead = FileLease(file, FileLease::Everybody).isRefused();
        if (isRead && lease.isWanted()) throw FileInUse();
    }
    overwrite(old, writers, isRead);
}

// Only when both have changed their places can nobody have come in between. Whoever waits to write at this
// moment gets the old file, which must then have its place. No file is ever renamed over another: some
// network disks delete the old one first, and then refuse.
bool FileReplacement::exchange(const FileStamp& old, const FileLease& lease) {
    if (!makeName()) return false;
    // Whoever saves the song next must not find a writer.
    const int reader = ::open(FilePlace::linkTo(m_file).c_str(), O_RDONLY | O_CLOEXEC);
    if (reader >= 0) m_file.Reset(reader);
    if (m_place.stamp() != old) throw FileInUse();
    const int folder = m_place.folder();
    const char *name = m_place.name().c_str(), *newName = m_name.c_str();
    if (renameat2(folder, newName, folder, name, RENAME_EXCHANGE) != 0) return false;
    if (FileStamp(folder, newName).hasSameBytes(old) && !lease.isWanted() &&
        m_place.stamp().isOfSameFile(FileStamp(m_file)))
        return true;
    renameat2(folder, newName, folder, name, RENAME_EXCHANGE);
    throw FileInUse();
}

// Should the disk be full half way, the old bytes get the room of the new file: it is gone with the change.
void FileReplacement::overwrite(const FileStamp& old, Writers writers, bool isRead) {
    const VQFileHandle file = m_place.open(O_RDWR);
    if (!file.isopen() && isUnknownToFileSystem(errno)) return stepInto(old, writers);
    if (!file.isopen()) throw FileError::ofSystem();
    waitForRoomAtHome(OfOldFile);
    // Network disks may set the time of a file some seconds after somebody has written it.
    const FileStamp now = writers == DoNotCount ? FileStamp(file) : old;
    const std::int64_t size = std::int64_t(m_file.Size());
    FileChange change{size, {{0, FileChange::endOfBlocks(size)}}};
    change.read = [from = std::make_shared<VQFileHandle>(std::move(m_file))](std::int64_t start, char* target,
                                                                             std::int64_t count) {
        errno = EIO;
        if (from->ReadAt(start, target, std::size_t(count)) != std::size_t(count))
            throw FileError::ofSystem();
    };
    switch (SaveJournal::shared().write(
        m_place, file, now, std::move(change),
        isRead || writers == DoNotCount ? SaveJournal::DoNotCount : SaveJournal::AreSpared)) {
        case SaveJournal::Result::Written:
            return;
        case SaveJournal::Result::InUse:
            throw FileInUse();
        case SaveJournal::Result::WithoutLog:
            throw HomeIsFull();
    }
}

// For disks that take whole files only. The song has a name that people see until it is no longer needed.
// Whoever waits to write gets the old file, as with an exchange.
void FileReplacement::stepInto(const FileStamp& old, Writers writers) {
    FileReplacement beside(m_place, NewFile);
    beside.copy(m_file);
    bringToDisk(beside.m_file);
    const FilePlace aside = placeForOld(m_place);
    const int folder = m_place.folder();
    const char *name = m_place.name().c_str(), *asideName = aside.name().c_str();
    {
        const VQFileHandle file = m_place.open(O_RDONLY);
        const FileLease lease(file, FileLease::Writers);
        if (lease.isRefused() && writers == ComeFirst) throw FileInUse();
        takeOverOwner(file, beside.m_file);
        const auto expectNobody = [&] {
            if (lease.isWanted() || !aside.stamp().hasSameBytes(old)) throw FileInUse();
        };
        if (!moveToFreeName(folder, name, folder, asideName)) throw FileError::ofSystem();
        bool isReplaced = false;
        try {
            expectNobody();
            beside.create();
            isReplaced = true;
            expectNobody();
        } catch (const FileError&) {
            if (isReplaced) unlinkat(folder, name, 0);
            moveToFreeName(folder, asideName, folder, name);
            throw;
        }
    }
    unlinkat(folder, asideName, 0);
}

} // namespace lorimel
