#pragma once

#include <QByteArray>
#include <string>

#include "tags/Artwork.h"

namespace lorimel {

// The first picture inside a media file, or the file itself when it is a picture. False, and no bytes, when
// there is none.
bool VQTagLibReadArtwork(const std::string& path, QByteArray& picture,
                         VQTagLibPropertyImageAttributes* attributes = nullptr);

// Strips every tag. On false the file is as it was.
bool VQTagLibRemoveAllTags(const std::string& path);

} // namespace lorimel
