#include "music/PlaylistFile.h"
#include "files/FileBytes.h"

#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <unordered_map>

#include "files/FileHandle.h"
#include "files/Path.h"
#include "files/SystemPath.h"
#include "files/Url.h"
#include "files/WriteWholeFile.h"
#include "jobs/ProcessInterface.h"
#include "text/Characters.h"
#include "text/TextEncoding.h"
#include "text/TextLines.h"
#include "worklist/PlaylistPaths.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

constexpr std::string_view heading = "#EXTM3U\n";

VQProcessInterfaceStd& nobody = *new VQProcessInterfaceStd;

std::string titleOf(const PlaylistFile::Song& song) {
    const QString between = song.artist.isEmpty() || song.title.isEmpty() ? u""_s : u" - "_s;
    return withoutTerminalCodes((song.artist + between + song.title).simplified().toStdString());
}

// As every player reads it.
std::string locationOf(const PlaylistFile::Song& song, const std::string& folder) {
    VQPlaylist playlist;
    playlist.entries.emplace_back().location = song.path;
    VQPlaylistMakeRelative(nobody, playlist, folder);
    return playlist.entries.front().location;
}

// For those that stand nowhere in the list, as they are called now.
std::string linesOf(const std::vector<PlaylistFile::Song>& songs,
                    const std::unordered_set<std::string>& renamed, const std::string& folder) {
    std::string lines;
    for (const PlaylistFile::Song& song : songs) {
        if (song.path == song.listedAs || renamed.contains(song.path)) continue;
        if (const std::string title = titleOf(song); !title.empty()) lines += "#EXTINF:-1," + title + '\n';
        lines += locationOf(song, folder) + '\n';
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
    return findSongs(musicFolder);
}

const std::vector<std::string>& PlaylistFile::findSongs(const std::string& musicFolder) {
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

// Everything else in the text stays, also what stands between a title and its song.
std::string PlaylistFile::renewed(const std::string& text, const std::vector<Song>& songs,
                                  std::unordered_set<std::string>& renamed) const {
    const std::string folder = VQPath::GetFolderFromPath(m_path);
    std::unordered_map<std::string_view, const Song*> byPath, byLocation;
    for (const Song& song : songs) byPath[song.listedAs] = &song;
    for (std::size_t at = 0; at < m_songs.size(); ++at)
        if (const auto known = byPath.find(m_songs[at]); known != byPath.end())
            byLocation[m_locations[at]] = known->second;

    std::string result;
    std::size_t titleStart = 0, titleEnd = 0; // of the next song, in the result
    for (std::size_t start = 0, end; start < text.size(); start = end) {
        end = std::min(text.find_first_of("\r\n", start), text.size() - 1) + 1;
        const std::string_view whole = std::string_view(text).substr(start, end - start),
                               line = withoutPairsOfQuotes(trimBlanks(whole));
        const std::size_t lineStart = result.size() + std::size_t(line.data() - whole.data());
        result += whole;
        if (line.starts_with("#EXTINF") && line.find(',') != line.npos) {
            titleStart = lineStart + line.find(',') + 1;
            titleEnd = lineStart + line.size();
        } else if (!line.empty() && !line.starts_with('#')) {
            if (const auto known = byLocation.find(line); known != byLocation.end()) {
                const Song& song = *known->second;
                if (song.path != song.listedAs) {
                    result.replace(lineStart, line.size(), locationOf(song, folder));
                    renamed.insert(song.path);
                }
                if (const std::string title = titleOf(song); titleEnd > 0 && !title.empty())
                    result.replace(titleStart, titleEnd - titleStart, title);
            }
            titleEnd = 0;
        }
    }
    return result;
}

bool PlaylistFile::write(const std::vector<Song>& songs, const std::string& musicFolder) {
    constexpr int tries = 10;
    const std::lock_guard lock(m_mutex);
    for (int attempt = 0; attempt < tries; ++attempt) {
        const FileState before = FileState::of(m_path);
        findSongs(musicFolder);
        const std::optional<std::string> old = VQTextFileLoad(m_path);
        if (!old) return false;
        std::unordered_set<std::string> renamed;
        std::string text = renewed(*old, songs, renamed);
        const std::string lines = linesOf(songs, renamed, VQPath::GetFolderFromPath(m_path));
        if (lines.empty() && text == *old) return true;
        if (text.empty()) text = heading;
        if (!text.ends_with('\n')) text += '\n';
        text += lines;
        const bool isWritten = writeWholeFile(m_path, [&](VQFileHandle& file) {
            errno = ENOSPC;
            if (file.Write(text.data(), text.size()) != text.size()) throw FileError::ofSystem();
            return FileState::of(m_path) == before;
        });
        if (isWritten) return true;
    }
    return false;
}

} // namespace lorimel
