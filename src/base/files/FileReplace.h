#pragma once

#include <sys/stat.h>

#include <cstdint>
#include <functional>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>

#include "files/FileHandle.h"

namespace lorimel {

// Why a file cannot be written, in words for the user.
class FileError : public std::runtime_error {
  public:
    using std::runtime_error::runtime_error;
    static FileError ofSystem(); // what the last call of the system said
};

// One state of one file: a change makes another one, and so does a file that takes the place.
struct FileStamp {
    std::uint64_t device = 0, number = 0;
    std::int64_t size = 0, seconds = 0, nanoseconds = 0; // the time of the last change

    FileStamp() = default;
    explicit FileStamp(const struct stat& status);
    explicit FileStamp(const VQFileHandle& file);
    bool operator==(const FileStamp&) const = default;
    bool isOfSameFile(const FileStamp& other) const {
        return device == other.device && number == other.number;
    }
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

    int folder() const { return m_folder.descriptor(); }
    const std::string& name() const { return m_name; }

    // Closed when there is no ordinary file, or it may not be opened in that way.
    VQFileHandle open(int flags) const;
    FileStamp stamp() const; // of what has the name now

  private:
    VQFileHandle m_folder;
    std::string m_name;
};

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
    // state now. The old version can stay under a name of its own.
    void replace(VQFileHandle& old, const FileStamp& stamp, const std::string& keepOldAs = {});
    // Takes a name that is free.
    void create();

  private:
    void makeName();
    void dropName();
    bool exchange(const FileStamp& stamp, const std::string& keepOldAs);
    bool replaceByName(const FileStamp& stamp, const std::string& keepOldAs);
    void overwrite(VQFileHandle& old, const std::string& keepOldAs);

    const FilePlace& m_place;
    VQFileHandle m_file;
    VQFileHandle m_private; // a folder that only this user can enter
    std::string m_privateName;
    bool m_isInFolder = true; // else it can only be copied
};

// A file with several names, or in a folder that takes no other, is written in place. The good copy that lies
// beside it meanwhile is put back here when the program was killed.
void restoreInterrupted(const FilePlace& place, VQFileHandle& file);
bool hasGoodCopy(const std::string& path);

// While a file changes its place with the new one, these have a hidden folder of their own. One that a killed
// program has left behind goes now: that of the place, or the place itself when it `isInterrupted`.
void removeInterrupted(const FilePlace& place);
bool isInterrupted(std::string_view name);

// Writes the whole file or nothing of it: on a full disk an old file stays as it was, and nobody ever reads
// half of a new one. `write` fills a file that takes its place on true. Throws a FileError when that cannot
// be done; a link that another user has made leads nowhere.
bool writeWholeFile(const std::string& path, const std::function<bool(VQFileHandle& file)>& write);
bool writeWholeFile(const std::string& path, std::string_view bytes);

// The same for those who tell nobody why: false.
bool writeFileAtOnce(const std::string& path, const std::function<bool(VQFileHandle& file)>& write);
// `isWanted` is asked last, when everything is ready.
bool writeFileAtOnce(const std::string& path, std::string_view bytes,
                     const std::function<bool()>& isWanted = {});

} // namespace lorimel
