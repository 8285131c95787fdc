#pragma once

#include <cstdint>
#include <string>

namespace lorimel {

// Which file a song was read from, and in which state: a later save finds this one and no other.
struct FileMark {
    std::string path; // without links
    std::uint64_t device = 0, number = 0;
    std::int64_t size = 0, seconds = 0, nanoseconds = 0; // the time of the last change
    std::int64_t soundSize = 0;                          // without the tags

    bool operator==(const FileMark&) const = default;
};

} // namespace lorimel
