#include "tags/VQTagLibPropertyFileMP3.h"

#include "filetypes/AudioFormat.h"
#include "tags/APETag.h"
#include "tags/Bytes.h"

namespace lorimel {

using TagLib::ByteVector;

namespace {

constexpr unsigned headSize = 64;
constexpr long longestJunk = 64 * 1024;

// Damaged files have something in front of their tag.
long findID3v2(TagLib::IOStream& stream) {
    stream.seek(0);
    const ByteVector start = stream.readBlock(longestJunk);
    for (int offset = start.find("ID3"); offset >= 0; offset = start.find("ID3", offset + 1)) {
        const std::size_t size = VQID3v2TagSize({start.data() + offset, start.size() - offset});
        if (size > 0) return offset + long(size) <= stream.length() ? offset : 0;
    }
    return 0;
}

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

// Every frame begins with eleven set bits.
bool hasSound(TagLib::IOStream& stream, long start) {
    for (const long length : {2L, longestJunk}) { // mostly it begins with one
        stream.seek(start);
        const ByteVector bytes = stream.readBlock(length);
        for (int at = bytes.find('\xFF'); at >= 0 && unsigned(at) + 1 < bytes.size();
             at = bytes.find('\xFF', unsigned(at) + 1))
            if ((bytes[unsigned(at) + 1] & 0xE0) == 0xE0) return true;
    }
    return false;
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
    const long soundStart = addID3v2(hasTag || head.startsWith("\xFF") ? 0 : findID3v2(m_stream));
    const bool isNewTag = m_parts.front().size == 0;
    // A tag of its own would be all that such a file holds.
    if (isNewTag && !hasSound(m_stream, soundStart)) return TagFileError::NoSound;
    addID3v1();
    const long end = m_parts.back().start;
    if (end - soundStart >= APETag::footSize) addAPE(end);
    m_soundSize = std::min(end, m_parts.back().start) - soundStart;
    return TagFileError::None;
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
