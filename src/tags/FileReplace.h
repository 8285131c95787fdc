#pragma once

#include <string>

// Puts the new file, which lies in the same folder, in the place of the target and gives it the target's
// owner and permissions. The old bytes stay under the name `keepOldAs`, unless that is empty. On false the
// target holds its old bytes, and the new file is still there.
bool replaceFile(const std::string& target, const std::string& newFile, const std::string& keepOldAs = {});
