/*
 * Finds the playlists in the music folder and below it, and remembers what each folder held.
 * playlists asks whether all remembered folders are still as they were; if not, search goes down
 * level by level and reads only those that are new or changed. If the music folder is the home
 * folder, its subfolders are left out. playlists holds m_mutex during all of this, as search locks
 * nothing itself.
 */
#include "music/PlaylistFolder.h"

#include <QDir>
#include <QFile>
#include <algorithm>
#include <set>
#include <utility>

#include "files/Directory.h"
#include "files/Path.h"
#include "filetypes/FileTypes.h"
#include "jobs/Job.h"
#include "jobs/ProcessInterface.h"

namespace lorimel {

namespace {

constexpr std::string_view listExtensions[] = {".m3u", ".m3u8", ".pls", ".xspf"};

// Without a music folder, desktops name the home folder; nobody wants all of that searched.
bool isHome(const std::string& folder) {
    // The home folder must exist, as two missing folders could look the same.
    const FileStamp home = FileStamp::of(QFile::encodeName(QDir::homePath()).toStdString());
    return FileStamp::of(folder) == home && home.exists();
}

} // namespace

PlaylistFolder::Content PlaylistFolder::read(const std::string& folder) {
    Content content;
    // Taken before the entries are listed, so a change during the listing does not go unnoticed.
    content.state = FileStamp::of(folder);
    content.isSure = !content.state.isOfThisMoment();
    for (VQDirectoryEnumeratorAll entries(folder); entries.IsOpen(); entries.Next()) {
        if (entries.EntryName().starts_with('.')) continue;
        if (entries.EntryIsFolder()) {
            content.folders.push_back(entries.EntryPath());
            continue;
        }
        const std::string extension = VQFileExt::GetLowerExtension(entries.EntryName());
        if (std::ranges::find(listExtensions, extension) != std::end(listExtensions))
            content.playlists.push_back(entries.EntryPath());
        else if (!content.hasSongs)
            content.hasSongs = VQFileTypeIsMedia(extension);
    }
    return content;
}

std::vector<std::string> PlaylistFolder::playlists() {
    const std::lock_guard lock(m_mutex);
    const auto isStill = [](const auto& known) { return known.second.isStill(known.first); };
    if (m_known.empty() || !std::ranges::all_of(m_known, isStill)) search();
    return m_playlists;
}

void PlaylistFolder::search() {
    VQProcessInterfaceStd nobody;
    const bool isSearchedWhole = !isHome(m_path);
    std::unordered_map<std::string, Content> known;
    std::vector<std::string> level{m_path}, nextLevel;
    m_playlists.clear();
    std::set<FileStamp::Id> visited; // links may lead back
    for (; !level.empty(); level = std::exchange(nextLevel, {})) {
        std::vector<Content> contents(level.size());
        // Fills only its own slot in `contents`; the lists that all folders share are left to
        // `take`.
        const auto look = [&](int at) {
            const auto old = m_known.find(level[at]);
            const bool isKnown = old != m_known.end() && old->second.isStill(level[at]);
            contents[at] = isKnown ? std::move(old->second) : read(level[at]);
        };
        const auto take = [&](int at) {
            Content& content = contents[at];
            if (!visited.insert(content.state.id()).second) return;
            // Lists that lie beside songs are left out, except directly in the music folder: a
            // deeper folder with one song and three lists gives none. Its subfolders are searched
            // all the same.
            if (level[at] == m_path || !content.hasSongs)
                m_playlists.insert(m_playlists.end(), content.playlists.begin(), content.playlists.end());
            if (isSearchedWhole)
                nextLevel.insert(nextLevel.end(), content.folders.begin(), content.folders.end());
            // Comes last, because it moves the content away.
            known.emplace(level[at], std::move(content));
        };
        inOrder(nobody, int(level.size()), look, take, Work::Quick);
    }
    // Holds only the folders met this time, so those that are gone drop out and do not cause a new
    // search on every call.
    m_known = std::move(known);
}

} // namespace lorimel
