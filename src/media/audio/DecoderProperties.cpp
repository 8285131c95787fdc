/*
 * Answers the audio columns from an open decoder: what the decoder reports itself comes first, and
 * what it leaves out is worked out from its sample rate, channels, status and length.
 */
#include "audio/DecoderProperties.h"

namespace lorimel {

int64_t VQDecoderBytesPerSample(const VQAudioDecoderRef& decoder) {
    const int64_t bytes = decoder->getInfo(AudioInfo::BytesPerSample).value_or(0);
    return bytes < 1 ? 2 : bytes;
}

int64_t VQDecoderBitRate(const VQAudioDecoderRef& decoder) {
    const int64_t bitRate = decoder->getInfo(AudioInfo::BitRate).value_or(0);
    if (bitRate > 0) return bitRate;
    // Bytes a second divided by 125 are kbit/s, as 8 / 1000 is 1 / 125: 44100 * 2 channels * 2
    // bytes / 125 gives 1411.
    return int64_t(decoder->sampleRate) * decoder->channels * VQDecoderBytesPerSample(decoder) / 125;
}

int64_t msOfFrames(int64_t frames, int32_t sampleRate) {
    if (sampleRate <= 0) return 0;
    // Whole seconds and the rest are converted apart, since a huge count of frames times 1000
    // could overflow. 66150 frames at 44100 give 1000 + 500 ms.
    return frames / sampleRate * 1000 + frames % sampleRate * 1000 / sampleRate;
}

int64_t VQDecoderDuration(const VQAudioDecoderRef& decoder) {
    if (const auto duration = decoder->getInfo(AudioInfo::Duration)) return *duration;
    return msOfFrames(decoder->length(), decoder->sampleRate);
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
