/*
 * Supplies what decoders have in common: the wording of errors, a plain wait, the check of a
 * file's stated format, and the silent decoder for a file that did not open. The base constructor
 * runs the format check, so rate and channel count are usable before a derived constructor's body
 * begins, and impossible values show only in the status.
 */
#include "audio/AudioDecoder.h"

#include <algorithm>
#include <chrono>
#include <thread>

namespace lorimel {

std::string VQMediaErrorName(MediaError error) {
    switch (error) {
        case MediaError_Open:
        case MediaError_Released:
            return "Could not open file";
        case MediaError_Memory:
            return "Not enough memory";
        case MediaError_NotFound:
            return "File does not exist";
        case MediaError_Corrupted:
            return "Corrupted media file";
        case MediaError_Format:
            return "Format is not supported";
        case MediaError_Protected:
            return "DRM protected file";
        case MediaError_CodecMissing:
            return "Audio codec is not available";
        case MediaError_CodecUnsupported:
            return "Audio codec is not supported";
        case MediaError_NoAudioStream:
            return "Could not find audio stream";
        case MediaError_AudioStream:
            return "Could not open audio stream";
        case MediaError_None:
        case MediaError_NoFFmpeg:
            break;
    }
    return {};
}

void VQAudioDecoder::waitForData(uint32_t milliseconds) {
    std::this_thread::sleep_for(std::chrono::milliseconds(milliseconds));
}

void VQAudioDecoder::setFormat(int64_t rate, int64_t channelCount) {
    constexpr int64_t mostChannels = 255;
    // Usable values go in first, so the fields hold even if a check fails: a rate of 0 with 2
    // channels gives 44100 Hz, stereo and a corrupted status.
    sampleRate = 44100;
    channels = 1;
    if (rate > 0 && rate <= INT32_MAX) {
        sampleRate = int32_t(rate);
    } else {
        status = MediaError_Corrupted;
    }
    if (channelCount > 0 && channelCount <= mostChannels) {
        channels = int32_t(channelCount);
    } else {
        status = MediaError_Corrupted;
    }
}

VQAudioDecoderNull::VQAudioDecoderNull(MediaError error) : VQAudioDecoder(11025, 1) {
    // Set after the base constructor, which accepts 11025 Hz and one channel and so leaves the
    // status at none.
    status = error;
}

void VQAudioDecoderNull::read(int32_t* samples, int32_t frames) {
    // With one channel, frames and samples are the same number.
    std::fill_n(samples, frames, 0);
}

std::optional<int64_t> VQAudioDecoderNull::getInfo(AudioInfo info) const {
    if (info == AudioInfo::CodecIdentifier) return AudioCodecFamily_Own | AudioCodec_None;
    return {};
}

} // namespace lorimel
