/*
 * Converts rate and channels of integer samples through libswresample, which works on floats here.
 * Without a usable context, Resample falls back to copying.
 */
#include "audio/Resampler.h"

#include <algorithm>

#include "audio/Samples.h"

namespace lorimel {

VQAVResampler::VQAVResampler(Format from, Format to) : m_from(from), m_to(to) {
    constexpr int32_t mostGrowth = 64; // more than that is no rate, but a damaged file
    // The division drops the fraction, so the context is refused from a ratio of 65 on. The source
    // rate must not be 0.
    if (to.sampleRate / from.sampleRate > mostGrowth) return;
    AVChannelLayout fromLayout = {}, toLayout = {};
    VQAVChannelLayoutDefault(&fromLayout, from.channels);
    VQAVChannelLayoutDefault(&toLayout, to.channels);
    SwrContext* context = nullptr;
    VQSwrAllocSetOpts(&context, &toLayout, AV_SAMPLE_FMT_FLT, to.sampleRate, &fromLayout, AV_SAMPLE_FMT_FLT,
                      from.sampleRate, 0, nullptr);
    // Handed over before the initialisation, so that a failure there can release it.
    m_context.reset(context);
    if (context && VQSwrInit(context) < 0) m_context.reset();
}

void VQAVResampler::Resample(const int32_t* samples, int32_t frames, std::vector<int32_t>& result) {
    // Appends as many frames as came in; from one channel to two, the second is silent.
    if (!m_context) { // the channels that both have, at the wrong speed
        for (int32_t frame = 0; frame < frames; ++frame)
            for (int32_t channel = 0; channel < m_to.channels; ++channel)
                result.push_back(channel < m_from.channels ? samples[frame * m_from.channels + channel] : 0);
        return;
    }
    // Null samples go with 0 frames only; the converter then gets a null input, which makes it
    // hand out what it still holds.
    m_input.resize(size_t(frames) * size_t(m_from.channels));
    std::transform(samples, samples + m_input.size(), m_input.begin(),
                   [](int32_t sample) { return float(sample) / float(fullScaleOfSample); });
    // An upper bound, so count can be smaller; a negative count is an error and appends nothing.
    const int32_t room = VQSwrGetOutSamples(m_context.get(), frames);
    if (room <= 0) return;
    m_output.resize(size_t(room) * size_t(m_to.channels));
    auto* output = reinterpret_cast<uint8_t*>(m_output.data());
    auto* input = reinterpret_cast<const uint8_t*>(m_input.data());
    const int32_t count = VQSwrConvert(m_context.get(), &output, room, samples ? &input : nullptr, frames);
    for (size_t i = 0; i < size_t(std::max(count, 0)) * size_t(m_to.channels); ++i)
        result.push_back(convertSample(m_output[i]));
}

} // namespace lorimel
