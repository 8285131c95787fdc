/*
 * Answers what kind of thing a path is, cleans lists of paths, and checks whether the files behind
 * them can be read. Classes are bits, so the answers for several paths can be joined with "or".
 * The loops over paths ask for a stop at each one.
 */
#include "worklist/PathList.h"

#include <sys/stat.h>

#include "files/FileAccess.h"
#include "files/FileInfo.h"
#include "files/FileStamp.h"
#include "files/Path.h"
#include "files/SystemPath.h"
#include "files/Url.h"
#include "jobs/ProcessInterface.h"
#include "worklist/CueSheet.h"
#include "worklist/PlaylistPaths.h"
#include "worklist/SourceFiles.h"

namespace lorimel {

unsigned VQPathClassify(std::string_view path) {
    if (!isURLOfFile(path)) return PathClass_URL;
    const FileStamp file = FileStamp::of(path);
    // Folders return before the extension is looked at, so a folder named "x.m3u" is only a
    // folder. An ordinary "x.cue" gets 0x001 | 0x002 = 0x003.
    if (file.isFolder()) return PathClass_Folder;
    if (!file.isOrdinary()) return 0;
    unsigned classes = PathClass_File;
    if (VQPathIsCueSheet(path)) classes |= PathClass_CueSheet;
    if (VQPlaylistFormatOfPath(path)) classes |= PathClass_Playlist;
    if (VQShortcutFileKind(path)) classes |= PathClass_Shortcut;
    return classes;
}

unsigned VQPathListNormalizeURLs(VQProcessInterface& process, std::vector<std::string>& paths) {
    unsigned classes = 0;
    std::vector<std::string> normalized;
    for (const std::string& path : paths) {
        if (process.isStopRequested()) return 0;
        // The reference holds only until the next emplace_back(). Results gather in a separate
        // list, so a stop leaves the caller's paths unchanged.
        std::string& item = normalized.emplace_back(VQURLToPath(path));
        if (isURLOfFile(item)) item = VQPathStandardize(item);
        classes |= VQPathClassify(item);
    }
    paths = std::move(normalized);
    return classes;
}

VQPlaylist expandPath(VQProcessInterface& process, const std::string& path) {
    std::optional<VQPlaylist> playlist;
    if (VQPlaylistFormatOfPath(path))
        playlist = VQPlaylistReadFile(process, path);
    else if (VQShortcutFileKind(path))
        playlist = VQSourceFileExpand(path);
    // A playlist that cannot be read looks the same as an empty one.
    return playlist.value_or(VQPlaylist());
}

bool VQPathListCheckAccess(VQProcessInterface& process, const std::vector<std::string>& paths) {
    for (const std::string& item : paths) {
        // A stop also answers false, so the caller must ask the process to tell it from a file
        // that cannot be read.
        if (process.isStopRequested()) return false;
        const std::string path = VQURLToPath(item);
        if (!isURLOfFile(path) || !VQFileSystem::PathExists(path)) continue;
        if (!VQFileSystem::TestPathReadable(path)) return false;

        // One file stands for all that a playlist names.
        for (VQPlaylistEntry& entry : expandPath(process, path).entries) {
            // Resolved one by one, so that the search can end at the first entry whose file
            // exists. The entry may be moved, as the expanded playlist is a temporary.
            VQPlaylist one{.entries = {std::move(entry)}};
            if (!VQPlaylistResolve(process, one, path)) continue;
            const std::string& file = one.entries.front().location;
            if (!VQFileInfo::IsFile(file)) continue;
            if (!VQFileSystem::TestPathReadable(file)) return false;
            break;
        }
    }
    return !process.isStopRequested();
}

mode_t fileTypeOfPath(std::string_view path) {
    struct stat status;
    // lstat() does not follow a link in the last part of the path, so a link is reported as one.
    // Any failure gives 0, not just a missing file.
    return lstat(SystemPath(path), &status) == 0 ? status.st_mode & S_IFMT : 0;
}

bool VQPathLengthIsValid(std::string_view path) {
    constexpr std::size_t limit = 2047;
    // Counts bytes, not characters; the longest path accepted has 2046.
    return !path.empty() && path.size() < limit;
}

} // namespace lorimel
