/*
 * Turns opened paths into items without recursion into folders or playlists. AddItems puts the
 * paths on a stack of places, and VisitPlaces works on the topmost until the stack is empty.
 * VisitNextOf hands one source at a time to ProcessItem, which adds an item or lets a folder or
 * playlist push places of its own. m_places remembers by path what was met, so repeated paths
 * update their item and circles come to an end.
 */
#include <sys/stat.h>

#include <QScopeGuard>
#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <semaphore>

#include "files/Path.h"
#include "files/Url.h"
#include "filetypes/FileTypes.h"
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
        // Ends with a slot or with a stop request. In the second case m_isTaken stays false, and
        // the destructor must not release a slot that was never acquired.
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
    // The search backwards ends at start, so a title of nothing but dots and blanks becomes empty.
    // " ..Intro. " becomes "Intro".
    const auto end = std::find_if(title.rbegin(), std::reverse_iterator(start), isTitle).base();
    return VQStringCollapseSpaces({start, end});
}

} // namespace

int VQCListImpl::AddItems(std::vector<std::string> paths, unsigned flags) {
    WorkListProgress progress(*this);
    // Taken before the mutex, so that other calls on this list are not blocked while it waits for
    // a slot.
    const WorkerSlot slot(progress);
    const std::lock_guard lock(m_mutex);
    if (IsStopRequested()) return 0;
    // Begun once and kept until the list is destroyed, not just for this call.
    if (!m_activity) m_activity = VQProcessUserActivityBegin();

    const unsigned classes = VQPathListNormalizeURLs(progress, paths);
    // These options stay on for later calls as well.
    if (classes & PathClass_CueSheet) m_options.queueCueSheets = true;
    const unsigned leading = PathClass_Shortcut | PathClass_URL; // perhaps to a playlist
    if (classes & leading) m_options.loadShortcutFiles = true;
    if (classes & (leading | PathClass_Playlist)) m_options.loadPlaylists = true;

    // A new number lets folders and playlists from earlier calls be visited again.
    ++m_pass;
    progress.beginIndeterminate();
    const std::size_t itemsBefore = m_items.size();
    VQProcessInterfaceRange whole(progress, 0, 1);
    // Refers to local variables, as do the places pushed below. That holds because VisitPlaces
    // leaves the stack empty, even when it throws.
    const auto at = [&](std::size_t i, VQProcessInterfaceRange& part) -> std::optional<WorkListSource> {
        if (flags & WorkListAdd_SkipURLs && !isURLOfFile(paths[i])) return std::nullopt;
        return WorkListSource{.path = paths[i], .process = part};
    };
    m_placesToVisit.push_back({.process = whole, .count = paths.size(), .at = at});
    VisitPlaces();
    m_folders.reset();
    // Items that only carry a reason why they were not opened count too.
    return int(m_items.size() - itemsBefore);
}

// Playlists can name each other without end, which the stack of a thread could not follow.
void VQCListImpl::VisitPlaces() {
    const auto leaveNone = qScopeGuard([this] { // when something fails; inner ones go first
        while (!m_placesToVisit.empty()) m_placesToVisit.pop_back();
    });
    while (!m_placesToVisit.empty()) {
        // The reference survives the visit because a deque does not move its elements when others
        // are pushed at the end; a vector would.
        WorkListPlaces& places = m_placesToVisit.back();
        if (places.next > 0) places.process.setProgress(double(places.next) / double(places.count));
        if (places.next < places.count && !IsStopRequested()) {
            VisitNextOf(places);
        } else {
            // After a stop this still runs, with the remaining places unvisited. It must not push
            // places, since the next line removes whatever is last.
            if (places.end) places.end(places.isAnyVisited);
            m_placesToVisit.pop_back();
        }
    }
}

void VQCListImpl::VisitNextOf(WorkListPlaces& places) {
    // Counted before the visit, so that the loop goes on with the next place once the inner ones
    // are done.
    const std::size_t number = places.next++;
    // Place 2 of 4 gets the range that starts at 0.5 and is 0.25 wide. Inner places report into
    // it, and it is replaced only after they are gone.
    places.part.emplace(places.process.step(double(number) / double(places.count), 1 / double(places.count)));
    const std::optional<WorkListSource> source = places.at(number, *places.part);
    if (!source) return;
    places.isAnyVisited = true;
    ProcessItem(*source);
}

void VQCListImpl::ProcessItem(const WorkListSource& source) {
    if (!VQPathLengthIsValid(source.path)) return;
    Place& place = m_places[source.path];
    // Known already: AddEntry can still fill in a title or album from a playlist.
    if (place.item) return AddEntry(source);
    // Stops a second visit within one call. In pass 2, a folder marked 1 is marked 2 and visited;
    // met again, it is already 2 and is left.
    if (std::exchange(place.visitedInPass, m_pass) == m_pass) return;
    if (!isURLOfFile(source.path)) return AddEntry(source, WorkListResult_NotFetched);

    switch (source.fileType ? source.fileType : fileTypeOfPath(source.path)) {
        case S_IFDIR:
            return ScanFolder(source);
        case S_IFREG:
            return ProcessFile(source);
        case S_IFLNK:
            return ProcessLink(source);
        default:
            return;
    }
}

void VQCListImpl::ProcessLink(const WorkListSource& source) {
    std::error_code error;
    WorkListSource target = source;
    target.path = std::filesystem::canonical(source.path, error);
    // The known type was that of the link. The canonical path is looked up afresh and under its
    // own name, so a file and a link to it make one item. Broken links are dropped.
    target.fileType = 0;
    if (!error) ProcessItem(target);
}

void VQCListImpl::ProcessFile(const WorkListSource& source) {
    const std::string& file = source.path;
    // Most files are songs. Only one that was opened by itself is worth a look whether it is an alias.
    const bool isOpened = !source.isInFolder && !source.isNamed;
    if (!isOpened && VQCTaskFormatIsMedia(file)) return AddFileItem(source);
    if (VQPlaylistFormatOfPath(file)) {
        // Whatever a playlist or shortcut names is followed regardless of the options.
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

void VQCListImpl::AddFileItem(const WorkListSource& source) {
    const std::string& file = source.path;
    const bool isCueSheet = m_options.queueCueSheets && VQPathIsCueSheet(file);
    const bool isWanted =
        source.isNamed || isCueSheet || VQCTaskFormatIsMedia(file) || VQPlaylistFormatOfPath(file);
    // A refused file gets no item, so a later call asks about it again.
    if (!isWanted || !Send({WorkListEvent::AcceptFile, source.path})) return;
    // Only noted here; ProcessItems reads the sheets once everything has been added.
    if (isCueSheet) m_cueSheets.push_back({file, source.isInFolder});
    AddEntry(source);
}

void VQCListImpl::AddEntry(const WorkListSource& source, int result) {
    if (!VQPathLengthIsValid(source.path)) return;
    Place& place = m_places[source.path];
    const bool isNew = !place.item;
    if (isNew) {
        // Place keeps this pointer, which stays valid because m_items is a deque that grows at its
        // end.
        place.item = &m_items.emplace_back();
        place.item->path = source.path;
        place.item->flags = source.itemFlags;
        if (!isURLOfFile(source.path)) place.item->flags |= VQCListItem_Remote;
        if (VQPlaylistFormatOfPath(source.path)) place.item->flags |= VQCListItem_Playlist;
    }
    VQCListItem& item = *place.item;
    // A plain meeting does not erase an earlier reason. For title and album, the first text that
    // is not empty wins.
    if (result != WorkListResult_None) item.result = result;
    if (source.entry && item.title.empty()) item.title = cleanTitle(source.entry->title);
    if (source.entry && item.album.empty()) item.album = source.entry->album;
    if (item.isDone()) return;

    ++m_itemsMet;
    if (!isNew) return;
    Send({WorkListEvent::ItemAdded, item.path});
    // Files found in a folder are left out, as ScanFolder has already counted their folder in.
    if (!source.isInFolder && isURLOfFile(source.path))
        AddToCommonFolder(VQPath::GetFolderFromPath(source.path));
}

} // namespace lorimel
