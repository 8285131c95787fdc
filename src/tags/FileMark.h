#pragma once

#include <cstdint>
#include <string>

#include "core/FileReplace.h"

namespace lorimel {

// Which file a song was read from, and in which state: a later save finds this one and no other.
struct FileMark {
    std::string path; // without links
    FileStamp stamp;
    std::int64_t soundSize = 0; // without the tags

    // Others change the tags, and some programs write a new file for that. The sound stays.
    bool isOfSameSong(const FileMark& other) const {
        return stamp == other.stamp || soundSize == other.soundSize;
    }
};

} // namespace lorimel
