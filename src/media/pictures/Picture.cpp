#include "pictures/Picture.h"

#include <QBuffer>
#include <QImageReader>
#include <algorithm>

#include "filetypes/ContentSignature.h"

namespace lorimel {

namespace {

std::string_view nameOfType(BitmapType type) {
    return type == BitmapPNG ? "image/png" : type == BitmapBMP ? "image/bmp" : "image/jpeg";
}

QImageIOHandler::Transformations transformationOf(QByteArray file) {
    QBuffer buffer(&file);
    return QImageReader(&buffer).transformation();
}

} // namespace

Picture::Picture(const QImage& pixels)
    : m_pixels(VQNSImageResetDPI(pixels)), m_size(pixels.isNull() ? QSize() : pixels.size()) {}

Picture Picture::ofFile(const QByteArray& file) {
    Picture picture;
    picture.m_file = file;
    if (picture.mimeType().empty()) return {};
    QBuffer buffer(&picture.m_file);
    const QImageReader reader(&buffer);
    picture.m_size = reader.size();
    picture.m_isOnItsSide = reader.transformation() & QImageIOHandler::TransformationRotate90;
    if (picture.m_isOnItsSide) picture.m_size.transpose();
    return picture.isNull() ? Picture() : picture;
}

Picture Picture::read(const QByteArray& file) {
    constexpr QSize small(16, 16);
    const Picture picture = ofFile(file);
    if (picture.isNull() || transformationOf(file) != QImageIOHandler::TransformationNone)
        return Picture(VQNSImageCreateWithData(file)).packed();
    return picture.image(small).isNull() ? Picture() : picture;
}

std::string Picture::mimeType() const {
    return VQImageMimeType(VQFileFormatMagickTypeOfData({m_file.constData(), size_t(m_file.size())}));
}

QImage Picture::image(const QSize& area, Qt::AspectRatioMode mode) const {
    if (isNull()) return {};
    const QSize size = m_size.scaled(area, mode).expandedTo({1, 1}).boundedTo(m_size);
    if (!m_file.isEmpty()) return createImageOfSize(m_file, m_isOnItsSide ? size.transposed() : size);
    return size == m_size ? m_pixels : VQNSImageResize(m_pixels, size.width(), size.height());
}

QByteArray Picture::fileOfType(BitmapType type) const {
    return mimeType() == nameOfType(type) ? m_file : VQNSImageRepresentation(image(), type);
}

Picture Picture::packed(int longestSide) const {
    const bool isTooLarge = std::max(m_size.width(), m_size.height()) > longestSide;
    if (isNull() || (!isTooLarge && !m_file.isEmpty())) return *this;
    const QImage pixels = image({longestSide, longestSide});
    return ofFile(
        VQNSImageRepresentation(pixels, pixels.hasAlphaChannel() ? BitmapPNG : BitmapJPEG, BitmapPNG));
}

bool Picture::operator==(const Picture& other) const {
    return m_size == other.m_size && m_pixels.cacheKey() == other.m_pixels.cacheKey() &&
           m_file == other.m_file;
}

} // namespace lorimel
