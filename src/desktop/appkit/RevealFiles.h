#pragma once

#include <string>
#include <vector>

namespace lorimel {

// Shows files in the file manager: the five folders with most of them, and last the folder of `lastFile`,
// which so comes to the front. Files that no longer exist are passed over.
void VQNSWorkspaceRevealFiles(const std::vector<std::string>& files, const std::string& lastFile);

} // namespace lorimel
