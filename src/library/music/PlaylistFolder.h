#pragma once

#include <mutex>
#include <string>
#include <unordered_map>
#include <vector>

#include "files/FileStamp.h"

namespace lorimel {

// Finds the playlists in the user's music folder: those directly in it, and those in the folders below it
// that hold no songs themselves, since many programs leave a list in each album. May be used from any thread.
class PlaylistFolder {
  public:
    explicit PlaylistFolder(std::string path) : m_path(std::move(path)) {}

    const std::string& path() const { return m_path; }
    std::vector<std::string> playlists();

  private:
    struct Content {
        FileStamp state;
        bool isSure = false; // that nothing changes without another state
        bool hasSongs = false;
        std::vector<std::string> playlists, folders;

        bool isStill(const std::string& folder) const { return isSure && state == FileStamp::of(folder); }
    };
    void search();
    static Content read(const std::string& folder);

    const std::string m_path;
    std::mutex m_mutex;
    std::unordered_map<std::string, Content> m_known; // only folders that have changed are read again
    std::vector<std::string> m_playlists;
};

} // namespace lorimel
