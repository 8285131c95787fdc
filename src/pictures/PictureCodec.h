#pragma once

#include <QImage>
#include <string_view>

// Reads the pictures that Qt has no reader for: TIFF, JPEG 2000, OpenEXR and WebP. Null for anything else.
QImage VQPictureDecode(std::string_view bytes);
