#pragma once

#include <cstdint>
#include <functional>
#include <span>
#include <string_view>
#include <vector>

#include "files/FileHandle.h"

namespace lorimel {

// What an open file is to become in its place. It is changed in whole blocks of the disk: this much the disk
// writes at once. Behind the end of the file the blocks have zeros.
struct FileChange {
    static constexpr std::int64_t blockSize = 512;
    // Where the block ends that the file ends in.
    static constexpr std::int64_t endOfBlocks(std::int64_t size) {
        return (size + blockSize - 1) / blockSize * blockSize;
    }
    static constexpr std::int64_t mostAtOnce = 64 * 1024;
    struct Stretch {
        std::int64_t start, length;
    };

    std::int64_t size = 0;
    std::vector<Stretch> stretches = {}; // where bytes may differ, in their order
    // The new bytes there; never of more than `mostAtOnce`, nor of any that were written already.
    std::function<void(std::int64_t start, char* target, std::int64_t length)> read = {};
    void readBlocks(std::int64_t start, std::span<char> blocks) const;

    // Leaves of the stretches what differs from the file, and tells it piece by piece, with the bytes before
    // and after. False when `tell` has said so; then all of them are left.
    using Tell = std::function<bool(std::int64_t start, std::string_view before, std::string_view after)>;
    bool keepWhatDiffersFrom(const VQFileHandle& file, const Tell& tell = {});

    // The disk writes no more than one block.
    bool isWrittenAtOnce(std::int64_t sizeBefore) const {
        return size == sizeBefore &&
               (stretches.empty() || (stretches.size() == 1 && stretches.front().length == blockSize));
    }

    // When the program is killed meanwhile or the power fails, each block is as it was or as it was to be.
    // What the file gains is there before anything else has changed, and what it loses goes when all else
    // has: after that nothing can fail. False when the disk does not take all of it.
    bool write(const VQFileHandle& file) const;
    // The same for a file that nobody knows yet.
    bool writeAtOnce(const VQFileHandle& file) const;

  private:
    bool writeBlocks(const VQFileHandle& file, std::int64_t from, std::int64_t to) const;
};

// So does btrfs: a change needs room there, and taking it back needs room again.
bool putsChangedBlocksElsewhere(const VQFileHandle& file);

// Whole blocks, with zeros behind the end of the file. Throws FileError when the disk does not answer.
void readBlocks(const VQFileHandle& file, std::int64_t start, std::span<char> blocks);

} // namespace lorimel
