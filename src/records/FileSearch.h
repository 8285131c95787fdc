#pragma once

#include "records/VQTagLibRecordArrayController.h"

// The files among opened items: those in folders and playlists, and behind shortcuts and CUE sheets.
struct VQTagLibFoundFiles {
    std::vector<std::string> supported, unsupported, nonMedia, playlists, failed;
    QSet<QString> supportedExtensions, unsupportedExtensions;
    bool isOnePlaylist = false; // its order counts
    bool accessRefused = false; // some folders were left out
};

// Empty when the search was stopped.
VQTagLibFoundFiles VQTagLibFindFiles(const std::vector<std::string>& items,
                                     const VQTagLibRecordArrayController::AddBlocks& blocks);
