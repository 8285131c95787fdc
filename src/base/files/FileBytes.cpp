/*
 * Tells files apart by a digest over samples of them, and loads files into memory, each time
 * through a `VQFileHandle` that closes itself on return. The digest takes in the size, a first
 * chunk and, in larger files, a last one, and asks the process before each read whether to stop.
 * Text goes through the plain loading with a limit and then through `textOfFile`.
 */
#include "files/FileBytes.h"

#include <QtEndian>
#include <algorithm>

#include "files/FileHandle.h"
#include "jobs/ProcessInterface.h"
#include "text/Md5.h"
#include "text/TextEncoding.h"

namespace lorimel {

std::string VQMD5HexDigestOfFile(VQProcessInterface& process, std::string_view path,
                                 std::uint32_t chunkSize) {
    constexpr std::uint32_t smallestChunk = 4096;
    VQFileHandle file(path);
    if (!file.isopen()) return {};
    const std::uint64_t size = file.Size();
    // In a fixed byte order, so that the digest does not depend on the machine.
    const std::uint64_t storedSize = qToLittleEndian(size);
    VQMD5 digest;
    digest.update({reinterpret_cast<const char*>(&storedSize), sizeof storedSize});

    std::string chunk(std::max(chunkSize, smallestChunk), '\0');
    const auto addChunk = [&] { digest.update({chunk.data(), file.Read(chunk.data(), chunk.size())}); };
    if (process.isStopRequested()) return {};
    addChunk();
    // A file that fits in one chunk has been read whole. With chunks of 4096 bytes, one of 5000 is
    // read again from 904: the chunks overlap, but the end is covered.
    if (size > chunk.size()) {
        if (process.isStopRequested()) return {};
        file.Seek(size - chunk.size());
        addChunk();
    }
    return digest.finalHex();
}

std::optional<std::string> VQFileLoad(std::string_view path, std::size_t maximum) {
    VQFileHandle file(path);
    if (!file.isopen()) return std::nullopt;
    const std::size_t size = file.Size();
    std::string content(maximum > 0 ? std::min(size, maximum) : size, '\0');
    if (file.Read(content.data(), content.size()) < content.size()) return std::nullopt;
    return content;
}

std::optional<std::string> VQTextFileLoad(const std::string& path) {
    constexpr std::size_t largest = 64 << 20;
    // One byte beyond the limit tells a file that is too large from one of exactly 64 MiB.
    std::optional<std::string> bytes = VQFileLoad(path, largest + 1);
    if (!bytes || bytes->size() > largest) return std::nullopt;
    return textOfFile(std::move(*bytes));
}

} // namespace lorimel
