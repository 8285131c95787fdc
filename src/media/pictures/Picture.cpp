/*
 * Holds a picture either as the bytes of its file or as decoded pixels, and decodes, scales or
 * encodes it on demand. ofFile takes over bytes of a known image type, read also checks that they
 * decode, and packed turns pixels or oversized files into a compact file.
 */
#include "pictures/Picture.h"

#include <algorithm>

#include "filetypes/ContentSignature.h"
#include "pictures/PictureReader.h"

namespace lorimel {

namespace {

std::string_view nameOfType(BitmapType type) {
    return type == BitmapPNG ? "image/png" : type == BitmapBMP ? "image/bmp" : "image/jpeg";
}

} // namespace

Picture::Picture(const QImage& pixels)
    : m_pixels(VQNSImageResetDPI(pixels)), m_size(pixels.isNull() ? QSize() : pixels.size()) {}

Picture Picture::ofFile(const QByteArray& file) {
    Picture picture;
    picture.m_file = file;
    if (picture.mimeType().empty()) return {};
    const PictureReader reader(file);
    picture.m_size = reader.size();
    // This bit is set in every Qt transformation with a quarter turn, 270 degrees included. A
    // stored size of 4000 x 3000 then shows as 3000 x 4000.
    picture.m_isOnItsSide = reader.transformation() & QImageIOHandler::TransformationRotate90;
    if (picture.m_isOnItsSide) picture.m_size.transpose();
    return picture.isNull() ? Picture() : picture;
}

Picture Picture::read(const QByteArray& file) {
    constexpr QSize small(16, 16);
    const Picture picture = ofFile(file);
    if (picture.isNull() || PictureReader(file).transformation() != QImageIOHandler::TransformationNone) {
        const PictureMemory memory(picture.size());
        return Picture(VQNSImageCreateWithData(file)).packed();
    }
    // A tiny decode proves that the file is readable beyond its header.
    return picture.image(small).isNull() ? Picture() : picture;
}

std::string Picture::mimeType() const {
    return VQImageMimeType(VQFileFormatMagickTypeOfData({m_file.constData(), size_t(m_file.size())}));
}

QImage Picture::image(const QSize& area, Qt::AspectRatioMode mode) const {
    if (isNull()) return {};
    // Never enlarges, and keeps each side at one pixel or more: 1000 x 10 fitted into 50 x 50
    // gives 50 x 0, raised to 50 x 1.
    const QSize size = m_size.scaled(area, mode).expandedTo({1, 1}).boundedTo(m_size);
    // The reader takes sizes as stored, before the turn.
    if (!m_file.isEmpty()) return PictureReader(m_file).read(m_isOnItsSide ? size.transposed() : size);
    return size == m_size ? m_pixels : VQNSImageResize(m_pixels, size.width(), size.height());
}

QByteArray Picture::fileOfType(BitmapType type) const {
    if (mimeType() == nameOfType(type)) return m_file;
    const PictureMemory memory(m_size);
    return VQNSImageRepresentation(image(), type);
}

Picture Picture::packed(int longestSide) const {
    const bool isTooLarge = std::max(m_size.width(), m_size.height()) > longestSide;
    if (isNull() || (!isTooLarge && !m_file.isEmpty())) return *this;
    const PictureMemory memory(m_size);
    // Transparency calls for PNG; other pictures become JPEG, with PNG as fallback.
    const QImage pixels = image({longestSide, longestSide});
    return ofFile(
        VQNSImageRepresentation(pixels, pixels.hasAlphaChannel() ? BitmapPNG : BitmapJPEG, BitmapPNG));
}

// Equal cache keys mean shared pixels, so two separately decoded copies of one picture differ.
bool Picture::operator==(const Picture& other) const {
    return m_size == other.m_size && m_pixels.cacheKey() == other.m_pixels.cacheKey() &&
           m_file == other.m_file;
}

} // namespace lorimel
