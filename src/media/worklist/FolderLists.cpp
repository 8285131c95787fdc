/*
 * Lists one folder at a time for take(), and on a slow disk prepares its subfolders too. list()
 * puts a deferred task for each subfolder into m_ahead and m_work; take() removes the task from
 * the map and uses its result, or runs it itself if nobody has begun. Since such a task calls
 * list() as well, preparation can go on down the tree.
 */
#include "worklist/FolderLists.h"

#include <algorithm>
#include <charconv>
#include <cstdint>

#include "files/Directory.h"
#include "files/FileReplace.h"
#include "files/Path.h"
#include "jobs/Disk.h"
#include "text/Characters.h"
#include "worklist/Playlist.h"

namespace lorimel {

namespace {

// A number too large for 64 bits counts as the largest, so its name sorts to the end.
std::uint64_t leadingNumber(std::string_view name) {
    std::uint64_t number = 0;
    const auto [end, error] = std::from_chars(name.data(), name.data() + name.size(), number);
    return error == std::errc::result_out_of_range ? UINT64_MAX : number;
}

// By the numbers in front when all names have one, else byte by byte.
void sortNames(std::vector<std::string>& names) {
    const auto hasNumber = [](const std::string& name) { return isDigitByte(name.front()); };
    // "2 b" comes before "10 a" here, though not byte by byte. Equal numbers, as in "01 x" and "1
    // x", are ordered by the whole name.
    const auto numberFirst = [](const std::string& name) {
        return std::pair(leadingNumber(name), std::string_view(name));
    };
    if (std::ranges::all_of(names, hasNumber))
        std::ranges::sort(names, {}, numberFirst);
    else
        std::ranges::sort(names);
}

} // namespace

FolderList FolderLists::list(const std::string& folder) {
    FolderList list;
    for (VQDirectoryEnumeratorAll entries(folder); entries.IsOpen() && !m_job.isStopRequested();
         entries.Next()) {
        const std::string_view name = entries.EntryName();
        // Has to come before the next line, which skips names with a dot.
        if (name.starts_with('.')) FileReplacement::removeLeftover(entries.EntryPath());
        if (name.starts_with('.') || entries.EntryIsSymlink()) continue;
        if (entries.EntryIsFolder())
            list.folders.emplace_back(name);
        else if (entries.EntryIsFile())
            (VQPlaylistFormatOfPath(entries.EntryPath()) ? list.playlists : list.files).emplace_back(name);
    }
    std::ranges::sort(list.folders);
    if (Disk::Reader::isSlow()) listAhead(folder, list.folders);
    sortNames(list.files);
    std::ranges::sort(list.playlists);
    return list;
}

FolderList FolderLists::take(const std::string& folder) {
    std::unique_lock lock(m_mutex);
    // Taking the entry out means that a prepared list serves one call; asking for the folder again
    // lists it anew. The lock is released before any waiting, so that listAhead() can go on in
    // other threads.
    const auto ahead = m_ahead.extract(folder);
    lock.unlock();
    if (ahead && ahead.mapped().wait_for(std::chrono::seconds(0)) == std::future_status::ready)
        return ahead.mapped().get();
    const Disk::Reader reader(folder);
    return ahead ? ahead.mapped().get() : list(folder);
}

void FolderLists::listAhead(const std::string& above, const std::vector<std::string>& folders) {
    for (const std::string& name : folders) {
        const std::string path = VQPathJoin::JoinEntry(above, name);
        // Deferred, so nothing runs until somebody waits: a worker or take(), whichever is first.
        const std::shared_future<FolderList> ahead =
            std::async(std::launch::deferred, [this, path] { return list(path); });
        const std::lock_guard lock(m_mutex);
        m_ahead.emplace(path, ahead);
        m_work.add(path + '/', [ahead] { ahead.wait(); });
    }
}

} // namespace lorimel
