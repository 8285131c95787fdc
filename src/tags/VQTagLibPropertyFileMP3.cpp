/*
 * Keeps an ID3v2 tag in front of the sound and an ID3v1 tag behind it in step, and drops an APE
 * tag found between the sound and ID3v1. Opening reads both ID3 tags and measures the APE tag, and
 * the value and picture methods then work on the tags in memory. Reading falls back from ID3v2 to
 * ID3v1, so writing a value has to reach both. The stream is changed in writeTags and removeTags,
 * which cut the APE tag first because its place is counted back from the end over the ID3v1 size
 * found in the file.
 */
#include "tags/VQTagLibPropertyFileMP3.h"

#include <apefooter.h>
#include <apetag.h>

#include <algorithm>

#include "filetypes/AudioFormat.h"
#include "tags/ID3v1Tag.h"
#include "tags/ID3v2Tag.h"
#include "tags/TagLibText.h"

using TagLib::ByteVector;
using TagLib::String;

namespace {

constexpr long apeFooterSize = 32;
constexpr unsigned headSize = 64;
// In bytes. A tag that begins further in than this is not found.
constexpr long longestJunk = 64 * 1024;

// Damaged files have something in front of their tag.
long findID3v2(TagLib::IOStream& stream) {
    // Answers 0 both for a tag at the very start and for no usable tag. "ID3" can turn up by
    // chance, so a match counts only if a header with a size can be read there. The first such
    // match decides: at offset 10 with size 500 it is taken in a file of 510 bytes or more, and
    // gives 0 in a shorter one.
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
    // Bytes of no known kind pass, so that an MP3 file with junk at its start can still be opened.
    switch (VQFileFormatMagickTypeOfData(bytes)) {
        case VQFileFormatMagickType_None:
        case VQFileFormatMagickType_MP3:
        case VQFileFormatMagickType_VOB_MPEG:
            return false;
        default:
            return true;
    }
}

} // namespace

VQTagLibPropertyFileMP3::VQTagLibPropertyFileMP3(const std::string& path, unsigned openFlags)
    : VQTagLibPropertyFile(path, openFlags) {
    open();
}

VQTagFileError VQTagLibPropertyFileMP3::openFile() {
    m_id3v2 = VQID3v2Block::read(m_stream, 0);
    // Only a file without a tag at its very start is looked at more closely. One that has a tag
    // there is accepted whatever follows.
    if (m_id3v2.size == 0 && m_id3v2.tag->isEmpty()) {
        m_stream.seek(0);
        const ByteVector head = m_stream.readBlock(headSize);
        if (isAnotherKind({head.data(), head.size()})) return VQTagFileError::NotThisKind;
        // A first byte of 0xFF is how an MPEG frame begins, so the sound starts at once and there
        // is no junk to search for a tag.
        if (!head.startsWith("\xFF")) m_id3v2 = VQID3v2Block::read(m_stream, findID3v2(m_stream));
    }

    m_id3v1 = VQID3v1Block::read(m_stream);
    m_apeSize = 0;
    // An APE tag ends with a footer, which stands right before ID3v1. In a file of 10000 bytes
    // with 128 bytes of ID3v1 it would begin at 10000 - 128 - 32 = 9840. The result is negative
    // when the file is too short for one.
    const long apeFooter = m_stream.length() - m_id3v1.size - apeFooterSize;
    if (apeFooter < 0) return VQTagFileError::None;
    m_stream.seek(apeFooter);
    const ByteVector footer = m_stream.readBlock(apeFooterSize);
    if (!footer.startsWith("APETAGEX")) return VQTagFileError::None;
    const long size = TagLib::APE::Footer(footer).completeTagSize();
    // The size comes from the file, so it is believed only if the tag would fit between ID3v2 and
    // its own end. Otherwise m_apeSize stays 0 and nothing is cut later.
    if (m_id3v2.offset + m_id3v2.size + size <= apeFooter + apeFooterSize) m_apeSize = size;
    return VQTagFileError::None;
}

String VQTagLibPropertyFileMP3::readValue(VQTagKey key) const {
    const String text = VQID3v2TagRead(*m_id3v2.tag, key);
    return text.isEmpty() && m_id3v1.tag ? VQGenericTagRead(*m_id3v1.tag, key) : text;
}

void VQTagLibPropertyFileMP3::writeValue(VQTagKey key, const String& text) {
    // Both tags take the text. If ID3v1 kept its old one, a value cleared in ID3v2 would come back
    // through the fallback in readValue.
    VQID3v2TagWrite(*m_id3v2.tag, key, text);
    if (m_id3v1.tag) VQGenericTagWrite(*m_id3v1.tag, key, text);
}

String VQTagLibPropertyFileMP3::readSavedValue(VQTagKey key, std::uint32_t) const {
    // No fallback here: a value that ID3v1 alone holds comes out empty, although readValue shows
    // it.
    return VQID3v2TagRead(*m_id3v2.tag, key);
}

bool VQTagLibPropertyFileMP3::changesVersion(std::uint32_t saveFlags) const {
    return VQID3v2ChangesVersion(*m_id3v2.tag, saveFlags);
}

bool VQTagLibPropertyFileMP3::hasImage() const {
    return VQID3v2HasPicture(*m_id3v2.tag);
}

void VQTagLibPropertyFileMP3::enumerateImages(const ImageVisitor& visitor) const {
    VQID3v2EnumeratePictures(*m_id3v2.tag, visitor);
}

void VQTagLibPropertyFileMP3::writeImage(const ByteVector& data,
                                         const VQTagLibPropertyImageAttributes* attributes) {
    VQID3v2PictureSet(*m_id3v2.tag, data, attributes);
}

std::uint32_t VQTagLibPropertyFileMP3::currentFormatFlags() const {
    const std::uint32_t flags = VQTagFormat_MP3File | VQID3v2VersionFlags(*m_id3v2.tag);
    return m_id3v1.fieldCount() > 0 ? flags | VQTagFormat_ID3v1 : flags;
}

int VQTagLibPropertyFileMP3::tagFieldCount() const {
    // ID3v1 repeats fields of the other tag, so the larger count is taken and not the sum.
    return std::max(int(m_id3v2.tag->frameList().size()), m_id3v1.fieldCount());
}

bool VQTagLibPropertyFileMP3::writeTags(std::uint32_t& flags) {
    // The flags go in as the wish and come out as what is really written.
    flags = VQTagFormatFlagsWithID3v2(flags) | VQTagFormat_MP3File;
    if (flags & VQTagFormat_ID3v1) m_id3v1.fill([&](VQTagKey key) { return readValue(key); });
    // An ID3v1 tag without any field is not worth its place: the flag goes, and the branch below
    // removes the tag instead of writing it.
    if (m_id3v1.fieldCount() == 0) flags &= ~VQTagFormat_ID3v1;
    VQID3v2PrepareForSave(*m_id3v2.tag, flags);

    // Has to come before ID3v1 is written or removed, while m_id3v1.size still tells how much
    // stands behind the APE tag.
    removeAPE();
    if (flags & VQTagFormat_ID3v1)
        m_id3v1.write(m_stream);
    else
        m_id3v1.remove(m_stream);
    m_id3v2.write(m_stream, VQID3v2VersionOf(flags));
    return true;
}

bool VQTagLibPropertyFileMP3::removeTags() {
    removeAPE();
    m_id3v1.remove(m_stream);
    m_id3v2.remove(m_stream);
    return true;
}

void VQTagLibPropertyFileMP3::removeAPE() {
    // With 10000 bytes, 128 of ID3v1 and 1000 of APE, the cut begins at 8872. The size is set to 0
    // afterwards, or the next save would cut as many bytes out of the sound.
    m_stream.removeBlock(m_stream.length() - m_id3v1.size - m_apeSize, m_apeSize);
    m_apeSize = 0;
}
