#pragma once

#include "tags/ID3v1Tag.h"
#include "tags/ID3v2Codec.h"
#include "tags/VQTagLibPropertyFile.h"

// ID3v2 in front of the sound is the tag that counts. ID3v1 behind it is read where the other has nothing,
// and written as a copy of it when the user wants one.
class VQTagLibPropertyFileMP3 final : public VQTagLibPropertyFile {
  public:
    VQTagLibPropertyFileMP3(const std::string& path, unsigned openFlags);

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
    void removeAPE();

    VQID3v2Block m_id3v2;
    VQID3v1Block m_id3v1;
    long m_apeSize = 0; // of the tag between the sound and ID3v1
};
