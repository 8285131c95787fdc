#pragma once

#include <QByteArray>
#include <QImage>
#include <string>
#include <string_view>

#include "files/FileHandle.h"

namespace lorimel {

// Pictures as they come from files, the network and the clipboard, and go back there. A null image stands for
// none. Everything here may be called from any thread.

enum BitmapType { BitmapNone = -1, BitmapBMP = 1, BitmapJPEG = 3, BitmapPNG = 4 };

// Whether the path names an existing file with the extension of a picture that can be read.
bool VQNSImageCanInitWithPath(std::string_view path);

// The bytes of a file; none when it is too large to be a picture, or a pipe, a device and the like.
QByteArray loadImageFile(VQFileHandle file);
QByteArray loadImageFile(const std::string& path);

QImage VQNSImageCreateWithData(const QByteArray& data);

// The same picture at 72 dots per inch, one pixel to a point.
QImage VQNSImageResetDPI(QImage image);

bool hasPalette(QImage::Format format);

QImage VQNSImageResize(const QImage& image, int width, int height);

// The picture as a file of the type or, when that cannot be, of the fallback type; empty when neither can.
QByteArray VQNSImageRepresentation(const QImage& image, BitmapType type, BitmapType fallback = BitmapNone);

// Saves the bytes of a JPEG file as "artwork.jpg" or, when that exists, as "artwork (copy 2).jpg" and so on;
// answers the path, or an empty text when nothing was saved.
std::string VQNSImageSaveToFolder(const QByteArray& jpeg, const std::string& folder);

} // namespace lorimel
