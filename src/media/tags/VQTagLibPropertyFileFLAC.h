#pragma once

#include <optional>
#include <vector>

#include "tags/VQTagLibPropertyFile.h"

namespace lorimel {

// The Vorbis comment is the tag that counts. ID3 tags around the sound are read where it has nothing.
class VQTagLibPropertyFileFLAC final : public VQTagLibPropertyFile {
  public:
    VQTagLibPropertyFileFLAC(const std::string& path, unsigned openFlags);

    // One part of what stands in front of the sound. Padding is not among them.
    struct Block {
        unsigned char type;
        unsigned sizeInHead = 0; // a picture can be too large for the number
        TagLib::ByteVector data = {};
        const Tag* comment = nullptr; // which the data are
    };

  private:
    TagFileError openFile() override;
    std::uint32_t kindFlag() const override { return TagFormat_FLACFile; }
    std::uint32_t formatsToWrite(std::uint32_t flags) override {
        return chooseID3v2Format(flags) | TagFormat_Vorbis;
    }
    void writeParts() override;

    bool readBlocks(long offset);
    std::optional<long> endOfBlock(const Block& block, long start, bool isLast);
    bool isBlockOrSound(long position, bool isSound);
    long ownSize(const Block& block, long start);
    void writeBlocks();

    std::vector<Block> m_blocks;
    long m_blocksStart = 0, m_blocksSize = 0;
};

} // namespace lorimel
