#include "files/Trash.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <QByteArray>
#include <QDateTime>
#include <algorithm>
#include <climits>
#include <initializer_list>
#include <optional>
#include <tuple>

#include "files/FileHandle.h"
#include "files/FileOperations.h"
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

bool makePrivate(const std::string& folder) {
    return mkdir(SystemPath(folder), 0700) == 0 || (statusOf(folder) && S_ISDIR(statusOf(folder)->stx_mode));
}

// On a disk that others use, one of them may have made the folder first, to get what is thrown away.
bool isOwn(const std::string& folder) {
    const auto status = statusOf(folder);
    return status && status->stx_uid == geteuid();
}

bool makeTrash(const Trash& trash) {
    return std::ranges::all_of(std::initializer_list<const char*>{"", "/files", "/info"}, [&](auto* part) {
        const std::string folder = trash.folder + part;
        return makePrivate(folder) && (trash.root.empty() || isOwn(folder));
    });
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
        if (const Trash trash{volume + "/.Trash/" + user, root}; makeTrash(trash)) return trash;
    const Trash trash{volume + "/.Trash-" + user, root};
    return makeTrash(trash) ? std::optional(trash) : std::nullopt;
}

std::optional<Trash> trashFor(const std::string& path) {
    const std::string data = VQUserApplicationSupportFolder();
    const auto file = statusOf(path);
    if (!file || !VQFileOperations::MakeDirectories(data)) return std::nullopt;
    if (const auto home = statusOf(data); !home || !isOnSameVolume(*home, *file))
        return trashOnVolume(volumeOf(VQPath::GetFolderFromPath(path), *file));
    const Trash trash{data + "/Trash", {}};
    return makeTrash(trash) ? std::optional(trash) : std::nullopt;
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

bool VQFileMoveToTrash(const std::string& path, std::string* pathInTrash) {
    if (pathInTrash) pathInTrash->clear();
    const std::optional<Trash> trash = path.starts_with('/') ? trashFor(path) : std::nullopt;
    if (!trash) return false;
    const std::string name = path.substr(path.rfind('/') + 1),
                      extension = name.substr(std::min(name.rfind('.'), name.size())),
                      stem = name.substr(0, name.size() - extension.size());
    const std::string info = infoOf(path, *trash);
    constexpr int mostNumbers = 10'000;
    constexpr std::size_t longestName = NAME_MAX - infoExtension.size();
    for (int number = 1; number <= mostNumbers; ++number) {
        const std::string end = (number == 1 ? "" : ' ' + std::to_string(number)) + extension;
        const std::string free = startOf(stem, longestName - std::min(longestName, end.size())) + end;
        // Whoever makes this file has the name.
        const std::string infoPath = trash->folder + "/info/" + free + std::string(infoExtension);
        VQFileHandle file(open(SystemPath(infoPath), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0600));
        if (!file.isopen()) {
            if (errno == EEXIST) continue;
            return false;
        }
        const std::string target = trash->folder + "/files/" + free;
        const bool isNoted = file.Write(info.data(), info.size()) == info.size();
        const FileRenameResult result = isNoted ? renameFileSafely(path, target) : FileRenameResult::Failed;
        if (result == FileRenameResult::Done) {
            if (pathInTrash) *pathInTrash = target;
            return true;
        }
        unlink(SystemPath(infoPath));
        if (result == FileRenameResult::Failed) return false;
    }
    return false;
}

} // namespace lorimel
