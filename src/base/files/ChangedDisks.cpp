#include "files/ChangedDisks.h"

#include <unistd.h>

#include <algorithm>
#include <string>

namespace lorimel {

// Opened anew, since a copy would share the lock of the file.
void ChangedDisks::add(const FileStamp& stamp, const VQFileHandle& file) {
    std::shared_ptr<VQFileHandle>& known = m_files[stamp.device];
    if (!known) known = std::make_shared<VQFileHandle>("/proc/self/fd/" + std::to_string(file.descriptor()));
}

bool ChangedDisks::sync() const {
    return std::ranges::all_of(m_files,
                               [](const auto& disk) { return syncfs(disk.second->descriptor()) == 0; });
}

} // namespace lorimel
