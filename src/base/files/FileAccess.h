#pragma once

#include <string>
#include <string_view>

#include "files/FileInfo.h"

namespace lorimel {

enum VolumeKind : unsigned {
    VQVolumeKindReadOnly = 1,
    VQVolumeKindEjectable = 2,
};

namespace VQFileSystem {

// Really makes a file in the folder. Nothing of it remains.
bool TestFolderWritable(std::string_view folder);

// Tries to list a folder; asks the permissions of a file.
bool TestPathReadable(std::string_view path);

// The folder whose permissions keep the user from the path: the first one above it that cannot be entered,
// else the path itself when it is a folder that cannot be listed. Empty when there is none.
std::string FolderInTheWay(const std::string& path);

// True when the volume that holds the path is of every kind in the mask.
bool IsOnVolumeKind(std::string_view path, unsigned kinds);

// On a volume that is read-only and can be ejected, such as a disc.
bool IsOnRemovableVolume(std::string_view path);

} // namespace VQFileSystem

} // namespace lorimel
