/*
 * Loads, scales, encodes and saves pictures for the rest of the program. Files come in as bytes
 * and are decoded by PictureReader; on the way out, encode turns an image into file bytes, and
 * VQNSImageSaveToFolder writes finished JPEG bytes under a free name. Failure shows as an empty
 * result instead of an exception of its own, and no function here keeps state.
 */
#include "pictures/Images.h"

#include <QBuffer>
#include <QImageWriter>
#include <QPainter>
#include <algorithm>
#include <iterator>

#include "files/FileInfo.h"
#include "files/Path.h"
#include "files/WriteWholeFile.h"
#include "pictures/PictureReader.h"

namespace lorimel {

namespace {

constexpr std::string_view readableExtensions[] = {".jpg",  ".jpeg", ".png", ".gif", ".bmp", ".tif",
                                                   ".tiff", ".jp2",  ".jpx", ".jpf", ".j2k", ".exr"};

constexpr int jpegQuality = 92;
constexpr int dotsPerMeter = 2835; // 72 dots per inch
// 268435456 bytes, or 256 MiB.
constexpr std::uint64_t largestFile = 256 << 20;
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

// With a palette, Qt would shrink it to the same few colours, and one of two colours to black and white.
QImage withoutPalette(const QImage& image) {
    if (!hasPalette(image.format())) return image;
    return image.convertToFormat(image.hasAlphaChannel() ? QImage::Format_ARGB32 : QImage::Format_RGB32);
}

// Puts white behind transparent parts for the formats that encode writes without transparency. The
// painter is a temporary, so it has finished with the image before that is returned.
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
    // A failed write may leave some bytes in data, so they are dropped and empty stays the one
    // sign of failure.
    return writer.write(losesTransparency ? onWhite(image) : image) ? data : QByteArray();
}

// The first try has no suffix and the second is "(copy 2)", so the number counts the files of that
// name. After 1024 taken names the answer is empty, which bounds the search.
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
    return loadImageFile(VQFileHandle(path));
}

QByteArray loadImageFile(VQFileHandle file) {
    const std::uint64_t size = file.Size();
    // Checked before the buffer is allocated, so that a huge file costs no memory.
    if (size > largestFile) return {};
    QByteArray bytes(qsizetype(size), Qt::Uninitialized);
    // The buffer starts uninitialised; cutting it to the count that was read keeps stray memory
    // out of the result.
    bytes.truncate(qsizetype(file.Read(bytes.data(), size)));
    return bytes;
}

QImage VQNSImageCreateWithData(const QByteArray& data) {
    return PictureReader(data).read();
}

QImage VQNSImageResetDPI(QImage image) {
    // Setting a value on a shared image makes Qt copy its pixels and give it a new cacheKey, which
    // Picture::operator== compares. An image that already fits is therefore returned untouched.
    if (image.devicePixelRatio() == 1 && image.dotsPerMeterX() == dotsPerMeter &&
        image.dotsPerMeterY() == dotsPerMeter)
        return image; // still shares its pixels
    image.setDevicePixelRatio(1);
    image.setDotsPerMeterX(dotsPerMeter);
    image.setDotsPerMeterY(dotsPerMeter);
    return image;
}

bool hasPalette(QImage::Format format) {
    return format == QImage::Format_Mono || format == QImage::Format_MonoLSB ||
           format == QImage::Format_Indexed8;
}

QImage VQNSImageResize(const QImage& image, int width, int height) {
    // A size without area leaves the picture as it is. Proportions are not kept here; the caller
    // works them out, as Picture::image does.
    if (width < 1 || height < 1) return image;
    return withoutPalette(image).scaled(width, height, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
}

QByteArray VQNSImageRepresentation(const QImage& image, BitmapType type, BitmapType fallback) {
    const QByteArray data = encode(image, type);
    // The default fallback, BitmapNone, has no format name, so encode answers it with empty bytes.
    return data.isEmpty() ? encode(image, fallback) : data;
}

std::string VQNSImageSaveToFolder(const QByteArray& jpeg, const std::string& folder) {
    if (jpeg.isEmpty() || !VQFileSystem::FolderExists(folder)) return {};
    std::string path = freePath(folder, "artwork", ".jpg");
    const bool isSaved = !path.empty() && writeFileAtOnce(path, {jpeg.constData(), size_t(jpeg.size())});
    return isSaved ? path : std::string();
}

} // namespace lorimel
