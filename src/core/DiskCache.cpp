/*
 * Keeps each entry as one file: a fixed header with mark, time and size, followed by the bytes.
 * write() stamps the entry with the current time, and read() checks the header against the file
 * before it trusts the size, then uses the time to tell fresh from stale.
 */
#include "core/DiskCache.h"

#include <QtEndian>

#include "core/FileHandle.h"
#include "core/FileOperations.h"
#include "core/Path.h"
#include "core/SystemFolders.h"
#include "core/TextHash.h"
#include "platform/Clock.h"

namespace {

constexpr std::uint32_t magic = 0x01020304;

struct Header {
    quint32_le magic, time, size;
};
// The header is written and read as raw memory, so padding would change the file format. The
// little-endian fields keep it the same on every machine.
static_assert(sizeof(Header) == 12);

} // namespace

VQNetworkDiskCache::VQNetworkDiskCache(std::string_view name, std::uint32_t maximumAge)
    : m_folder(VQPathJoin::Join(VQAppSupportFolder("Caches"), name)), m_maximumAge(maximumAge) {}

bool VQNetworkDiskCache::write(std::string_view key, std::string_view bytes) {
    if (key.empty() || bytes.size() > UINT32_MAX) return false;
    const VQCacheLocation location = VQCacheFileName(key, m_folder);
    VQFileWriter file(location.file);
    // The folder is made only after opening has failed, which spares the usual write that step.
    if (!file.isopen() && VQFileOperations::MakeDirectories(location.folder))
        file = VQFileWriter(location.file);
    if (!file.isopen()) return false;

    Header header;
    header.magic = magic;
    header.time = quint32(Clock::now().toSecsSinceEpoch());
    header.size = quint32(bytes.size());
    if (file.Write(&header, sizeof header) == sizeof header &&
        file.Write(bytes.data(), bytes.size()) == bytes.size())
        return true;
    // Half an entry must not stay behind when either write falls short.
    VQFileOperations::RemoveFile(location.file);
    return false;
}

VQNetworkDiskCache::Entry VQNetworkDiskCache::read(std::string_view key, std::string& bytes,
                                                   std::int64_t* time) const {
    if (key.empty()) return None;
    VQFileHandle file(VQCacheFileName(key, m_folder).file);
    Header header;
    if (file.Read(&header, sizeof header) < sizeof header || header.magic != magic) return None;
    // Checked before the resize, so a damaged size cannot ask for a huge buffer. A size of 100
    // needs a file of at least 112 bytes.
    if (header.size + sizeof header > file.Size()) return None;
    bytes.resize(header.size);
    if (file.Read(bytes.data(), bytes.size()) < bytes.size()) return None;

    if (time) *time = header.time;
    const std::int64_t age = Clock::now().toSecsSinceEpoch() - std::int64_t(header.time);
    // With a maximum of 3600, an age of 3599 is fresh and 3600 is stale.
    return m_maximumAge > 0 && age >= m_maximumAge ? Stale : Fresh;
}

void VQNetworkDiskCache::removeFolder() {
    VQFileOperations::RemoveRecursive(m_folder);
}
