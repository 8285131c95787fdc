#include "tags/VQTagLibPropertyFileMP3.h"

#include <id3v2header.h>
#include <id3v2synchdata.h>
#include <mpegheader.h>
#include <tfile.h>

#include <algorithm>

#include "filetypes/AudioFormat.h"
#include "tags/APETag.h"
#include "tags/Bytes.h"

namespace lorimel {

using TagLib::ByteVector;

namespace {

constexpr unsigned headSize = 64;
constexpr long longestJunk = 64 * 1024;

// Tags in front of a file that is something else would make it unreadable.
bool isAnotherKind(std::string_view bytes) {
    if (bytes.starts_with("OggS")) return true;
    switch (VQFileFormatMagickTypeOfData(bytes)) {
        case VQFileFormatMagickType_None:
        case VQFileFormatMagickType_MP3:
        case VQFileFormatMagickType_VOB_MPEG:
            return false;
        default:
            return true;
    }
}

// What TagLib needs to look at the heads of frames.
struct Frames final : TagLib::File {
    explicit Frames(TagLib::IOStream* stream) : File(stream) {}
    TagLib::Tag* tag() const override { return nullptr; }
    TagLib::AudioProperties* audioProperties() const override { return nullptr; }
    bool save() override { return false; }
};

// Every frame begins with eleven set bits.
bool isFrameAt(const ByteVector& bytes, unsigned at) {
    return at + 1 < bytes.size() && bytes[at] == '\xFF' && (bytes[at + 1] & 0xE0) == 0xE0;
}

// These bits stand in any recording and in rubbish, too: there have to be two frames that fit together.
// Answers where the first one is, -1 when none is near.
int findSound(TagLib::IOStream& stream) {
    Frames frames(&stream);
    for (const long length : {2L, longestJunk}) { // mostly it begins with one
        stream.seek(0);
        const ByteVector bytes = stream.readBlock(length);
        for (int at = bytes.find('\xFF'); at >= 0; at = bytes.find('\xFF', unsigned(at) + 1))
            if (isFrameAt(bytes, unsigned(at)) && TagLib::MPEG::Header(&frames, at).isValid()) return at;
    }
    return -1;
}

// Damaged files have something in front of their tag.
long findID3v2(TagLib::IOStream& stream) {
    const int sound = findSound(stream);
    if (sound == 0) return 0;
    stream.seek(0);
    const ByteVector start = stream.readBlock(sound < 0 ? longestJunk : sound);
    for (int offset = start.find("ID3"); offset >= 0; offset = start.find("ID3", offset + 1))
        if (VQID3v2TagSize({start.data() + offset, start.size() - offset}) > 0) return offset;
    return 0;
}

} // namespace

VQTagLibPropertyFileMP3::VQTagLibPropertyFileMP3(const std::string& path, unsigned openFlags)
    : VQTagLibPropertyFile(path, openFlags) {
    open();
}

TagFileError VQTagLibPropertyFileMP3::openFile() {
    m_stream.seek(0);
    const ByteVector head = m_stream.readBlock(headSize);
    const bool hasTag = head.startsWith("ID3");
    if (!hasTag && isAnotherKind(viewOf(head))) return TagFileError::NotThisKind;
    m_soundStart = addID3v2(hasTag ? 0 : findID3v2(m_stream));
    const bool isNewTag = m_parts.front().size == 0;
    // A tag of its own would be all that such a file holds. One frame at the start is enough: not all kinds
    // of them are known here.
    if (isNewTag && !isFrameAt(head, 0) && findSound(m_stream) < 0) return TagFileError::NoSound;
    addID3v1();
    const long end = m_parts.back().start;
    if (end - m_soundStart >= APETag::footSize) addAPE(end);
    m_soundSize = std::min(end, m_parts.back().start) - m_soundStart;
    return TagFileError::None;
}

// Tags behind something else are not found by everybody. It moves behind them.
void VQTagLibPropertyFileMP3::writeParts() {
    putSizesRight();
    const long junk = m_parts.front().start;
    if (junk > 0 && m_parts.front().tag->isChanged()) {
        m_stream.seek(0);
        m_stream.insert(m_stream.readBlock(junk), m_soundStart, 0);
        m_stream.removeBlock(0, junk);
        for (Part& part : m_parts)
            if (part.start < m_soundStart) part.start -= junk;
    }
    VQTagLibPropertyFile::writeParts();
}

// A tag that claims more than there is would swallow what follows once the file has grown, and one whose size
// is no number once it is the first.
void VQTagLibPropertyFileMP3::putSizesRight() {
    constexpr long headSize = 10, sizeAt = 6;
    if (std::ranges::none_of(m_parts, [](const Part& part) { return part.tag->isChanged(); })) return;
    for (const Part& part : m_parts) {
        m_stream.seek(part.start);
        const ByteVector head = m_stream.readBlock(headSize);
        if (part.size < headSize || !head.startsWith("ID3")) continue;
        const TagLib::ID3v2::Header header(head);
        if (header.tagSize() == 0 || part.start + long(header.completeTagSize()) > m_stream.length())
            m_stream.insert(TagLib::ID3v2::SynchData::fromUInt(unsigned(part.size - headSize)),
                            part.start + sizeAt, 4);
    }
}

void VQTagLibPropertyFileMP3::addAPE(long end) {
    m_stream.seek(end - APETag::footSize);
    const long size = APETag::sizeOf(m_stream.readBlock(APETag::footSize));
    if (size == 0 || m_parts.front().start + m_parts.front().size + size > end) return;
    auto tag = std::make_unique<APETag>();
    m_stream.seek(end - size);
    tag->parse(m_stream.readBlock(size));
    add(std::move(tag), end - size, size, Part::Hidden);
}

} // namespace lorimel
