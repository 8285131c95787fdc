/*
 * Turns opened items into a sorted result of supported and unsupported files. Paths are normalized
 * and access to them is asked for before the work list opens folders, playlists and shortcuts;
 * what remains is then sorted item by item. The stop request is polled along the way.
 */
#include "records/FileSearch.h"

#include "core/FileAccess.h"
#include "core/Path.h"
#include "records/RecordJobs.h"
#include "tags/VQTagLibPropertyFile.h"
#include "worklist/PathList.h"
#include "worklist/SourceFiles.h"
#include "worklist/WorkList.h"

namespace {

using Blocks = VQTagLibRecordArrayController::AddBlocks;

void showProgress(VQCList& list, const Blocks& blocks) {
    // The list keeps a reference to `blocks`, which therefore has to live as long as the list
    // reports.
    list.SetCallback([&blocks](const VQCListEvent& event) {
        if (event.code == VQCListEvent::Progress && blocks.progress) blocks.progress(event.number);
        if (event.code == VQCListEvent::Status && event.text != "default" && blocks.progressText)
            blocks.progressText(QString::fromUtf8(event.text.data(), qsizetype(event.text.size())));
        return true;
    });
}

bool requestAccess(const std::string& folder, const Blocks& blocks) {
    // Without a callback to ask, access counts as refused.
    return !folder.empty() && blocks.accessRequest && blocks.accessRequest(folder);
}

// A right for one folder says nothing about those below it: each one in the way is asked for, up to the first
// refusal.
bool canReadAll(const std::vector<std::string>& paths, VQProcessInterface& process, const Blocks& blocks) {
    for (const std::string& path : paths) {
        if (VQFileSystem::PathExists(path) && VQPathListCheckAccess(process, {path})) continue;
        // Remembers the last folder asked for. When the same one is still in the way after a
        // consent, asking again would never end, so that counts as a refusal. With /a and then
        // /a/b in the way there are two requests.
        std::string asked;
        for (std::string folder; !(folder = VQFileSystem::FolderInTheWay(path)).empty(); asked = folder)
            if (folder == asked || process.isStopRequested() || !requestAccess(folder, blocks)) return false;
    }
    return true;
}

void addItem(const VQCListItem& item, VQTagLibFoundFiles& found) {
    const auto extension = [&] {
        // Drops the leading dot: ".flac" is noted as "flac".
        return QString::fromStdString(VQFileExt::GetLowerExtension(item.path)).mid(1);
    };
    if (item.hasFlag(VQCListItem_Remote)) {
        ++found.unsupported;
    } else if (item.hasFlag(VQCListItem_Playlist) || item.isDone()) {
        return; // what it stands for is in the list as well, or cannot be had
    } else if (VQTagFileIsSupportedExtension(item.path)) {
        found.supported.push_back(item.path);
        found.supportedExtensions.insert(extension());
    } else {
        ++found.unsupported;
        // Each unsupported file is counted, but only media files have their extension noted.
        if (VQCTaskFormatIsMedia(item.path)) found.unsupportedExtensions.insert(extension());
    }
}

} // namespace

VQTagLibFoundFiles VQTagLibFindFiles(const std::vector<std::string>& items, const Blocks& blocks) {
    VQTagLibRecordProgressAdapter process(blocks);
    VQTagLibFoundFiles found;
    std::vector<std::string> paths = items;
    const unsigned classes = VQPathListNormalizeURLs(process, paths);
    // The flags are compared as a whole, so one further class among the items makes this false.
    found.isOnePlaylist = paths.size() == 1 && classes == (VQPathClass_File | VQPathClass_Playlist);

    VQCList list;
    list.SetSourceOptions({.loadShortcutFiles = true});
    list.SetStopCallback([&process] { return process.isStopRequested(); });
    showProgress(list, blocks);
    // A refusal does not end the search: what can be read is still found.
    found.accessRefused = !canReadAll(paths, process, blocks);

    list.AddItems(std::move(paths), VQCListAdd_SkipURLs);
    // A true result leads to a request for the list's folder and, with consent, to a second pass;
    // if that answers true again, access counts as refused. After an earlier refusal nobody is
    // asked once more.
    if (list.ProcessItems() && !found.accessRefused)
        found.accessRefused = !requestAccess(list.GetFolder(), blocks) || list.ProcessItems();
    // Half a result is dropped, including a refusal that only came from the stop.
    if (process.isStopRequested()) return {};

    list.EnumerateItemsNotProcessed([&](const VQCListItem& item) {
        addItem(item, found);
        return true;
    });
    return found;
}
