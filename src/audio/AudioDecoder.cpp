/*
 * Holds what decoders share: texts for errors, checking of the format a file claims, and the
 * silent decoder that stands in for a file that did not open. The base constructor passes rate and
 * channel count through the check, so a decoder starts with usable values and a bad file shows in
 * its status.
 */
#include "audio/AudioDecoder.h"

#include <algorithm>
#include <chrono>
#include <thread>

std::string VQMediaErrorName(VQMediaError error) {
    switch (error) {
        case VQMediaError_Open:
        case VQMediaError_Released:
            return "Could not open file";
        case VQMediaError_Memory:
            return "Not enough memory";
        case VQMediaError_NotFound:
            return "File does not exist";
        case VQMediaError_Corrupted:
            return "Corrupted media file";
        case VQMediaError_Format:
            return "Format is not supported";
        case VQMediaError_Protected:
            return "DRM protected file";
        case VQMediaError_CodecMissing:
            return "Audio codec is not available";
        case VQMediaError_CodecUnsupported:
            return "Audio codec is not supported";
        case VQMediaError_NoAudioStream:
            return "Could not find audio stream";
        case VQMediaError_AudioStream:
            return "Could not open audio stream";
        // Both give an empty text. Without a default case, compilers can warn when a new error is
        // not handled here.
        case VQMediaError_None:
        case VQMediaError_NoFFmpeg:
            break;
    }
    return {};
}

void VQAudioDecoder::waitForData(uint32_t milliseconds) {
    // Merely lets time pass; a decoder with something to wait for can override it.
    std::this_thread::sleep_for(std::chrono::milliseconds(milliseconds));
}

void VQAudioDecoder::setFormat(int64_t rate, int64_t channelCount) {
    constexpr int64_t mostChannels = 255;
    // These values stay where the claimed ones are impossible. A rate of 0 with 2 channels gives
    // 44100 Hz, 2 channels and a corrupted status. The ranges are checked in 64 bits, before
    // narrowing could hide an overflow.
    sampleRate = 44100;
    channels = 1;
    if (rate > 0 && rate <= INT32_MAX) {
        sampleRate = int32_t(rate);
    } else {
        status = VQMediaError_Corrupted;
    }
    if (channelCount > 0 && channelCount <= mostChannels) {
        channels = int32_t(channelCount);
    } else {
        status = VQMediaError_Corrupted;
    }
}

VQAudioDecoderNull::VQAudioDecoderNull(VQMediaError error) : VQAudioDecoder(11025, 1) {
    // Set after the base constructor, whose check accepts 11025 Hz and one channel.
    status = error;
}

void VQAudioDecoderNull::read(int32_t* samples, int32_t frames) {
    // With its single channel, frames and samples are the same number.
    std::fill_n(samples, frames, 0);
}

std::optional<int64_t> VQAudioDecoderNull::getInfo(VQAudioInfo info) const {
    if (info == VQAudioInfo::CodecIdentifier) return VQAudioCodecFamily_Own | VQAudioCodec_None;
    return {};
}
