#pragma once

#include <stdexcept>
#include <string>
#include <utility>

#include "files/FileHandle.h"
#include "files/FileStamp.h"

namespace lorimel {

// Why a file cannot be written, in words for the user.
class FileError : public std::runtime_error {
  public:
    using std::runtime_error::runtime_error;
    static FileError ofSystem(); // what the last call of the system said
};

// Somebody else is writing the file, or has just done it. Whoever begins anew, from reading, may have more
// luck.
class FileInUse : public FileError {
  public:
    FileInUse() : FileError("Another program is using the file.") {}
};

// What a change needs at home has no room there.
class HomeIsFull : public FileError {
  public:
    HomeIsFull() : FileError("Your home folder is full, or cannot be written.") {}
};

// A name in a folder. The folder is found once, so that a link that somebody else puts into the path, or in
// the place of the file, leads nowhere.
class FilePlace {
  public:
    // The path has no links. Throws FileError when the folder is gone.
    explicit FilePlace(const std::string& path);
    // Another name in the same folder.
    FilePlace(const FilePlace& other, std::string name);

    // The path without its links. One that does not exist yet keeps its name.
    static std::string resolve(const std::string& path);
    // A path that leads to an open file, whatever its name is.
    static std::string linkTo(const VQFileHandle& file);
    // Where it lies now.
    static std::string pathOf(const VQFileHandle& file);

    int folder() const { return m_folder.descriptor(); }
    std::string linkToFolder() const { return linkTo(m_folder); }
    const std::string& name() const { return m_name; }

    // Closed when there is no ordinary file, or it may not be opened in that way.
    VQFileHandle open(int flags) const;
    FileStamp stamp() const { return {folder(), m_name.c_str()}; } // of what has the name now

  private:
    VQFileHandle m_folder;
    std::string m_name;
};

// Opens a file below the folder to read it. Links are followed within the folder alone. Closed when that
// leads to no file.
VQFileHandle openWithin(const std::string& folder, const std::string& path);

} // namespace lorimel
