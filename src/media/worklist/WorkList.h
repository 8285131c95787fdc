#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace lorimel {

class VQProcessInterface;

enum WorkListItemFlags : unsigned {
    VQCListItem_Playlist = 0x10,
    VQCListItem_FromPlaylist = 0x20,
    VQCListItem_Remote = 0x1000, // an address on the web
};

// Why an item is no file to open.
enum WorkListResult : int {
    WorkListResult_None = 1,
    WorkListResult_NothingNew = 10059,
    WorkListResult_PlaylistUnreadable = 10060,
    WorkListResult_ShortcutUnreadable = 10067,
    WorkListResult_PlaylistNotWanted = 10068,
    WorkListResult_ShortcutNotWanted = 10069,
    WorkListResult_PlaylistOfOtherFolders = 10070, // one in an opened folder that lists nothing in there
    WorkListResult_OnlyDuplicates = 10071,
    WorkListResult_EntryMissing = 10072,
    WorkListResult_EntryRefused = 10073,
    WorkListResult_NotFetched = 10090, // the program does not download what addresses stand for
};

struct VQCListItem {
    std::string path;         // or address
    std::string cueSheet;     // that describes the file
    std::string title, album; // as a playlist tells them
    unsigned flags = 0;
    int result = WorkListResult_None;

    bool hasFlag(WorkListItemFlags flag) const { return flags & flag; }
    bool isDone() const { return result != 0 && result != WorkListResult_None; } // there is a reason
};

struct VQCListItemOptions {
    // The list switches these on by itself when such things are opened directly.
    bool queueCueSheets = true;
    bool loadPlaylists = false;
    bool loadShortcutFiles = false;
};

struct WorkListEvent {
    enum Code {
        AcceptFile = 1, // text: a path; the answer false leaves the file out
        Stopped = 3,
        Progress = 6, // number: from 0 to 1
        IndeterminateBegins = 7,
        IndeterminateEnds = 8,
        Status = 9,   // text: what the list is doing, or "default"
        Message = 10, // text: the item it is at
        ItemAdded = 12,
        Waiting = 14, // for other lists
    };
    Code code;
    std::string_view text = {};
    double number = 0;
};

enum WorkListAddFlags : unsigned { WorkListAdd_SkipURLs = 0x10000 };

// Turns whatever the user opens into files, each once and in the right order: looks into folders, playlists,
// shortcuts and CUE sheets. Works on the caller's thread; the callbacks must leave the list alone.
class VQCList {
  public:
    VQCList();
    ~VQCList();
    VQCList(const VQCList&) = delete;
    VQCList& operator=(const VQCList&) = delete;

    void SetSourceOptions(const VQCListItemOptions& options);
    void SetCallback(std::function<bool(const WorkListEvent&)> callback);
    // Once it has answered true, the list stays stopped.
    void SetStopCallback(std::function<bool()> callback);
    bool IsStopRequested();

    // Answers how many items were added.
    int AddItems(std::vector<std::string> paths, unsigned flags = 0);

    // To be called after AddItems: adds what the CUE sheets describe. True when there are files that cannot
    // be read; another call tries them again.
    bool ProcessItems();

    // The deepest folder that holds all files added so far; empty when there is none.
    std::string GetFolder();

    // All items in the order in which they were added, until the handler answers false. False without items.
    bool EnumerateItemsNotProcessed(const std::function<bool(const VQCListItem&)>& handler);

  private:
    const std::unique_ptr<class VQCListImpl> m_impl;
};

} // namespace lorimel
