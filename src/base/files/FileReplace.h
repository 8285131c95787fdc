#pragma once

#include <string>

#include "files/FilePlace.h"

namespace lorimel {

class FileLease;

// The new version of a file, which nobody sees before it is complete. All methods throw FileError; then the
// old file is as it was.
class FileReplacement {
  public:
    explicit FileReplacement(const FilePlace& place, unsigned mode = 0600);
    ~FileReplacement();
    FileReplacement(const FileReplacement&) = delete;
    FileReplacement& operator=(const FileReplacement&) = delete;

    VQFileHandle& file() { return m_file; } // to be written
    // Begins it with the bytes of the old file, which both share on the disk. On btrfs alone: others that can
    // do so have lost data. False when it is still empty.
    bool clone(const VQFileHandle& original);

    // Takes the place of the old file, with its owner, permissions and attributes. One with several names, or
    // whose owner cannot be kept, is changed in its place. Throws FileInUse when the old file has another
    // state now, or, if writers come first, while somebody has it open to write.
    enum Writers { ComeFirst, DoNotCount };
    void replace(const FileStamp& old, Writers writers = ComeFirst);
    // Takes a name that is free.
    void create();
    // Does so as a copy of that file.
    void createFrom(const VQFileHandle& original);

    // What a killed program has left beside the songs, when nobody can be at work on it any more.
    static void removeLeftover(const std::string& path);

  private:
    bool makeName();
    bool linkAs(const std::string& name) const;
    bool exchange(const FileStamp& old, const FileLease& lease);
    void overwrite(const FileStamp& old, bool sparesNobody);

    const FilePlace& m_place;
    VQFileHandle m_file;
    std::string m_name;       // a hidden one beside the old file, while it has that
    bool m_isInFolder = true; // else it can only be copied
};

} // namespace lorimel
