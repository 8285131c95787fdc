/*
 * Declares the MP4 kind of property file, which holds the parsed atoms of the file next to an
 * edited and an unedited copy of its tag.
 */
#pragma once

#include <optional>

#include "tags/MP4Atoms.h"
#include "tags/MP4Tag.h"
#include "tags/VQTagLibPropertyFile.h"

// MP4 files have one tag, a list of items.
class VQTagLibPropertyFileMP4 final : public VQTagLibPropertyFile {
  public:
    VQTagLibPropertyFileMP4(const std::string& path, unsigned openFlags);

    bool hasImage() const override;
    void enumerateImages(const ImageVisitor& visitor) const override;
    std::uint32_t currentFormatFlags() const override;
    int tagFieldCount() const override;

  private:
    VQTagFileError openFile() override;
    TagLib::String readValue(VQTagKey key) const override;
    void writeValue(VQTagKey key, const TagLib::String& text) override;
    void writeImage(const TagLib::ByteVector& data,
                    const VQTagLibPropertyImageAttributes* attributes) override;
    TagLib::String readSavedValue(VQTagKey key, std::uint32_t saveFlags) const override;
    // No choice of save flags leads to another tag version here.
    bool changesVersion(std::uint32_t) const override { return false; }
    bool writeTags(std::uint32_t& flags) override;
    bool removeTags() override;

    // Empty until openFile has run, since the atoms are parsed from the open stream. Methods that
    // save rely on it being filled.
    std::optional<VQMP4Atoms> m_atoms;
    VQMP4Tag m_tag;
    VQMP4Tag m_storedTag; // as the file has it
};
