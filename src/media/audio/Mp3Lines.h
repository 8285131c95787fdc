#pragma once

#include <cstdint>

#include "audio/Mp3Frame.h"
#include "audio/Mp3Synthesis.h"

namespace lorimel {

// The spectral lines of a granule, as its frame describes them.
class Mp3Lines {
  public:
    VQMP3Synthesis::Lines lines[2];
    VQMP3Synthesis::Block blocks[2];

    // The granules of a frame must be read in their order.
    void Read(const Mp3Frame& frame, const VQMP3FrameHeader& header, int granule);

    void Silence();

  private:
    // Of one channel, in the order of the bands.
    struct ScaleFactors {
        uint8_t values[40];
        uint8_t highest[40]; // what fits into their bits
    };

    void readScaleFactors(VQMP3BitReader& bits, const VQMP3GranuleInfo& info, const VQMP3FrameHeader& header,
                          int channel);
    void readChannel(const Mp3Frame& frame, const VQMP3FrameHeader& header, int granule, int channel);
    void joinChannels(const VQMP3FrameHeader& header, const VQMP3GranuleInfo& right);
    void applyIntensity(const VQMP3FrameHeader& header, const VQMP3GranuleInfo& right);

    ScaleFactors m_scaleFactors[2];
    uint32_t m_position = 0; // where the next channel begins, in bits
};

} // namespace lorimel
