#pragma once

#include <id3v2tag.h>

#include <memory>
#include <optional>

#include "tags/RIFFChunks.h"
#include "tags/VQTagLibPropertyFile.h"

// AIFF files have one tag: ID3v2, in a chunk of its own.
class VQTagLibPropertyFileAIFF final : public VQTagLibPropertyFile {
  public:
    VQTagLibPropertyFileAIFF(const std::string& path, unsigned openFlags);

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
    bool changesVersion(std::uint32_t saveFlags) const override;
    bool writeTags(std::uint32_t& flags) override;
    bool removeTags() override;

    std::optional<VQRIFFChunks> m_chunks;
    std::unique_ptr<TagLib::ID3v2::Tag> m_id3v2; // empty when the file has none
};
