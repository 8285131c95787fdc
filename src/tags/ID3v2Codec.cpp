/*
 * Turns the bytes of an ID3v2 tag into TagLib frames and back. VQID3v2Parse checks the header and
 * lets FrameReader walk over the frames; makeReadFrame builds a typed frame where it can, and the
 * rest become stored frames with their raw bytes. Both kinds carry the head they were found with,
 * which VQID3v2Render needs to write them back. One Limits object is used up over the whole tag.
 * VQID3v2Block adds the tag's place in the file, so that a later write replaces just those bytes.
 */
#include "tags/ID3v2Codec.h"

#include <attachedpictureframe.h>
#include <commentsframe.h>
#include <id3v2synchdata.h>
#include <popularimeterframe.h>
#include <tbytevectorlist.h>
#include <textidentificationframe.h>
#include <unsynchronizedlyricsframe.h>
#include <zlib.h>

#include <algorithm>
#include <cstdint>
#include <optional>
#include <stdexcept>

#include "tags/ID3v2StoredFrame.h"
#include "tags/JoinBytes.h"
#include "tags/TagPadding.h"
#include "tags/TextHandlers.h"

using namespace TagLib::ID3v2;
using TagLib::ByteVector;
using TagLib::ByteVectorList;
using TagLib::String;
using TagLib::StringList;

namespace {

constexpr unsigned tagHeaderSize = 10;
// Sizes in the header have four bytes of seven bits each, so 28 bits in all.
constexpr long largestTag = 0x0FFFFFFF;

// What a tag may make of its bytes. A frame or a value of a few bytes takes a thousand times as much memory,
// and compressed content may stand for any amount.
struct Limits {
    // What is left for the whole tag; readers subtract what they use. A tag of 64,000 bytes starts
    // with 6,000 frames, 9,000 values and 4,512,000 decompressed bytes.
    std::size_t frames, values, decompressed;
    explicit Limits(std::size_t tagSize)
        : frames(5'000 + tagSize / 64), values(5'000 + tagSize / 16), decompressed(4'000'000 + 8 * tagSize) {}
};

unsigned char byteAt(const ByteVector& bytes, unsigned index) {
    return static_cast<unsigned char>(bytes[index]);
}

// The highest byte comes first: 00 00 01 02 gives 258. More than four bytes would push the first
// ones out of the number.
std::uint32_t plainNumber(const ByteVector& bytes, unsigned offset, unsigned length) {
    std::uint32_t number = 0;
    for (unsigned i = 0; i < length; ++i) number = number << 8 | byteAt(bytes, offset + i);
    return number;
}

// A frame with what the tag says about it, to be written back as it was found.
template <typename Base>
struct Found : Base, VQID3v2FrameHead {
    template <typename... Arguments>
    explicit Found(const VQID3v2FrameHead& head, Arguments&&... arguments)
        : Base(std::forward<Arguments>(arguments)...), VQID3v2FrameHead(head) {}
};

// Texts

struct TextReader {
    String::Type encoding;
    bool isValid;
    String::Type byteOrder = String::UTF16LE; // of UTF-16 without a mark

    explicit TextReader(char type)
        : encoding(isValidType(type) ? String::Type(type) : String::Latin1), isValid(isValidType(type)) {}
    static bool isValidType(char type) { return type >= String::Latin1 && type <= String::UTF8; }
    unsigned unitSize() const { return encoding == String::UTF16 || encoding == String::UTF16BE ? 2 : 1; }
    ByteVector delimiter() const { return ByteVector(unitSize(), '\0'); }

    // Only the first text of a frame may have a mark.
    String read(const ByteVector& bytes) {
        // Latin-1 and UTF-8 go through the same decoder, whichever of them the frame names.
        if (unitSize() == 1) return VQTagTextDecode(bytes);
        if (bytes.size() < 2) return {};
        if (encoding == String::UTF16BE) return String(bytes, String::UTF16BE);
        const std::uint32_t mark = plainNumber(bytes, 0, 2);
        if (mark == 0xFEFF || mark == 0xFFFE) {
            // Kept for the later texts of the frame, so texts must be read in the order in which
            // they lie.
            byteOrder = mark == 0xFEFF ? String::UTF16BE : String::UTF16LE;
            return String(bytes.mid(2), byteOrder);
        }
        return String(bytes, byteOrder);
    }
};

// Nothing when the encoding is unknown or there are too many values.
std::optional<StringList> readFields(const ByteVector& content, Limits& limits) {
    TextReader reader(content[0]);
    if (!reader.isValid) return {};
    const unsigned unit = reader.unitSize();
    // Cuts off half a character at the end. An encoding byte and five bytes of UTF-16 make 6, and
    // 6 - 5 % 2 leaves 5. The loop then drops zero characters from the end but stops before the
    // encoding byte.
    unsigned end = content.size() - (content.size() - 1) % unit;
    while (end > unit && std::all_of(content.begin() + (end - unit), content.begin() + end,
                                     [](char byte) { return byte == 0; }))
        end -= unit;

    const ByteVector text = content.mid(1, end - 1);
    // Looks for delimiters only at whole characters: 41 00 00 01 in UTF-16 has two zero bytes in
    // the middle that belong to two letters. One part more than permitted is asked for, so that an
    // excess shows in the count.
    const ByteVectorList parts =
        ByteVectorList::split(text, reader.delimiter(), int(unit), int(limits.values) + 1);
    if (parts.size() > limits.values) return {};
    limits.values -= parts.size();
    StringList fields;
    for (const ByteVector& part : parts) fields.append(reader.read(part));
    return fields;
}

bool isTextId(const ByteVector& id) {
    // These do not begin with T but are read as an encoding byte with texts behind it.
    static constexpr std::string_view others[] = {"IPLS", "WFED", "MVNM", "MVIN", "GRP1"};
    const std::string_view name(id.data(), id.size());
    return name.front() == 'T' || std::find(std::begin(others), std::end(others), name) != std::end(others);
}

Frame* makeTextFrame(const VQID3v2FrameHead& head, const ByteVector& content, Limits& limits) {
    const std::optional<StringList> fields = readFields(content, limits);
    if (!fields) return nullptr;
    const auto encoding = String::Type(content[0]);
    if (head.id != "TXXX") {
        auto* frame = new Found<TextIdentificationFrame>(head, head.id, encoding);
        frame->setText(*fields);
        return frame;
    }
    // The first text of TXXX is its description, the others are the values.
    StringList values = *fields;
    auto* frame = new Found<UserTextIdentificationFrame>(head, encoding);
    if (!values.isEmpty()) {
        frame->setDescription(values.front());
        values.erase(values.begin());
    }
    // A frame with nothing but a description gets one empty value.
    frame->setText(values.isEmpty() ? StringList(String()) : values);
    return frame;
}

// Our own play counter is a text; that of others is a binary number and stays one.
bool isDecimalText(const ByteVector& content, Limits& limits) {
    // A counter 00 00 00 07 reads as Latin-1 with the three texts "", "" and 07, so it is no
    // decimal text. 03 31 32 is the single text "12" and passes.
    const std::optional<StringList> fields = readFields(content, limits);
    if (!fields || fields->size() != 1 || fields->front().isEmpty()) return false;
    const String& text = fields->front();
    return std::all_of(text.begin(), text.end(), [](wchar_t c) { return c >= '0' && c <= '9'; });
}

// Comments and lyrics are built alike.
template <typename Note>
Frame* makeNoteFrame(const VQID3v2FrameHead& head, const ByteVector& content) {
    TextReader reader(content[0]);
    // The content is an encoding byte, three letters of language, the description, a delimiter and
    // the text. Content that is too short leaves nothing to search, and the null makes the caller
    // keep the raw bytes.
    const ByteVector texts = content.mid(4);
    const int end = texts.find(reader.delimiter(), 0, int(reader.unitSize()));
    if (!reader.isValid || end < 0) return nullptr;
    auto* frame = new Found<Note>(head, reader.encoding);
    frame->setLanguage(content.mid(1, 3));
    // The description has to be read before the text, which may rely on its byte order mark.
    frame->setDescription(reader.read(texts.mid(0, end)));
    frame->setText(reader.read(texts.mid(end + reader.unitSize())));
    return frame;
}

Frame* makePictureFrame(const VQID3v2FrameHead& head, const ByteVector& content, bool hasShortFormat) {
    TextReader reader(content[0]);
    // Version 2.2 has three letters for the format, so the picture type is at 4. Later ones have a
    // text ended by zero: with "image/png" the zero is at 10 and the type at 11. When no zero is
    // found, formatEnd is -1 and the check below refuses the frame.
    const int formatEnd = hasShortFormat ? 4 : content.find('\0', 1);
    const unsigned typeAt = formatEnd + (hasShortFormat ? 0 : 1);
    if (!reader.isValid || formatEnd < 0 || typeAt >= content.size()) return nullptr;
    const ByteVector rest = content.mid(typeAt + 1);
    const int titleEnd = rest.find(reader.delimiter(), 0, int(reader.unitSize()));
    if (titleEnd < 0) return nullptr;

    String format = VQTagTextDecode(content.mid(1, formatEnd - 1));
    // Brings the old three letters into the form of a MIME type, so JPG becomes image/jpeg.
    if (hasShortFormat)
        format = "image/" + (format.upper() == "JPG"   ? String("jpeg")
                             : format.upper() == "PNG" ? String("png")
                                                       : format);
    const unsigned type = byteAt(content, typeAt);
    auto* frame = new Found<AttachedPictureFrame>(head);
    frame->setTextEncoding(reader.encoding);
    frame->setMimeType(format);
    // Numbers beyond the last known type become 0, the type for other pictures.
    frame->setType(AttachedPictureFrame::Type(type <= AttachedPictureFrame::PublisherLogo ? type : 0));
    frame->setDescription(reader.read(rest.mid(0, titleEnd)));
    frame->setPicture(rest.mid(titleEnd + reader.unitSize()));
    return frame;
}

Frame* makeRatingFrame(const VQID3v2FrameHead& head, const ByteVector& content) {
    const int end = content.find('\0');
    if (end < 0 || unsigned(end) + 1 >= content.size()) return nullptr;
    // Behind the address and its zero come one byte of rating and a counter of any length,
    // possibly none. Leading zeros are skipped until four bytes are left: 00 00 00 01 00 gives
    // 256. A number that needs more than 32 bits makes the frame stay raw.
    unsigned counterAt = end + 2;
    while (content.size() > counterAt + 4 && content[counterAt] == 0) ++counterAt;
    if (content.size() > counterAt + 4) return nullptr;
    auto* frame = new Found<PopularimeterFrame>(head);
    frame->setEmail(VQTagTextDecode(content.mid(0, end)));
    frame->setRating(byteAt(content, end + 1));
    frame->setCounter(plainNumber(content, counterAt, std::max(counterAt, content.size()) - counterAt));
    return frame;
}

std::optional<ByteVector> decompress(const ByteVector& bytes, std::uint32_t length, Limits& limits) {
    // The length comes from the frame itself, so it is checked and taken off the budget before
    // memory is asked for. A failure later does not give it back.
    if (length == 0 || length > limits.decompressed) return {};
    limits.decompressed -= length;
    ByteVector result(length, 0);
    uLongf resultLength = length;
    const int status = uncompress(reinterpret_cast<Bytef*>(result.data()), &resultLength,
                                  reinterpret_cast<const Bytef*>(bytes.data()), bytes.size());
    // Content that unpacks to another length than stated counts as unreadable, and the frame keeps
    // its compressed bytes.
    if (status != Z_OK || resultLength != length) return {};
    return result;
}

// Null for a frame that the program does not read, or cannot.
Frame* makeReadFrame(VQID3v2FrameHead head, ByteVector content, bool isPictureOfOldTag, Limits& limits) {
    const bool isRead = isTextId(head.id) || head.id == "COMM" || head.id == "USLT" || head.id == "APIC" ||
                        head.id == "POPM" || head.id == "PCNT";
    if (!isRead || head.encryption) return nullptr;
    if (head.isCompressed) {
        const std::optional<ByteVector> plain = decompress(content, head.length.value_or(0), limits);
        if (!plain) return nullptr;
        content = *plain;
        // The typed frame is written back uncompressed, so neither the flag nor the length may
        // stay in its head. The head is a copy; the caller's keeps both for a stored frame.
        head.isCompressed = false;
    }
    head.length.reset();
    // The functions below read the first byte without asking.
    if (content.isEmpty()) return nullptr;

    if (head.id == "COMM") return makeNoteFrame<CommentsFrame>(head, content);
    if (head.id == "USLT") return makeNoteFrame<UnsynchronizedLyricsFrame>(head, content);
    if (head.id == "APIC") return makePictureFrame(head, content, isPictureOfOldTag);
    if (head.id == "POPM") return makeRatingFrame(head, content);
    // The test reads the fields once and makeTextFrame once more; both take from the budget of
    // values.
    if (head.id == "PCNT" && !isDecimalText(content, limits)) return nullptr;
    return makeTextFrame(head, content, limits);
}

// The frames of a tag

class FrameReader {
  public:
    FrameReader(const Header& header, TagFileStream& file, long start, unsigned size)
        : m_version(std::clamp(header.majorVersion(), 2u, 4u)),
          m_isUnsynchronised(header.unsynchronisation()),
          m_file(file),
          m_start(start),
          m_size(size) {
        // Before version 2.4 unsynchronisation covers the whole tag, and frame sizes count the
        // decoded bytes. So everything is decoded first and positions then refer to m_decoded. In
        // version 2.4 readFlags4 does it frame by frame.
        if (m_isUnsynchronised && m_version < 4) {
            m_decoded = SynchData::decode(bytes(0, size));
            m_size = m_decoded.size();
        }
        if (header.extendedHeader() && m_version > 2) skipExtendedHeader();
    }

    // Ends quietly at the first bytes that are no frame name, which is how padding looks, or at a
    // frame that reaches beyond the tag. The frames found before that stay in the tag.
    void readAll(Tag& tag) {
        while (m_position + headSize() < m_size) {
            const ByteVector head = bytes(m_position, headSize());
            // Must come before the position moves on, since frameSize reckons from the start of
            // the head.
            const std::uint32_t size = frameSize(head);
            m_position += headSize();
            // The subtraction cannot go below zero after the loop's condition, while position plus
            // size could overflow.
            if (!isFrameId(head) || size > m_size - m_position) return;
            if (size > 0) {
                // The exception leaves the parser, so the caller gets no tag at all.
                if (m_limits.frames-- == 0) throw std::length_error("Too many frames");
                if (Frame* frame = readFrame(head, size)) tag.addFrame(frame);
            }
            m_position += size;
        }
    }

  private:
    unsigned headSize() const { return m_version == 2 ? 6 : 10; }

    // Fewer at the end of the tag.
    ByteVector bytes(unsigned position, unsigned length, bool isPicture = false) const {
        if (!m_decoded.isEmpty()) return m_decoded.mid(position, length);
        if (position >= m_size) return {};
        m_file.seek(m_start + position);
        length = std::min(length, m_size - position);
        return isPicture ? m_file.readPicture(length) : m_file.readBlock(length);
    }

    bool isFrameId(const ByteVector& bytes) const {
        const auto isIdByte = [](char byte) {
            return (byte >= 'A' && byte <= 'Z') || (byte >= '0' && byte <= '9');
        };
        // A zero as the fourth byte is a name of version 2.2 in a newer tag; readFrame translates
        // it.
        return bytes.size() >= 4 && std::all_of(bytes.begin(), bytes.begin() + 3, isIdByte) &&
               (m_version == 2 || isIdByte(bytes[3]) || bytes[3] == 0);
    }
    bool isFrameAt(std::uint32_t position) const {
        return position < m_size && isFrameId(bytes(position, 4));
    }

    // Its size counts itself since version 2.4, and not everybody knows that.
    void skipExtendedHeader() {
        const ByteVector start = bytes(0, 4);
        if (start.size() < 4) return;
        const std::uint32_t size = m_version == 3 ? plainNumber(start, 0, 4) : SynchData::toUInt(start);
        if (size > m_size) return;
        // A size of 6 means 10 bytes in version 2.3, where the four size bytes are not counted,
        // and 6 in version 2.4. The other reading wins only if a frame begins there and none at
        // the usual place.
        const unsigned usual = m_version == 3 ? size + 4 : size, other = m_version == 3 ? size : size + 4;
        m_position = !isFrameAt(usual) && isFrameAt(other) ? other : usual;
    }

    std::uint32_t frameSize(const ByteVector& head) const {
        if (head.size() < headSize()) return 0;
        if (m_version == 2) return plainNumber(head, 3, 3);
        const std::uint32_t plain = plainNumber(head, 4, 4);
        if (m_version == 3) return plain;
        // Some programs write plain sizes into tags of version 2.4 too. They differ from 128 on.
        const std::uint32_t size = SynchData::toUInt(head.mid(4, 4));
        // Where the next frame would begin if this one were empty. The bytes 00 00 01 01 mean 129
        // with seven bits each and 257 as a plain number; 257 is taken only if a frame follows
        // there and none follows at 129. With padding behind the frame the regular reading stands.
        const unsigned next = m_position + headSize();
        return size > 127 && !isFrameAt(next + size) && plain < m_size && isFrameAt(next + plain) ? plain
                                                                                                  : size;
    }

    Frame* readFrame(const ByteVector& headBytes, std::uint32_t size) {
        VQID3v2FrameHead head;
        head.id = headBytes.mid(0, m_version == 2 ? 3 : 4);
        const bool hasOldId = m_version == 2 || head.id[3] == 0;
        // Has to be asked before the name changes to APIC, because the picture format is still
        // written in the old way.
        const bool isOldPicture = m_version == 2 && head.id == "PIC";
        if (hasOldId) {
            const ByteVector id = currentId(head.id.mid(0, 3));
            // A frame without a current name is dropped, since readAll skips a null.
            if (id.size() != 4) return nullptr;
            head.id = id;
        }

        // Without format flags the content is the picture frame as it stands. Heads of version 2.2
        // have only 6 bytes, so the version is tested before byte 9 is read.
        const bool isPlainPicture = head.id == "APIC" && (m_version == 2 || headBytes[9] == 0);
        ByteVector content = bytes(m_position, size, isPlainPicture);
        if (m_version == 3) content = head.readFlags3(byteAt(headBytes, 8), byteAt(headBytes, 9), content);
        if (m_version == 4)
            content =
                head.readFlags4(byteAt(headBytes, 8), byteAt(headBytes, 9), content, m_isUnsynchronised);

        if (Frame* frame = makeReadFrame(head, content, isOldPicture, m_limits)) return frame;
        // Keeps the content without the extra bytes that the flags announce; those are in the head
        // by now. Frames of version 2.2 count as 2.3, having got their new names.
        return new VQID3v2StoredFrame(head, content,
                                      m_version == 4 ? VQID3v2Version::v4 : VQID3v2Version::v3);
    }

    // The name since version 2.3 of a frame of version 2.2; still the old one when there is none.
    static ByteVector currentId(const ByteVector& oldId) {
        // Version 2.4 has other frames for these, so that TagLib drops them.
        static constexpr std::pair<const char*, const char*> kept[] = {
            {"EQU", "EQUA"}, {"RVA", "RVAD"}, {"TDA", "TDAT"}, {"TIM", "TIME"}, {"TSI", "TSIZ"}};
        for (const auto& [old, current] : kept)
            if (oldId == old) return current;
        Header header;
        header.setMajorVersion(2);
        // The smallest frame there is: the name, a size of 1 in three bytes and one zero byte.
        // TagLib's factory converts it, and only the resulting name is used.
        const ByteVector smallest = oldId + ByteVector("\0\0\1\0", 4);
        const std::unique_ptr<Frame> frame(FrameFactory::instance()->createFrame(smallest, &header));
        return frame ? frame->frameID() : ByteVector();
    }

    unsigned m_version;
    bool m_isUnsynchronised;
    TagFileStream& m_file;
    long m_start;         // of the frames in the file
    ByteVector m_decoded; // the whole tag, where its bytes could not be used as they are
    unsigned m_size, m_position = 0;
    // Has to stand behind m_size, from which it is made. It is set before the constructor's body
    // runs, so it counts the tag's bytes before decoding.
    Limits m_limits{m_size};
};

} // namespace

std::unique_ptr<Tag> VQID3v2Parse(TagFileStream& file, long offset, long end) {
    file.seek(offset);
    const ByteVector header = file.readBlock(tagHeaderSize);
    if (header.size() < tagHeaderSize || !header.startsWith(Header::fileIdentifier())) return nullptr;
    auto tag = std::make_unique<Tag>();
    tag->header()->setData(header);
    // The size in the header leaves out the header's own 10 bytes. A tag that claims more than
    // there is gets read up to the end.
    const long start = offset + tagHeaderSize, size = std::min<long>(tag->header()->tagSize(), end - start);
    if (size > 0) FrameReader(*tag->header(), file, start, unsigned(size)).readAll(*tag);
    return tag;
}

ByteVector VQID3v2Render(const Tag& tag, VQID3v2Version version, long oldSize, long fileLength) {
    // The first part is kept free for the header, which can be made only when the size is known.
    std::vector<ByteVector> parts(1);
    for (Frame* frame : tag.frameList()) VQID3v2AppendFrame(parts, *frame, version);
    long size = tagHeaderSize;
    for (const ByteVector& part : parts) size += part.size();

    long padding = oldSize - size;
    // New frames of 1,000 bytes in an old tag of 1,200 get 200 bytes of padding, and the sound
    // need not move. If they do not fit, or too much would stay empty, the usual padding is taken
    // and the tag changes its size.
    if (padding < 0 || padding > VQTagPaddingLimit(fileLength)) padding = VQTagPadding;
    // From here on the size is the one for the header, without its 10 bytes: 1,000 + 200 - 10 =
    // 1,190.
    size += padding - tagHeaderSize;
    if (size > largestTag) throw std::length_error("The tag is too large");
    parts.emplace_back(unsigned(padding), '\0');

    Header header;
    header.setMajorVersion(unsigned(version));
    header.setTagSize(unsigned(size));
    parts.front() = header.render();
    return VQJoinBytes(parts);
}

VQID3v2Block VQID3v2Block::read(TagFileStream& file, long offset) {
    VQID3v2Block block;
    block.offset = offset;
    block.tag = VQID3v2Parse(file, offset, file.length());
    if (!block.tag) {
        block.tag = std::make_unique<Tag>();
        return block;
    }
    // A tag that claims to be longer than the file is read, but its place is not known: what follows may be
    // the sound.
    const auto sizeAt = [&](long position) -> long {
        file.seek(position);
        const ByteVector header = file.readBlock(tagHeaderSize);
        if (header.size() < tagHeaderSize || !header.startsWith(Header::fileIdentifier())) return 0;
        const long size = Header(header).completeTagSize();
        return position + size <= file.length() ? size : 0;
    };
    while (const long size = sizeAt(offset + block.size)) block.size += size;
    return block;
}

void VQID3v2Block::write(TagFileStream& file, VQID3v2Version version) {
    if (tag->isEmpty()) return remove(file);
    const ByteVector bytes = VQID3v2Render(*tag, version, size, file.length());
    // Overwrites the old tag along with the leftovers counted in the size. The size is then that
    // of the new bytes, so that a second write replaces exactly these.
    file.insert(bytes, offset, size);
    size = bytes.size();
}

void VQID3v2Block::remove(TagFileStream& file) {
    file.removeBlock(offset, size);
    size = 0;
    // Users of the block count on a tag being there, so an empty one takes its place.
    tag = std::make_unique<Tag>();
}
