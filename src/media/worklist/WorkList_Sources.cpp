/*
 * Expands playlists, shortcuts and cue sheets into items of the work list. A playlist is read,
 * sanitized and resolved at once, but its entries are only queued in m_placesToVisit, with one
 * callback that makes the sources and one that closes the place. Cue sheets are worked through in
 * a pass of their own, which queues the files they name and visits them right away. Both ways rely
 * on m_places, which tells by path what was visited in the current pass and which item came of it.
 */
#include <algorithm>

#include "files/FileAccess.h"
#include "files/FileHandle.h"
#include "files/FileInfo.h"
#include "files/Path.h"
#include "worklist/CueSheet.h"
#include "worklist/PlaylistPaths.h"
#include "worklist/SourceFiles.h"
#include "worklist/WorkList_Private.h"

namespace lorimel {

void VQCListImpl::LoadSourceFile(const WorkListSource& source, bool isShortcut) {
    const std::string& file = source.path;
    // Moves into the queued place at the end, so the step outlasts this call; an early return ends
    // it at once.
    auto step = std::make_unique<WorkListNestedStep>(source.process);
    source.process.setMessage("Loading \"" + VQPath::GetFullFileNameFromPath(file) + '"', Message_Main);
    std::optional<VQPlaylist> playlist =
        isShortcut ? VQSourceFileExpand(file) : VQPlaylistReadFile(source.process, file);
    VQPlaylist refused, missing;
    if (playlist) {
        VQPlaylistSanitize(*playlist, source.path, &refused);
        VQPlaylistResolve(source.process, *playlist, source.path, &missing);
    }
    // Comes before the test for a missing playlist, so that a read cut short by a stop is not
    // listed as unreadable.
    if (IsStopRequested()) return;
    if (!playlist)
        return AddEntry(source,
                        isShortcut ? WorkListResult_ShortcutUnreadable : WorkListResult_PlaylistUnreadable);

    AddFailures(source, refused, WorkListResult_EntryRefused);
    AddFailures(source, missing, WorkListResult_EntryMissing);
    if (playlist->entries.empty()) return AddEntry(source, WorkListResult_NothingNew);
    if (source.isInFolder && !VQPlaylistSelectUnder(*playlist, file))
        return AddEntry(source, WorkListResult_PlaylistOfOtherFolders);

    const std::size_t count = playlist->entries.size();
    // The closure owns the entries and the sources point into them, so it must outlive the sources
    // it makes. The count is taken beforehand because the move empties the vector.
    auto at = [this, source, entries = std::move(playlist->entries)](
                  std::size_t i, VQProcessInterfaceRange& part) -> std::optional<WorkListSource> {
        if (IsVisited(entries[i].location)) return std::nullopt;
        return WorkListSource{.path = entries[i].location,
                              .process = part,
                              .entry = &entries[i],
                              .itemFlags = source.itemFlags | VQCListItem_FromPlaylist,
                              .isNamed = true,
                              .isInFolder = source.isInFolder,
                              .fileType = entries[i].fileType,
                              .shownFrom = source.shownFrom};
    };
    // m_itemsMet is copied here, before the entries are visited; if it is the same at the end,
    // none of them led to an item.
    const auto end = [this, source, isShortcut, itemsMetBefore = m_itemsMet](bool isAnyVisited) {
        if (IsStopRequested()) return;
        if (m_itemsMet == itemsMetBefore)
            AddEntry(source, isAnyVisited ? WorkListResult_NothingNew : WorkListResult_OnlyDuplicates);
        else if (!isShortcut) // which only leads to items; a playlist is one, too
            AddFileItem(source);
    };
    m_placesToVisit.push_back({.process = source.process,
                               .count = count,
                               .at = std::move(at),
                               .end = end,
                               .step = std::move(step)});
}

void VQCListImpl::AddFailures(const WorkListSource& source, const VQPlaylist& playlist, int result) {
    for (const VQPlaylistEntry& entry : playlist.entries)
        if (!IsVisited(entry.location))
            AddEntry({.path = entry.location,
                      .process = source.process,
                      .entry = &entry,
                      .itemFlags = source.itemFlags | VQCListItem_FromPlaylist},
                     result);
}

// A mark counts only while its number equals m_pass, so raising m_pass makes the earlier marks
// stale without a walk through m_places.
bool VQCListImpl::IsVisited(const std::string& path) const {
    const auto place = m_places.find(path);
    return place != m_places.end() && place->second.visitedInPass == m_pass;
}

VQCListItem* VQCListImpl::ItemOf(const std::string& path) const {
    const auto place = m_places.find(path);
    return place == m_places.end() ? nullptr : place->second.item;
}

// Handled sheets get an empty path and are erased after the loop, since erasing within it would
// shift the indexes. Each sheet is passed as a copy because the vector may grow and move its
// elements meanwhile. After a stop, the sheets not reached stay for another call.
bool VQCListImpl::ProcessItems() {
    bool isUnreadable = false;
    ++m_pass;
    // A sheet may name another one, which then joins the end of the list.
    for (std::size_t i = 0; i < m_cueSheets.size() && !IsStopRequested(); ++i)
        if (ProcessCueSheet(FoundSheet(m_cueSheets[i]), isUnreadable)) m_cueSheets[i].path.clear();
    std::erase_if(m_cueSheets, [](const FoundSheet& sheet) { return sheet.path.empty(); });

    // A playlist item counts here when it exists but cannot be read; one that is gone does not.
    return isUnreadable || std::ranges::any_of(m_items, [](const VQCListItem& item) {
               return item.hasFlag(VQCListItem_FromPlaylist) && !VQFileSystem::TestPathReadable(item.path) &&
                      VQFileSystem::PathExists(item.path);
           });
}

// Answers whether the sheet is dealt with; what cannot be found or read now may be there later.
bool VQCListImpl::ProcessCueSheet(const FoundSheet& found, bool& isUnreadable) {
    const std::string& path = found.path;
    const std::string folder = VQPath::GetFolderFromPath(path);
    VQCueSheet sheet;
    if (!sheet.Load(path) || sheet.tracks.empty()) return true;
    const std::vector<std::string> files = VQMediaReferenceResolve(sheet);
    // Settled once before the loop: the first file processed may become an item, and a later test
    // would then turn the rest away. If a file is in the list already, no others are added and the
    // sheet is only attached.
    const bool areNew = std::ranges::none_of(files, [&](const std::string& file) { return ItemOf(file); });
    VQCListHandleProcessInterface unwatched(*this);
    VQProcessInterfaceRange process(unwatched, 0, 1);
    bool isHandled = false;
    for (const std::string& file : files) {
        if (areNew && (!found.isInFolder || leadsBelow(folder, file))) {
            if (VQFileHandle(file).isopen())
                ProcessItem({.path = file, .process = process, .isInFolder = found.isInFolder});
            else
                isUnreadable = true;
            // Runs the queue now, so that ItemOf below can find what the file became.
            VisitPlaces();
        }
        VQCListItem* const item = ItemOf(file);
        if (!item) continue;
        // The first sheet to claim an item keeps it.
        if (item->cueSheet.empty()) item->cueSheet = path;
        isHandled = true;
    }
    return isHandled;
}

} // namespace lorimel
