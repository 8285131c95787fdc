#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "files/FileHandle.h"

namespace lorimel {

// How a file is changed in its place, in whole blocks of the disk: this much the disk writes at once. Behind
// the end of the file the blocks have zeros.
struct FileChange {
    static constexpr int blockSize = 512;
    struct Stretch {
        std::int64_t start = 0;
        std::string before, after; // of one length
    };
    std::int64_t sizeBefore = 0, sizeAfter = 0;
    std::vector<Stretch> stretches = {}; // in their order

    bool isOneBlock() const;

    // False when the disk does not take all of it.
    bool write(const VQFileHandle& file) const;
    bool takeBack(const VQFileHandle& file) const;
};

// Whole blocks by their places, and the size that the file gets with them. When the program is killed
// meanwhile or the power fails, each block is as it was or as it was to be. False when the disk does not take
// all of it.
using FileBlocks = std::map<std::int64_t, std::string_view>;
bool writeBlocks(const VQFileHandle& file, const FileBlocks& blocks, std::int64_t size);

} // namespace lorimel
