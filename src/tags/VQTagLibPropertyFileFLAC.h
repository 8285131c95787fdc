#pragma once

#include <vector>

#include "tags/ID3v1Tag.h"
#include "tags/ID3v2Codec.h"
#include "tags/VQTagLibPropertyFile.h"
#include "tags/XiphComment.h"

// The Vorbis comment is the tag that counts. ID3 tags around the sound are read where it has nothing, and
// written as its copies when the user wants them.
class VQTagLibPropertyFileFLAC final : public VQTagLibPropertyFile {
  public:
    VQTagLibPropertyFileFLAC(const std::string& path, unsigned openFlags);

    bool hasImage() const override;
    void enumerateImages(const ImageVisitor& visitor) const override;
    std::uint32_t currentFormatFlags() const override;
    int tagFieldCount() const override;

  private:
    // One part of what stands in front of the sound. Padding is not among them.
    struct Block {
        unsigned char type;
        TagLib::ByteVector data;
    };

    VQTagFileError openFile() override;
    TagLib::String readValue(VQTagKey key) const override;
    void writeValue(VQTagKey key, const TagLib::String& text) override;
    void writeImage(const TagLib::ByteVector& data,
                    const VQTagLibPropertyImageAttributes* attributes) override;
    TagLib::String readSavedValue(VQTagKey key, std::uint32_t saveFlags) const override;
    bool changesVersion(std::uint32_t) const override { return false; }
    bool writeTags(std::uint32_t& flags) override;
    bool removeTags() override;

    bool readBlocks();
    void writeBlocks();
    bool hasPictureBlock() const;
    void fillComment();
    void fillID3v2();

    VQID3v2Block m_id3v2;
    VQID3v1Block m_id3v1;
    VQXiphComment m_comment;
    std::vector<Block> m_blocks;
    long m_blocksStart = 0, m_blocksSize = 0;
};
