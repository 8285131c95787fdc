#include "files/ChangedDisks.h"

#include <fcntl.h>
#include <unistd.h>

namespace lorimel {

// Through the folder: a song that is open here could not be had alone. Some folders cannot be read.
void ChangedDisks::add(const FilePlace& place, std::uint64_t device) {
    std::shared_ptr<VQFileHandle>& known = m_files[device];
    if (!known) known = std::make_shared<VQFileHandle>(openat(place.folder(), ".", O_RDONLY | O_CLOEXEC));
    if (!known->isopen()) *known = place.open(O_RDONLY);
}

std::set<std::uint64_t> ChangedDisks::sync() const {
    std::set<std::uint64_t> refused;
    for (const auto& [device, file] : m_files)
        if (syncfs(file->descriptor()) != 0) refused.insert(device);
    return refused;
}

} // namespace lorimel
