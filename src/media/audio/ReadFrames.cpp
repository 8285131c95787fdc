/*
 * Reads a decoder in pieces into one buffer, so that a stop request is noticed between them, and
 * fills what is left with silence. For 20000 frames the pieces are 8192, 8192 and 3616.
 */
#include "audio/ReadFrames.h"

#include <algorithm>

#include "jobs/ProcessInterface.h"

namespace lorimel {

int32_t VQAudioDecoderReadFramesChecked(VQProcessInterface& process, const VQAudioDecoderRef& decoder,
                                        int32_t* samples, int32_t frames) {
    constexpr int32_t framesAtOnce = 8192; // between two stop tests
    constexpr uint32_t waitMs = 10;

    // Asked once and then counted along with each read.
    int64_t position = decoder->position();
    const auto available = [&] {
        if (decoder->isLengthUnknown()) decoder->waitForData(waitMs);
        return decoder->length() - position;
    };
    int32_t done = 0;
    while (done < frames && !process.isStopRequested()) {
        int64_t ready = available();
        // A stream of unknown length gets a second wait before it counts as ended, so a short
        // result can also mean late data.
        if (ready < 1) ready = available();
        if (ready < 1) break;
        const int32_t count = int32_t(std::min<int64_t>({ready, framesAtOnce, frames - done}));
        decoder->read(samples + int64_t(done) * decoder->channels, count);
        done += count;
        position += count;
    }
    // The offsets are 64 bits wide because frames times channels may exceed 32.
    std::fill_n(samples + int64_t(done) * decoder->channels, int64_t(frames - done) * decoder->channels, 0);
    return done;
}

int32_t VQAudioDecoderReadFrames(const VQAudioDecoderRef& decoder, int32_t* samples, int32_t frames) {
    VQProcessInterfaceStd process;
    return VQAudioDecoderReadFramesChecked(process, decoder, samples, frames);
}

} // namespace lorimel
