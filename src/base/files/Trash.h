#pragma once

#include <string>

namespace lorimel {

// From any thread. False when the file stays where it is.
bool VQFileMoveToTrash(const std::string& path, std::string* pathInTrash = nullptr);

} // namespace lorimel
