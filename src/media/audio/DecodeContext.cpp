/*
 * Turns FFmpeg packets into interleaved samples. Each frame that comes out is converted, sent
 * through a resampler if its rate or channel count differs from the format the stream began with,
 * and written to the ring `samples`, where the caller picks it up. `Open` must have succeeded
 * before anything is decoded, as the codec context is then used without a check. A null packet
 * marks the end of the stream, after which `ResetForSeek` is needed before decoding can go on
 * elsewhere.
 */
#include "audio/DecodeContext.h"

#include <algorithm>

#include "audio/MediaProbe.h"
#include "audio/Samples.h"

namespace lorimel {

namespace {

// Planar frames hold one plane per channel, others a single interleaved one; the output is
// interleaved in both cases. In planar stereo, sample 3 of channel 1 goes to 3 * 2 + 1 = 7.
template <typename Stored>
void convert(const AVFrame& frame, bool planar, int32_t* samples) {
    const int channels = frame.ch_layout.nb_channels;
    if (!planar) {
        const auto* stored = reinterpret_cast<const Stored*>(frame.extended_data[0]);
        std::transform(stored, stored + size_t(frame.nb_samples) * size_t(channels), samples,
                       [](Stored value) { return convertSample(value); });
        return;
    }
    for (int channel = 0; channel < channels; ++channel) {
        // `extended_data` has a pointer for every plane, also beyond the eight that fit into the
        // frame's `data`.
        const auto* stored = reinterpret_cast<const Stored*>(frame.extended_data[channel]);
        for (int i = 0; i < frame.nb_samples; ++i) samples[i * channels + channel] = convertSample(stored[i]);
    }
}

bool convertFrame(const AVFrame& frame, int32_t* samples) {
    switch (frame.format) {
        case AV_SAMPLE_FMT_U8:
        case AV_SAMPLE_FMT_U8P:
            convert<uint8_t>(frame, frame.format == AV_SAMPLE_FMT_U8P, samples);
            return true;
        case AV_SAMPLE_FMT_S16:
        case AV_SAMPLE_FMT_S16P:
            convert<int16_t>(frame, frame.format == AV_SAMPLE_FMT_S16P, samples);
            return true;
        case AV_SAMPLE_FMT_S32:
        case AV_SAMPLE_FMT_S32P:
            convert<int32_t>(frame, frame.format == AV_SAMPLE_FMT_S32P, samples);
            return true;
        case AV_SAMPLE_FMT_S64:
        case AV_SAMPLE_FMT_S64P:
            convert<int64_t>(frame, frame.format == AV_SAMPLE_FMT_S64P, samples);
            return true;
        case AV_SAMPLE_FMT_FLT:
        case AV_SAMPLE_FMT_FLTP:
            convert<float>(frame, frame.format == AV_SAMPLE_FMT_FLTP, samples);
            return true;
        case AV_SAMPLE_FMT_DBL:
        case AV_SAMPLE_FMT_DBLP:
            convert<double>(frame, frame.format == AV_SAMPLE_FMT_DBLP, samples);
            return true;
        default:
            return false;
    }
}

} // namespace

bool VQAVDecodeContext::Open(const AVStream* stream) {
    m_codec = VQAVDecoderOpen(stream);
    m_frame.reset(VQAVFrameAlloc());
    if (!m_codec || !m_frame) return false;
    m_format = {m_codec->sample_rate, m_codec->ch_layout.nb_channels};
    return true;
}

int32_t VQAVDecodeContext::BytesPerSample() const {
    // An unknown sample format counts as 2 bytes. The codec's bit depth can only lower that:
    // 24-bit sound decoded to 32 bits gives min(4, 24 / 8) = 3, and 4-bit sound gives 1.
    const int decoded = VQAVGetBytesPerSample(m_codec->sample_fmt), bytes = decoded > 0 ? decoded : 2;
    for (const int bits : {m_codec->bits_per_coded_sample, m_codec->bits_per_raw_sample})
        if (bits > 0) return std::min(bytes, std::max(bits / 8, 1));
    return bytes;
}

int32_t VQAVDecodeContext::bitRateKbps() const {
    if (m_codec->bit_rate >= 1000) return int32_t(std::min<int64_t>(m_codec->bit_rate / 1000, INT32_MAX));
    // Without a usable stated rate, this is the rate of the uncompressed sound. Times 8 bits and
    // over 1000 is a division by 125: 44100 Hz, 2 channels and 2 bytes give 1411.
    return int32_t(int64_t(m_format.sampleRate) * m_format.channels * BytesPerSample() / 125);
}

bool VQAVDecodeContext::Decode(const AVPacket* packet) {
    // A decoder that is full takes the packet after its frames were taken out.
    constexpr int mostAttempts = 2;
    for (int attempt = 0; attempt < mostAttempts; ++attempt) {
        const int sent = VQAVCodecSendPacket(m_codec.get(), packet);
        // Frames are taken out whatever the sending returned. Only EAGAIN leads to a second
        // attempt with the same packet; after any other error the packet is dropped and decoding
        // goes on.
        while (VQAVCodecReceiveFrame(m_codec.get(), m_frame.get()) >= 0)
            if (!takeFrame()) return false;
        if (sent != AVERROR(EAGAIN)) break;
    }
    if (!packet) flushResampler();
    return true;
}

bool VQAVDecodeContext::takeFrame() {
    const VQAVResampler::Format format = {m_frame->sample_rate, m_frame->ch_layout.nb_channels};
    if (format.sampleRate <= 0 || format.channels <= 0 || m_frame->nb_samples <= 0) return true;
    // The first usable frame sets the format if the codec could not tell it on opening.
    if (!isFormatKnown()) m_format = format;
    if (!m_firstTimestamp && m_frame->best_effort_timestamp != AV_NOPTS_VALUE)
        m_firstTimestamp = m_frame->best_effort_timestamp;

    m_converted.resize(size_t(m_frame->nb_samples) * size_t(format.channels));
    if (!convertFrame(*m_frame, m_converted.data())) return false;
    // What the old resampler still holds has to be written before the new frame, or the sound
    // would be out of order. This also covers a stream that returns to its first format.
    if (m_resampler && m_resampler->from() != format) flushResampler();
    if (format == m_format) {
        samples.Write(m_converted.data(), m_converted.size());
    } else {
        if (!m_resampler) m_resampler = std::make_unique<VQAVResampler>(format, m_format);
        m_resampled.clear();
        m_resampler->Resample(m_converted.data(), m_frame->nb_samples, m_resampled);
        samples.Write(m_resampled.data(), m_resampled.size());
    }
    return true;
}

void VQAVDecodeContext::flushResampler() {
    if (!m_resampler) return;
    m_resampled.clear();
    m_resampler->Resample(nullptr, 0, m_resampled);
    samples.Write(m_resampled.data(), m_resampled.size());
    m_resampler.reset();
}

void VQAVDecodeContext::ResetForSeek() {
    VQAVCodecFlushBuffers(m_codec.get());
    // Dropped rather than flushed, as the sound it holds belongs to the position before the seek.
    m_resampler.reset();
    m_firstTimestamp.reset();
    samples.clear();
}

} // namespace lorimel
