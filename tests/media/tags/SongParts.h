/*
 * Splits the bytes of a song into a map from names to contents, and compares two such maps to tell
 * which pieces an edit has touched. The first bytes choose the way: chunks() for WAV and AIFF,
 * atoms() for MP4, and tagsAround() for songs with tags before and behind the sound, FLAC among
 * them. These walk along the length fields and hand what they find to add(), which alone fills the
 * map. Playable bytes are named "sound" whatever the format, so that a test can ask for them in
 * the same way.
 */
#pragma once

#include <QByteArray>
#include <QMap>

#include "tags/RawID3v2.h"

namespace lorimel {

// Takes a song apart into named pieces, from frames and comments down to the sound, without the program's own
// reading. Room that is free is no piece.
namespace SongParts {

using Parts = QMap<QByteArray, QByteArray>;

// The constructor does the whole work, so parts() is complete as soon as the object exists and
// does not change afterwards.
class Parser {
  public:
    explicit Parser(const QByteArray& file) : m_file(file) {
        if (file.startsWith("RIFF") || file.startsWith("RF64"))
            chunks(false);
        else if (file.startsWith("FORM"))
            chunks(true);
        else if (file.mid(4, 4) == "ftyp")
            atoms("", 0, file.size());
        else
            tagsAround();
    }
    const Parts& parts() const { return m_parts; }

  private:
    // Several pieces may have one name.
    void add(const QByteArray& name, const QByteArray& bytes) {
        // The map would replace an earlier piece of the same name, so a running number is added:
        // two comments become "ID3v2 COMM#1" and "ID3v2 COMM#2".
        m_parts.insert(name + '#' + QByteArray::number(++m_counts[name]), bytes);
    }
    // The four bytes have to lie within the file. 00 00 01 02 gives 258 with the big end first, as
    // does 02 01 00 00 with the small end first. Without uchar, bytes from 0x80 on could count as
    // negative.
    qsizetype number(qsizetype at, bool isBig = true) const {
        qsizetype value = 0;
        for (int i = 0; i < 4; ++i) value = value << 8 | uchar(m_file[at + (isBig ? i : 3 - i)]);
        return value;
    }

    // Takes a copy, because decoding and cutting off the padding change it.
    void id3v2(QByteArray tag) {
        const bool is4 = tag[3] == 4;
        const uchar flags = uchar(tag[5]);
        const auto decoded = [](QByteArray bytes, bool isUnsynchronised) {
            // The length 2 is needed, as a plain string would end at its zero byte.
            return isUnsynchronised ? bytes.replace(QByteArray("\xFF\0", 2), "\xFF") : bytes;
        };
        // Up to version 2.3 the whole tag is unsynchronised, sizes included, so it is decoded
        // before a frame is looked for. In 2.4 this is done frame by frame below.
        tag = decoded(tag, flags & 0x80 && !is4);
        qsizetype position = 10;
        // The size of the extended header counts its own four bytes in 2.4, but not in 2.3. A size
        // of 6 therefore leads to position 16 in 2.4 and to 20 in 2.3.
        if (flags & 0x40) position += RawID3v2::readNumber(tag, 10, is4 ? 7 : 8) + (is4 ? 0 : 4);
        while (position + 10 < tag.size() && tag[position] != 0) {
            const QByteArray name = tag.mid(position, 4);
            qsizetype size = RawID3v2::readNumber(tag, position + 4, is4 ? 7 : 8);
            const qsizetype plain = RawID3v2::readNumber(tag, position + 4, 8);
            const auto endsWell = [&](qsizetype length) {
                const qsizetype end = position + 10 + length;
                return end == tag.size() || (end < tag.size() && (tag[end] == 0 || std::isupper(tag[end])));
            };
            // Some programs write plain sizes into 2.4 tags. 00 00 01 00 is 128 with seven bits a
            // byte and 256 with eight. The plain one is taken if it alone leads to the end of the
            // tag, to padding or to a capital letter, with which the next frame would begin.
            if (!endsWell(size) && endsWell(plain)) size = plain;
            if (position + 10 + size > tag.size()) break;
            const bool isUnsynchronised = is4 && (flags & 0x80 || tag[position + 9] & 0x02);
            add("ID3v2 " + name, decoded(tag.mid(position + 10, size), isUnsynchronised));
            position += 10 + size;
        }
        while (tag.endsWith('\0')) tag.chop(1);
        // What the loop could not read as frames is kept as a piece, so that a change in it shows.
        // Zeros at the end are padding and were cut off before.
        if (position < tag.size()) add("ID3v2 rest", tag.mid(position));
    }

    void tagsAround() {
        // Place and length within the 128 bytes of an ID3v1 tag. The last two of the 30 bytes for
        // the comment are where version 1.1 keeps the track.
        static constexpr std::tuple<const char*, int, int> fields[] = {
            {"title", 3, 30},    {"artist", 33, 30}, {"album", 63, 30}, {"year", 93, 4},
            {"comment", 97, 28}, {"track", 125, 2},  {"genre", 127, 1}};
        qsizetype start = m_file.startsWith("junk") ? 4 : 0, end = m_file.size();
        // Several tags may follow one another, and start moves behind each of them.
        while (m_file.mid(start, 3) == "ID3") {
            const qsizetype size = 10 + RawID3v2::readNumber(m_file, start + 6, 7);
            id3v2(m_file.mid(start, size));
            if (start + size > end) return; // the tag claims too much
            const bool hasFooter = m_file[start + 5] & 0x10;
            start += size + (hasFooter ? 10 : 0);
        }
        if (m_file.mid(end - 128, 3) == "TAG") {
            end -= 128;
            for (const auto& [name, at, size] : fields)
                add(QByteArray("ID3v1 ") + name, m_file.mid(end + at, size));
        }
        // An APE tag stands before the ID3v1 tag, so end must have moved already. The size in its
        // last 32 bytes counts the items and these 32 bytes, but not the head. With end at 1000
        // and a size of 132 the items begin at 868, and a head at 836.
        if (m_file.mid(end - 32, 8) == "APETAGEX") {
            qsizetype item = end - number(end - 20, false);
            const qsizetype items = item;
            for (qsizetype count = number(end - 16, false); count > 0; --count) {
                const qsizetype nameEnd = m_file.indexOf('\0', item + 8), size = number(item, false);
                add("APE " + m_file.mid(item + 8, nameEnd - item - 8), m_file.mid(nameEnd + 1, size));
                item = nameEnd + 1 + size;
            }
            const bool hasHead = m_file[end - 9] & 0x80;
            end = items - (hasHead ? 32 : 0);
        }
        if (m_file.mid(start, 4) == "fLaC") start = blocks(start + 4);
        if (m_file.mid(start, 4) == "junk") start += 4; // which was in front of the tag
        add("sound", m_file.mid(start, end - start));
    }

    qsizetype blocks(qsizetype position) {
        for (bool isLast = false; !isLast;) {
            const int type = m_file[position] & 0x7F;
            isLast = m_file[position] & 0x80;
            const qsizetype start = position + 4;
            // The first byte holds the mark of the last block and the type, the other three the
            // length: 84 00 00 22 is a last block of type 4 with 34 bytes. Comments and pictures
            // find their end by their own lengths instead, which also works for a picture too long
            // for 24 bits. Type 1 is padding.
            position = start + (number(position) & 0xFFFFFF);
            if (type == 4)
                position = comments(start);
            else if (type == 6)
                position = picture(start);
            else if (type != 1)
                add("block " + QByteArray::number(type), m_file.mid(start, position - start));
        }
        return position;
    }
    qsizetype comments(qsizetype position) {
        // Steps over the name of the program that wrote the comments, which is no piece. Lengths
        // in here have the small end first, unlike the rest of a FLAC file.
        position += 4 + number(position, false);
        qsizetype count = number(position, false);
        for (position += 4; count > 0; --count) {
            const qsizetype size = number(position, false);
            const QByteArray entry = m_file.mid(position + 4, size);
            add("Vorbis " + entry.left(entry.indexOf('=')), entry);
            position += 4 + size;
        }
        return position;
    }
    qsizetype picture(qsizetype start) {
        qsizetype end = start + 4;
        for (int text = 0; text < 2; ++text) end += 4 + number(end);
        // Width, height, depth and number of colours, four bytes each. With "image/png" and no
        // description, the length of the picture data is found at start + 37, from 4 + 13 + 4 +
        // 16.
        end += 16;
        end += 4 + number(end);
        add("picture", m_file.mid(start, end - start));
        return end;
    }

    void atoms(const QByteArray& path, qsizetype position, qsizetype end) {
        static const QByteArrayList containers = {"moov", "trak", "mdia", "minf",
                                                  "stbl", "udta", "meta", "ilst"};
        while (position + 8 <= end) {
            const qsizetype size = number(position);
            const QByteArray type = m_file.mid(position + 4, 4);
            if (containers.contains(type))
                atoms(path + '/' + type, position + (type == "meta" ? 12 : 8), position + size);
            else if (type == "stco")
                add("sound", m_file.mid(number(position + 16), 500)); // where the table says it is
            else if (type != "free")
                add(path + '/' + type, m_file.mid(position + 8, size - 8));
            position += size;
        }
    }

    void list(qsizetype position, qsizetype end) {
        while (position + 8 <= end) {
            const qsizetype length = number(position + 4, false);
            add("INFO " + m_file.mid(position, 4), m_file.mid(position + 8, length));
            // Entries begin at even places, so one of 5 bytes takes 8 + 5 + 1 = 14.
            position += 8 + length + length % 2;
        }
        if (position < end) add("INFO rest", m_file.mid(position, end - position));
    }

    void chunks(bool isBig) {
        for (qsizetype position = 12; position + 8 <= m_file.size();) {
            const QByteArray type = m_file.mid(position, 4);
            qsizetype size = number(position + 4, isBig);
            // The "ds64" chunk begins at 12. Its head takes 8 bytes and the size of the whole file
            // another 8, which makes 28 for the size of the sound.
            if (size == 0xFFFFFFFF) size = number(28, false); // as the head of an RF64 file tells
            const QByteArray content = m_file.mid(position + 8, size);
            if (type.toLower() == "id3 ")
                id3v2(content);
            else if (type == "LIST" && content.startsWith("INFO"))
                list(position + 12, position + 8 + size);
            else if (type != "JUNK" && type != "ds64")
                add(type == "data" || type == "SSND" ? QByteArray("sound") : type, content);
            position += 8 + size + size % 2;
        }
    }

    QByteArray m_file;
    Parts m_parts;
    QMap<QByteArray, int> m_counts;
};

// The names of the pieces that are new, gone or other ones.
inline QByteArrayList changes(const QByteArray& before, const QByteArray& after) {
    const Parts a = Parser(before).parts(), b = Parser(after).parts();
    QByteArrayList names;
    // A name found in both lists is reported once. As the names are numbered, removing the first
    // of two equal names reports both: #1 now has the bytes of the second, and #2 is gone.
    for (const QByteArray& name : a.keys() + b.keys())
        if (a.value(name, "missing") != b.value(name, "missing") && !names.contains(name)) names.append(name);
    return names;
}

} // namespace SongParts

} // namespace lorimel
