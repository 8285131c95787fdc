#pragma once

#include <string_view>

#include "audio/AudioDecoder.h"

namespace lorimel {

// 0 also for what holds no sound.
int VQAVMediaCountAudioStreams(std::string_view path);

// In which order the families of decoders try to open the file.
std::string_view VQAudioDecoderOrderForFile(std::string_view path);

// The bit rate of the decoder's file, for MP3 and M4A files with the help of further decoders.
int32_t VQDecoderEffectiveBitRate(const VQAudioDecoderRef& decoder, std::string_view path);

} // namespace lorimel
