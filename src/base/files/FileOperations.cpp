/*
 * Removes files and whole folders, makes folders along with those missing above them, and works
 * out the folder that several paths share. Removal goes down through open descriptors, while
 * making goes up the path until a folder exists and then makes the rest on the way back. The
 * shared folder is built over repeated calls: the first fills the empty `base`, and later ones can
 * only shorten it.
 */
#include "files/FileOperations.h"

#include <dirent.h>
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>

#include "files/FileHandle.h"
#include "files/FileInfo.h"
#include "files/FileStamp.h"
#include "files/Path.h"
#include "files/SystemPath.h"
#include "jobs/ProcessInterface.h"

namespace lorimel {

namespace {

// Works from open folders, not from paths: their length does not matter, and a link that takes the place of a
// folder meanwhile is not followed.
bool removeFolder(int parent, const char* name) {
    const int descriptor = openat(parent, name, O_RDONLY | O_DIRECTORY | O_NOFOLLOW | O_CLOEXEC);
    // The stream takes over the descriptor, so closedir() closes both.
    DIR* const folder = descriptor < 0 ? nullptr : fdopendir(descriptor);
    if (!folder) return false;
    while (const dirent* entry = readdir(folder)) {
        const char* const entryName = entry->d_name;
        if (std::string_view(entryName) == "." || std::string_view(entryName) == "..") continue;
        // Without AT_REMOVEDIR, unlinkat() removes files and links but fails for a folder, which
        // is then tried as one. Only what resists both has its attributes cleared for a last try.
        // That result is not looked at: if anything remains, removing the folder itself fails
        // below.
        if (unlinkat(descriptor, entryName, 0) == 0 || removeFolder(descriptor, entryName)) continue;
        VQFileClearFlags(descriptor, entryName);
        unlinkat(descriptor, entryName, 0);
    }
    closedir(folder);
    return unlinkat(parent, name, AT_REMOVEDIR) == 0;
}

} // namespace

bool VQFileOperations::RemoveFile(std::string_view path) {
    return unlink(SystemPath(path)) == 0;
}

bool VQFileOperations::MakeDirectories(std::string_view path) {
    if (VQMakeDirectory(path)) return true;
    const std::string folder = VQPath::GetFolderFromPath(path);
    // When the folder above exists, the first failure had another reason, and going further up
    // would not help.
    return !folder.empty() && !VQFileSystem::FolderExists(folder) && MakeDirectories(folder) &&
           VQMakeDirectory(path);
}

bool VQFileOperations::RemoveRecursive(std::string_view folder) {
    // With a separator behind it, a link would be followed.
    return removeFolder(AT_FDCWD, VQPath::RemoveTrailingSeparators(folder).c_str());
}

void VQPathCommonFolder(std::string& base, std::string_view path, unsigned flags) {
    if (!path.starts_with('/')) return;
    bool isFolder = flags & PathCommonFolderOfFolder;
    // With both flags the disk is not asked at all.
    if (!isFolder || !(flags & PathCommonFolderUnchecked)) {
        const FileStamp file = FileStamp::of(path);
        if (!file.exists() && !(flags & PathCommonFolderUnchecked) && !VQPathIsSymlink(path)) return;
        isFolder = isFolder || file.isFolder();
    }
    const std::string folder =
        isFolder ? VQPath::RemoveTrailingSeparators(path) : VQPath::GetFolderFromPath(path);
    if (base.empty()) base = folder;

    const auto differAt = std::mismatch(base.begin(), base.end(), folder.begin(), folder.end());
    const auto endsComponent = [](auto at, auto end) { return at == end || *at == '/'; };
    // The shorter path must end where a name ends: /a/b/c and /a/b give /a/b. For /a/b and /a/bc
    // the difference lies within a name, so the cut goes back to the slash before it and leaves
    // /a. `base` must be absolute, so that at least its first slash agrees.
    if (endsComponent(differAt.first, base.end()) && endsComponent(differAt.second, folder.end()))
        base.erase(differAt.first, base.end());
    else
        base.erase(base.rfind('/', size_t(differAt.first - base.begin()) - 1));
    if (base.empty()) base = "/";
}

} // namespace lorimel
