#pragma once

#include <array>
#include <string_view>
#include <vector>

#include "audio/AudioDecoder.h"
#include "audio/Mp3Frame.h"
#include "audio/Mp3Lines.h"
#include "audio/Mp3Synthesis.h"

namespace lorimel {

// MPEG audio Layer III, in all its versions.
class VQAudioDecoderMP3 : public VQAudioDecoder {
  public:
    static constexpr char codecText[] = "MP3 (MPEG audio layer 3)";

    // The length of a file with a variable bit rate is an estimate unless the file tells it. With `scanToEnd`
    // its frames are counted.
    VQAudioDecoderMP3(std::string_view path, bool scanToEnd);

    void read(int32_t* samples, int32_t frames) override;
    int64_t position() const override { return m_position; }
    int64_t length() override { return m_length; }
    void seek(int64_t frame) override;
    std::optional<int64_t> getInfo(AudioInfo info) const override;
    std::string getInfoText(AudioInfo info) const override;

    bool isVBR() const { return m_isVBR; }
    int32_t bitrate() const { return m_reference.bitrate; } // bit/s, of variable ones the average
    bool isJointStereo() const;
    bool isDualChannel() const { return m_reference.channelMode == 2; }

  private:
    static constexpr int largestFrame = 1152;

    bool probe();
    bool readFrameCount(int64_t frameStart);
    void setFrameCount(int64_t count);
    void setAverageBitRate();
    double averageFrameLength() const { return m_reference.averageLength(m_reference.bitrate); }

    bool findNextFrame();
    bool decodeFrame(int32_t* samples);
    // Where the frame begins; where the last one does when there are not so many.
    int64_t frameOffset(int64_t frame);

    int64_t m_position = 0, m_length = 0;              // in sample frames
    bool m_isVBR = false, m_isFrameCountKnown = false; // the latter from the file itself

    VQMP3Stream m_stream;
    VQMP3FrameHeader m_reference, m_header; // what all frames have in common; that of the current one
    std::vector<int64_t> m_frameOffsets;    // of the frames that were looked for

    Mp3Frame m_frame;
    Mp3Lines m_lines;
    VQMP3Synthesis m_synthesis;
    std::array<int32_t, 2 * largestFrame> m_decoded; // the rest of a frame, from `m_decodedNext` on
    int32_t m_decodedNext = largestFrame;
};

} // namespace lorimel
