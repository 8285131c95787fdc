#pragma once

#include <string>
#include <string_view>

#include "files/FilePlace.h"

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
    void dropName();
    bool exchange(const VQFileHandle& old, const FileStamp& stamp, const std::string& keepOldAs);
    bool replaceByName(const std::string& keepOldAs);
    void overwrite(VQFileHandle& old, const FileStamp& stamp, const std::string& keepOldAs);

    const FilePlace& m_place;
    VQFileHandle m_file;
    VQFileHandle m_private; // a folder that only this user can enter
    std::string m_privateName;
    bool m_isInFolder = true; // else it can only be copied
};

// While a file changes its place with the new one, these have a hidden folder of their own. One that a killed
// program has left behind goes now: that of the place, or the place itself when it `isInterrupted`.
void removeInterrupted(const FilePlace& place);
bool isInterrupted(std::string_view name);

} // namespace lorimel
