/*
 * Reads and changes the item list of an MP4 file through two copies of it. Opening parses the
 * atoms and fills both copies, edits go to m_tag alone, and m_storedTag keeps what was last read
 * or saved. Saving renders m_tag into the atoms and then makes the copies equal again.
 */
#include "tags/VQTagLibPropertyFileMP4.h"

#include "tags/TagLibText.h"

using TagLib::ByteVector;
using TagLib::String;

VQTagLibPropertyFileMP4::VQTagLibPropertyFileMP4(const std::string& path, unsigned openFlags)
    : VQTagLibPropertyFile(path, openFlags) {
    open();
}

VQTagFileError VQTagLibPropertyFileMP4::openFile() {
    // Parsing anew on each opening replaces the atoms of an earlier one.
    m_atoms.emplace(m_stream);
    m_tag = m_storedTag = VQMP4Tag(m_atoms->items());
    return m_atoms->isValid() ? VQTagFileError::None : VQTagFileError::NotThisKind;
}

String VQTagLibPropertyFileMP4::readValue(VQTagKey key) const {
    return VQTagLibStringFromUTF8(VQMP4TagRead(m_tag, key));
}

void VQTagLibPropertyFileMP4::writeValue(VQTagKey key, const String& text) {
    VQMP4TagWrite(m_tag, key, VQTagLibStringToStdString(text));
}

// Year and release date share an item: when one of them was changed, the other one must not bring the old
// item back.
String VQTagLibPropertyFileMP4::readSavedValue(VQTagKey key, std::uint32_t) const {
    return VQTagLibStringFromUTF8(VQMP4TagRead(m_storedTag, key));
}

bool VQTagLibPropertyFileMP4::hasImage() const {
    return !m_tag.values("covr").empty();
}

void VQTagLibPropertyFileMP4::enumerateImages(const ImageVisitor& visitor) const {
    VQMP4EnumeratePictures(m_tag, visitor);
}

void VQTagLibPropertyFileMP4::writeImage(const ByteVector& data, const VQTagLibPropertyImageAttributes*) {
    // The attributes are not used, only the picture data is passed on.
    VQMP4PictureSet(m_tag, data);
}

std::uint32_t VQTagLibPropertyFileMP4::currentFormatFlags() const {
    return m_tag.isEmpty() ? VQTagFormat_MP4File : VQTagFormat_MP4File | VQTagFormat_MP4;
}

int VQTagLibPropertyFileMP4::tagFieldCount() const {
    return m_tag.itemCount();
}

bool VQTagLibPropertyFileMP4::writeTags(std::uint32_t& flags) {
    // What the caller asked for is overwritten, as there is just one kind of tag to write.
    flags = VQTagFormat_MP4File | VQTagFormat_MP4;
    m_atoms->setItems(m_tag.render());
    // From here on readSavedValue has to answer with the new values.
    m_storedTag = m_tag;
    return true;
}

bool VQTagLibPropertyFileMP4::removeTags() {
    m_atoms->setItems({});
    return true;
}
