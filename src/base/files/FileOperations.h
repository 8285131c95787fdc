#pragma once

#include <string>
#include <string_view>

namespace lorimel {

namespace VQFileOperations {

bool RemoveFile(std::string_view path);

// Makes the missing folders above it too. True when the folder exists afterwards.
bool MakeDirectories(std::string_view path);

// Removes a folder with everything in it. Links are removed, never followed; a path that is no folder stays.
// True when all of it is gone; otherwise as much as possible is.
bool RemoveRecursive(std::string_view folder);

} // namespace VQFileOperations

enum CommonFolderFlags : unsigned {
    PathCommonFolderUnchecked = 1, // nothing needs to exist
    PathCommonFolderOfFolder = 2,  // the path is known to be a folder
};

// Shortens `base` to the folder that holds both it and the path. An empty base takes the folder of the path.
void VQPathCommonFolder(std::string& base, std::string_view path, unsigned flags = 0);

} // namespace lorimel
