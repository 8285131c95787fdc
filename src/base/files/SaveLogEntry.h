#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "files/FileChange.h"

namespace lorimel {

// One block before and after a change. Most of a tag only moves when a text in front of it gets longer, so
// the old block is the new one moved, and the log holds little more than the rest of it.
struct ChangedBlock {
    std::int64_t start = 0;
    std::uint64_t before = 0, after = 0; // checksums
    std::int16_t moved = 0;              // by so many bytes to the back; below 0 to the front
    std::string rest = {};               // the old bytes that the new block no longer has

    static std::uint64_t checksumOf(std::string_view block);
    std::string takeBack(std::string_view after) const;
};

// What a log tells of a song: enough to take a change back, whichever of its blocks have reached the disk.
struct SaveLogEntry {
    enum State : char {
        Begun = 'b',
        Whole = 'w',  // in the memory of the running system
        Settled = 's' // on the disk, or somebody else's now
    };
    std::int64_t place = 0; // of the state, in the log
    State state = Begun;
    std::string path = {};
    std::int64_t sizeBefore = 0, sizeAfter = 0;
    std::vector<ChangedBlock> blocks = {}; // in their order

    // The bytes for the log.
    static std::string of(const std::string& path, const FileChange& change);
    // All that were written to the end, of a log that may be damaged.
    static std::vector<SaveLogEntry> allIn(std::string_view log);
};

// A log begins with the name of the running system: what that one has in memory outlives the program.
constexpr std::size_t systemNameLength = 36;
constexpr std::int64_t largestSaveLog = 64 << 20; // one more entry may stand behind that
std::string nameOfRunningSystem();

} // namespace lorimel
