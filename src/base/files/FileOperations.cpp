#include "files/FileOperations.h"

#include <dirent.h>
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>

#include "files/FileHandle.h"
#include "files/FileInfo.h"
#include "files/Path.h"
#include "files/SystemPath.h"
#include "jobs/ProcessInterface.h"

namespace lorimel {

namespace {

constexpr unsigned lockTimeoutMs = 3000;

// False for a folder, and when the target is the source itself: opening it would empty both.
bool canCopy(const VQFileHandle& source, std::string_view target) {
    struct stat from, to;
    if (fstat(source.descriptor(), &from) != 0 || S_ISDIR(from.st_mode)) return false;
    return stat(SystemPath(target), &to) != 0 || from.st_dev != to.st_dev || from.st_ino != to.st_ino;
}

VQLockedFileWriter openTarget(std::string_view path) {
    VQLockedFileWriter target(path, lockTimeoutMs);
    // A write-protected file gives way to a new one, but not a file that somebody is writing.
    if (!target.isopen() && access(SystemPath(path), W_OK) != 0 && VQFileOperations::RemoveFile(path))
        target.Open(path, lockTimeoutMs);
    return target;
}

// The system's own answer: -1 is an error, 0 the end of the file.
ssize_t readBlock(const VQFileHandle& file, char* block, size_t size) {
    ssize_t count;
    do count = read(file.descriptor(), block, size);
    while (count < 0 && errno == EINTR);
    return count;
}

// Works from open folders, not from paths: their length does not matter, and a link that takes the place of a
// folder meanwhile is not followed.
bool removeFolder(int parent, const char* name) {
    const int descriptor = openat(parent, name, O_RDONLY | O_DIRECTORY | O_NOFOLLOW | O_CLOEXEC);
    DIR* const folder = descriptor < 0 ? nullptr : fdopendir(descriptor);
    if (!folder) return false;
    while (const dirent* entry = readdir(folder)) {
        const char* const entryName = entry->d_name;
        if (std::string_view(entryName) == "." || std::string_view(entryName) == "..") continue;
        if (unlinkat(descriptor, entryName, 0) == 0 || removeFolder(descriptor, entryName)) continue;
        VQFileClearFlags(descriptor, entryName);
        unlinkat(descriptor, entryName, 0);
    }
    closedir(folder);
    return unlinkat(parent, name, AT_REMOVEDIR) == 0;
}

} // namespace

bool VQFileOperations::CopyFile(std::string_view from, std::string_view to) {
    VQProcessInterfaceStd process;
    return CopyFile(process, from, to);
}

bool VQFileOperations::CopyFile(VQProcessInterface& process, std::string_view from, std::string_view to) {
    const VQFileHandle source(from);
    if (!canCopy(source, to)) return false;
    VQLockedFileWriter target = openTarget(to);
    if (!target.isopen()) return false;

    const double size = double(source.Size());
    double copied = 0;
    char block[0x8000];
    while (!process.isStopRequested()) {
        const ssize_t count = readBlock(source, block, sizeof block);
        if (count < 0) return false;
        if (count == 0) {
            if (const auto time = source.GetModificationTime()) target.SetModificationTime(*time);
            return true;
        }
        if (target.Write(block, size_t(count)) < size_t(count)) return false;
        copied += double(count);
        process.setProgress(copied < size ? copied / size : 1);
    }
    return false;
}

bool VQFileOperations::RemoveFile(std::string_view path) {
    return unlink(SystemPath(path)) == 0;
}

bool VQFileOperations::MakeDirectories(std::string_view path) {
    if (VQMakeDirectory(path)) return true;
    const std::string folder = VQPath::GetFolderFromPath(path);
    return !folder.empty() && !VQFileSystem::FolderExists(folder) && MakeDirectories(folder) &&
           VQMakeDirectory(path);
}

bool VQFileOperations::RemoveRecursive(std::string_view folder) {
    // With a separator behind it, a link would be followed.
    return removeFolder(AT_FDCWD, VQPath::RemoveTrailingSeparators(folder).c_str());
}

bool VQFileWriteData(std::string_view path, std::string_view bytes) {
    VQFileWriter file(path);
    return file.isopen() && file.Write(bytes.data(), bytes.size()) == bytes.size();
}

void VQPathCommonFolder(std::string& base, std::string_view path, unsigned flags) {
    if (!path.starts_with('/')) return;
    bool isFolder = flags & PathCommonFolderOfFolder;
    if (!isFolder || !(flags & PathCommonFolderUnchecked)) {
        const auto status = FileStatus::of(path);
        if (!status && !(flags & PathCommonFolderUnchecked) && !VQPathIsSymlink(path)) return;
        isFolder = isFolder || (status && status->kind == FileStatus::Folder);
    }
    const std::string folder =
        isFolder ? VQPath::RemoveTrailingSeparators(path) : VQPath::GetFolderFromPath(path);
    if (base.empty()) base = folder;

    const auto differAt = std::mismatch(base.begin(), base.end(), folder.begin(), folder.end());
    const auto endsComponent = [](auto at, auto end) { return at == end || *at == '/'; };
    if (endsComponent(differAt.first, base.end()) && endsComponent(differAt.second, folder.end()))
        base.erase(differAt.first, base.end());
    else
        base.erase(base.rfind('/', size_t(differAt.first - base.begin()) - 1));
    if (base.empty()) base = "/";
}

} // namespace lorimel
