/*
 * Reads an MP3 file in blocks, finds its frame headers and collects the data that belongs to a
 * frame. The stream first sets aside the tags at both ends, then the header search leaves it right
 * behind a header and checksum, which is where reading the frame has to begin. Frames must be read
 * in file order, because the main data of one can start in those before it; the buffer carries
 * these bytes over until it is reset.
 */
#include "audio/Mp3Frame.h"

#include <algorithm>
#include <cstring>

#include "audio/Mp3Tables.h"
#include "filetypes/AudioFormat.h"

namespace lorimel {

namespace {

std::string_view textOf(const void* bytes, size_t size) {
    return {static_cast<const char*>(bytes), size};
}

// Of an ID3v2 tag; 0 when there is none.
int64_t tagSizeAt(VQMP3Stream& stream, int64_t position) {
    char start[12];
    stream.Seek(position);
    const std::string_view bytes = textOf(start, stream.Read(start, sizeof start));
    return bytes.starts_with("ID3") ? int64_t(VQID3v2TagSize(bytes)) : 0;
}

} // namespace

bool VQMP3Stream::Open(std::string_view path) {
    if (!m_file.Open(path)) return false;
    m_audioEnd = int64_t(m_file.Size());
    char last[bytesThatTellID3v1];
    // Files shorter than the tag are read from their beginning.
    m_file.Seek(uint64_t(std::max<int64_t>(0, m_audioEnd - bytesThatTellID3v1)));
    if (endsWithID3v1(textOf(last, m_file.Read(last, sizeof last)))) m_audioEnd -= id3v1Size;

    // Several tags can follow each other. One that claims the whole rest of the file is not
    // skipped, so some audio range remains.
    while (const int64_t size = tagSizeAt(*this, m_audioStart)) {
        if (size >= m_audioEnd - m_audioStart) break;
        m_audioStart += size;
    }
    Seek(m_audioStart);
    return true;
}

void VQMP3Stream::Seek(int64_t position) {
    // A target inside the block, or just at its end, costs no reading. Otherwise the block is
    // emptied, and the next read loads from the new position.
    if (position >= m_blockStart && position <= m_blockStart + int64_t(m_block.size())) {
        m_next = size_t(position - m_blockStart);
    } else {
        m_blockStart = position;
        m_next = 0;
        m_block.clear();
    }
}

bool VQMP3Stream::readBlock() {
    // The old block must be fully used up here, and its size is needed before the resize. At the
    // end of the file the new block is empty and Tell() stays right.
    m_blockStart += int64_t(m_block.size());
    m_next = 0;
    m_block.resize(blockSize);
    m_file.Seek(uint64_t(m_blockStart));
    m_block.resize(m_file.Read(m_block.data(), blockSize));
    return !m_block.empty();
}

size_t VQMP3Stream::Read(void* bytes, size_t count) {
    size_t done = 0;
    while (done < count && (m_next < m_block.size() || readBlock())) {
        const size_t part = std::min(count - done, m_block.size() - m_next);
        std::memcpy(static_cast<char*>(bytes) + done, m_block.data() + m_next, part);
        m_next += part;
        done += part;
    }
    return done;
}

int32_t VQMP3FrameHeader::sampleRate() const {
    constexpr int32_t rates[3] = {44100, 48000, 32000};
    // Each later version halves the rate: 44100, 22050, 11025.
    return rates[sampleRateIndex] >> version;
}

// Fields are written after all checks have passed, so a refused candidate leaves the header as it
// was. The bytes FF FB 90 64 give MPEG-1, 44100 Hz, no checksum, no padding and joint stereo with
// mid-side coding.
bool VQMP3FrameHeader::parse(uint32_t bytes) {
    constexpr int versions[4] = {2, -1, 1, 0};
    constexpr uint32_t layerIII = 1;
    if (bytes >> 21 != 0x7FF || (bytes >> 17 & 3) != layerIII) return false;
    const int versionOfBits = versions[bytes >> 19 & 3];
    const int32_t rateIndex = bytes >> 10 & 3;
    if (versionOfBits < 0 || rateIndex == 3) return false;
    const int32_t bits = VQMP3Tables::bitRates[versionOfBits != 0][bytes >> 12 & 15];
    // Without a bit rate the length of the frame could not be calculated.
    if (bits == 0) return false;

    version = versionOfBits;
    hasChecksum = !(bytes >> 16 & 1);
    bitrate = bits;
    sampleRateIndex = rateIndex;
    padding = bytes >> 9 & 1;
    channelMode = bytes >> 6 & 3;
    modeExtension = bytes >> 4 & 3;
    return true;
}

bool VQMP3FrameHeader::FindFirstFrame(VQMP3Stream& stream) {
    constexpr int mostCandidates = 65535;
    constexpr uint32_t id3 = 'I' << 16 | 'D' << 8 | '3';
    uint32_t window = 0;
    uint8_t byte;
    // The count starts at -3, so the first test comes when four bytes are in the window.
    for (int count = 1 - int(sizeof window); count < mostCandidates; ++count) {
        if (!stream.ReadByte(byte)) return false;
        window = window << 8 | byte;
        if (count < 0) continue;
        if (window >> 8 == id3) { // files that were joined have tags in the middle
            const int64_t start = stream.Tell() - int64_t(sizeof window);
            const int64_t size = tagSizeAt(stream, start);
            // Measuring the tag has moved the stream. It continues behind the tag, or behind the
            // window if there was none.
            stream.Seek(start + (size > 0 ? size : int64_t(sizeof window)));
            // After the increment this is -3 again: the window is refilled before the next test,
            // and the limit counts anew.
            if (size > 0) count = -int(sizeof window);
        } else if (parse(window)) {
            // The two bytes of the checksum are skipped, not compared.
            return !hasChecksum || (stream.ReadByte(byte) && stream.ReadByte(byte));
        }
    }
    return false;
}

// Fills the table for all granules and channels, and returns how many bytes before this frame its
// main data begins.
size_t Mp3Frame::readSideInfo(const uint8_t* bytes, const VQMP3FrameHeader& header) {
    const bool mpeg1 = header.version == 0;
    const int channels = header.channels();
    VQMP3BitReader bits(bytes);
    const size_t reachBack = bits.GetBits(mpeg1 ? 9 : 8);
    bits.GetBits(mpeg1 ? (channels == 1 ? 5 : 3) : channels); // private bits
    // Not every field is read in every case, and the unread ones have to be 0.
    std::memset(info, 0, sizeof info);
    // The first granule has none before it in the frame to share scale factors with, so the flags
    // go to the second.
    if (mpeg1)
        for (int channel = 0; channel < channels; ++channel)
            for (uint8_t& same : info[1][channel].scfsi) same = bits.GetBit();

    for (int granule = 0; granule < header.granules(); ++granule) {
        for (int channel = 0; channel < channels; ++channel) {
            VQMP3GranuleInfo& values = info[granule][channel];
            values.part2_3_length = int(bits.GetBits(12));
            values.big_values = int(bits.GetBits(9));
            values.global_gain = int(bits.GetBits(8));
            values.scalefac_compress = int(bits.GetBits(mpeg1 ? 4 : 9));
            if (bits.GetBit()) {
                values.block_type = int(bits.GetBits(2));
                values.mixed_block_flag = bits.GetBit();
                for (int i = 0; i < 2; ++i) values.table_select[i] = int(bits.GetBits(5));
                for (int& gain : values.subblock_gain) gain = int(bits.GetBits(3));
                // These counts are one less than the bands: 8 + 14 = 22 cover all long bands, so
                // no third region is left and its table stays 0.
                values.region0_count = 7;
                values.region1_count = 13;
                // Short blocks cannot take over scale factors from the granule before.
                if (values.block_type == 2) std::memset(values.scfsi, 0, sizeof values.scfsi);
            } else {
                for (int& table : values.table_select) table = int(bits.GetBits(5));
                values.region0_count = int(bits.GetBits(4));
                values.region1_count = int(bits.GetBits(3));
            }
            // MPEG-2 has no bit for this and derives it from the full value, so it must come
            // before the halving below. There, 401 becomes scale 1 and 200.
            values.preflag = mpeg1 ? bits.GetBit() : values.scalefac_compress >= 500;
            values.scalefac_scale = bits.GetBit();
            values.count1table_select = bits.GetBit();
            if (!mpeg1 && channel == 1 && header.hasIntensityStereo()) {
                values.intensityScale = values.scalefac_compress & 1;
                values.scalefac_compress >>= 1;
                values.preflag = false;
            }
        }
    }
    return reachBack;
}

bool Mp3Frame::Read(VQMP3Stream& stream, const VQMP3FrameHeader& header) {
    const size_t sideInfoSize = size_t(header.SideInfoSize());
    // The three extra bytes are for the bit reader, which loads three bytes at a time.
    uint8_t sideInfo[32 + 3] = {};
    stream.Read(sideInfo, sideInfoSize);
    const size_t reachBack = readSideInfo(sideInfo, header);

    // After a seek less may be there than the frame reaches back for. With 120 bytes kept of 300
    // wanted, the result is false, yet a frame of 417 bytes still adds its own 417 - 4 - 32 = 381,
    // and the next one can draw on 501.
    const size_t kept = std::min(reachBack, m_size);
    std::memmove(m_mainData, m_mainData + m_size - kept, kept);
    const int32_t ownSize = header.FrameLength() - header.HeaderSize() - int32_t(sideInfoSize);
    m_size = kept + stream.Read(m_mainData + kept, size_t(std::max(ownSize, 0)));
    // Granules may claim more bits than there are; they then read zeros instead of remains of
    // older frames.
    std::memset(m_mainData + m_size, 0, sizeof m_mainData - m_size);
    return kept == reachBack;
}

} // namespace lorimel
