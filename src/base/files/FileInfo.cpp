#include "files/FileInfo.h"

#include <fcntl.h>
#include <linux/fs.h>
#include <sys/ioctl.h>
#include <sys/stat.h>
#include <sys/statvfs.h>
#include <unistd.h>

#include "files/FileHandle.h"
#include "files/FileOperations.h"
#include "files/Path.h"
#include "files/SystemPath.h"

namespace lorimel {

namespace {

// Changes attributes of the file system, such as the one that locks a file.
void changeAttributes(const VQFileHandle& file, int removed, int added) {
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

std::optional<FileStatus> FileStatus::of(std::string_view path) {
    struct statx answer;
    if (statx(AT_FDCWD, SystemPath(path), 0, STATX_TYPE | STATX_SIZE | STATX_MTIME, &answer) != 0)
        return std::nullopt;
    return FileStatus{
        .kind = S_ISREG(answer.stx_mode)   ? File
                : S_ISDIR(answer.stx_mode) ? Folder
                                           : Other,
        .locked = (answer.stx_attributes & STATX_ATTR_IMMUTABLE) != 0,
        .size = answer.stx_size,
        .modificationTime = answer.stx_mtime.tv_sec,
    };
}

bool VQFileInfo::IsDirectory(std::string_view path) {
    const auto status = FileStatus::of(path);
    return status && status->kind == FileStatus::Folder;
}

bool VQFileInfo::IsFile(std::string_view path) {
    const auto status = FileStatus::of(path);
    return status && status->kind == FileStatus::File;
}

bool VQFileInfo::IsLocked(std::string_view path) {
    const auto status = FileStatus::of(path);
    return status && status->locked;
}

bool VQFileInfo::IsLockedInPath(std::string_view path) {
    for (std::string current(path); isBelowRoot(current); current = VQPath::GetFolderFromPath(current))
        if (IsLocked(current)) return true;
    return false;
}

void VQFileInfo::UnlockWithParents(std::string_view path) {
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
    const auto status = FileStatus::of(path);
    return status ? status->size : 0;
}

uint64_t VQVolumeFreeSpace(std::string_view folder) {
    struct statvfs volume;
    const SystemPath path(VQFileSystem::FolderExists(folder) ? folder : "/");
    return statvfs(path, &volume) == 0 ? uint64_t(volume.f_bavail) * volume.f_frsize : 0;
}

void VQFileSetLocked(std::string_view path, bool locked) {
    const auto status = FileStatus::of(path);
    if (!status || status->kind == FileStatus::Other) return; // opening a device may set it going
    changeAttributes(VQFileHandle(path), locked ? 0 : FS_IMMUTABLE_FL, locked ? FS_IMMUTABLE_FL : 0);
}

void VQFileClearFlags(int folderDescriptor, const char* entryName) {
    struct stat status;
    if (fstatat(folderDescriptor, entryName, &status, AT_SYMLINK_NOFOLLOW) != 0) return;
    if (!S_ISREG(status.st_mode)) return;
    changeAttributes(VQFileHandle(openat(folderDescriptor, entryName, O_RDONLY | O_NOFOLLOW | O_CLOEXEC)),
                     FS_IMMUTABLE_FL | FS_APPEND_FL, 0);
}

bool VQMakeDirectory(std::string_view path) {
    return mkdir(SystemPath(path), 0777) == 0 || VQFileSystem::FolderExists(path);
}

} // namespace lorimel
