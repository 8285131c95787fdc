#include "files/FileChange.h"

#include <linux/btrfs.h>
#include <sys/ioctl.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <cerrno>
#include <utility>

#include "files/FilePlace.h"

namespace lorimel {

void FileChange::readBlocks(std::int64_t start, std::span<char> blocks) const {
    const std::int64_t length = std::clamp(size - start, std::int64_t(0), std::int64_t(blocks.size()));
    if (length > 0) read(start, blocks.data(), length);
    std::ranges::fill(blocks.subspan(std::size_t(length)), '\0');
}

bool FileChange::keepWhatDiffersFrom(const VQFileHandle& file, const Tell& tell) {
    std::array<char, mostAtOnce> oldBytes, newBytes;
    std::vector<Stretch> changed;
    for (const auto& [start, length] : stretches) {
        for (std::int64_t done = 0; done < length; done += mostAtOnce) {
            const std::size_t size = std::size_t(std::min(length - done, mostAtOnce));
            lorimel::readBlocks(file, start + done, {oldBytes.data(), size});
            readBlocks(start + done, {newBytes.data(), size});
            const std::string_view before(oldBytes.data(), size), after(newBytes.data(), size);
            const auto isChanged = [&](std::size_t block) {
                return before.substr(block, blockSize) != after.substr(block, blockSize);
            };
            for (std::size_t block = 0, end = 0; block < size; block = end + blockSize) {
                for (end = block; end < size && isChanged(end);) end += blockSize;
                if (end == block) continue;
                changed.push_back({start + done + std::int64_t(block), std::int64_t(end - block)});
                if (tell && !tell(changed.back().start, before.substr(block, end - block),
                                  after.substr(block, end - block)))
                    return false;
            }
        }
    }
    stretches = std::move(changed);
    return true;
}

// From the end, since only there the file can grow.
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
            readBlocks(start + rest, {buffer.data(), std::size_t(count)});
            if (!file.WriteAt(start + rest, {buffer.data(), std::size_t(count)})) return false;
        }
    }
    if (size < sizeBefore && !file.Sync()) return false;
    return file.Flush() && (size == sizeBefore || file.SetSize(size));
}

// No other file system knows this question, and a network disk need not be asked.
bool putsChangedBlocksElsewhere(const VQFileHandle& file) {
    btrfs_ioctl_feature_flags features;
    return ioctl(file.descriptor(), BTRFS_IOC_GET_FEATURES, &features) == 0;
}

// Nobody may take for zeros what the disk does not give.
void readBlocks(const VQFileHandle& file, std::int64_t start, std::span<char> blocks) {
    const std::size_t count = file.ReadAt(start, blocks.data(), blocks.size());
    errno = EIO;
    if (count < blocks.size() && start + std::int64_t(count) < std::int64_t(file.Size()))
        throw FileError::ofSystem();
    std::ranges::fill(blocks.subspan(count), '\0');
}

} // namespace lorimel
