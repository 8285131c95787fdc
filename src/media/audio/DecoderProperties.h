#pragma once

#include <string>

#include "audio/AudioDecoder.h"

namespace lorimel {

// What the audio columns show of an open decoder. Bit rates are in kbit/s.

int64_t VQDecoderBitRate(const VQAudioDecoderRef& decoder);
int64_t VQDecoderBytesPerSample(const VQAudioDecoderRef& decoder);
int64_t VQDecoderDuration(const VQAudioDecoderRef& decoder); // ms

std::string VQDecoderFormatText(const VQAudioDecoderRef& decoder);
std::string VQDecoderCodecText(const VQAudioDecoderRef& decoder);
std::string VQDecoderChannelsText(const VQAudioDecoderRef& decoder);

// The time that so many frames take, in ms.
int64_t msOfFrames(int64_t frames, int32_t sampleRate);

} // namespace lorimel
