#pragma once

#include <cstdint>
#include <string>

#include "files/FilePlace.h"

namespace lorimel {

// Which file a song was read from, and in which state: a later save finds this one and no other.
struct FileMark {
    std::string path; // without links
    FileStamp stamp;
    std::int64_t openedAt = 0;  // not after that moment
    std::int64_t soundSize = 0; // without the tags

    // Some disks know no time of birth, and give a number again.
    bool isOfSameFile(const FileStamp& now) const {
        return stamp.madeAt ? stamp.isOfSameFile(now) : stamp.hasSameBytes(now);
    }
    // A disk that comes back has another number, and so may have its songs. Some programs write a new file to
    // change the tags. The sound is the same then, but that of another song can be as long.
    bool isOfSameSong(const FileMark& now) const {
        const bool isSameOrNew = now.stamp.madeAt == stamp.madeAt || now.stamp.madeAt > openedAt;
        return isOfSameFile(now.stamp) || (isSameOrNew && now.soundSize == soundSize);
    }
};

} // namespace lorimel
