#pragma once

#include <QString>
#include <mutex>
#include <string>
#include <unordered_set>
#include <utility>
#include <vector>

#include "music/FileState.h"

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

    struct Song {
        std::string path;
        QString title, artist;
        std::string listedAs = {}; // the path that the list names it by; a new one has none
    };
    // New songs come to the end, the others are called what they are called now. All or none. Only lists of
    // the M3U kind take songs. Throws a FileError that tells why the file cannot be written.
    bool write(const std::vector<Song>& songs, const std::string& musicFolder);

  private:
    void refresh();
    const std::vector<std::string>& findSongs(const std::string& musicFolder);
    std::string renewed(const std::string& text, const std::vector<Song>& songs,
                        std::unordered_set<std::string>& renamed) const;
    std::pair<std::string, bool> find(const std::string& location, const std::string& musicFolder) const;

    const std::string m_path;
    std::mutex m_mutex;
    FileState m_state;
    std::vector<std::string> m_locations, m_songs;
    bool m_hasSongs = false;
};

} // namespace lorimel
