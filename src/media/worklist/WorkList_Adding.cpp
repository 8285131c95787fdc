#include <sys/stat.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <semaphore>

#include "files/Path.h"
#include "files/Url.h"
#include "filetypes/FileTypes.h"
#include "jobs/Thread.h"
#include "text/Characters.h"
#include "worklist/CueSheet.h"
#include "worklist/PathList.h"
#include "worklist/SourceFiles.h"
#include "worklist/WorkList_Private.h"

namespace lorimel {

namespace {

// Only so many lists look through the disk at the same time; the others wait.
class WorkerSlot {
  public:
    explicit WorkerSlot(VQProcessInterface& process) {
        while (!process.isStopRequested() && !(m_isTaken = slots.try_acquire())) {
            process.setStatus(statusWaiting);
            process.wait(300);
        }
    }
    ~WorkerSlot() {
        if (m_isTaken) slots.release();
    }
    WorkerSlot(const WorkerSlot&) = delete;
    WorkerSlot& operator=(const WorkerSlot&) = delete;

  private:
    static inline std::counting_semaphore<16> slots{16};
    bool m_isTaken = false;
};

std::string cleanTitle(std::string_view title) {
    const auto isTitle = [](char c) { return !VQPathIsDotOrSeparator(c) && !VQIsSpaceOrControl(c); };
    const auto start = std::ranges::find_if(title, isTitle);
    const auto end = std::find_if(title.rbegin(), std::reverse_iterator(start), isTitle).base();
    return VQStringCollapseSpaces({start, end});
}

} // namespace

int VQCListImpl::AddItems(std::vector<std::string> paths, unsigned flags) {
    WorkListProgress progress(*this);
    const WorkerSlot slot(progress);
    const std::lock_guard lock(m_mutex);
    if (IsStopRequested()) return 0;
    if (!m_activity) m_activity = VQProcessUserActivityBegin();

    const unsigned classes = VQPathListNormalizeURLs(progress, paths);
    if (classes & PathClass_CueSheet) m_options.queueCueSheets = true;
    const unsigned leading = PathClass_Shortcut | PathClass_URL; // perhaps to a playlist
    if (classes & leading) m_options.loadShortcutFiles = true;
    if (classes & (leading | PathClass_Playlist)) m_options.loadPlaylists = true;

    ++m_pass;
    progress.beginIndeterminate();
    const int added = AddEach(progress, paths.size(), [&](std::size_t i, VQProcessInterface& part) {
        const bool isSkipped = flags & WorkListAdd_SkipURLs && !isURLOfFile(paths[i]);
        return isSkipped ? 0 : ProcessItem({.path = paths[i], .process = part});
    });
    m_folders.reset();
    return added;
}

int VQCListImpl::ProcessItem(const WorkListSource& source) {
    constexpr std::size_t reserve = 512 * 1024, freshStack = 8'000'000;
    if (VQThreadStackRemaining() < reserve) {
        int added = 0;
        VQThreadLiteRunProcT(freshStack, [&] { added = ProcessItem(source); });
        return added;
    }
    if (!VQPathLengthIsValid(source.path)) return 0;
    Place& place = m_places[source.path];
    if (place.item) return AddEntry(source);
    if (std::exchange(place.visitedInPass, m_pass) == m_pass) return 0;
    if (!isURLOfFile(source.path)) return AddEntry(source, WorkListResult_NotFetched);

    switch (source.fileType ? source.fileType : fileTypeOfPath(source.path)) {
        case S_IFDIR:
            return ScanFolder(source);
        case S_IFREG:
            return ProcessFile(source);
        case S_IFLNK:
            return ProcessLink(source);
        default:
            return 0;
    }
}

int VQCListImpl::ProcessLink(const WorkListSource& source) {
    std::error_code error;
    WorkListSource target = source;
    target.path = std::filesystem::canonical(source.path, error);
    target.fileType = 0;
    return error ? 0 : ProcessItem(target);
}

int VQCListImpl::ProcessFile(const WorkListSource& source) {
    const std::string& file = source.path;
    // Most files are songs. Only one that was opened by itself is worth a look whether it is an alias.
    const bool isOpened = !source.isInFolder && !source.isNamed;
    if (!isOpened && VQCTaskFormatIsMedia(file)) return AddFileItem(source);
    if (VQPlaylistFormatOfPath(file)) {
        if (m_options.loadPlaylists || source.isNamed) return LoadSourceFile(source, false);
        return AddEntry(source, WorkListResult_PlaylistNotWanted);
    }
    const bool mayBeAlias = isOpened || !VQIsFileExtension(VQFileExt::GetLowerExtension(file));
    if (VQShortcutFileKind(file, mayBeAlias)) {
        if (m_options.loadShortcutFiles || source.isNamed) return LoadSourceFile(source, true);
        return AddEntry(source, WorkListResult_ShortcutNotWanted);
    }
    return AddFileItem(source);
}

int VQCListImpl::AddFileItem(const WorkListSource& source) {
    const std::string& file = source.path;
    const bool isCueSheet = m_options.queueCueSheets && VQPathIsCueSheet(file);
    const bool isWanted =
        source.isNamed || isCueSheet || VQCTaskFormatIsMedia(file) || VQPlaylistFormatOfPath(file);
    if (!isWanted || !Send({WorkListEvent::AcceptFile, source.path})) return 0;
    if (isCueSheet) m_cueSheets.push_back({file, source.isInFolder});
    return AddEntry(source);
}

int VQCListImpl::AddEntry(const WorkListSource& source, int result) {
    if (!VQPathLengthIsValid(source.path)) return 0;
    Place& place = m_places[source.path];
    const bool isNew = !place.item;
    if (isNew) {
        place.item = &m_items.emplace_back();
        place.item->path = source.path;
        place.item->flags = source.itemFlags;
        if (!isURLOfFile(source.path)) place.item->flags |= VQCListItem_Remote;
        if (VQPlaylistFormatOfPath(source.path)) place.item->flags |= VQCListItem_Playlist;
    }
    VQCListItem& item = *place.item;
    if (result != WorkListResult_None) item.result = result;
    if (source.entry && item.title.empty()) item.title = cleanTitle(source.entry->title);
    if (source.entry && item.album.empty()) item.album = source.entry->album;
    if (item.isDone()) return isNew;

    ++m_itemsMet;
    if (!isNew) return 0;
    Send({WorkListEvent::ItemAdded, item.path});
    if (!source.isInFolder && isURLOfFile(source.path))
        AddToCommonFolder(VQPath::GetFolderFromPath(source.path));
    return 1;
}

} // namespace lorimel
