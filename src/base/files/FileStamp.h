#pragma once

#include <sys/stat.h>

#include <cstdint>
#include <string_view>
#include <utility>

namespace lorimel {

class VQFileHandle;

// One state of one file or folder: a change makes another one, and so does a file that takes the place. All
// is empty when there is none.
struct FileStamp {
    std::uint64_t device = 0, number = 0;
    std::int64_t madeAt = 0; // like all times in nanoseconds; 0 when the file system does not know it
    std::int64_t size = 0, writtenAt = 0;
    std::int64_t changedAt = 0; // in any way, its names among them. No program can turn it back
    std::int64_t mode = 0;

    FileStamp() = default;
    explicit FileStamp(const VQFileHandle& file);
    FileStamp(int folder, const char* name);
    static FileStamp of(std::string_view path); // where links lead to

    bool operator==(const FileStamp&) const = default;
    bool exists() const { return mode != 0; }
    bool isOrdinary() const { return S_ISREG(mode); } // neither folder nor pipe
    bool isFolder() const { return S_ISDIR(mode); }

    // The same by whatever path the file is reached. Numbers are given again, births are not.
    using Id = std::pair<std::uint64_t, std::uint64_t>;
    Id id() const { return {device, number}; }
    bool isOfSameFile(const FileStamp& other) const { return id() == other.id() && madeAt == other.madeAt; }
    bool hasSameBytes(const FileStamp& other) const {
        return isOfSameFile(other) && size == other.size && writtenAt == other.writtenAt;
    }
    // Stays with the file wherever it moves, and few others have the same.
    std::int64_t birthmark() const { return madeAt ? madeAt : std::int64_t(number); }
    // The next change may get the same time.
    bool isOfThisMoment() const;
    // Whatever is made from now on is made after this.
    static std::int64_t beforeAllToCome();

  private:
    void read(int folder, const char* name, int flags);
};

} // namespace lorimel
