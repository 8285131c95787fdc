/*
 * Turns blocks of 4-bit codes into mono samples. A block starts with a header that holds its first
 * sample and step index, so it can be decoded without the ones before, which `seekFrame` builds
 * on. `readBlock` decodes one block into `m_block`, and `readFrames` hands it out from `m_next`
 * on, fetching another when it is used up.
 */
#include "audio/AdpcmDecoder.h"

#include <QtEndian>
#include <algorithm>

#include "audio/Samples.h"

namespace lorimel {

namespace {

constexpr int largestBlock = 32768;

constexpr int16_t steps[] = {
    7,    8,     9,     10,    11,    12,    13,    14,    16,    17,    19,    21,    23,    25,   28,
    31,   34,    37,    41,    45,    50,    55,    60,    66,    73,    80,    88,    97,    107,  118,
    130,  143,   157,   173,   190,   209,   230,   253,   279,   307,   337,   371,   408,   449,  494,
    544,  598,   658,   724,   796,   876,   963,   1060,  1166,  1282,  1411,  1552,  1707,  1878, 2066,
    2272, 2499,  2749,  3024,  3327,  3660,  4026,  4428,  4871,  5358,  5894,  6484,  7132,  7845, 8630,
    9493, 10442, 11487, 12635, 13899, 15289, 16818, 18500, 20350, 22385, 24623, 27086, 29794, 32767};
constexpr int lastStep = std::size(steps) - 1;
constexpr int8_t stepChanges[] = {-1, -1, -1, -1, 2, 4, 6, 8};

struct State {
    int sample, step;

    // The bit of value 8 is the sign; the other three give the size of the change, rounded part by
    // part. At step 8, whose size is 16, code 7 adds 2 + 16 + 8 + 4 = 30 and moves the step to 16.
    int32_t decode(int code) {
        const int size = steps[step];
        int change = size / 8;
        if (code & 4) change += size;
        if (code & 2) change += size / 2;
        if (code & 1) change += size / 4;
        sample = std::clamp(code & 8 ? sample - change : sample + change, INT16_MIN, INT16_MAX);
        step = std::clamp(step + stepChanges[code & 7], 0, lastStep);
        return convertSample(int16_t(sample));
    }
};

} // namespace

VQAudioDecoderIMAADPCM::VQAudioDecoderIMAADPCM(VQFileHandle file, std::optional<int64_t> dataSize,
                                               int64_t rate, int blockSize)
    : SampleFileDecoder(std::move(file), rate, 1),
      m_blockSize(std::clamp(blockSize, headerSize, largestBlock)) {
    const int64_t size = dataSize ? *dataSize : int64_t(m_file.Size()) - m_dataStart;
    const int64_t rest = size % m_blockSize; // the last block may be a short one
    // A short block with 10 bytes after its header gives 1 + 2 * 10 = 21 frames: one from the
    // header, two from each byte.
    m_length =
        size / m_blockSize * samplesPerBlock() + (rest >= headerSize ? 1 + 2 * (rest - headerSize) : 0);
}

bool VQAudioDecoderIMAADPCM::readBlock() {
    m_bytes.resize(size_t(m_blockSize));
    m_bytes.resize(m_file.Read(m_bytes.data(), m_bytes.size()));
    // Emptied before the size check, so that a failed read leaves no old samples to hand out.
    m_block.clear();
    m_next = 0;
    if (m_bytes.size() < headerSize) return false;

    // The step index is a byte from the file and may lie past the end of the table, so it is
    // capped.
    State state = {qFromLittleEndian<int16_t>(m_bytes.data()), std::min<int>(m_bytes[2], lastStep)};
    m_block.push_back(convertSample(int16_t(state.sample)));
    for (size_t i = headerSize; i < m_bytes.size(); ++i) {
        m_block.push_back(state.decode(m_bytes[i] & 15));
        m_block.push_back(state.decode(m_bytes[i] >> 4));
    }
    return true;
}

int64_t VQAudioDecoderIMAADPCM::readFrames(int32_t* samples, int64_t frames) {
    int64_t found = 0;
    while (found < frames && (m_next < m_block.size() || readBlock())) {
        const int64_t count = std::min(frames - found, int64_t(m_block.size() - m_next));
        samples = std::copy_n(m_block.data() + m_next, count, samples);
        m_next += size_t(count);
        found += count;
    }
    return found;
}

void VQAudioDecoderIMAADPCM::seekFrame(int64_t frame) {
    m_file.Seek(uint64_t(m_dataStart + frame / samplesPerBlock() * m_blockSize));
    // A sample can be reached only by decoding its block from the start. With 505 samples in a
    // block, frame 1200 is at index 190 of block 2, counted from 0.
    readBlock();
    m_next = std::min(size_t(frame % samplesPerBlock()), m_block.size());
}

std::optional<int64_t> VQAudioDecoderIMAADPCM::getInfo(AudioInfo info) const {
    constexpr int bitsPerSample = 4;
    switch (info) {
        case AudioInfo::BytesPerSample:
            return 1;
        case AudioInfo::BitRate:
            // In thousands of bits per second, block headers not counted: 44100 Hz gives 176.
            return int64_t(sampleRate) * channels * bitsPerSample / 1000;
        case AudioInfo::CodecIdentifier:
            return AudioCodecFamily_Own | AudioCodec_ADPCM;
        case AudioInfo::CanSeek:
            return 1;
        default:
            return {};
    }
}

} // namespace lorimel
