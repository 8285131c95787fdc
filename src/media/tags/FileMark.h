#pragma once

#include <cstdint>
#include <string>

#include "files/FilePlace.h"

namespace lorimel {

// Which file a song was read from, and in which state: a later save finds this one and no other.
struct FileMark {
    std::string path; // without links
    FileStamp stamp;
    std::int64_t soundSize = 0; // without the tags

    // Some programs write a new file to change the tags. Its sound is the same.
    bool isOfSameSong(const FileMark& other) const {
        return stamp.isOfSameFile(other.stamp) || soundSize == other.soundSize;
    }
};

} // namespace lorimel
