/*
 * Takes apart and rebuilds what surrounds a frame's content, and converts content between versions
 * 2.3 and 2.4 where it depends on them. readFlags3 and readFlags4 move the flags and extra bytes
 * into a VQID3v2FrameHead that is the same for both versions, and render lays them out for the
 * version asked for. VQID3v2AppendFrame joins the two sides: it gets the content first, because
 * the head needs its size, and then adds head, content and picture as separate parts.
 */
#include "tags/ID3v2StoredFrame.h"

#include <attachedpictureframe.h>
#include <id3v2synchdata.h>

#include <algorithm>
#include <string_view>

using namespace TagLib::ID3v2;
using TagLib::ByteVector;

namespace {

// TagLib writes sizes and texts as the version of the frame's header asks for. That header is out of reach
// from anywhere but a frame.
class FrameVersion : public Frame {
  public:
    // The member is protected in Frame. Named through the derived class it is accessible, and the
    // pointer still fits every Frame.
    static void set(Frame& frame, VQID3v2Version version) {
        (frame.*&FrameVersion::header)()->setVersion(unsigned(version));
    }
};

ByteVector renderContent(Frame& frame, VQID3v2Version version) {
    FrameVersion::set(frame, version);
    // TagLib's own head is cut off, since VQID3v2FrameHead::render makes one with the flags that
    // were found.
    return frame.render().mid(Frame::headerSize(unsigned(version)));
}

// TagLib would copy the picture twice.
ByteVector renderPictureHead(const AttachedPictureFrame& picture, VQID3v2Version version) {
    // Has everything but the picture's bytes, which VQID3v2AppendFrame adds as a part of their
    // own.
    AttachedPictureFrame head;
    head.setTextEncoding(picture.textEncoding());
    head.setMimeType(picture.mimeType());
    head.setType(picture.type());
    head.setDescription(picture.description());
    return renderContent(head, version);
}

} // namespace

ByteVector VQID3v2FrameHead::readFlags3(unsigned char first, unsigned char second,
                                        const ByteVector& content) {
    // The three status bits are kept at the low end, as the versions place them differently: 0x40
    // in version 2.3 becomes 2 and is written as 0x20 in version 2.4.
    status = first >> 5;
    isCompressed = second & 0x80;
    unsigned position = 0;
    const auto nextByte = [&] {
        return position < content.size() ? static_cast<unsigned char>(content[position++]) : 0;
    };
    // The extra bytes come in the order length, encryption, group here; version 2.4 has group,
    // encryption, length. Missing bytes read as 0.
    if (isCompressed) {
        length = content.mid(0, 4).toUInt();
        position = std::min(4u, content.size());
    }
    if (second & 0x40) encryption = nextByte();
    if (second & 0x20) group = nextByte();
    return content.mid(position);
}

ByteVector VQID3v2FrameHead::readFlags4(unsigned char first, unsigned char second, ByteVector content,
                                        bool isUnsynchronised) {
    status = first >> 4 & 7;
    isCompressed = second & 0x08;
    // Decoding comes first because the extra bytes below are unsynchronised too. The flag is not
    // kept, and render does not set it.
    if (isUnsynchronised || second & 0x02) content = SynchData::decode(content);
    unsigned position = 0;
    const auto nextByte = [&] {
        return position < content.size() ? static_cast<unsigned char>(content[position++]) : 0;
    };
    if (second & 0x40) group = nextByte();
    if (second & 0x04) encryption = nextByte();
    if (second & 0x01) {
        length = SynchData::toUInt(content.mid(position, 4));
        position = std::min(position + 4, content.size());
    }
    return content.mid(position);
}

ByteVector VQID3v2FrameHead::render(VQID3v2Version version, std::uint32_t contentSize) const {
    const bool is3 = version == VQID3v2Version::v3;
    // Version 2.3 has a length only for compressed frames, version 2.4 for others as well.
    const bool hasLength = is3 ? isCompressed : length.has_value();
    unsigned char first, second;
    ByteVector extra;
    if (is3) {
        first = status << 5;
        second = (isCompressed ? 0x80 : 0) | (encryption ? 0x40 : 0) | (group ? 0x20 : 0);
        if (hasLength) extra.append(ByteVector::fromUInt(length.value_or(0)));
        if (encryption) extra.append(char(*encryption));
        if (group) extra.append(char(*group));
    } else {
        first = status << 4;
        second =
            (group ? 0x40 : 0) | (isCompressed ? 0x08 : 0) | (encryption ? 0x04 : 0) | (hasLength ? 0x01 : 0);
        if (group) extra.append(char(*group));
        if (encryption) extra.append(char(*encryption));
        if (hasLength) extra.append(SynchData::fromUInt(length.value_or(0)));
    }
    // The extra bytes count as content: 100 bytes with a group and a length in version 2.4 make
    // 105.
    const std::uint32_t size = contentSize + extra.size();
    ByteVector head = id;
    head.append(is3 ? ByteVector::fromUInt(size) : SynchData::fromUInt(size));
    head.append(char(first));
    head.append(char(second));
    head.append(extra);
    return head;
}

// Texts in UTF-8 are no part of version 2.3, and frames inside of frames have other sizes there.
ByteVector VQID3v2StoredFrame::content(VQID3v2Version version) const {
    static constexpr std::string_view dependent[] = {"CHAP", "CTOC", "GEOB", "OWNE", "SYLT", "WXXX"};
    const std::string_view name(id.data(), id.size());
    // Encrypted or compressed content cannot be parsed, so it goes out as it is, like frames that
    // look the same in both versions.
    if (version == m_version || encryption || isCompressed ||
        std::find(std::begin(dependent), std::end(dependent), name) == std::end(dependent))
        return m_content;

    TagLib::ID3v2::Header header;
    header.setMajorVersion(unsigned(m_version));
    // A head without flags, because the stored content has lost its extra bytes already. TagLib
    // parses the frame in its old version and renders it in the new one.
    VQID3v2FrameHead plain;
    plain.id = id;
    const std::unique_ptr<Frame> frame(FrameFactory::instance()->createFrame(
        plain.render(m_version, m_content.size()) + m_content, &header));
    return frame ? renderContent(*frame, version) : m_content;
}

void VQID3v2AppendFrame(std::vector<ByteVector>& parts, Frame& frame, VQID3v2Version version) {
    const auto* stored = dynamic_cast<const VQID3v2StoredFrame*>(&frame);
    const auto* picture = dynamic_cast<const AttachedPictureFrame*>(&frame);
    const ByteVector content = stored    ? stored->content(version)
                               : picture ? renderPictureHead(*picture, version)
                                         : renderContent(frame, version);
    const ByteVector rest = picture ? picture->picture() : ByteVector();
    // A frame without content is left out of the tag, head included.
    if (content.isEmpty()) return;
    const auto* found = dynamic_cast<const VQID3v2FrameHead*>(&frame);
    VQID3v2FrameHead made;
    // Frames that were not read from a tag bring no head, so one is made with their name alone.
    if (!found) made.id = frame.frameID();
    parts.push_back((found ? *found : made).render(version, content.size() + rest.size()));
    parts.push_back(content);
    parts.push_back(rest);
}
