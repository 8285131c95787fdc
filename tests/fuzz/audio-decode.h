#pragma once

#include <sys/mman.h>
#include <unistd.h>

#include <algorithm>
#include <string>
#include <vector>

#include "audio/DecoderProperties.h"

using namespace lorimel;

// Gives the bytes as a file to a decoder and reads from it: from the start, from the middle and over the end.
inline int decode(const uint8_t* data, size_t size, VQAudioDecoderRef (*open)(std::string_view path),
                  int32_t frames = 20'000) {
    static const int file = memfd_create("sound", 0);
    static const std::string path = "/proc/self/fd/" + std::to_string(file);
    if (ftruncate(file, 0) != 0 || pwrite(file, data, size, 0) != ssize_t(size)) return -1;

    const VQAudioDecoderRef decoder = open(path);
    VQDecoderDuration(decoder);
    VQDecoderBitRate(decoder);
    VQDecoderCodecText(decoder);
    VQDecoderChannelsText(decoder);
    std::vector<int32_t> samples(size_t(frames) * size_t(decoder->channels));
    decoder->read(samples.data(), frames);
    const int64_t length = decoder->length();
    for (const int64_t place : {length / 2, length - 100, int64_t(-100)}) {
        decoder->seek(place);
        decoder->read(samples.data(), std::min(frames, 1000));
    }
    return 0;
}
