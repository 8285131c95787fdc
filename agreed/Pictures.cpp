/*
 * Loads, draws, scales and saves pictures, answering with a null QImage or false on failure. Paths
 * and buffers both end in VQNSImageCreateWithData, and saving encodes the picture in memory before
 * a file is written.
 */
#include "agreed/Pictures.h"

#include "agreed/Files.h"

#include <QPainter>
#include <algorithm>

#include "files/FileOperations.h"

namespace lorimel {

QImage VQNSImageCreateWithPath(const std::string& path) {
    return VQNSImageCreateWithData(loadImageFile(path));
}

QImage VQNSImageCreateWithBuffer(const void* bytes, size_t length) {
    return bytes ? VQNSImageCreateWithData({static_cast<const char*>(bytes), qsizetype(length)}) : QImage();
}

QImage VQNSImageCreateWithSize(const std::function<void(QPainter&)>& draw, int width, int height) {
    if (!draw || width < 1 || height < 1) return {};
    QImage image(width, height, QImage::Format_ARGB32_Premultiplied);
    // Null when the memory cannot be had. A new QImage has undefined pixels, hence the fill before
    // painting.
    if (image.isNull()) return {};
    image.fill(Qt::transparent);
    QPainter painter(&image);
    draw(painter);
    return image;
}

bool VQNSImageIsValid(const QImage& image) {
    return !image.isNull();
}

QImage VQNSImageResizeLimit(const QImage& image, int limit) {
    if (image.isNull() || (image.width() < limit && image.height() < limit)) return image;
    const int longSide = std::max(image.width(), image.height());
    // With a limit of 1000, 4000 by 3000 becomes 1000 by 750. The product is taken in 64 bits
    // against overflow, and the minimum of 1 keeps a thin picture from vanishing: 5000 by 2 with
    // limit 100 becomes 100 by 1.
    const auto scaled = [&](int side) { return std::max<int>(1, int(qint64(side) * limit / longSide)); };
    return VQNSImageResize(image, scaled(image.width()), scaled(image.height()));
}

bool VQNSImageSaveToFile(const QImage& image, const std::string& path, BitmapType type) {
    const QByteArray data = VQNSImageRepresentation(image, type);
    return !path.empty() && !data.isEmpty() && VQFileWriteData(path, {data.constData(), size_t(data.size())});
}

} // namespace lorimel
