/*
 * Stores a block as its unpacked size, its packed size and the zlib data. qCompress's own size
 * prefix is cut off in writing and rebuilt from the first number in reading. A packed size of 0
 * means that the bytes follow uncompressed.
 */
#include "text/CompressedBlock.h"

#include <QtEndian>

namespace lorimel {

namespace {

constexpr int sizeLength = 4; // what qCompress puts in front
constexpr quint32 largestBlock = (1 << 28) - 1;
constexpr quint32 greatestExpansion = 1032; // no zlib stream grows more when it is unpacked

QByteArray unpacked(quint32 size, const QByteArray& packed) {
    // Refuses an impossible size before qUncompress reserves memory for it: 10320 bytes need at
    // least 10 packed ones.
    if (size / greatestExpansion > quint32(packed.size())) return {};
    QByteArray block(sizeLength, '\0');
    qToBigEndian(size, block.data());
    return qUncompress(block + packed);
}

} // namespace

bool writeCompressed(QDataStream& stream, const QByteArray& bytes) {
    if (bytes.size() > largestBlock) return false;
    QByteArray packed = qCompress(bytes).sliced(sizeLength);
    if (packed.size() >= largestBlock) return false;
    stream << quint32(bytes.size()) << quint32(packed.size());
    return stream.writeRawData(packed.constData(), int(packed.size())) == packed.size();
}

std::optional<QByteArray> readCompressed(QDataStream& stream) {
    if (stream.atEnd()) return QByteArray();
    quint32 size = 0, packedSize = 0;
    stream >> size >> packedSize;
    const bool isPacked = packedSize > 0;
    const quint32 length = isPacked ? packedSize : size;
    // The length is checked against what is left before anything of that length is read.
    if (stream.status() != QDataStream::Ok || size > largestBlock ||
        length > stream.device()->bytesAvailable())
        return std::nullopt;
    const QByteArray stored = stream.device()->read(length);
    if (!isPacked) return stored;
    QByteArray bytes = unpacked(size, stored);
    // qUncompress returns an empty array on failure, which is an error only if bytes were
    // announced.
    return bytes.isEmpty() && size > 0 ? std::nullopt : std::optional(bytes);
}

} // namespace lorimel
