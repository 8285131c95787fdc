/*
 * Gives the audio tests their input and reads back the result. Strings serve as byte buffers:
 * numbers become little-endian bytes, these become chunks, and chunks become a WAV image that is
 * written to a temporary folder. Decoded sound returns as interleaved 32-bit samples.
 */
#pragma once

#include <string>
#include <vector>

#include "audio/AudioDecoder.h"
#include "audio/ReadFrames.h"
#include "support/TempFolder.h"
#include "support/TestMedia.h"

namespace lorimel {

using Samples = std::vector<int32_t>;

inline std::string mediaPath(const char* name) {
    return TestMedia::path(QString::fromUtf8(name)).toStdString();
}

inline std::string writeFile(const TempFolder& folder, const char* name, const std::string& bytes) {
    return folder.write(QString::fromUtf8(name), QByteArray::fromStdString(bytes)).toStdString();
}

inline std::string readFile(const std::string& path) {
    return TempFolder::readFile(QString::fromStdString(path)).toStdString();
}

// The buffer starts out as -1, so a test that expects silence notices samples the decoder left
// untouched. Its size follows from the request, not from what was delivered.
inline Samples readFrames(VQAudioDecoder& decoder, int32_t frames) {
    Samples samples(size_t(frames) * size_t(decoder.channels), -1);
    decoder.read(samples.data(), frames);
    return samples;
}

// To the end, however far that is.
inline Samples readAll(const VQAudioDecoderRef& decoder) {
    constexpr int32_t framesAtOnce = 10'000;
    Samples samples;
    // A count below the request marks the end. Sound of exactly 10,000 frames therefore takes a
    // second read that brings none.
    for (int32_t count = framesAtOnce; count == framesAtOnce;) {
        const size_t before = samples.size(), channels = size_t(decoder->channels);
        samples.resize(before + framesAtOnce * channels);
        count = VQAudioDecoderReadFrames(decoder, samples.data() + before, framesAtOnce);
        samples.resize(before + size_t(count) * channels);
    }
    return samples;
}

// The low bytes of the number first.
template <typename Number>
std::string littleEndian(Number number) {
    std::string text;
    // The type decides how many bytes are written, which is why callers cast: uint16_t(22) gives
    // two, 22 alone would give four. Negative numbers keep their two's complement bytes.
    for (size_t i = 0; i < sizeof number; ++i) text += char(uint64_t(number) >> (8 * i));
    return text;
}

inline std::string chunk(const std::string& name, const std::string& content) {
    // The size leaves out the padding byte: content of 3 bytes is stored as size 3 and takes up 4.
    return name + littleEndian(uint32_t(content.size())) + content + std::string(content.size() % 2, '\0');
}

struct WaveFormat {
    uint16_t tag = 1, channels = 1, bits = 16;
    uint32_t sampleRate = 44100;
    // Left at 0 for plain samples, as is the byte rate written below, so a decoder has to work out
    // the frame size from channels and bits.
    uint16_t blockSize = 0;
    std::string extension = {};

    std::string toChunk() const {
        return chunk("fmt ", littleEndian(tag) + littleEndian(channels) + littleEndian(sampleRate) +
                                 littleEndian(uint32_t(0)) + littleEndian(blockSize) + littleEndian(bits) +
                                 extension);
    }
};

inline std::string riff(const std::string& content) {
    // The size counts the four letters of WAVE but not the 8 bytes before them.
    return "RIFF" + littleEndian(uint32_t(content.size() + 4)) + "WAVE" + content;
}

inline std::string wave(const WaveFormat& format, const std::string& data) {
    return riff(format.toChunk() + chunk("data", data));
}

} // namespace lorimel
