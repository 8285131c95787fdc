/*
 * Answers questions about sound files for choosing and describing decoders. The number of audio
 * streams comes from a probe with libavformat and is offered to the choice of the decoder order.
 * The effective bit rate is the highest of several opinions, since a decoder that does not know
 * the rate reports 0.
 */
#include "agreed/AudioStreams.h"

#include <algorithm>

#include "audio/BitRates.h"
#include "audio/DecoderFactory.h"
#include "audio/DecoderProperties.h"
#include "audio/MediaProbe.h"
#include "files/FileInfo.h"
#include "files/Path.h"

namespace lorimel {

namespace {

// What another decoder says about the file; 0 when it does not know.
int32_t bitRateOf(const VQAudioDecoderRef& decoder) {
    return decoder->status == MediaError_None ? int32_t(decoder->getInfo(AudioInfo::BitRate).value_or(0)) : 0;
}

// With system 100 and own 96, 3 * 100 / 2 = 150 is snapped and then capped at 128. With system 160
// the snapped value of 240 is used without a cap.
int32_t variableBitRate(int32_t own, int32_t system) {
    constexpr int32_t low = 128;
    const int32_t corrected = VQAudioBitRateSnap(AudioBitRateCodec_MPEG, 3 * system / 2);
    return system < low && own < low ? std::min(corrected, low) : corrected;
}

} // namespace

int VQAVMediaCountAudioStreams(std::string_view path) {
    const VQAVFormatContextHolder context = VQAVMediaProbe(path);
    return context ? VQAVFormatCountStreams(context.get(), AVMEDIA_TYPE_AUDIO) : 0;
}

// The count is passed as a function, so the file is probed only if the choice asks for it.
std::string_view VQAudioDecoderOrderForFile(std::string_view path) {
    return decoderOrderFor(path, [&] { return VQAVMediaCountAudioStreams(path); });
}

int32_t VQDecoderEffectiveBitRate(const VQAudioDecoderRef& decoder, std::string_view path) {
    const int32_t asOpened = int32_t(VQDecoderBitRate(decoder));
    const std::string extension = VQFileExt::GetLowerExtension(path);
    if ((extension != ".mp3" && extension != ".m4a") || !VQFileSystem::PathExists(path)) return asOpened;
    const int32_t system = bitRateOf(VQAudioDecoderExtAudioFileCreate(path));
    if (extension == ".m4a") return std::max(asOpened, system);

    const int32_t own = bitRateOf(VQAudioDecoderMP3Create(path, false));
    // The correction needs both rates and a positive probe. As it joins a maximum, it can raise
    // the result but not lower it.
    const bool isCorrected = own != 0 && system != 0 && VQAudioDecoderMP3Probe(path);
    return std::max({asOpened, own, system, isCorrected ? variableBitRate(own, system) : 0});
}

} // namespace lorimel
