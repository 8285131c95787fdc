#pragma once

#include <QImage>
#include <string_view>

namespace lorimel {

// Reads the pictures that Qt has no reader for: TIFF, JPEG 2000, OpenEXR and WebP. Null for anything else.
QImage decodePicture(std::string_view bytes);

} // namespace lorimel
