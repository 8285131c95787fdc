#include "files/FileAccess.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <sys/statfs.h>
#include <sys/statvfs.h>
#include <sys/sysmacros.h>
#include <unistd.h>

#include <cerrno>
#include <cstdlib>
#include <filesystem>
#include <fstream>

#include "files/Directory.h"
#include "files/FileHandle.h"
#include "files/FileOperations.h"
#include "files/FileStamp.h"
#include "files/Path.h"
#include "files/SystemPath.h"

namespace lorimel {

namespace {

std::optional<dev_t> volumeOf(std::string_view path) {
    struct stat status;
    if (stat(SystemPath(path), &status) != 0) return std::nullopt;
    return status.st_dev;
}

// A medium that can be taken out of its drive, or a drive out of the computer. Volumes on the network have
// no drive.
bool isOnEjectableDrive(std::string_view path) {
    const auto volume = volumeOf(path);
    if (!volume) return false;
    std::error_code error;
    const std::string number = std::to_string(major(*volume)) + ':' + std::to_string(minor(*volume));
    const auto device = std::filesystem::canonical("/sys/dev/block/" + number, error);
    if (error) return false;
    if (device.native().find("/usb") != std::string::npos) return true;
    // The folder of a partition lies in that of its drive.
    for (const auto& drive : {device, device.parent_path()}) {
        char flag = '0';
        if (std::ifstream(drive / "removable") >> flag && flag == '1') return true;
    }
    return false;
}

} // namespace

bool VQFileSystem::TestFolderWritable(std::string_view folder) {
    const SystemPath path(folder);
    if (!FolderExists(folder) || access(path, W_OK | X_OK) != 0) return false;
    // A file without a name leaves no trace, not even a new date of the folder. Not every volume knows them.
    if (VQFileHandle(open(path, O_TMPFILE | O_WRONLY | O_CLOEXEC, 0600)).isopen()) return true;
    std::string probe = VQPathJoin::JoinEntry(folder, ".lorimel-XXXXXX");
    return VQFileHandle(mkostemp(probe.data(), O_CLOEXEC)).isopen() && VQFileOperations::RemoveFile(probe);
}

bool VQFileSystem::TestPathReadable(std::string_view path) {
    const FileStamp file = FileStamp::of(path);
    if (!file.exists()) return VQPathIsSymlink(path);
    if (file.isOrdinary()) return faccessat(AT_FDCWD, SystemPath(path), R_OK, AT_EACCESS) == 0;
    return !file.isFolder() || VQDirectoryEnumeratorAll(path).IsOpen();
}

std::string VQFileSystem::FolderInTheWay(const std::string& path) {
    for (size_t end = path.find('/', 1); end != path.npos; end = path.find('/', end + 1)) {
        std::string above = path.substr(0, end);
        if (faccessat(AT_FDCWD, above.c_str(), X_OK, AT_EACCESS) != 0)
            return errno == EACCES ? above : std::string();
    }
    return FolderExists(path) && !TestPathReadable(path) ? path : std::string();
}

bool VQFileSystem::IsOnVolumeKind(std::string_view path, unsigned kinds) {
    struct statfs volume;
    if (statfs(SystemPath(path), &volume) != 0) return false;
    if ((kinds & VQVolumeKindReadOnly) && !(volume.f_flags & ST_RDONLY)) return false;
    return !(kinds & VQVolumeKindEjectable) || isOnEjectableDrive(path);
}

bool VQFileSystem::IsOnRemovableVolume(std::string_view path) {
    return IsOnVolumeKind(path, VQVolumeKindReadOnly | VQVolumeKindEjectable);
}

} // namespace lorimel
