#pragma once

#include <string>
#include <vector>

#include "jobs/ProcessInterface.h"
#include "pictures/Picture.h"

namespace lorimel {

// The cover of an album among the pictures in its folder.

// The pictures in the folder and below it, the nearest first. Folders below that hold songs of their own are
// left out.
std::vector<std::string> VQTagLibImportLocalArtworkList(VQProcessInterface& process,
                                                        const std::string& folder);
// The one whose name promises most; empty for an empty list.
std::string VQTagLibImportLocalArtworkPick(const std::vector<std::string>& pictures);

// At most 2048 pixels each way; null when there is none. A link that leads out of the folder is no picture;
// its path has none.
Picture VQTagLibImportLocalArtworkSearch(VQProcessInterface& process, const std::string& folder);
Picture VQTagLibImportArtworkImageNormalize(const Picture& picture);

// Whether two pictures show the same, though one may have been compressed since.
bool looksLikeSameArtwork(const Picture& a, const Picture& b);

} // namespace lorimel
