#pragma once

#include <string>

#include "tags/Artwork.h"

namespace lorimel {

class VQBuffer;

// The first picture inside a media file, or the file itself when it is a picture. False, and an empty buffer,
// when there is none.
bool VQTagLibReadArtwork(const std::string& path, VQBuffer& buffer,
                         VQTagLibPropertyImageAttributes* attributes = nullptr);

// Strips every tag. On false the file is as it was.
bool VQTagLibRemoveAllTags(const std::string& path);

} // namespace lorimel
