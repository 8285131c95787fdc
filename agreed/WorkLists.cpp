/*
 * Finds the folder shared by a list of paths, and reads single facts out of an entry's title. The
 * folder starts empty and is updated with one path after another; files that resolve as playlists
 * add the folder common to their entries. A stop requested on the list is seen before each path.
 */
#include "agreed/WorkLists.h"

#include "agreed/Playlists.h"
#include "agreed/SongNames.h"
#include "files/FileInfo.h"
#include "files/FileOperations.h"
#include "files/Url.h"
#include "jobs/ProcessInterface.h"
#include "text/Characters.h"
#include "worklist/PathList.h"
#include "worklist/PlaylistPaths.h"

namespace lorimel {

namespace {

// Lets functions that expect a process ask the list whether to stop. It holds a reference, so the
// list has to outlive it.
struct JobOfList : VQProcessInterfaceStd {
    explicit JobOfList(VQCList& list) : m_list(list) {}
    bool isStopRequested() override { return m_list.IsStopRequested(); }

  private:
    VQCList& m_list;
};

// The common folder of the paths and, when asked, of what playlists and shortcuts among them name.
std::string commonFolder(VQProcessInterface& process, const std::vector<std::string>& paths, bool expands) {
    std::string folder;
    for (const std::string& item : paths) {
        // A stop gives up the folder found so far, since it would not cover the remaining paths.
        if (process.isStopRequested()) return {};
        const std::string path = VQURLToPath(item);
        if (!isURLOfFile(path)) continue;
        VQPathCommonFolder(folder, path);
        if (!expands || !VQFileInfo::IsFile(path)) continue;
        VQPlaylist playlist = expandPath(process, path);
        if (!VQPlaylistResolve(process, playlist, path)) continue;
        // The inner call does not expand, so a playlist named by a playlist counts by its own path
        // only, and two that name each other cannot recurse for ever.
        const std::string named = commonFolder(process, VQPlaylistLocations(playlist), false);
        if (!named.empty()) VQPathCommonFolder(folder, named);
    }
    return folder;
}

} // namespace

std::string processPathList(VQCList& list, const std::vector<std::string>& paths) {
    JobOfList job(list);
    return commonFolder(job, paths, true);
}

std::string valueInTitle(const VQCListItem& item, std::string_view name) {
    // The first matching key wins, in any letter case. Without a match the result is empty.
    for (const auto& [key, value] : VQTagLibImportTagListFromName(item.title))
        if (equalsIgnoringCase(key, name)) return value;
    return {};
}

} // namespace lorimel
