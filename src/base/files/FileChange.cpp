#include "files/FileChange.h"

#include <unistd.h>

#include <algorithm>
#include <array>
#include <cerrno>
#include <span>
#include <utility>

#include "files/FilePlace.h"

namespace lorimel {

void FileChange::compareWith(const VQFileHandle& file) {
    std::vector<Stretch> differing;
    std::string before, after;
    const auto differs = [&](std::size_t block) {
        return before.compare(block, blockSize, after, block, blockSize) != 0;
    };
    for (const auto& [start, length] : stretches) {
        for (std::int64_t done = 0; done < length; done += std::int64_t(before.size())) {
            before.resize(std::size_t(std::min(length - done, mostAtOnce)));
            after.resize(before.size());
            readBlocks(file, start + done, before);
            read(start + done, after.data(), std::int64_t(after.size()));
            for (std::size_t block = 0, end = 0; block < before.size(); block = end + blockSize) {
                for (end = block; end < before.size() && differs(end);) end += blockSize;
                if (end > block)
                    differing.push_back({start + done + std::int64_t(block), std::int64_t(end - block)});
            }
        }
    }
    stretches = std::move(differing);
}

// From the end, since only there the file can grow. What is to be cut off is overwritten and on the disk
// before, so that the last block, too, is as it was or as it will be.
bool FileChange::write(const VQFileHandle& file) const {
    // The system gives up the write of a killed program only where a page of the file or of the program's
    // memory ends. In a buffer that begins like a block neither is within a block.
    alignas(blockSize) std::array<char, mostAtOnce> buffer;
    const std::int64_t sizeBefore = std::int64_t(file.Size()), end = std::max(size, sizeBefore);
    for (auto stretch = stretches.rbegin(); stretch != stretches.rend(); ++stretch) {
        const std::int64_t start = stretch->start;
        for (std::int64_t rest = std::min(stretch->length, end - start); rest > 0;) {
            const std::int64_t count = (rest - 1) % mostAtOnce + 1;
            rest -= count;
            read(start + rest, buffer.data(), count);
            if (!file.WriteAt(start + rest, {buffer.data(), std::size_t(count)})) return false;
        }
    }
    if (size < sizeBefore && fdatasync(file.descriptor()) != 0) return false;
    return (size == sizeBefore || ftruncate(file.descriptor(), size) == 0) && file.Flush();
}

// Nobody may take for zeros what the disk does not give.
void readBlocks(const VQFileHandle& file, std::int64_t start, std::string& blocks) {
    const std::size_t count = file.ReadAt(start, blocks.data(), blocks.size());
    errno = EIO;
    if (count < blocks.size() && start + std::int64_t(count) < std::int64_t(file.Size()))
        throw FileError::ofSystem();
    std::ranges::fill(std::span(blocks).subspan(count), '\0');
}

} // namespace lorimel
