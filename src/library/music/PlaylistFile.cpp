#include "music/PlaylistFile.h"
#include "files/FileBytes.h"

#include <fcntl.h>
#include <unistd.h>

#include <algorithm>

#include "files/FileHandle.h"
#include "files/FileReplace.h"
#include "files/Path.h"
#include "files/SystemPath.h"
#include "files/Url.h"
#include "jobs/ProcessInterface.h"
#include "text/TextEncoding.h"
#include "worklist/PlaylistPaths.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

constexpr std::string_view heading = "#EXTM3U\n";

VQProcessInterfaceStd& nobody = *new VQProcessInterfaceStd;

// The lines of the songs as every player reads them.
std::string linesOf(const std::vector<PlaylistFile::Song>& songs, const std::string& folder) {
    VQPlaylist playlist;
    for (const PlaylistFile::Song& song : songs) playlist.entries.emplace_back().location = song.path;
    VQPlaylistMakeRelative(nobody, playlist, folder);
    std::string lines;
    for (std::size_t at = 0; at < songs.size(); ++at) {
        const PlaylistFile::Song& song = songs[at];
        const QString between = song.artist.isEmpty() || song.title.isEmpty() ? u""_s : u" - "_s;
        const QString title = (song.artist + between + song.title).simplified();
        if (!title.isEmpty()) lines += "#EXTINF:-1," + title.toStdString() + '\n';
        lines += playlist.entries[at].location + '\n';
    }
    return lines;
}

} // namespace

bool PlaylistFile::create(const std::string& path) {
    VQFileHandle file(open(SystemPath(path), O_CREAT | O_EXCL | O_WRONLY | O_CLOEXEC, 0666));
    if (!file.isopen()) return false;
    if (file.Write(heading.data(), heading.size()) == heading.size()) return true;
    unlink(SystemPath(path));
    return false;
}

void PlaylistFile::refresh() {
    if (m_state.exists() && FileState::of(m_path) == m_state) return;
    m_state = FileState::of(m_path);
    if (!m_state.isSettled()) m_state = {}; // read again next time
    m_locations.clear();
    m_songs.clear();
    m_hasSongs = false;
    VQPlaylist playlist = VQPlaylistReadFile(nobody, m_path).value_or(VQPlaylist());
    VQPlaylistSanitize(playlist, m_path);
    for (const VQPlaylistEntry& entry : playlist.entries)
        if (isURLOfFile(entry.location)) m_locations.push_back(entry.location);
}

int PlaylistFile::count() {
    const std::lock_guard lock(m_mutex);
    refresh();
    return int(m_locations.size());
}

std::vector<std::string> PlaylistFile::songs(const std::string& musicFolder) {
    const std::lock_guard lock(m_mutex);
    refresh();
    if (m_hasSongs) return m_songs;
    for (const std::string& location : m_locations) m_songs.push_back(find(location, musicFolder).first);
    m_hasSongs = true;
    return m_songs;
}

bool PlaylistFile::hasFiles(const std::string& musicFolder) {
    const std::lock_guard lock(m_mutex);
    refresh();
    return std::ranges::any_of(
        m_locations, [&](const std::string& location) { return find(location, musicFolder).second; });
}

// Programs disagree about where a relative path begins.
std::pair<std::string, bool> PlaylistFile::find(const std::string& location,
                                                const std::string& musicFolder) const {
    std::string path = location, other = location;
    if (findFileOfPlaylist(path, VQPath::GetFolderFromPath(m_path))) return {path, true};
    return findFileOfPlaylist(other, musicFolder) ? std::pair(other, true) : std::pair(path, false);
}

bool PlaylistFile::add(const std::vector<Song>& songs) {
    constexpr int tries = 10;
    const std::lock_guard lock(m_mutex);
    const std::string lines = linesOf(songs, VQPath::GetFolderFromPath(m_path));
    for (int attempt = 0; attempt < tries; ++attempt) {
        const FileState before = FileState::of(m_path);
        std::optional<std::string> text = VQTextFileLoad(m_path);
        if (!text) return false;
        if (text->empty()) *text = heading;
        if (!text->ends_with('\n')) *text += '\n';
        bool isChanged = false;
        const auto isWanted = [&] { return !(isChanged = FileState::of(m_path) != before); };
        if (writeFileAtOnce(m_path, *text + lines, isWanted)) return true;
        if (!isChanged) return false;
    }
    return false;
}

} // namespace lorimel
