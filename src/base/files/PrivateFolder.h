#pragma once

#include <memory>
#include <mutex>
#include <string>
#include <string_view>

#include "files/FilePlace.h"

namespace lorimel {

// A hidden folder beside files that change their places with new ones. Others who may write around it can
// neither read nor exchange what lies in it. All that are at work beside it at the same time share one, since
// on network disks each change of a folder waits for the one before.
class PrivateFolder {
  public:
    // In the folder of the place, where it is made when the first file needs it.
    static std::shared_ptr<PrivateFolder> beside(const FilePlace& place);
    explicit PrivateFolder(const FilePlace& place) : m_place(place, {}) {}
    ~PrivateFolder();
    PrivateFolder(const PrivateFolder&) = delete;
    PrivateFolder& operator=(const PrivateFolder&) = delete;

    // For a file in there, which whoever made it removes. Throws FileError where nothing can be kept apart.
    std::string newName();
    int descriptor() const { return m_folder.descriptor(); } // once there is a name

    // One that a killed program has left behind goes when the next one is needed there, or somebody sees it.
    static bool isNameOf(std::string_view name);
    static void removeLeftover(const std::string& path);

  private:
    void make();

    const FilePlace m_place;
    std::mutex m_mutex;
    std::string m_name;
    VQFileHandle m_folder; // locked while somebody is at work
};

} // namespace lorimel
