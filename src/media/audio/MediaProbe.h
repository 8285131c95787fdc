#pragma once

#include <string>
#include <string_view>

#include "audio/AudioDecoder.h"
#include "audio/FFmpeg.h"

namespace lorimel {

// Opens a file with sound in it; null and the reason when there is none, or when it is protected.
VQAVFormatContextHolder VQAVMediaProbe(std::string_view path, MediaError* error = nullptr);

// False for files that hold no sound by their extension.
bool VQAVMediaShouldProbe(std::string_view path);

int VQAVFormatCountStreams(const AVFormatContext* context, AVMediaType type);

// The longest audio stream that can be decoded, among equal ones that with the highest bit rate; or null.
AVStream* VQAVFormatBestAudioStream(const AVFormatContext* context);

// "MP4 (MPEG-4 Part 14)"
std::string VQAVFormatDescription(const AVFormatContext* context);

// 0 when unknown.
int32_t VQAVStreamDurationMs(const AVStream* stream);
// That of the whole file where the stream tells none.
int32_t mediaDurationMs(const AVFormatContext* context, const AVStream* stream);

// A decoder for the stream, which knows all about it but is not opened yet; null when there is none.
CodecContextHolder createFFmpegDecoder(const AVStream* stream);
CodecContextHolder VQAVDecoderOpen(const AVStream* stream);

} // namespace lorimel
