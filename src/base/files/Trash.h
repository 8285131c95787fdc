#pragma once

#include <string>

namespace lorimel {

// From any thread. False when the file stays where it is, as it does when a link is in its path.
bool VQFileMoveToTrash(const std::string& path, std::string* pathInTrash = nullptr);

} // namespace lorimel
