#include "files/Trash.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <QByteArray>
#include <QDateTime>
#include <algorithm>
#include <cerrno>
#include <climits>
#include <optional>
#include <tuple>

#include "files/FileOperations.h"
#include "files/FilePlace.h"
#include "files/FileRename.h"
#include "files/Path.h"
#include "files/SystemFolders.h"
#include "files/SystemPath.h"

namespace lorimel {

namespace {

constexpr std::string_view infoExtension = ".trashinfo";

// A trash folder of the desktop. Names of files are bytes there, whatever their encoding.
struct Trash {
    std::string folder;
    std::string root; // the paths in it are relative to that folder; empty in the user's own
    VQFileHandle files, info;
};

std::optional<struct statx> statusOf(const std::string& path) {
    struct statx status;
    const int result = statx(AT_FDCWD, SystemPath(path), AT_SYMLINK_NOFOLLOW,
                             STATX_TYPE | STATX_MODE | STATX_UID | STATX_MNT_ID, &status);
    return result == 0 ? std::optional(status) : std::nullopt;
}

// A disk may be mounted in several places, and nothing can be renamed from one into the other.
bool isOnSameVolume(const struct statx& a, const struct statx& b) {
    const auto volume = [](const struct statx& status) {
        const bool isMountKnown = status.stx_mask & STATX_MNT_ID;
        return std::tuple(status.stx_dev_major, status.stx_dev_minor, isMountKnown ? status.stx_mnt_id : 0);
    };
    return volume(a) == volume(b);
}

// On a disk that others use, one of them may have made the folder first, to get what is thrown away.
VQFileHandle openPrivate(int above, const char* name, bool isShared) {
    mkdirat(above, name, 0700);
    VQFileHandle folder(openat(above, name, O_PATH | O_DIRECTORY | O_NOFOLLOW | O_CLOEXEC));
    struct stat status;
    if (isShared && (fstat(folder.descriptor(), &status) != 0 || status.st_uid != geteuid())) folder.Close();
    return folder;
}

std::optional<Trash> openTrash(const std::string& path, const std::string& root) {
    const bool isShared = !root.empty();
    const VQFileHandle folder = openPrivate(AT_FDCWD, SystemPath(path), isShared);
    Trash trash{path, root, openPrivate(folder.descriptor(), "files", isShared),
                openPrivate(folder.descriptor(), "info", isShared)};
    return trash.files.isopen() && trash.info.isopen() ? std::optional(std::move(trash)) : std::nullopt;
}

// The highest folder on the same volume as the file.
std::string volumeOf(std::string folder, const struct statx& file) {
    while (folder != "/") {
        const std::string above = VQPath::GetFolderFromPath(folder);
        if (const auto status = statusOf(above); !status || !isOnSameVolume(*status, file)) break;
        folder = above;
    }
    return folder;
}

// On another volume than the user's own Bin: the one that all users share, which must not let them remove the
// files of others, or else one beside it.
std::optional<Trash> trashOnVolume(const std::string& root) {
    const std::string volume = root == "/" ? "" : root, user = std::to_string(getuid());
    const auto shared = statusOf(volume + "/.Trash");
    if (shared && S_ISDIR(shared->stx_mode) && shared->stx_mode & S_ISVTX)
        if (auto trash = openTrash(volume + "/.Trash/" + user, root)) return trash;
    return openTrash(volume + "/.Trash-" + user, root);
}

std::optional<Trash> trashFor(const std::string& path) {
    const std::string data = VQUserApplicationSupportFolder();
    const auto file = statusOf(path);
    if (!file || !VQFileOperations::MakeDirectories(data)) return std::nullopt;
    if (const auto home = statusOf(data); !home || !isOnSameVolume(*home, *file))
        return trashOnVolume(volumeOf(VQPath::GetFolderFromPath(path), *file));
    return openTrash(data + "/Trash", {});
}

std::string infoOf(const std::string& path, const Trash& trash) {
    const std::string inside =
        trash.root.empty() ? path : path.substr(trash.root == "/" ? 1 : trash.root.size() + 1);
    return "[Trash Info]\nPath=" + QByteArray::fromStdString(inside).toPercentEncoding("/").toStdString() +
           "\nDeletionDate=" + QDateTime::currentDateTime().toString(Qt::ISODate).toStdString() + '\n';
}

// As much of a name as fits, in UTF-8 cut between characters.
std::string startOf(const std::string& name, std::size_t longest) {
    if (name.size() <= longest) return name;
    while (longest > 0 && (name[longest] & 0xC0) == 0x80) --longest;
    return name.substr(0, longest);
}

} // namespace

bool VQFileMoveToTrash(const std::string& path, std::string* pathInTrash) try {
    if (pathInTrash) pathInTrash->clear();
    const FilePlace place(path);
    const std::optional<Trash> trash = path.starts_with('/') ? trashFor(path) : std::nullopt;
    if (!trash) return false;
    const std::string name = place.name(), extension = name.substr(std::min(name.rfind('.'), name.size())),
                      stem = name.substr(0, name.size() - extension.size());
    const std::string info = infoOf(path, *trash);
    constexpr int mostNumbers = 10'000;
    constexpr std::size_t longestName = NAME_MAX - infoExtension.size();
    for (int number = 1; number <= mostNumbers; ++number) {
        const std::string end = (number == 1 ? "" : ' ' + std::to_string(number)) + extension;
        const std::string free = startOf(stem, longestName - std::min(longestName, end.size())) + end;
        // Whoever makes this file has the name.
        const std::string infoName = free + std::string(infoExtension);
        const int infos = trash->info.descriptor();
        VQFileHandle file(openat(infos, infoName.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0600));
        if (!file.isopen()) {
            if (errno == EEXIST) continue;
            return false;
        }
        const bool isNoted = file.Write(info.data(), info.size()) == info.size();
        if (isNoted &&
            moveToFreeName(place.folder(), name.c_str(), trash->files.descriptor(), free.c_str())) {
            if (pathInTrash) *pathInTrash = trash->folder + "/files/" + free;
            return true;
        }
        const bool isTaken = isNoted && errno == EEXIST;
        unlinkat(infos, infoName.c_str(), 0);
        if (!isTaken) return false;
    }
    return false;
} catch (const FileError&) { // the folder is gone
    return false;
}

} // namespace lorimel
