/*
 * Reads one folder at a time and pushes its content as places for VisitPlaces, so subfolders are
 * scanned when their turn comes and not by recursion. It also keeps the common folder up to date
 * and tells the user which folder is being read.
 */
#include <sys/stat.h>

#include <algorithm>

#include "files/FileOperations.h"
#include "files/Path.h"
#include "platform/Clock.h"
#include "worklist/WorkList_Private.h"

namespace lorimel {

void VQCListImpl::ScanFolder(const WorkListSource& source) {
    const std::string& folder = source.path;
    // One step covers an opened folder with all that lies below it; it moves into the places and
    // ends when they are removed.
    auto step = source.isInFolder ? nullptr : std::make_unique<WorkListNestedStep>(source.process);
    // For an opened /music/Jazz the user sees "Jazz", and below it "Jazz/Live": subfolders inherit
    // the start from the opened folder.
    const std::size_t shownFrom =
        source.isInFolder ? source.shownFrom : VQPath::GetFolderFromPath(folder).size();
    ShowFolder(source.process, std::string_view(folder).substr(shownFrom));
    AddToCommonFolder(folder);

    // Asks the callback directly, since IsStopRequested would also send an event.
    if (!m_folders) m_folders.emplace([this] { return m_isStopped || (m_stopCallback && m_stopCallback()); });
    FolderList list = m_folders->take(folder);
    std::vector<std::string> names = std::move(list.folders);
    const std::size_t folderCount = names.size();
    std::ranges::move(list.files, std::back_inserter(names));
    // Playlists come last, when the folder's own files are already items to which they can add
    // titles.
    std::ranges::move(list.playlists, std::back_inserter(names));
    const std::size_t count = names.size();
    // Folder and names are copied or moved in because the source is gone before the first place is
    // visited. With 2 folders among 6 names, numbers 0 and 1 are folders and the rest files, which
    // spares ProcessItem a look at the disk.
    auto at = [folder, names = std::move(names), folderCount, flags = source.itemFlags, shownFrom](
                  std::size_t i, VQProcessInterfaceRange& part) {
        return WorkListSource{.path = VQPathJoin::JoinEntry(folder, names[i]),
                              .process = part,
                              .itemFlags = flags,
                              .isInFolder = true,
                              .fileType = mode_t(i < folderCount ? S_IFDIR : S_IFREG),
                              .shownFrom = shownFrom};
    };
    m_placesToVisit.push_back(
        {.process = source.process, .count = count, .at = std::move(at), .step = std::move(step)});
}

void VQCListImpl::AddToCommonFolder(std::string_view folder) {
    VQPathCommonFolder(m_commonFolder, folder, PathCommonFolderUnchecked | PathCommonFolderOfFolder);
}

void VQCListImpl::ShowFolder(VQProcessInterface& process, std::string_view path) {
    constexpr qint64 pauseMs = 100;
    constexpr std::size_t longest = 40;
    const qint64 now = Clock::monotonicMs();
    // Folders that follow within 100 ms are not shown at all, so quick scans do not flood the
    // callback.
    if (now < m_nextFolderShownAt) return;
    m_nextFolderShownAt = now + pauseMs;
    // For a path of slashes alone the search finds nothing, and the minimum turns that into an
    // empty text instead of an exception.
    path = path.substr(std::min(path.find_first_not_of('/'), path.size()));
    const std::string condensed = VQPath::CondensePath(path, longest + 1);
    process.setMessage("Scanning " + (condensed.empty() ? std::string(path) : condensed), Message_Main);
}

} // namespace lorimel
