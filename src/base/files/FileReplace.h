#pragma once

#include <memory>
#include <string>

#include "files/FilePlace.h"
#include "files/PrivateFolder.h"

namespace lorimel {

// The new version of a file. Nobody else can read or change it, or put something in its place, before it is
// complete. All methods throw FileError; then the old file is as it was.
class FileReplacement {
  public:
    explicit FileReplacement(const FilePlace& place, unsigned mode = 0600);
    ~FileReplacement();
    FileReplacement(const FileReplacement&) = delete;
    FileReplacement& operator=(const FileReplacement&) = delete;

    VQFileHandle& file() { return m_file; } // to be written

    // Takes the place of the open file, with its owner, permissions and attributes, unless that has another
    // state now. One with several names, or whose owner cannot be kept, is changed in its place. The old
    // version can stay under a name of its own.
    void replace(VQFileHandle& old, const FileStamp& stamp, const std::string& keepOldAs = {});
    // Takes a name that is free.
    void create();

  private:
    void makeName();
    bool linkInto(int folder, const std::string& name) const;
    bool exchange(VQFileHandle& old, const FileStamp& stamp, const std::string& keepOldAs);
    bool replaceByName(const std::string& keepOldAs);
    void overwrite(VQFileHandle& old, const FileStamp& stamp, const std::string& keepOldAs);

    const FilePlace& m_place;
    const std::shared_ptr<PrivateFolder> m_private;
    VQFileHandle m_file;
    std::string m_name;       // while it has one there
    bool m_isInFolder = true; // else it can only be copied
};

} // namespace lorimel
