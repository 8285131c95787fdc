#pragma once

#include <QImage>
#include <cstdint>
#include <string_view>

namespace lorimel {

// For the pictures that Qt has no reader for: TIFF, JPEG 2000, OpenEXR and WebP. Others are null, and so are
// those with more pixels.
bool isForPictureCodec(std::string_view bytes);
QImage decodePicture(std::string_view bytes, std::int64_t mostPixels);

} // namespace lorimel
