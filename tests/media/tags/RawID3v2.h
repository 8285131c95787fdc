/*
 * Builds ID3v2 tags from plain bytes and takes them apart again. Texts become contents, contents
 * become frames, and a tag puts its header before the frames and zeros behind them. Reading goes
 * the other way, from the size in the header along the frames to the content of one of them.
 */
#pragma once

#include <QByteArray>
#include <QByteArrayList>
#include <QList>
#include <utility>

namespace lorimel {

// ID3v2 tags byte by byte, for tests that must not trust the program's own reading and writing.
namespace RawID3v2 {

using Frame = std::pair<QByteArray, QByteArray>; // name and content
using Frames = QList<Frame>;

// Highest byte first, with so many bits used in each: 300 becomes 0 0 2 44 with 7 bits and 0 0 1
// 44 with 8.
inline QByteArray number(qsizetype value, int bits) {
    QByteArray bytes;
    for (int i = 3; i >= 0; --i) bytes += char(value >> (i * bits) & ((1 << bits) - 1));
    return bytes;
}

// The way version 2.3 has texts: UTF-16 with a mark, several values with a zero between them.
inline QByteArray text(const QStringList& values) {
    QByteArray bytes = "\1";
    for (const QString& value : values) {
        // Even an empty value leaves its mark of two bytes, so from the second value on the size
        // is above 1.
        if (bytes.size() > 1) bytes += QByteArray(2, '\0');
        bytes += "\xFF\xFE" + QByteArray(reinterpret_cast<const char*>(value.utf16()), value.size() * 2);
    }
    return bytes;
}

inline QByteArray latin1(const QByteArrayList& values) {
    return '\0' + values.join('\0');
}

inline QByteArray frame(int version, const QByteArray& id, const QByteArray& content,
                        const QByteArray& flags = QByteArray(2, '\0')) {
    return id + number(content.size(), version == 4 ? 7 : 8) + flags + content;
}

// The size counts frames and padding but not the ten bytes of the header.
inline QByteArray tag(int version, const QByteArray& frames, qsizetype padding = 0, char flags = 0) {
    return "ID3" + QByteArray(1, char(version)) + '\0' + flags + number(frames.size() + padding, 7) + frames +
           QByteArray(padding, '\0');
}

inline QByteArray tag(int version, const Frames& frames, qsizetype padding = 0) {
    QByteArray bytes;
    for (const auto& [id, content] : frames) bytes += frame(version, id, content);
    return tag(version, bytes, padding);
}

inline qsizetype readNumber(const QByteArray& bytes, qsizetype offset, int bits) {
    qsizetype value = 0;
    // Without uchar a byte from 0x80 on would be negative and spoil the higher bits.
    for (int i = 0; i < 4; ++i) value = value << bits | uchar(bytes[offset + i]);
    return value;
}

inline qsizetype size(const QByteArray& file) {
    return file.startsWith("ID3") ? 10 + readNumber(file, 6, 7) : 0;
}

// The file must begin with a tag, as its fourth byte is read unasked. Padding ends the search,
// because no name of a frame begins with a zero.
inline Frames frames(const QByteArray& file) {
    Frames found;
    const int bits = file[3] == 4 ? 7 : 8;
    for (qsizetype position = 10; position + 10 < size(file) && file[position] != 0;) {
        const qsizetype length = readNumber(file, position + 4, bits);
        found.append({file.mid(position, 4), file.mid(position + 10, length)});
        position += 10 + length;
    }
    return found;
}

// The first frame of that name counts. An empty result can mean no such frame or one without
// content.
inline QByteArray content(const QByteArray& file, const QByteArray& id) {
    for (const Frame& frame : frames(file))
        if (frame.first == id) return frame.second;
    return {};
}

} // namespace RawID3v2

} // namespace lorimel
