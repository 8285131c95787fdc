/*
 * Turns the bytes of a picture into pixels, with limits on what one file may cost. The first bytes
 * send it either to PictureCodec or to the one Qt reader that is named for its format. Before Qt
 * decodes, the claimed size and the number of scans are held against the length of the file. A
 * PictureMemory spans the whole reading and takes its share of a semaphore that all threads have
 * in common.
 */
#include "pictures/PictureReader.h"

#include <QSemaphore>
#include <QtEndian>
#include <algorithm>

#include "filetypes/ContentSignature.h"
#include "pictures/Images.h"
#include "pictures/PictureCodec.h"
#include "platform/MainQueue.h"

namespace lorimel {

namespace {

constexpr qint64 megapixel = 1 << 20;
constexpr int mostMegapixels = 128; // of one picture, and of all that are read at the same time
// 8 bytes for each pixel of the largest picture, which makes 1024 MB.
constexpr int mostMegabytes = 8 * mostMegapixels;

// Widened before it is multiplied: 65535 x 65535 does not fit into an int.
qint64 pixelsOf(const QSize& size) {
    return qint64(size.width()) * size.height();
}

// A few bytes can claim a huge picture. No real one packs so many pixels into a byte.
qint64 mostPixelsIn(const QByteArray& file) {
    // Up to 32 KB a file may have 16 megapixels, one of 100 KB may have 50, and from 256 KB on the
    // limit is 128.
    constexpr qint64 always = 16 * megapixel, inByte = 512;
    return std::clamp(inByte * file.size(), always, mostMegapixels * megapixel);
}

std::string_view viewOf(const QByteArray& bytes) {
    return {bytes.constData(), size_t(bytes.size())};
}

// "png" for "image/png".
QByteArray formatOf(const QByteArray& file) {
    // Without a slash, find gives npos, and npos + 1 is 0: the whole text is kept, and an empty
    // one stays empty.
    const std::string type = VQImageMimeType(VQFileFormatMagickTypeOfData(viewOf(file)));
    return QByteArray::fromStdString(type.substr(type.find('/') + 1));
}

// All pixels are worked through in each scan, and a scan takes a few bytes. Photographs have about ten.
bool hasTooManyScans(const QByteArray& file) {
    constexpr int mostScans = 100;
    constexpr uchar startOfScan = 0xDA, endOfPicture = 0xD9;
    const auto* bytes = reinterpret_cast<const uchar*>(file.constData());
    if (!file.startsWith("\xFF\xD8")) return false;
    int scans = 0;
    for (qsizetype at = 2; at + 4 <= file.size() && scans <= mostScans;) {
        const uchar marker = bytes[at] == 0xFF ? bytes[at + 1] : 0;
        if (marker == endOfPicture) break;
        scans += marker == startOfScan;
        // The length counts its own two bytes but not the marker, hence 2 more. Segments are
        // jumped over whole, so the scans of a thumbnail inside one do not count. Between them it
        // goes byte by byte, as restart markers and compressed data have no length.
        const bool hasLength = marker >= 0xC0 && marker != 0xFF && (marker < 0xD0 || marker > 0xD7);
        at += hasLength ? 2 + qFromBigEndian<quint16>(bytes + at + 2) : 1;
    }
    return scans > mostScans;
}

// Where it stands in every usual file. Every song that is opened asks for it, and a PictureReader
// takes longer for that than all tags.
QSize sizeOfJpeg(std::string_view bytes) {
    constexpr std::size_t headLength = 9;
    if (!bytes.starts_with("\xFF\xD8")) return {};
    for (std::size_t at = 2; at + headLength <= bytes.size();) {
        const auto* segment = reinterpret_cast<const uchar*>(bytes.data()) + at;
        const uchar marker = segment[1];
        if (segment[0] != 0xFF || marker < 0xC0 || marker == 0xFF) break;
        // C4, C8 and CC lie among the frame markers but start no frame. In a frame the height
        // stands before the width.
        const bool isFrame = marker <= 0xCF && marker != 0xC4 && marker != 0xC8 && marker != 0xCC;
        if (isFrame) return {qFromBigEndian<quint16>(segment + 7), qFromBigEndian<quint16>(segment + 5)};
        at += 2 + qFromBigEndian<quint16>(segment + 2);
    }
    return {};
}

QSemaphore& freeMegapixels() {
    // Never deleted, so a thread that still reads while the program ends finds it.
    static auto* const semaphore = new QSemaphore(mostMegapixels);
    return *semaphore;
}

thread_local int picturesOfThread = 0;

} // namespace

PictureReader::PictureReader(QByteArray file)
    : m_file(std::move(file)), m_buffer(&m_file), m_isForCodec(isForPictureCodec(viewOf(m_file))) {
    m_buffer.open(QIODevice::ReadOnly);
    m_reader.setDevice(&m_buffer);
    // Without this Qt would try its other plug-ins when the named one does not fit.
    m_reader.setAutoDetectImageFormat(false);
    if (!m_isForCodec) m_reader.setFormat(formatOf(m_file));
}

bool PictureReader::isPicture() const {
    return m_isForCodec || m_reader.canRead();
}

QImage PictureReader::read(const QSize& size) {
    const PictureMemory memory(this->size());
    if (m_isForCodec) {
        return VQNSImageResize(decodePicture(viewOf(m_file), mostPixelsIn(m_file)), size.width(),
                               size.height());
    }
    // Asked before anything is decoded, as both need no more than the bytes.
    if (pixelsOf(this->size()) > mostPixelsIn(m_file) || hasTooManyScans(m_file)) return {};
    // The limit holds for every QImageReader of the process, so it is set once, at the first
    // reading.
    [[maybe_unused]] static const bool isLimitSet = [] {
        QImageReader::setAllocationLimit(mostMegabytes);
        return true;
    }();
    m_reader.setAutoTransform(true);
    const bool isIndexed = hasPalette(m_reader.imageFormat());
    // Qt scales before it turns the picture upright, so this is the size as stored. An invalid one
    // means no scaling.
    if (!isIndexed) m_reader.setScaledSize(size);
    const QImage image = m_reader.read();
    return isIndexed ? VQNSImageResize(image, size.width(), size.height()) : image;
}

QSize VQImageSizeFromData(std::string_view bytes) {
    if (const QSize size = sizeOfJpeg(bytes); !size.isEmpty()) return size;
    // The array borrows the bytes without a copy. That is enough, because the reader is gone at
    // the end of this statement.
    return PictureReader(QByteArray::fromRawData(bytes.data(), qsizetype(bytes.size()))).size();
}

PictureMemory::PictureMemory(const QSize& size) {
    // Counted in either case, since the destructor always counts down. A thread that waited for
    // more while it holds some could wait forever.
    if (picturesOfThread++ > 0 || MainQueue::isMain()) return;
    const qint64 megapixels = size.isEmpty() ? mostMegapixels : pixelsOf(size) / megapixel;
    // Rounded down: 4000 x 3000 takes 11, and 1000 x 1000 takes 0 and never waits. More than the
    // semaphore has would never be granted, hence the minimum.
    m_taken = int(std::min<qint64>(megapixels, mostMegapixels));
    freeMegapixels().acquire(m_taken);
}

PictureMemory::~PictureMemory() {
    // The count belongs to the thread, so the object must end on the thread that made it.
    --picturesOfThread;
    freeMegapixels().release(m_taken);
}

} // namespace lorimel
