#pragma once

#include <cstdint>

#include "audio/AudioDecoder.h"

namespace lorimel {

class VQProcessInterface;

// Reads from the decoder's position up to its end or to a stop request and answers the frames read; the rest
// of the samples becomes silence.
int32_t VQAudioDecoderReadFramesChecked(VQProcessInterface& process, const VQAudioDecoderRef& decoder,
                                        int32_t* samples, int32_t frames);
int32_t VQAudioDecoderReadFrames(const VQAudioDecoderRef& decoder, int32_t* samples, int32_t frames);

} // namespace lorimel
