#pragma once

#include <QList>
#include <functional>
#include <mutex>
#include <string>
#include <utility>
#include <vector>

#include "files/FileStamp.h"
#include "songs/Song.h"

namespace lorimel {

// One playlist of the music folder. Other programs write it, too: it is read again whenever it has changed,
// and songs are added to what stands in it at that moment. May be used from any thread.
class PlaylistFile {
  public:
    explicit PlaylistFile(std::string path) : m_path(std::move(path)) {}

    // False when there is something of that name already.
    static bool create(const std::string& path);

    // The paths of the songs, in their order. Files that are gone are among them, addresses are not.
    std::vector<std::string> songs(const std::string& musicFolder);
    int count(); // without looking for the files
    bool hasFiles(const std::string& musicFolder);

    // New songs come to the end, the others are called what they are called now; `lastPath` answers where the
    // library last saw the song of a file. All or none. Only lists of the M3U kind take songs. Throws a
    // FileError that tells why the file cannot be written.
    using LastPath = std::function<std::string(const std::string& file)>;
    bool write(const QList<Song>& songs, const std::string& musicFolder, const LastPath& lastPath);

  private:
    void refresh();
    const std::vector<std::string>& findSongs(const std::string& musicFolder);
    std::vector<std::string> pathsWith(const QList<Song>& songs, const LastPath& lastPath) const;
    std::string textWith(const QList<Song>& songs, const std::string& text, const LastPath& lastPath) const;
    std::pair<std::string, bool> find(const std::string& location, const std::string& musicFolder) const;

    const std::string m_path;
    std::mutex m_mutex;
    FileStamp m_state;
    std::vector<std::string> m_locations, m_songs; // the songs are found when somebody wants them
};

} // namespace lorimel
