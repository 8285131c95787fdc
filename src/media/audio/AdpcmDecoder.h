#pragma once

#include "audio/SampleFile.h"

namespace lorimel {

// IMA ADPCM of one channel, as WAV files hold it: blocks of 4-bit steps, each with its own first sample.
class VQAudioDecoderIMAADPCM : public SampleFileDecoder {
  public:
    // Without a size, the data reach to the end of the file.
    VQAudioDecoderIMAADPCM(VQFileHandle file, std::optional<int64_t> dataSize, int64_t rate, int blockSize);

    std::optional<int64_t> getInfo(AudioInfo info) const override;

  protected:
    int64_t readFrames(int32_t* samples, int64_t frames) override;
    void seekFrame(int64_t frame) override;

  private:
    static constexpr int headerSize = 4;

    int samplesPerBlock() const { return 1 + 2 * (m_blockSize - headerSize); }
    bool readBlock();

    int m_blockSize;
    std::vector<uint8_t> m_bytes;
    std::vector<int32_t> m_block; // decoded
    size_t m_next = 0;            // in the block
};

} // namespace lorimel
