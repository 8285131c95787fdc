#include "files/ChangedDisks.h"

#include <fcntl.h>
#include <unistd.h>

#include <algorithm>

namespace lorimel {

// Through the folder: a song that is open here could not be had alone. Some folders cannot be read.
void ChangedDisks::add(const FilePlace& place, std::uint64_t device) {
    std::shared_ptr<VQFileHandle>& known = m_files[device];
    if (!known) known = std::make_shared<VQFileHandle>(openat(place.folder(), ".", O_RDONLY | O_CLOEXEC));
    if (!known->isopen()) *known = place.open(O_RDONLY);
}

bool ChangedDisks::sync() const {
    return std::ranges::all_of(m_files,
                               [](const auto& disk) { return syncfs(disk.second->descriptor()) == 0; });
}

} // namespace lorimel
