#pragma once

#include <cstdint>

namespace lorimel {

enum AudioBitRateCodec : int32_t { AudioBitRateCodec_MPEG = 31 };

// The lowest bit rate (kbit/s) of the codec that is not below the given one.
int32_t VQAudioBitRateSnap(int32_t codec, int32_t bitRate);

} // namespace lorimel
