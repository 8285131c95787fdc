/*
 * Finds the playlist files in a folder and the folders below it. What was read of a folder is kept
 * with the folder's state, and a later search reads it again only if that state has changed. A
 * search holds the mutex from start to end.
 */
#include "music/PlaylistFolder.h"

#include <QDir>
#include <QFile>
#include <algorithm>
#include <set>

#include "core/Directory.h"
#include "core/Path.h"
#include "filetypes/FileTypes.h"

namespace lorimel {

namespace {

// In lower case and with the dot, as the extension they are compared with must be.
constexpr std::string_view listExtensions[] = {".m3u", ".m3u8", ".pls", ".xspf"};

// Without a music folder, desktops name the home folder; nobody wants all of that searched.
bool isHome(const std::string& folder) {
    return FileState::of(folder).number ==
           FileState::of(QFile::encodeName(QDir::homePath()).toStdString()).number;
}

} // namespace

PlaylistFolder::Content PlaylistFolder::read(const std::string& folder) {
    Content content;
    // Taken before the entries are read, so that a change during the reading can show up as a new
    // state next time.
    content.state = FileState::ofSettled(folder);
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
    const bool isSearchedWhole = !isHome(m_path);
    std::map<std::string, Content> known;
    std::vector<std::string> found, folders{m_path};
    // Device and file number identify a folder whatever path leads to it.
    std::set<std::pair<quint64, quint64>> visited; // links may lead back
    while (!folders.empty()) {
        const std::string folder = std::move(folders.back());
        folders.pop_back();
        const FileState state = FileState::of(folder);
        if (!state.exists() || !visited.emplace(state.device, state.number).second) continue;

        const auto old = m_known.find(folder);
        const bool isKnown = old != m_known.end() && old->second.state == state;
        // Moving out of m_known is fine, since known replaces it below. Folders that this search
        // did not reach are thereby forgotten.
        const Content& content = known[folder] = isKnown ? std::move(old->second) : read(folder);
        // Playlists that lie beside songs are left out, except in the top folder; the folders
        // below are searched all the same.
        if (folder == m_path || !content.hasSongs)
            found.insert(found.end(), content.playlists.begin(), content.playlists.end());
        if (isSearchedWhole) folders.insert(folders.end(), content.folders.begin(), content.folders.end());
    }
    m_known = std::move(known);
    return found;
}

} // namespace lorimel
