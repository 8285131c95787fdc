#include "pictures/Images.h"

#include <QBuffer>
#include <QFile>
#include <QImageReader>
#include <QImageWriter>
#include <QPainter>
#include <algorithm>
#include <iterator>

#include "files/FileInfo.h"
#include "files/FileOperations.h"
#include "files/FileReplace.h"
#include "files/Path.h"
#include "pictures/PictureCodec.h"

namespace lorimel {

namespace {

constexpr std::string_view readableExtensions[] = {".jpg",  ".jpeg", ".png", ".gif", ".bmp", ".tif",
                                                   ".tiff", ".jp2",  ".jpx", ".jpf", ".j2k", ".exr"};

constexpr int jpegQuality = 92;
constexpr int dotsPerMeter = 2835; // 72 dots per inch
constexpr int largestPictureMB = 1024;
constexpr qint64 largestFile = 256 << 20;
constexpr int copyNumberLimit = 1024;

const char* formatName(BitmapType type) {
    switch (type) {
        case BitmapBMP:
            return "bmp";
        case BitmapJPEG:
            return "jpeg";
        case BitmapPNG:
            return "png";
        case BitmapNone:
            break;
    }
    return nullptr;
}

bool isIndexed(QImage::Format format) {
    return format == QImage::Format_Mono || format == QImage::Format_MonoLSB ||
           format == QImage::Format_Indexed8;
}

QImage readPicture(QByteArray data, const QSize& size) {
    [[maybe_unused]] static const bool isLimitSet = [] {
        QImageReader::setAllocationLimit(largestPictureMB);
        return true;
    }();
    QBuffer buffer(&data);
    buffer.open(QIODevice::ReadOnly);
    QImageReader reader(&buffer);
    reader.setAutoTransform(true);
    const bool hasPalette = isIndexed(reader.imageFormat());
    if (!hasPalette) reader.setScaledSize(size);
    const QImage image = reader.read();
    return hasPalette ? VQNSImageResize(image, size.width(), size.height()) : image;
}

// With a palette, Qt would shrink it to the same few colours, and one of two colours to black and white.
QImage withoutPalette(const QImage& image) {
    if (!isIndexed(image.format())) return image;
    return image.convertToFormat(image.hasAlphaChannel() ? QImage::Format_ARGB32 : QImage::Format_RGB32);
}

QImage onWhite(const QImage& image) {
    QImage opaque(image.size(), QImage::Format_RGB32);
    opaque.fill(Qt::white);
    QPainter(&opaque).drawImage(opaque.rect(), image);
    return opaque;
}

QByteArray encode(const QImage& image, BitmapType type) {
    const char* format = formatName(type);
    if (!format || image.isNull()) return {};
    QByteArray data;
    QBuffer buffer(&data);
    buffer.open(QIODevice::WriteOnly);
    QImageWriter writer(&buffer, format);
    if (type == BitmapJPEG) writer.setQuality(jpegQuality);
    const bool losesTransparency = type != BitmapPNG && image.hasAlphaChannel();
    return writer.write(losesTransparency ? onWhite(image) : image) ? data : QByteArray();
}

std::string freePath(const std::string& folder, const std::string& name, const std::string& extension) {
    for (int copy = 1; copy <= copyNumberLimit; ++copy) {
        const std::string suffix = copy == 1 ? "" : " (copy " + std::to_string(copy) + ")";
        std::string path = VQPathJoin::JoinEntry(folder, name + suffix + extension);
        if (!VQFileSystem::PathExists(path)) return path;
    }
    return {};
}

} // namespace

bool VQNSImageCanInitWithPath(std::string_view path) {
    return std::ranges::find(readableExtensions, VQFileExt::GetLowerExtension(path)) !=
               std::end(readableExtensions) &&
           VQFileInfo::IsFile(path);
}

QByteArray loadImageFile(const std::string& path) {
    QFile file(QFile::decodeName(path.c_str()));
    return file.open(QFile::ReadOnly) && file.size() <= largestFile ? file.readAll() : QByteArray();
}

QImage VQNSImageCreateWithPath(const std::string& path) {
    return VQNSImageCreateWithData(loadImageFile(path));
}

QImage VQNSImageCreateWithData(const QByteArray& data) {
    return VQNSImageCreateWithBuffer(data.constData(), size_t(data.size()));
}

QImage VQNSImageCreateWithBuffer(const void* bytes, size_t length) {
    if (!bytes || length == 0) return {};
    const QByteArray data = QByteArray::fromRawData(static_cast<const char*>(bytes), qsizetype(length));
    const QImage image = readPicture(data, {});
    return image.isNull() ? decodePicture({data.constData(), length}) : image;
}

QImage createImageOfSize(const QByteArray& data, const QSize& size) {
    return readPicture(data, size);
}

QImage VQNSImageCreateWithSize(const std::function<void(QPainter&)>& draw, int width, int height) {
    if (!draw || width < 1 || height < 1) return {};
    QImage image(width, height, QImage::Format_ARGB32_Premultiplied);
    if (image.isNull()) return {};
    image.fill(Qt::transparent);
    QPainter painter(&image);
    draw(painter);
    return image;
}

bool VQNSImageIsValid(const QImage& image) {
    return !image.isNull();
}

QImage VQNSImageResetDPI(QImage image) {
    if (image.devicePixelRatio() == 1 && image.dotsPerMeterX() == dotsPerMeter &&
        image.dotsPerMeterY() == dotsPerMeter)
        return image; // still shares its pixels
    image.setDevicePixelRatio(1);
    image.setDotsPerMeterX(dotsPerMeter);
    image.setDotsPerMeterY(dotsPerMeter);
    return image;
}

QImage VQNSImageResize(const QImage& image, int width, int height) {
    if (width < 1 || height < 1) return image;
    return withoutPalette(image).scaled(width, height, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
}

QImage VQNSImageResizeLimit(const QImage& image, int limit) {
    if (image.isNull() || (image.width() < limit && image.height() < limit)) return image;
    const int longSide = std::max(image.width(), image.height());
    const auto scaled = [&](int side) { return std::max<int>(1, int(qint64(side) * limit / longSide)); };
    return VQNSImageResize(image, scaled(image.width()), scaled(image.height()));
}

QByteArray VQNSImageRepresentation(const QImage& image, BitmapType type, BitmapType fallback) {
    const QByteArray data = encode(image, type);
    return data.isEmpty() ? encode(image, fallback) : data;
}

bool VQNSImageSaveToFile(const QImage& image, const std::string& path, BitmapType type) {
    const QByteArray data = VQNSImageRepresentation(image, type);
    return !path.empty() && !data.isEmpty() && VQFileWriteData(path, {data.constData(), size_t(data.size())});
}

std::string VQNSImageSaveToFolder(const QByteArray& jpeg, const std::string& folder) {
    if (jpeg.isEmpty() || !VQFileSystem::FolderExists(folder)) return {};
    std::string path = freePath(folder, "artwork", ".jpg");
    const bool isSaved = !path.empty() && writeFileAtOnce(path, {jpeg.constData(), size_t(jpeg.size())});
    return isSaved ? path : std::string();
}

} // namespace lorimel
