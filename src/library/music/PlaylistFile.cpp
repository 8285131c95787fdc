/*
 * Reads the songs of one playlist file, and rewrites it for new and renamed songs while the rest
 * of its text stays. refresh loads the locations when the file has changed, findSongs turns them
 * into paths, and write passes both through pathsWith and textWith. The same index means the same
 * song in m_locations, m_songs and the paths from pathsWith, where new songs follow after the old
 * ones. The private methods lock nothing; their public callers hold m_mutex.
 */
#include "music/PlaylistFile.h"
#include "files/FileBytes.h"

#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <set>
#include <unordered_map>

#include "files/FileHandle.h"
#include "files/FileInfo.h"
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

// Artist "A" and title "B" give "A - B"; if one is missing, the other stands alone without the
// dash. Empty when both are missing.
std::string titleOf(const Song& song) {
    const QString artist = song.text("artist"), title = song.text("title");
    const QString between = artist.isEmpty() || title.isEmpty() ? u""_s : u" - "_s;
    return std::string(trimBlanks(textInOneLine((artist + between + title).toStdString())));
}

} // namespace

bool PlaylistFile::create(const std::string& path) {
    // O_EXCL makes the check for an existing file and the creation one step, so of two callers
    // only one succeeds.
    VQFileHandle file(open(SystemPath(path), O_CREAT | O_EXCL | O_WRONLY | O_CLOEXEC, 0666));
    if (!file.isopen()) return false;
    if (file.Write(heading.data(), heading.size()) == heading.size()) return true;
    // Otherwise the broken file would keep the name taken.
    unlink(SystemPath(path));
    return false;
}

void PlaylistFile::refresh() {
    if (m_state.exists() && FileStamp::of(m_path) == m_state) return;
    // Taken before the file is read, so that a change during the reading shows as a difference
    // next time.
    m_state = FileStamp::of(m_path);
    if (m_state.isOfThisMoment()) m_state = {}; // read again next time
    m_locations.clear();
    m_songs.clear();
    // A list that cannot be read counts as empty.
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
    // Goes on where m_songs ends, so each location is looked up once until refresh clears both
    // lists.
    for (std::size_t at = m_songs.size(); at < m_locations.size(); ++at)
        m_songs.push_back(find(m_locations[at], musicFolder).first);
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
    // The playlist's own folder goes first, then the music folder, which starts again from the
    // untouched location. If neither has the file, the path from the first attempt is returned
    // with false.
    std::string path = location, other = location;
    if (findFileOfPlaylist(path, VQPath::GetFolderFromPath(m_path))) return {path, true};
    return findFileOfPlaylist(other, musicFolder) ? std::pair(other, true) : std::pair(path, false);
}

// Of the songs of all lines and then of new ones. A song that has no line any more was renamed, and takes the
// one that it had. Whoever lies there by now was renamed, too.
std::vector<std::string> PlaylistFile::pathsWith(const QList<Song>& songs, const LastPath& lastPath) const {
    // Songs are compared by the identity of their files, so one that is listed under another path
    // is not added again.
    std::set<FileStamp::Id> listed;
    std::unordered_map<std::string, std::size_t> lines;
    for (std::size_t line = 0; line < m_songs.size(); ++line) {
        listed.insert(FileStamp::of(m_songs[line]).id());
        lines.emplace(FilePlace::resolve(m_songs[line]), line);
    }
    std::vector<std::string> paths = m_songs;
    for (const Song& song : songs) {
        // The insertion also catches a song that comes twice in `songs`.
        if (!listed.insert(FileStamp::of(song.path()).id()).second) continue;
        std::string path = song.path();
        // With the lines a and c, where a became b and then c became a, song b takes the line of
        // a. The file that is now at a gets the line of c, and as c is gone, the result is b, a.
        // Every round uses up a line, so this ends.
        do {
            const auto line = lines.extract(FilePlace::resolve(lastPath(path)));
            if (!line) {
                paths.push_back(path);
                break;
            }
            std::swap(path, paths[line.mapped()]);
        } while (VQFileSystem::PathExists(path));
    }
    return paths;
}

// Everything else in the text stays, also what stands between a title and its song.
std::string PlaylistFile::textWith(const QList<Song>& songs, const std::string& text,
                                   const LastPath& lastPath) const {
    const std::vector<std::string> paths = pathsWith(songs, lastPath);
    VQPlaylist locations; // as every player reads them
    for (const std::string& path : paths) locations.entries.emplace_back().location = path;
    VQPlaylistMakeRelative(nobody, locations, VQPath::GetFolderFromPath(m_path));
    std::unordered_map<std::string_view, std::size_t> lines;
    for (std::size_t line = 0; line < m_locations.size(); ++line) lines[m_locations[line]] = line;
    std::unordered_map<std::string, std::string> titles;
    for (const Song& song : songs) titles[song.path()] = titleOf(song);

    std::string result;
    std::size_t titleStart = 0, titleEnd = 0; // of the next song, in the result
    for (std::size_t start = 0, end; start < text.size(); start = end) {
        // The break belongs to its line; without one, the line reaches to the end of the text.
        // "\r\n" gives an extra empty line, which is copied and does not part a title from its
        // song.
        end = std::min(text.find_first_of("\r\n", start), text.size() - 1) + 1;
        const std::string_view whole = std::string_view(text).substr(start, end - start),
                               line = withoutPairsOfQuotes(trimBlanks(whole));
        // Offsets count in the result, because earlier replacements may have shifted it against
        // the text.
        const std::size_t lineStart = result.size() + std::size_t(line.data() - whole.data());
        result += whole;
        if (line.starts_with("#EXTINF") && line.find(',') != line.npos) {
            titleStart = lineStart + line.find(',') + 1;
            titleEnd = lineStart + line.size();
        } else if (!line.empty() && !line.starts_with('#')) {
            if (const auto known = lines.find(line); known != lines.end()) {
                const std::string& path = paths[known->second];
                // The location is replaced before the title: it stands further back, so the
                // offsets of the title stay right.
                if (path != m_songs[known->second])
                    result.replace(lineStart, line.size(), locations.entries[known->second].location);
                // Only songs that were handed in have a title here; the titles of others stay as
                // they are.
                if (const std::string& title = titles[path]; titleEnd > 0 && !title.empty())
                    result.replace(titleStart, titleEnd - titleStart, title);
            }
            // A title belongs to the next song only, also when that line is not known.
            titleEnd = 0;
        }
    }

    if (paths.size() == m_songs.size()) return result;
    if (result.empty()) result = heading;
    if (!result.ends_with('\n')) result += '\n';
    for (std::size_t line = m_songs.size(); line < paths.size(); ++line) {
        if (const std::string& title = titles[paths[line]]; !title.empty())
            result += "#EXTINF:-1," + title + '\n';
        result += locations.entries[line].location + '\n';
    }
    return result;
}

bool PlaylistFile::write(const QList<Song>& songs, const std::string& musicFolder, const LastPath& lastPath) {
    constexpr int tries = 10;
    const std::lock_guard lock(m_mutex);
    for (int attempt = 0; attempt < tries; ++attempt) {
        // Taken before anything is read, and compared again once the new text is written. If
        // another program changed the list in between, the next attempt starts from its version.
        const FileStamp before = FileStamp::of(m_path);
        findSongs(musicFolder);
        const std::optional<std::string> old = VQTextFileLoad(m_path);
        if (!old) return false;
        const std::string text = textWith(songs, *old, lastPath);
        // Nothing to change, so the file is not touched.
        if (text == *old) return true;
        const bool isWritten = writeWholeFile(m_path, [&](VQFileHandle& file) {
            // A short write need not set errno; the error then tells of a full disk.
            errno = ENOSPC;
            if (file.Write(text.data(), text.size()) != text.size()) throw FileError::ofSystem();
            return FileStamp::of(m_path) == before;
        });
        if (isWritten) return true;
    }
    return false;
}

} // namespace lorimel
