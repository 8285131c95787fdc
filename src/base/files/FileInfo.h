#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace lorimel {

// Questions about one path, and single changes to it. Links are followed unless a line says otherwise. What
// cannot be asked is false or 0. An empty path names nothing.

namespace VQFileInfo {

bool IsDirectory(std::string_view path);
bool IsFile(std::string_view path);

// A locked file carries the immutable attribute of the file system.
bool IsLocked(std::string_view path);

// Looks at the folders above it as well.
bool IsLockedInPath(std::string_view path);

// Unlocks the folders above it first. Ask `IsLockedInPath` afterwards whether that was allowed.
void UnlockWithParents(std::string_view path);

} // namespace VQFileInfo

namespace VQFileSystem {

// True for a link without a target too.
bool PathExists(std::string_view path);
bool FolderExists(std::string_view path);

} // namespace VQFileSystem

bool VQPathIsSymlink(std::string_view path);
uint64_t VQFileSizeOfPath(std::string_view path);

// What the user may still write on the volume of the folder; of the root when there is no such folder.
uint64_t VQVolumeFreeSpace(std::string_view folder);

// Both change nothing when the file system or the permissions refuse. The second takes an entry of an open
// folder, as it is, and drops whatever attribute keeps it from being removed.
void VQFileSetLocked(std::string_view path, bool locked);
void VQFileClearFlags(int folderDescriptor, const char* entryName);

// True when the folder exists afterwards. The folder above it must exist.
bool VQMakeDirectory(std::string_view path);

} // namespace lorimel
