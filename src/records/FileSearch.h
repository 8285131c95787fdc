#pragma once

#include "records/VQTagLibRecordArrayController.h"

// The files among opened items: those in folders and playlists, and behind shortcuts and CUE sheets.
struct VQTagLibFoundFiles {
    std::vector<std::string> supported;
    int unsupported = 0;
    QSet<QString> supportedExtensions, unsupportedExtensions;
    bool isOnePlaylist = false; // its order counts
    bool accessRefused = false; // something could not be read
};

// Empty when the search was stopped.
VQTagLibFoundFiles VQTagLibFindFiles(const std::vector<std::string>& items,
                                     const VQTagLibRecordArrayController::AddBlocks& blocks);
