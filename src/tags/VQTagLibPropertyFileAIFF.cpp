/*
 * Reads and edits the one ID3v2 tag that an AIFF file carries in a chunk of its FORM container.
 * Opening checks the container's type and loads the tag into m_id3v2; reads and edits then work on
 * that copy, and only writeTags and removeTags pass changes on to the chunks.
 */
#include "tags/VQTagLibPropertyFileAIFF.h"

#include <algorithm>

#include "tags/ID3v2Tag.h"

using TagLib::ByteVector;
using TagLib::String;

VQTagLibPropertyFileAIFF::VQTagLibPropertyFileAIFF(const std::string& path, unsigned openFlags)
    : VQTagLibPropertyFile(path, openFlags) {
    // Called here and not in the base class, whose constructor cannot reach this openFile yet.
    open();
}

VQTagFileError VQTagLibPropertyFileAIFF::openFile() {
    m_chunks.emplace(m_stream, VQRIFFChunks::FORM);
    // FORM containers hold other kinds of data as well, so the type decides. On a mismatch m_id3v2
    // is not filled.
    if (m_chunks->type() != "AIFF" && m_chunks->type() != "AIFC") return VQTagFileError::NotThisKind;
    m_id3v2 = VQID3v2ReadChunk(*m_chunks);
    return VQTagFileError::None;
}

String VQTagLibPropertyFileAIFF::readValue(VQTagKey key) const {
    return VQID3v2TagRead(*m_id3v2, key);
}

void VQTagLibPropertyFileAIFF::writeValue(VQTagKey key, const String& text) {
    VQID3v2TagWrite(*m_id3v2, key, text);
}

String VQTagLibPropertyFileAIFF::readSavedValue(VQTagKey key, std::uint32_t) const {
    // There is no second tag to prefer, so the flags make no difference.
    return readValue(key);
}

bool VQTagLibPropertyFileAIFF::changesVersion(std::uint32_t saveFlags) const {
    return VQID3v2ChangesVersion(*m_id3v2, saveFlags);
}

bool VQTagLibPropertyFileAIFF::hasImage() const {
    return VQID3v2HasPicture(*m_id3v2);
}

void VQTagLibPropertyFileAIFF::enumerateImages(const ImageVisitor& visitor) const {
    VQID3v2EnumeratePictures(*m_id3v2, visitor);
}

void VQTagLibPropertyFileAIFF::writeImage(const ByteVector& data,
                                          const VQTagLibPropertyImageAttributes* attributes) {
    VQID3v2PictureSet(*m_id3v2, data, attributes);
}

std::uint32_t VQTagLibPropertyFileAIFF::currentFormatFlags() const {
    return VQTagFormat_AIFFFile | VQID3v2VersionFlags(*m_id3v2);
}

int VQTagLibPropertyFileAIFF::tagFieldCount() const {
    return int(m_id3v2->frameList().size());
}

bool VQTagLibPropertyFileAIFF::writeTags(std::uint32_t& flags) {
    // Settled before the calls below, which take the tag's version from these flags.
    flags = VQTagFormatFlagsWithID3v2(flags) | VQTagFormat_AIFFFile;
    VQID3v2PrepareForSave(*m_id3v2, flags);
    VQID3v2WriteChunk(*m_chunks, *m_id3v2, VQID3v2VersionOf(flags), m_stream.length());
    return true;
}

bool VQTagLibPropertyFileAIFF::removeTags() {
    VQID3v2WriteChunk(*m_chunks, {}, VQID3v2Version::v4, 0);
    return true;
}
