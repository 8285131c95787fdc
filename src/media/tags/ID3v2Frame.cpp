/*
 * Turns the bytes of one frame into texts and pictures and back, and from one version of the tag
 * into the other. Reading peels off layers: the flags say what stands in front of the content,
 * decompression follows where it is needed, and a reader takes texts off a view of the plain
 * bytes. Writing ends in `setContent`, which replaces bytes and flags together. A frame does not
 * know its own version, so callers have to name the one its bytes are in: flag 0x40 means
 * encryption in 2.3 but a group in 2.4.
 */
#include "tags/ID3v2Frame.h"

#include <id3v2framefactory.h>
#include <id3v2synchdata.h>
#include <id3v2tag.h>
#include <zlib.h>

#include <algorithm>
#include <cstdint>
#include <iterator>

#include "tags/Bytes.h"
#include "tags/TagText.h"
#include "text/TextEncoding.h"

namespace lorimel {

using TagLib::ByteVector;
namespace SynchData = TagLib::ID3v2::SynchData;

namespace {

enum Encoding : char { Latin1 = 0, UTF16 = 1, UTF16BE = 2, UTF8 = 3 };

// What the flags of a frame put in front of its content.
struct Extras {
    bool isCompressed = false;
    std::optional<char> group = {}, encryption = {};
    std::optional<std::uint32_t> length = {}; // of the content before it was compressed or encrypted
};

// The extras come in another order in each version: length, encryption, group in 2.3, but group,
// encryption, length in 2.4, where the length has seven bits to a byte. Content that ends too
// early yields zeros instead of a read past its end.
ByteVector splitExtras(unsigned char flags, ByteVector bytes, ID3v2Version version, Extras& extras) {
    const bool is3 = version == ID3v2Version::v3;
    unsigned position = 0;
    const auto nextByte = [&]() -> char { return position < bytes.size() ? bytes[position++] : '\0'; };
    const auto nextNumber = [&] {
        const ByteVector number = bytes.mid(position, 4);
        position += number.size();
        return is3 ? number.toUInt() : SynchData::toUInt(number);
    };
    if (is3) {
        extras.isCompressed = flags & 0x80;
        if (extras.isCompressed) extras.length = nextNumber();
        if (flags & 0x40) extras.encryption = nextByte();
        if (flags & 0x20) extras.group = nextByte();
    } else {
        extras.isCompressed = flags & 0x08;
        // Has to happen before the first extra is taken, because `position` counts decoded bytes.
        if (flags & 0x02) bytes = SynchData::decode(bytes);
        if (flags & 0x40) extras.group = nextByte();
        if (flags & 0x04) extras.encryption = nextByte();
        if (flags & 0x01) extras.length = nextNumber();
    }
    return bytes.mid(position);
}

// Puts the extras back in the order in which `splitExtras` takes them and returns the flags for
// them. Version 2.3 has a length only together with compression, so a length alone is dropped
// there. The flag for unsynchronised bytes is not set, since the content comes in decoded.
unsigned char joinExtras(const Extras& extras, ByteVector& content, ID3v2Version version) {
    ByteVector front;
    unsigned char flags = 0;
    if (version == ID3v2Version::v3) {
        if (extras.isCompressed) flags |= 0x80, front.append(ByteVector::fromUInt(extras.length.value_or(0)));
        if (extras.encryption) flags |= 0x40, front.append(*extras.encryption);
        if (extras.group) flags |= 0x20, front.append(*extras.group);
    } else {
        if (extras.group) flags |= 0x40, front.append(*extras.group);
        if (extras.isCompressed) flags |= 0x08;
        if (extras.encryption) flags |= 0x04, front.append(*extras.encryption);
        if (extras.length) flags |= 0x01, front.append(SynchData::fromUInt(*extras.length));
    }
    if (!front.isEmpty()) content = front + content;
    return flags;
}

// The length comes from the file, so it is checked before memory is taken: 1,000 packed bytes may
// claim up to 104,096. The limit is computed in 64 bits, as it could overflow in 32. What unpacks
// to another length counts as damaged.
std::optional<ByteVector> decompress(const ByteVector& bytes, std::uint32_t length) {
    // Texts and pictures are never packed that tightly, but bytes that are to fill the memory are.
    if (length == 0 || length > 100 * std::uint64_t(bytes.size()) + 4096) return {};
    ByteVector result(length, 0);
    uLongf resultLength = length;
    const int status = uncompress(reinterpret_cast<Bytef*>(result.data()), &resultLength,
                                  reinterpret_cast<const Bytef*>(bytes.data()), bytes.size());
    if (status != Z_OK || resultLength != length) return {};
    return result;
}

// Texts

bool isNote(std::string_view id) {
    return id == "COMM" || id == "USLT";
}
bool isText(std::string_view id) {
    static constexpr std::string_view others[] = {"IPLS", "WFED", "MVNM", "MVIN", "GRP1"};
    return id.front() == 'T' || isNote(id) ||
           std::find(std::begin(others), std::end(others), id) != std::end(others);
}

// Takes one text after the other off the content of a frame.
class TextReader {
  public:
    explicit TextReader(std::string_view content)
        : m_encoding(Encoding(content.empty() ? 0 : content.front())),
          m_rest(content.substr(std::min<std::size_t>(1, content.size()))) {}

    bool isValid() const { return m_encoding >= Latin1 && m_encoding <= UTF8; }
    std::string_view rest() const { return m_rest; }
    std::string_view take(std::size_t length) {
        const std::string_view bytes = m_rest.substr(0, length);
        m_rest.remove_prefix(bytes.size());
        return bytes;
    }

    // Up to the next zero character, which is taken as well, or the end.
    std::string next(bool* isEnded = nullptr) {
        // In UTF-16 the zero character is looked for in steps of two bytes. In little-endian order
        // "A" and U+0100 are 41 00 00 01, and the two zeros in the middle belong to different
        // characters.
        const std::size_t unit = unitSize();
        std::size_t end = 0;
        if (unit == 1)
            end = std::min(m_rest.find('\0'), m_rest.size());
        else
            while (end + 1 < m_rest.size() && (m_rest[end] != 0 || m_rest[end + 1] != 0)) end += 2;
        const bool hasEnd = end + unit <= m_rest.size();
        if (isEnded) *isEnded = hasEnd;
        const std::string text = decode(take(end));
        take(hasEnd ? unit : m_rest.size());
        return text;
    }

    // Zeros used as filling would otherwise become empty values: "AB" with three zeros behind it
    // would be read as "AB" and two empty texts. Half a character goes first, to keep the steps of
    // two in line.
    void dropZerosAtEnd() {
        const std::size_t unit = unitSize();
        m_rest.remove_suffix(m_rest.size() % unit);
        while (m_rest.size() >= unit && m_rest.back() == 0 && m_rest[m_rest.size() - unit] == 0)
            m_rest.remove_suffix(unit);
    }

  private:
    std::size_t unitSize() const { return m_encoding == UTF16 || m_encoding == UTF16BE ? 2 : 1; }

    // Only the first text of a frame may have a mark.
    std::string decode(std::string_view bytes) {
        if (unitSize() == 1) return decodeTagText(bytes);
        if (m_encoding == UTF16BE) return decodeUTF16(bytes, true);
        // The order found here stays in `m_isBigEndian` for later texts that have no mark.
        if (bytes.starts_with("\xFE\xFF") || bytes.starts_with("\xFF\xFE")) {
            m_isBigEndian = bytes.starts_with("\xFE\xFF");
            bytes.remove_prefix(2);
        }
        return decodeUTF16(bytes, m_isBigEndian);
    }

    Encoding m_encoding;
    bool m_isBigEndian = false;
    std::string_view m_rest;
};

// Latin-1 is read as UTF-8 where it can be: a few texts would come back as others.
bool isSafeInLatin1(const std::string& text) {
    // "é" is E9 in Latin-1, which is no UTF-8, and passes. "Ã©" is C3 A9, which reads as "é" in
    // UTF-8, and fails.
    if (isASCIIText(text)) return true;
    const std::optional<std::string> latin1 = tagTextToLatin1(text);
    return latin1 && VQUTF8ValidPrefixLength(*latin1) < latin1->size();
}

// Writes texts in the plainest encoding that holds them all. Version 2.3 knows no UTF-8.
class TextWriter {
  public:
    TextWriter(const std::vector<std::string>& texts, ID3v2Version version)
        : m_encoding(version == ID3v2Version::v3                               ? UTF16
                     : std::all_of(texts.begin(), texts.end(), isSafeInLatin1) ? Latin1
                                                                               : UTF8) {}
    char encoding() const { return m_encoding; }
    std::string end() const { return std::string(m_encoding == UTF16 ? 2 : 1, '\0'); }
    std::string write(const std::string& text) const {
        if (m_encoding == UTF8) return text;
        if (m_encoding == Latin1) return tagTextToLatin1(text).value_or(std::string());
        std::string bytes = "\xFF\xFE";
        for (const QChar c : VQStringUTF8ToUTF16(text))
            bytes.append({char(c.unicode() & 0xFF), char(c.unicode() >> 8)});
        return bytes;
    }

  private:
    Encoding m_encoding;
};

// Ten bytes, if the id has four letters. From 128 on the size is written differently: 300 is 00 00
// 01 2C in 2.3 and 00 00 02 2C in 2.4.
ByteVector headOf(const std::string& id, std::uint32_t size, unsigned char status, unsigned char format,
                  ID3v2Version version) {
    ByteVector head = bytesOf(id);
    head.append(version == ID3v2Version::v3 ? ByteVector::fromUInt(size) : SynchData::fromUInt(size));
    head.append(char(status));
    head.append(char(format));
    return head;
}

} // namespace

ID3v2Frame::ID3v2Frame(std::string_view id, unsigned char status, unsigned char format,
                       const ByteVector& bytes, ID3v2Version version)
    : m_id(id), m_status(status), m_format(format), m_bytes(bytes) {
    // The name is read once here, because lookups in the list compare it again and again. It stays
    // empty if the content cannot be read.
    if (id != "TXXX") return;
    const std::optional<ByteVector> plain = content(version);
    if (plain) m_userName = TextReader(viewOf(*plain)).next();
}

std::optional<ByteVector> ID3v2Frame::content(ID3v2Version version) const {
    if (m_format == 0) return m_bytes;
    Extras extras;
    const ByteVector plain = splitExtras(m_format, m_bytes, version, extras);
    if (extras.encryption) return {};
    return extras.isCompressed ? decompress(plain, extras.length.value_or(0)) : plain;
}

void ID3v2Frame::setContent(const ByteVector& content, ID3v2Version version) {
    Extras extras;
    // The old extras have to be read before the bytes are replaced. Only the group is kept:
    // compression, encryption and length describe the old content.
    splitExtras(m_format, m_bytes, version, extras);
    m_bytes = content;
    m_format = joinExtras({.group = extras.group}, m_bytes, version);
}

std::optional<ID3v2Frame::Text> ID3v2Frame::text(ID3v2Version version) const {
    const std::optional<ByteVector> plain = isText(m_id) ? content(version) : std::nullopt;
    if (!plain || plain->isEmpty()) return {};
    TextReader reader(viewOf(*plain));
    if (!reader.isValid()) return {};
    Text text;
    if (isNote(m_id)) {
        text.language = reader.take(3);
        bool isEnded;
        text.description = reader.next(&isEnded);
        if (!isEnded) return {};
    }
    // In a note the zero behind the description may be the last byte, so zeros are dropped only
    // after it was found. A TXXX frame may lack it: its name then ends with the content.
    reader.dropZerosAtEnd();
    if (m_id == "TXXX") text.description = reader.next();
    // Each zero character ends a value, and a string takes far more memory than one byte. Content
    // of 1,600,000 bytes may have at most 105,000 values.
    const std::size_t mostValues = 5'000 + plain->size() / 16;
    while (!reader.rest().empty()) {
        if (text.values.size() == mostValues) return {};
        text.values.push_back(reader.next());
    }
    // Without this value `setText` would write no zero behind the description, and `text` would
    // reject the note the next time.
    if (isNote(m_id) && text.values.empty()) text.values = {""};
    return text;
}

void ID3v2Frame::setText(const Text& text, ID3v2Version version) {
    std::vector<std::string> all = text.values;
    const bool hasDescription = isNote(m_id) || m_id == "TXXX";
    if (hasDescription) all.insert(all.begin(), text.description);
    const TextWriter writer(all, version);
    std::string content(1, writer.encoding());
    // Has to be three bytes for `text` to find the description: "en" becomes "enX", and nothing
    // becomes "XXX".
    if (isNote(m_id)) content += (text.language + "XXX").substr(0, 3);
    for (std::size_t i = 0; i < all.size(); ++i)
        content += (i > 0 ? writer.end() : "") + writer.write(all[i]);
    setContent(bytesOf(content), version);
    if (m_id == "TXXX") m_userName = text.description;
}

bool ID3v2Frame::encodeText(ID3v2Version version) {
    const std::optional<Text> text = this->text(version);
    if (!text) return false;
    // Works on a copy and compares the plain content, so a frame whose text is already encoded
    // this way keeps its bytes and flags, compression included.
    ID3v2Frame encoded = *this;
    encoded.setText(*text, version);
    if (encoded.content(version) == content(version)) return false;
    *this = std::move(encoded);
    return true;
}

std::optional<TagPicture> ID3v2Frame::picture(ID3v2Version version) const {
    const std::optional<ByteVector> plain = m_id == "APIC" ? content(version) : std::nullopt;
    if (!plain || plain->isEmpty()) return {};
    TextReader reader(viewOf(*plain));
    if (!reader.isValid()) return {};
    // The bytes tell the format, too.
    reader.take(std::min(reader.rest().find('\0'), reader.rest().size()) + 1);
    const std::string_view type = reader.take(1);
    bool isEnded;
    TagPicture picture;
    picture.attributes.title = reader.next(&isEnded);
    if (type.empty() || !isEnded) return {};
    const auto number = static_cast<unsigned char>(type.front());
    picture.attributes.type = number <= 20 ? number : 0;
    // The view and the content end at the same byte, so what is left tells where the data begin:
    // 5,000 bytes in all with 4,970 left give offset 30.
    picture.data = plain->mid(unsigned(plain->size() - reader.rest().size()));
    picture.attributes.mimeType = VQImageMimeTypeOfData(viewOf(picture.data));
    return picture;
}

void ID3v2Frame::setPicture(const ByteVector& data, const VQTagLibPropertyImageAttributes& attributes,
                            ID3v2Version version) {
    const TextWriter writer({attributes.title}, version);
    const std::string head = std::string(1, writer.encoding()) + VQImageMimeTypeOfData(viewOf(data)) + '\0' +
                             char(attributes.type) + writer.write(attributes.title) + writer.end();
    setContent(bytesOf(head) + data, version);
}

void ID3v2Frame::convert(ID3v2Version from, ID3v2Version to) {
    if (from == to) return;
    Extras extras;
    ByteVector content = splitExtras(m_format, m_bytes, from, extras);
    // The same three flags sit one bit lower in 2.4: 0x80 in 2.3 becomes 0x40. The masks drop all
    // other bits.
    m_status = to == ID3v2Version::v3 ? m_status << 1 & 0xE0 : m_status >> 1 & 0x70;
    // Packed or encrypted content moves over as it is, with its extras. `convertContent` reads the
    // frame through the old bytes and flags, so these may be replaced only after it.
    if (!extras.encryption && !extras.isCompressed) convertContent(content, from, to);
    m_bytes = content;
    m_format = joinExtras(extras, m_bytes, to);
}

// UTF-8 is no part of version 2.3, a zero at the end of a text is a second value in 2.4, and frames inside of
// frames have other sizes.
void ID3v2Frame::convertContent(ByteVector& content, ID3v2Version from, ID3v2Version to) {
    // This frame has no flags, so its bytes are the bare content. `convert` puts the extras in
    // front later, and they do not appear twice.
    ID3v2Frame converted(m_id);
    if (const auto text = this->text(from)) {
        converted.setText(*text, to);
        content = converted.m_bytes;
        return;
    }
    if (const auto picture = this->picture(from); picture && content[0] > UTF16) {
        converted.setPicture(picture->data, picture->attributes, to);
        content = converted.m_bytes;
    }
    static constexpr std::string_view dependent[] = {"CHAP", "CTOC", "GEOB", "OWNE", "SYLT", "WXXX"};
    if (std::find(std::begin(dependent), std::end(dependent), m_id) == std::end(dependent)) return;
    TagLib::ID3v2::Header header;
    header.setMajorVersion(unsigned(from));
    TagLib::ID3v2::Frame* frame = TagLib::ID3v2::FrameFactory::instance()->createFrame(
        headOf(m_id, content.size(), 0, 0, from) + content, &header);
    if (!frame) return;
    // TagLib writes frames in another version as parts of a tag. Free room follows the only one.
    constexpr unsigned headSize = 10, sizeAt = headSize + 4;
    TagLib::ID3v2::Tag tag;
    tag.addFrame(frame);
    const ByteVector bytes = tag.render(to == ID3v2Version::v3 ? TagLib::ID3v2::v3 : TagLib::ID3v2::v4);
    // The head of the tag takes bytes 0 to 9 and that of the frame 10 to 19, with its size from 14
    // on. The content begins at 20.
    const ByteVector size = bytes.mid(sizeAt, 4);
    content = bytes.mid(2 * headSize, to == ID3v2Version::v3 ? size.toUInt() : SynchData::toUInt(size));
}

// The size counts the extras at the front of `m_bytes` too. Nothing is converted here, so the
// version must be the one the frame is in.
void ID3v2Frame::appendTo(std::vector<ByteVector>& parts, ID3v2Version version) const {
    parts.push_back(headOf(m_id, m_bytes.size(), m_status, m_format, version));
    parts.push_back(m_bytes);
}

} // namespace lorimel
