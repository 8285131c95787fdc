#pragma once

#include <QImage>
#include <functional>
#include <string>

#include "pictures/Images.h"

class QPainter;

namespace lorimel {

QImage VQNSImageCreateWithPath(const std::string& path);
QImage VQNSImageCreateWithBuffer(const void* bytes, size_t length);

// A picture that `draw` paints on a transparent ground.
QImage VQNSImageCreateWithSize(const std::function<void(QPainter&)>& draw, int width, int height);

// At least one pixel wide and high.
bool VQNSImageIsValid(const QImage& image);

// Makes the longer side as long as the limit, unless both are shorter.
QImage VQNSImageResizeLimit(const QImage& image, int limit);

bool VQNSImageSaveToFile(const QImage& image, const std::string& path, BitmapType type);

} // namespace lorimel
