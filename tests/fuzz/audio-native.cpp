/*
 * Feeds arbitrary bytes, as a file, to the decoder from VQAudioDecoderNativeCreate.
 */
#include "audio-decode.h"
#include "audio/DecoderFactory.h"

using namespace lorimel;

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    return decode(data, size, [](std::string_view path) { return VQAudioDecoderNativeCreate(path); });
}
