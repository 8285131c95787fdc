/*
 * Computes the acoustic fingerprint of a file with Chromaprint, along with its duration in
 * seconds. VQChromaprint wraps one context that must be used in the order start, feed, finish;
 * m_channels is above 0 only between start and finish and so tells whether feeding is allowed.
 * VQFingerprintCompute decodes the file block by block, feeds the first part of it and reads on to
 * the end only when no duration is known.
 */
#include "audio/Fingerprint.h"

#include <chromaprint.h>

#include <algorithm>

#include "audio/AudioProperties.h"
#include "audio/DecoderFactory.h"
#include "audio/DecoderProperties.h"
#include "audio/MediaFile.h"
#include "audio/ReadFrames.h"
#include "jobs/Disk.h"
#include "jobs/ProcessInterface.h"

namespace lorimel {

VQChromaprint::VQChromaprint() : m_context(chromaprint_new(CHROMAPRINT_ALGORITHM_DEFAULT)) {}

VQChromaprint::~VQChromaprint() {
    chromaprint_free(m_context);
}

bool VQChromaprint::start(int32_t sampleRate, int32_t channels) {
    if (!m_context || m_channels != 0 || channels < 1 || !chromaprint_start(m_context, sampleRate, channels))
        return false;
    m_channels = channels;
    return true;
}

bool VQChromaprint::feed(const int32_t* samples, int32_t frames) {
    if (frames <= 0 || m_channels == 0) return false;
    m_samples.resize(size_t(frames) * size_t(m_channels));
    std::transform(samples, samples + m_samples.size(), m_samples.begin(), [](int32_t sample) {
        // Divides by 16 with rounding: 23 gives 1 and 24 gives 2. The sum is made in 64 bits, so
        // the largest sample can't overflow, and 524287 would give 32768 without the clamp.
        return int16_t(std::clamp<int64_t>((int64_t(sample) + 8) >> 4, INT16_MIN, INT16_MAX));
    });
    return chromaprint_feed(m_context, m_samples.data(), int(m_samples.size())) != 0;
}

bool VQChromaprint::finish() {
    if (m_channels == 0 || !chromaprint_finish(m_context)) return false;
    // Cleared before the text is fetched, so that start can be called again even if that fails.
    m_channels = 0;
    char* text = nullptr;
    if (!chromaprint_get_fingerprint(m_context, &text) || !text) return false;
    m_fingerprint = text;
    chromaprint_dealloc(text);
    return true;
}

bool VQFingerprintCompute(VQProcessInterface& process, std::string_view path, VQChromaprint& holder,
                          int32_t& durationSeconds, int32_t maximumSeconds) {
    constexpr int32_t usualMaximum = 120, tooShort = 5, highestRate = 3'000'000;
    const Disk::Reader reader{std::string(path)};
    const FFmpegInterruption interruption(process);
    durationSeconds = 0;
    const VQAudioDecoderRef decoder = VQAudioDecoderOpen(path, AudioDecoderFlag_NoMIDI);
    const int32_t rate = decoder->sampleRate;
    if (decoder->status != MediaError_None || rate > highestRate) return false;

    VQAudioPropertiesInfo properties;
    int64_t known = VQAudioPropertiesGet(properties, path) ? properties.duration : 0;
    if (known <= 0) known = VQDecoderDuration(decoder);

    if (!holder.start(rate, decoder->channels)) return false;
    constexpr int32_t framesAtOnce = 8192;
    std::vector<int32_t> samples(size_t(framesAtOnce) * size_t(decoder->channels));
    const int64_t wanted = int64_t(maximumSeconds > 0 ? maximumSeconds : usualMaximum) * rate;
    int64_t frames = 0;
    while (frames < wanted || known <= 0) { // a file of unknown length is counted to its end
        if (process.isStopRequested()) return false;
        // The last block fed is cut to end exactly at the limit: 120 seconds at 44100 Hz are 645
        // blocks of 8192 frames and one of 8160. Blocks behind the limit are only counted.
        const int64_t left = frames < wanted ? wanted - frames : framesAtOnce;
        const int32_t count =
            VQAudioDecoderReadFrames(decoder, samples.data(), int32_t(std::min<int64_t>(left, framesAtOnce)));
        if (count == 0 || (frames < wanted && !holder.feed(samples.data(), count))) break;
        frames += count;
    }
    // Set before finish, so the caller gets the duration even when the answer is false. 5999 ms
    // become 5 seconds, which is still too short; 6000 ms are enough.
    durationSeconds = int32_t(std::clamp<int64_t>(known > 0 ? known / 1000 : frames / rate, 1, INT32_MAX));
    return holder.finish() && !holder.fingerprint().empty() && durationSeconds > tooShort;
}

} // namespace lorimel
