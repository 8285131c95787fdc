#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "audio/FFmpeg.h"

namespace lorimel {

// Brings samples to another rate and number of channels.
class VQAVResampler {
  public:
    struct Format {
        int32_t sampleRate, channels;
        bool operator==(const Format&) const = default;
    };

    VQAVResampler(Format from, Format to);

    const Format& from() const { return m_from; }

    // Appends to `result`. The sound comes out a little later than it goes in: null samples bring the rest.
    void Resample(const int32_t* samples, int32_t frames, std::vector<int32_t>& result);

  private:
    Format m_from, m_to;
    std::unique_ptr<SwrContext, FFmpegDeleter> m_context; // null when FFmpeg cannot do it
    std::vector<float> m_input, m_output;
};

} // namespace lorimel
