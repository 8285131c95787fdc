#pragma once

#include <id3v2tag.h>

#include <memory>
#include <optional>

#include "tags/ID3v2Codec.h"
#include "tags/RIFFChunks.h"
#include "tags/RIFFInfo.h"
#include "tags/VQTagLibPropertyFile.h"

// WAV files have an INFO list for the most common fields, and an ID3v2 tag for all of them.
//
// One whose last chunk does not fit into the file is repaired with its first change. The old file stays
// beside it then.
class VQTagLibPropertyFileWAV final : public VQTagLibPropertyFile {
  public:
    VQTagLibPropertyFileWAV(const std::string& path, unsigned openFlags);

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
    bool commit() override;

    bool isInfo(const VQRIFFChunks::Chunk& chunk) const;
    TagLib::String readInfo(VQTagKey key) const;
    void writeInfo(VQTagKey key, const TagLib::String& text);
    void equalizeTags();
    void writeChunks(VQID3v2Version version);

    std::optional<VQRIFFChunks> m_chunks;
    VQRIFFInfo m_info;
    std::unique_ptr<TagLib::ID3v2::Tag> m_id3v2; // empty when the file has none
    bool m_isDamaged = false;
};
