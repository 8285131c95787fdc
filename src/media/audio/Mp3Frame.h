#pragma once

#include <cstddef>
#include <cstdint>
#include <string_view>
#include <vector>

#include "files/FileHandle.h"

namespace lorimel {

// An MP3 file without its tags, read in large blocks.
class VQMP3Stream {
  public:
    // Positions are those in the file. False when it cannot be opened.
    bool Open(std::string_view path);
    int64_t audioEnd() const { return m_audioEnd; }

    void Seek(int64_t position);
    int64_t Tell() const { return m_blockStart + int64_t(m_next); }

    // Fewer bytes than asked for mean the end of the file.
    size_t Read(void* bytes, size_t count);
    bool ReadByte(uint8_t& byte) {
        if (m_next == m_block.size() && !readBlock()) return false;
        byte = m_block[m_next++];
        return true;
    }

  private:
    static constexpr size_t blockSize = 16384;

    bool readBlock();

    VQFileHandle m_file;
    int64_t m_audioStart = 0, m_audioEnd = 0;
    int64_t m_blockStart = 0; // where `m_block` lies in the file
    size_t m_next = 0;
    std::vector<uint8_t> m_block;
};

struct VQMP3FrameHeader {
    int32_t version = 0; // 0 MPEG-1, 1 MPEG-2, 2 MPEG-2.5
    bool hasChecksum = false;
    int32_t bitrate = 0; // bit/s
    int32_t sampleRateIndex = 0;
    int32_t padding = 0;
    int32_t channelMode = 0; // 0 stereo, 1 joint stereo, 2 dual channel, 3 mono
    int32_t modeExtension = 0;

    // Searches from the position of the stream on, which afterwards is behind the header and its checksum.
    // Only frames of Layer III with a constant size are found.
    bool FindFirstFrame(VQMP3Stream& stream);

    bool isStereo() const { return channelMode != 3; }
    int channels() const { return isStereo() ? 2 : 1; }
    int granules() const { return version == 0 ? 2 : 1; }
    int samplesPerFrame() const { return 576 * granules(); }
    bool hasIntensityStereo() const { return channelMode == 1 && (modeExtension & 1); }
    bool hasMidSideStereo() const { return channelMode == 1 && (modeExtension & 2); }
    int sampleRateNumber() const { return 3 * version + sampleRateIndex; } // in the tables
    int32_t sampleRate() const;

    // In bytes; the length of a frame includes its header and checksum.
    int32_t FrameLength() const { return int32_t(averageLength(bitrate)) + padding; }
    double averageLength(int32_t bitsPerSecond) const {
        return samplesPerFrame() / 8.0 * bitsPerSecond / sampleRate();
    }
    int32_t HeaderSize() const { return hasChecksum ? 6 : 4; }
    int32_t SideInfoSize() const { return version == 0 ? (isStereo() ? 32 : 17) : (isStereo() ? 17 : 9); }

    // Whether a frame with this header can belong to the same stream.
    bool continues(const VQMP3FrameHeader& other) const {
        return version == other.version && sampleRateIndex == other.sampleRateIndex &&
               isStereo() == other.isStereo();
    }

  private:
    bool parse(uint32_t bytes);
};

// Takes bits from memory, the highest one of a byte first. Three more bytes must be readable behind them.
class VQMP3BitReader {
  public:
    VQMP3BitReader(const uint8_t* bytes, uint32_t position = 0) : m_bytes(bytes), m_position(position) {}

    // Up to 17 bits.
    uint32_t GetBits(uint32_t count) {
        const uint8_t* byte = m_bytes + m_position / 8;
        const uint32_t window = uint32_t(byte[0]) << 16 | uint32_t(byte[1]) << 8 | byte[2];
        const uint32_t bits = (window << (m_position % 8) & 0xFFFFFF) >> (24 - count);
        m_position += count;
        return bits;
    }
    bool GetBit() { return GetBits(1) != 0; }
    uint32_t position() const { return m_position; }

  private:
    const uint8_t* m_bytes;
    uint32_t m_position;
};

// What the side information tells of one granule of one channel.
struct VQMP3GranuleInfo {
    uint8_t scfsi[4]; // which scale factors are those of the granule before
    int part2_3_length;
    int big_values;
    int global_gain;
    int scalefac_compress;
    int intensityScale; // of the second channel in MPEG-2
    int block_type;
    bool mixed_block_flag;
    int table_select[3];
    int subblock_gain[3];
    int region0_count, region1_count;
    bool preflag, scalefac_scale, count1table_select;
};

// The frame that is being decoded. Its main data may begin in the frames before, so the ends of those are
// kept.
class Mp3Frame {
  public:
    VQMP3GranuleInfo info[2][2]; // by granule and channel

    // Reads what follows the header. False when the beginning of the main data is missing, as in the first
    // frames after a seek: the sound of this frame is lost, but the next ones need what was read.
    bool Read(VQMP3Stream& stream, const VQMP3FrameHeader& header);

    // Forgets the frames before.
    void Reset() { m_size = 0; }

    // Zero bits follow the data, as many as four granules can claim to have.
    const uint8_t* mainData() const { return m_mainData; }

  private:
    static constexpr size_t largestFrame = 1441, largestReachBack = 511;
    static constexpr size_t largestClaim = 4 * 4095 / 8 + 1, lookAhead = 24;

    size_t readSideInfo(const uint8_t* bytes, const VQMP3FrameHeader& header);

    size_t m_size = 0;
    uint8_t m_mainData[largestClaim + lookAhead] = {};
    static_assert(largestClaim > largestReachBack + largestFrame);
};

} // namespace lorimel
