#pragma once

#include <sys/stat.h>

#include <cstdint>
#include <stdexcept>
#include <string>
#include <utility>

#include "files/FileHandle.h"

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

// One state of one file: a change makes another one, and so does a file that takes the place.
struct FileStamp {
    std::uint64_t device = 0, number = 0;
    std::int64_t madeAt = 0; // like all times in nanoseconds; 0 when the file system does not know it
    std::int64_t size = 0, writtenAt = 0;
    std::int64_t changedAt = 0; // in any way, its names among them. No program can turn it back
    std::int64_t mode = 0;

    FileStamp() = default;
    explicit FileStamp(const VQFileHandle& file);
    FileStamp(int folder, const char* name); // empty when there is none

    bool operator==(const FileStamp&) const = default;
    // Numbers are given again.
    bool isOfSameFile(const FileStamp& other) const {
        return device == other.device && number == other.number && madeAt == other.madeAt;
    }
    bool isOrdinary() const { return S_ISREG(mode); } // neither folder nor pipe
    bool hasSameBytes(const FileStamp& other) const {
        return isOfSameFile(other) && size == other.size && writtenAt == other.writtenAt;
    }
    // Stays with the file wherever it moves, and few others have the same.
    std::int64_t birthmark() const { return madeAt ? madeAt : std::int64_t(number); }
    // The next change may get the same time.
    bool isOfThisMoment() const;
};

// A name in a folder. The folder is found once, so that a link that somebody else puts into the path, or in
// the place of the file, leads nowhere.
class FilePlace {
  public:
    // The path has no links. Throws FileError when the folder is gone.
    explicit FilePlace(const std::string& path);
    FilePlace(VQFileHandle folder, std::string name) : m_folder(std::move(folder)), m_name(std::move(name)) {}
    // Another name in the same folder.
    FilePlace(const FilePlace& other, std::string name);

    // The path without its links. One that does not exist yet keeps its name.
    static std::string resolve(const std::string& path);
    // A path that leads to an open file, whatever its name is.
    static std::string linkTo(const VQFileHandle& file);
    // Where it lies now.
    static std::string pathOf(const VQFileHandle& file);

    int folder() const { return m_folder.descriptor(); }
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
