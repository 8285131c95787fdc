/*
 * Asks the system about single paths and changes their attributes, keeping nothing between calls,
 * so an answer holds only for the moment. Kind and size come from `FileStamp`, while the immutable
 * attribute is read by statx() without opening the file. Changing it takes an open descriptor, and
 * both functions that do so end in `changeAttributes`. Questions and changes that concern the
 * folders above walk up the path until nothing or the root is left.
 */
#include "files/FileInfo.h"

#include <fcntl.h>
#include <linux/fs.h>
#include <sys/ioctl.h>
#include <sys/stat.h>
#include <sys/statvfs.h>
#include <unistd.h>

#include "files/FileHandle.h"
#include "files/FileOperations.h"
#include "files/FileStamp.h"
#include "files/Path.h"
#include "files/SystemPath.h"

namespace lorimel {

namespace {

// Changes attributes of the file system, such as the one that locks a file.
void changeAttributes(const VQFileHandle& file, int removed, int added) {
    // The system replaces all attributes at once, so the present ones are read first and those not
    // named are handed back unchanged.
    int attributes = 0;
    if (ioctl(file.descriptor(), FS_IOC_GETFLAGS, &attributes) != 0) return;
    const int changed = (attributes & ~removed) | added;
    if (changed != attributes) ioctl(file.descriptor(), FS_IOC_SETFLAGS, &changed);
}

// The root itself is never locked; its folders may be.
bool isBelowRoot(const std::string& path) {
    return !path.empty() && path != "/";
}

} // namespace

bool VQFileInfo::IsDirectory(std::string_view path) {
    return FileStamp::of(path).isFolder();
}

bool VQFileInfo::IsFile(std::string_view path) {
    return FileStamp::of(path).isOrdinary();
}

bool VQFileInfo::IsLocked(std::string_view path) {
    struct statx status;
    // The attributes come along whatever the mask asks for; the type is merely the least to
    // request.
    return statx(AT_FDCWD, SystemPath(path), 0, STATX_TYPE, &status) == 0 &&
           status.stx_attributes & STATX_ATTR_IMMUTABLE;
}

bool VQFileInfo::IsLockedInPath(std::string_view path) {
    for (std::string current(path); isBelowRoot(current); current = VQPath::GetFolderFromPath(current))
        if (IsLocked(current)) return true;
    return false;
}

void VQFileInfo::UnlockWithParents(std::string_view path) {
    // The recursion runs before the unlocking, so for /a/b/c the order is /a, /a/b, /a/b/c.
    const std::string folder = VQPath::GetFolderFromPath(path);
    if (isBelowRoot(folder)) UnlockWithParents(folder);
    if (IsLocked(path)) VQFileSetLocked(path, false);
}

bool VQFileSystem::PathExists(std::string_view path) {
    struct stat status;
    return lstat(SystemPath(path), &status) == 0;
}

bool VQFileSystem::FolderExists(std::string_view path) {
    return VQFileInfo::IsDirectory(path);
}

bool VQPathIsSymlink(std::string_view path) {
    struct stat status;
    return lstat(SystemPath(path), &status) == 0 && S_ISLNK(status.st_mode);
}

uint64_t VQFileSizeOfPath(std::string_view path) {
    return uint64_t(FileStamp::of(path).size);
}

uint64_t VQVolumeFreeSpace(std::string_view folder) {
    struct statvfs volume;
    const SystemPath path(VQFileSystem::FolderExists(folder) ? folder : "/");
    // `f_bavail` leaves out the blocks reserved for the administrator and counts in units of
    // `f_frsize`. It is widened first: 2,000,000 blocks of 4096 bytes are more than 32 bits hold.
    return statvfs(path, &volume) == 0 ? uint64_t(volume.f_bavail) * volume.f_frsize : 0;
}

void VQFileSetLocked(std::string_view path, bool locked) {
    const FileStamp file = FileStamp::of(path);
    if (!file.isOrdinary() && !file.isFolder()) return; // opening a device may set it going
    changeAttributes(VQFileHandle(path), locked ? 0 : FS_IMMUTABLE_FL, locked ? FS_IMMUTABLE_FL : 0);
}

void VQFileClearFlags(int folderDescriptor, const char* entryName) {
    struct stat status;
    if (fstatat(folderDescriptor, entryName, &status, AT_SYMLINK_NOFOLLOW) != 0) return;
    if (!S_ISREG(status.st_mode)) return;
    // O_NOFOLLOW again, as a link may have taken the name since the check. If opening fails, the
    // first ioctl() fails too and nothing changes.
    changeAttributes(VQFileHandle(openat(folderDescriptor, entryName, O_RDONLY | O_NOFOLLOW | O_CLOEXEC)),
                     FS_IMMUTABLE_FL | FS_APPEND_FL, 0);
}

bool VQMakeDirectory(std::string_view path) {
    // mkdir() also fails when the folder is there already, perhaps just made by somebody else;
    // that counts as success.
    return mkdir(SystemPath(path), 0777) == 0 || VQFileSystem::FolderExists(path);
}

} // namespace lorimel
