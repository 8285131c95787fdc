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
    // change the tags. The sound is the same then, but that of another song can be as long: one that nobody
    // has written since, and that was another one then.
    bool isOfSameSong(const FileMark& now) const {
        constexpr std::int64_t longestStep = 2'000'000'000; // some disks keep only every other second
        const bool isNew = now.stamp.madeAt > openedAt,
                   isWritten = now.stamp.writtenAt > openedAt - longestStep,
                   isAsBefore = now.stamp.size == stamp.size && now.stamp.writtenAt == stamp.writtenAt,
                   isSame = now.stamp.madeAt == stamp.madeAt &&
                            (now.stamp.id() == stamp.id() || isWritten || isAsBefore);
        return isOfSameFile(now.stamp) || ((isSame || isNew) && now.soundSize == soundSize);
    }
};

} // namespace lorimel
