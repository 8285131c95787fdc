#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

#include "audio/FFmpeg.h"
#include "audio/Resampler.h"
#include "audio/SampleRing.h"

namespace lorimel {

// Turns the packets of an audio stream into samples. Where the stream changes its sample rate or its
// channels, the sound is brought back to those that it began with.
class VQAVDecodeContext {
  public:
    // False when there is no decoder for the stream.
    bool Open(const AVStream* stream);

    const AVCodecContext* codec() const { return m_codec.get(); }
    const VQAVResampler::Format& format() const { return m_format; }
    // Some streams only tell with their first frame.
    bool isFormatKnown() const { return m_format.sampleRate > 0 && m_format.channels > 0; }
    int32_t bitRateKbps() const;
    int32_t BytesPerSample() const;

    // Decodes a packet into `samples`; without one, what the decoder still holds at the end of the stream.
    // Damaged packets are left out. False when the samples are of an unknown kind.
    bool Decode(const AVPacket* packet);
    VQSampleRing samples;

    // The time of the first frame that came out since the last seek, in the time base of the stream.
    std::optional<int64_t> firstTimestamp() const { return m_firstTimestamp; }

    // Forgets everything but the format.
    void ResetForSeek();

  private:
    bool takeFrame();
    void flushResampler();

    CodecContextHolder m_codec;
    FrameHolder m_frame;
    VQAVResampler::Format m_format = {};
    std::optional<int64_t> m_firstTimestamp;
    std::unique_ptr<VQAVResampler> m_resampler;
    std::vector<int32_t> m_converted, m_resampled;
};

} // namespace lorimel
