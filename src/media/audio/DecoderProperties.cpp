#include "audio/DecoderProperties.h"

#include <algorithm>

#include "audio/BitRates.h"
#include "audio/DecoderFactory.h"
#include "files/FileInfo.h"
#include "files/Path.h"

namespace lorimel {

namespace {

// What another decoder says about the file; 0 when it does not know.
int32_t bitRateOf(const VQAudioDecoderRef& decoder) {
    return decoder->status == MediaError_None ? int32_t(decoder->getInfo(AudioInfo::BitRate).value_or(0)) : 0;
}

int32_t variableBitRate(int32_t own, int32_t system) {
    constexpr int32_t low = 128;
    const int32_t corrected = VQAudioBitRateSnap(AudioBitRateCodec_MPEG, 3 * system / 2);
    return system < low && own < low ? std::min(corrected, low) : corrected;
}

} // namespace

int64_t VQDecoderBytesPerSample(const VQAudioDecoderRef& decoder) {
    const int64_t bytes = decoder->getInfo(AudioInfo::BytesPerSample).value_or(0);
    return bytes < 1 ? 2 : bytes;
}

int64_t VQDecoderBitRate(const VQAudioDecoderRef& decoder) {
    const int64_t bitRate = decoder->getInfo(AudioInfo::BitRate).value_or(0);
    if (bitRate > 0) return bitRate;
    return int64_t(decoder->sampleRate) * decoder->channels * VQDecoderBytesPerSample(decoder) / 125;
}

int64_t msOfFrames(int64_t frames, int32_t sampleRate) {
    if (sampleRate <= 0) return 0;
    return frames / sampleRate * 1000 + frames % sampleRate * 1000 / sampleRate;
}

int64_t VQDecoderDuration(const VQAudioDecoderRef& decoder) {
    if (const auto duration = decoder->getInfo(AudioInfo::Duration)) return *duration;
    return msOfFrames(decoder->length(), decoder->sampleRate);
}

int32_t VQDecoderEffectiveBitRate(const VQAudioDecoderRef& decoder, std::string_view path) {
    const int32_t asOpened = int32_t(VQDecoderBitRate(decoder));
    const std::string extension = VQFileExt::GetLowerExtension(path);
    if ((extension != ".mp3" && extension != ".m4a") || !VQFileSystem::PathExists(path)) return asOpened;
    const int32_t system = bitRateOf(VQAudioDecoderExtAudioFileCreate(path));
    if (extension == ".m4a") return std::max(asOpened, system);

    const int32_t own = bitRateOf(VQAudioDecoderMP3Create(path, false));
    const bool isCorrected = own != 0 && system != 0 && VQAudioDecoderMP3Probe(path);
    return std::max({asOpened, own, system, isCorrected ? variableBitRate(own, system) : 0});
}

std::string VQDecoderFormatText(const VQAudioDecoderRef& decoder) {
    return decoder->getInfoText(AudioInfo::FormatText);
}

std::string VQDecoderCodecText(const VQAudioDecoderRef& decoder) {
    return decoder->getInfoText(AudioInfo::CodecText);
}

std::string VQDecoderChannelsText(const VQAudioDecoderRef& decoder) {
    if (const std::string text = decoder->getInfoText(AudioInfo::ChannelsText); !text.empty()) return text;
    if (decoder->status != MediaError_None) return "Unknown (" + VQMediaErrorName(decoder->status) + ')';
    if (decoder->channels == 1) return "Mono";
    return decoder->channels == 2 ? "Stereo" : std::to_string(decoder->channels) + " Channels";
}

} // namespace lorimel
