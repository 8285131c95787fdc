/*
 * Sorts the paths of a work list into classes, brings them into a standard form and checks that
 * they can be read. Playlists and shortcuts are expanded into entries where needed. The longer
 * loops ask the process whether to stop and then give up with 0 or false.
 */
#include "worklist/PathList.h"

#include <sys/stat.h>

#include "core/FileAccess.h"
#include "core/FileInfo.h"
#include "core/Path.h"
#include "core/ProcessInterface.h"
#include "core/SystemPath.h"
#include "core/Url.h"
#include "worklist/CueSheet.h"
#include "worklist/PlaylistPaths.h"
#include "worklist/SourceFiles.h"

// URLs are recognized first, so the file system is never asked about them. A missing item, or one
// that is neither file nor folder, gives 0. The classes of a file add up: a cue sheet has both
// File and CueSheet.
unsigned VQPathClassify(std::string_view path) {
    if (!VQURLIsFile(path)) return VQPathClass_URL;
    const auto status = VQFileStatus::of(path);
    if (!status || status->kind == VQFileStatus::Other) return 0;
    if (status->kind == VQFileStatus::Folder) return VQPathClass_Folder;
    unsigned classes = VQPathClass_File;
    if (VQPathIsCueSheet(path)) classes |= VQPathClass_CueSheet;
    if (VQPlaylistFormatOfPath(path)) classes |= VQPathClass_Playlist;
    if (VQShortcutFileKind(path)) classes |= VQPathClass_Shortcut;
    return classes;
}

// Answers with the classes of all paths together, so a folder and a URL give both bits. The list
// is replaced only at the end: after a stop it is still the old one.
unsigned VQPathListNormalizeURLs(VQProcessInterface& process, std::vector<std::string>& paths) {
    unsigned classes = 0;
    std::vector<std::string> normalized;
    for (const std::string& path : paths) {
        if (process.isStopRequested()) return 0;
        std::string& item = normalized.emplace_back(VQURLToPath(path));
        if (VQURLIsFile(item)) item = VQPathStandardize(item);
        classes |= VQPathClassify(item);
    }
    paths = std::move(normalized);
    return classes;
}

VQPlaylist VQPathExpand(VQProcessInterface& process, const std::string& path) {
    // Stays unset for a path of neither kind, which then gives an empty list just as a failed
    // reading does.
    std::optional<VQPlaylist> playlist;
    if (VQPlaylistFormatOfPath(path))
        playlist = VQPlaylistReadFile(process, path);
    else if (VQShortcutFileKind(path))
        playlist = VQSourceFileExpand(path);
    return playlist.value_or(VQPlaylist());
}

bool VQPathListCheckAccess(VQProcessInterface& process, const std::vector<std::string>& paths) {
    for (const std::string& item : paths) {
        if (process.isStopRequested()) return false;
        const std::string path = VQURLToPath(item);
        // URLs and missing files are no reason to refuse the list.
        if (!VQURLIsFile(path) || !VQFileSystem::PathExists(path)) continue;
        if (!VQFileSystem::TestPathReadable(path)) return false;

        // One file stands for all that a playlist names.
        for (VQPlaylistEntry& entry : VQPathExpand(process, path).entries) {
            // Each entry is resolved alone, so the search can end early. If the first names a
            // missing file and the second a readable one, the third is not looked at.
            VQPlaylist one{.entries = {std::move(entry)}};
            if (!VQPlaylistResolve(process, one, path)) continue;
            const std::string& file = one.entries.front().location;
            if (!VQFileInfo::IsFile(file)) continue;
            if (!VQFileSystem::TestPathReadable(file)) return false;
            break;
        }
    }
    // A stop gives false as well, so false alone does not prove that a file is unreadable.
    return !process.isStopRequested();
}

mode_t VQPathFileType(std::string_view path) {
    struct stat status;
    // lstat does not follow a symbolic link but reports the link itself. 0 means that there is
    // nothing to ask about.
    return lstat(VQSystemPath(path), &status) == 0 ? status.st_mode & S_IFMT : 0;
}

bool VQPathLengthIsValid(std::string_view path) {
    // Counted in bytes, not characters. The longest valid path has 2046.
    constexpr std::size_t limit = 2047;
    return !path.empty() && path.size() < limit;
}
