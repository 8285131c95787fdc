#pragma once

#include <string_view>

#include "core/FileInfo.h"

enum VQVolumeKind : unsigned {
    VQVolumeKindReadOnly = 1,
    VQVolumeKindEjectable = 2,
};

enum VQFolderProbe : unsigned {
    VQFolderProbeFile = 1,    // makes a file in the folder and removes it
    VQFolderProbeContent = 2, // writes into that file and reads it back
    VQFolderProbeFolder = 4,  // makes a folder in it and removes it
};

namespace VQFileSystem {

// Asks the permissions, then tries what the probes name.
bool TestFolderWritable(std::string_view folder, unsigned probes = 0);

// Tries to list a folder; asks the permissions of a file.
bool TestPathReadable(std::string_view path);

// True when the volume that holds the path is of every kind in the mask.
bool IsOnVolumeKind(std::string_view path, unsigned kinds);

// On a volume that is read-only and can be ejected, such as a disc.
bool IsOnRemovableVolume(std::string_view path);

} // namespace VQFileSystem

// A disc or another removable medium that cannot be written. One system call for any other path.
bool VQPathIsOnReadOnlyVolume(std::string_view path);
