#include "files/ChangedDisks.h"

#include <fcntl.h>
#include <unistd.h>

#include <cerrno>

namespace lorimel {

// Through the folder: a song that is open here could not be had alone. Some folders cannot be read.
void ChangedDisks::add(const FilePlace& place, std::uint64_t device) {
    std::shared_ptr<VQFileHandle>& known = m_files[device];
    if (!known) known = std::make_shared<VQFileHandle>(openat(place.folder(), ".", O_RDONLY | O_CLOEXEC));
    if (!known->isopen()) *known = place.open(O_RDONLY);
}

// A disk that was pulled out takes everything at once, but no single file. Not every folder can be asked.
std::set<std::uint64_t> ChangedDisks::sync() const {
    std::set<std::uint64_t> refused;
    for (const auto& [device, file] : m_files) {
        const int descriptor = file->descriptor();
        if (syncfs(descriptor) != 0 || (fsync(descriptor) != 0 && errno != EINVAL)) refused.insert(device);
    }
    return refused;
}

} // namespace lorimel
