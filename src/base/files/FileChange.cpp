#include "files/FileChange.h"

#include <unistd.h>

#include <algorithm>
#include <array>
#include <chrono>
#include <thread>

namespace lorimel {

namespace {

// The system gives up the write of a killed program only where a page of the file or of the program's memory
// ends. In a buffer that begins like a block neither is within a block.
bool write(const VQFileHandle& file, std::int64_t start, std::string_view blocks) {
    alignas(FileChange::blockSize) std::array<char, 64 * 1024> buffer;
    while (!blocks.empty()) {
        const std::size_t count = blocks.copy(buffer.data(), buffer.size());
        if (!file.WriteAt(start, {buffer.data(), count})) return false;
        blocks.remove_prefix(count);
        start += std::int64_t(count);
    }
    return true;
}

FileBlocks blocksOf(const FileChange& change, std::string FileChange::Stretch::*bytes) {
    FileBlocks blocks;
    for (const FileChange::Stretch& stretch : change.stretches) blocks[stretch.start] = stretch.*bytes;
    return blocks;
}

} // namespace

// From the end, since only there the file can grow. What is to be cut off is overwritten and on the disk
// before, so that the last block, too, is as it was or as it will be.
bool writeBlocks(const VQFileHandle& file, const FileBlocks& blocks, std::int64_t size) {
    const std::int64_t sizeBefore = std::int64_t(file.Size()), end = std::max(size, sizeBefore);
    for (auto block = blocks.rbegin(); block != blocks.rend(); ++block) {
        const auto& [start, bytes] = *block;
        const std::int64_t count = std::clamp<std::int64_t>(end - start, 0, std::int64_t(bytes.size()));
        if (!write(file, start, bytes.substr(0, std::size_t(count)))) return false;
    }
    if (size < sizeBefore && fdatasync(file.descriptor()) != 0) return false;
    return (size == sizeBefore || ftruncate(file.descriptor(), size) == 0) && file.Flush();
}

bool FileChange::isOneBlock() const {
    return sizeBefore == sizeAfter && stretches.size() == 1 && stretches.front().before.size() == blockSize;
}

bool FileChange::write(const VQFileHandle& file) const {
    return writeBlocks(file, blocksOf(*this, &Stretch::after), sizeAfter);
}

// What fails now may succeed a moment later.
bool FileChange::takeBack(const VQFileHandle& file) const {
    constexpr int mostAttempts = 50;
    for (int count = 1; count <= mostAttempts; ++count) {
        if (writeBlocks(file, blocksOf(*this, &Stretch::before), sizeBefore)) return true;
        std::this_thread::sleep_for(std::chrono::milliseconds(count / 5));
    }
    return false;
}

} // namespace lorimel
