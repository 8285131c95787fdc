/*
 * Turns the bits of one granule into spectral lines for its channels, placed as the synthesis
 * wants them. For each channel the scale factors are read first, then the lines behind them, which
 * are scaled band by band. Joint stereo comes last, since it needs both channels complete. The bit
 * position and the scale factors outlive a granule: the second one goes on where the first ended
 * and may reuse its factors. Tables built for each rate and kind of block tell which lines belong
 * to a band.
 */
#include "audio/Mp3Lines.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstring>
#include <numbers>

#include "audio/Mp3Huffman.h"
#include "audio/Mp3Tables.h"

namespace lorimel {

namespace {

using namespace VQMP3Tables;

enum BlockKind { LongBlock, ShortBlock, MixedBlock };

// The mixed flag counts only with type 2; with another type the bands are those of a long block.
BlockKind kindOf(const VQMP3GranuleInfo& info) {
    if (info.block_type != 2) return LongBlock;
    return info.mixed_block_flag ? MixedBlock : ShortBlock;
}

// The lines that share a scale factor. They are stored band after band; of a short band, one window after the
// other. In the spectrum the windows of a short band are interleaved.
struct Band {
    int16_t first, count;
    int8_t step, window;
};

struct BandLayout {
    Band bands[3 * shortBandCount] = {};
    int count = 0;
};

// In a mixed block, long bands replace the first three short ones. As the windows lie side by
// side, line k of a short band is 3 * first + window + 3 * k: with first 4 and window 1, the line
// at k = 2 is 13 + 6 = 19.
constexpr BandLayout makeLayout(int rate, BlockKind kind) {
    BandLayout layout;
    const int longCount = kind == LongBlock ? longBandCount : kind == ShortBlock ? 0 : rate < 3 ? 8 : 6;
    for (int i = 0; i < longCount; ++i) {
        const int16_t first = longBands[rate][i];
        layout.bands[layout.count++] = {first, int16_t(longBands[rate][i + 1] - first), 1, 0};
    }
    if (kind == LongBlock) return layout;
    for (int i = kind == MixedBlock ? 3 : 0; i < shortBandCount; ++i) {
        const int first = shortBands[rate][i], width = shortBands[rate][i + 1] - first;
        for (int window = 0; window < 3; ++window)
            layout.bands[layout.count++] = {int16_t(3 * first + window), int16_t(width), 3, int8_t(window)};
    }
    return layout;
}

constexpr auto layouts = [] {
    std::array<std::array<BandLayout, 3>, 9> result;
    for (int rate = 0; rate < 9; ++rate)
        for (const BlockKind kind : {LongBlock, ShortBlock, MixedBlock})
            result[size_t(rate)][kind] = makeLayout(rate, kind);
    return result;
}();

const BandLayout& layoutOf(const VQMP3FrameHeader& header, const VQMP3GranuleInfo& info) {
    return layouts[size_t(header.sampleRateNumber())][kindOf(info)];
}

// Where a line of the spectrum lies in VQMP3Synthesis::Lines.
constexpr auto places = [] {
    std::array<uint16_t, lineCount> result{};
    for (int i = 0; i < lineCount; ++i)
        result[size_t(i)] =
            uint16_t(i % VQMP3Synthesis::lineRows * VQMP3Synthesis::subbands + i / VQMP3Synthesis::lineRows);
    return result;
}();

// 2 to the power of a quarter of the number.
float quarterPower(int exponent) {
    // The index is not checked, so exponents must stay within these bounds. A global gain of 0
    // with a factor of 31 at scale 4 and a subblock gain of 7 gives -210 - 124 - 56 = -390; a gain
    // of 255 without factors gives 45.
    constexpr int lowest = -400, highest = 46;
    static const auto powers = [] {
        std::array<float, highest - lowest + 1> result;
        for (int i = lowest; i <= highest; ++i) result[size_t(i - lowest)] = float(std::exp2(i / 4.0));
        return result;
    }();
    return powers[size_t(exponent - lowest)];
}

struct ScaleFactorLayout {
    int bits[4];
    int partition; // row of the table
};

// Finds the width of the scale factors in each of four parts of the bands. Outside version 0 the
// widths are packed into one number like digits: 283 is below 400 and 283 >> 4 is 17, so they are
// 17 / 5 = 3, 17 % 5 = 2, then 2 and 3 from the low four bits.
ScaleFactorLayout scaleFactorLayout(const VQMP3FrameHeader& header, int compress, bool intensity) {
    if (header.version == 0) {
        const int low = scaleFactorBits[0][compress], high = scaleFactorBits[1][compress];
        return {{low, low, high, high}, 0};
    }
    if (intensity) {
        if (compress < 180) return {{compress / 36, compress % 36 / 6, compress % 6, 0}, 4};
        if (compress < 244) {
            compress -= 180;
            return {{compress >> 4, compress >> 2 & 3, compress & 3, 0}, 5};
        }
        compress -= 244;
        return {{compress / 3, compress % 3, 0, 0}, 6};
    }
    if (compress < 400)
        return {{(compress >> 4) / 5, (compress >> 4) % 5, compress >> 2 & 3, compress & 3}, 1};
    if (compress < 500) {
        compress -= 400;
        return {{(compress >> 2) / 5, (compress >> 2) % 5, compress & 3, 0}, 2};
    }
    compress -= 500;
    return {{compress / 3, compress % 3, 0, 0}, 3};
}

// How much of a line that both channels share goes to the left and to the right.
struct Balance {
    float left, right;
};

// In version 0 the shares add up to 1: position 3 gives half to each side, position 0 all to the
// right. Otherwise one side keeps its full volume, and an odd position lowers the left: position 3
// at scale 0 gives 2 to the power of -2/4, about 0.71.
Balance intensityBalance(const VQMP3FrameHeader& header, const VQMP3GranuleInfo& right, int position) {
    if (header.version == 0) {
        const double ratio = std::tan(position * std::numbers::pi / 12);
        return {float(ratio / (1 + ratio)), float(1 / (1 + ratio))};
    }
    const float quieter = quarterPower(-(right.intensityScale + 1) * ((position + 1) / 2));
    return position % 2 ? Balance{quieter, 1} : Balance{1, quieter};
}

// The factor keeps the energy of the pair: a middle of 1 without a side becomes about 0.71 in both
// channels.
void middleAndSide(float& left, float& right) {
    constexpr float factor = float(std::numbers::sqrt2 / 2);
    const float middle = left, side = right;
    left = (middle + side) * factor;
    right = (middle - side) * factor;
}

} // namespace

// Read depends on this for each granule, because readChannel writes only the lines that are stored
// and sets longSubbands only for mixed blocks.
void Mp3Lines::Silence() {
    std::memset(lines, 0, sizeof lines);
    for (VQMP3Synthesis::Block& block : blocks) block = {};
}

void Mp3Lines::Read(const Mp3Frame& frame, const VQMP3FrameHeader& header, int granule) {
    if (granule == 0) m_position = 0;
    Silence();
    for (int channel = 0; channel < header.channels(); ++channel)
        readChannel(frame, header, granule, channel);
    if (header.hasIntensityStereo() || header.hasMidSideStereo())
        joinChannels(header, frame.info[granule][1]);
}

void Mp3Lines::readScaleFactors(VQMP3BitReader& bits, const VQMP3GranuleInfo& info,
                                const VQMP3FrameHeader& header, int channel) {
    const ScaleFactorLayout layout =
        scaleFactorLayout(header, info.scalefac_compress, channel == 1 && header.hasIntensityStereo());
    ScaleFactors& factors = m_scaleFactors[channel];
    int band = 0;
    for (int part = 0; part < 4; ++part) {
        const int count = partitions[layout.partition][kindOf(info)][part], width = layout.bits[part];
        // A part with scfsi set has no bits here and keeps the factors of the granule before, so
        // these must not be cleared in between.
        if (!info.scfsi[part]) {
            for (int i = band; i < band + count; ++i) {
                factors.values[i] = uint8_t(bits.GetBits(uint32_t(width)));
                factors.highest[i] = uint8_t((1 << width) - 1);
            }
        }
        band += count;
    }
    // The topmost bands, one long or three short, have no stored factor. Zero keeps readChannel
    // from using what a block of another kind left there.
    for (int i = 0; i < 3; ++i) factors.values[band + i] = 0;
}

void Mp3Lines::readChannel(const Mp3Frame& frame, const VQMP3FrameHeader& header, int granule, int channel) {
    const VQMP3GranuleInfo& info = frame.info[granule][channel];
    const uint32_t end = m_position + uint32_t(info.part2_3_length);
    VQMP3BitReader bits(frame.mainData(), m_position);
    readScaleFactors(bits, info, header, channel);
    // The length covers scale factors and lines together, so the next channel begins here however
    // many bits the lines use up.
    m_position = end;

    const int rate = header.sampleRateNumber();
    // With short blocks the second table begins at a fixed line and the third only behind the last
    // line.
    int regions[2] = {3 * shortBands[rate][3], lineCount};
    if (info.block_type != 2)
        for (int i = 0, boundary = 0; i < 2; ++i) {
            // Each count is one less than the number of bands: counts of 4 and 2 put the
            // boundaries at bands 5 and 8. A boundary beyond the last band becomes the end of the
            // spectrum.
            boundary += 1 + (i == 0 ? info.region0_count : info.region1_count);
            regions[i] = boundary <= longBandCount ? longBands[rate][boundary] : lineCount;
        }
    float stored[lineCount];
    const int count = decodeMp3Huffman(frame.mainData(), bits.position(), end, info, regions, stored);

    const BandLayout& layout = layoutOf(header, info);
    const ScaleFactors& factors = m_scaleFactors[channel];
    const int scale = info.scalefac_scale ? 4 : 2;
    float* spectrum = lines[channel][0];
    int line = 0, highestLine = -1;
    for (int i = 0; line < count; ++i) {
        const Band& band = layout.bands[i];
        int factor = factors.values[i];
        if (info.preflag && band.step == 1) factor += pretab[i];
        // Counted in quarter powers of 2: a global gain of 210 means a factor of 1, a step of a
        // scale factor divides by the square root of 2 or, with scalefac_scale, by 2, and a step
        // of subblock_gain by 4.
        int exponent = info.global_gain - 210 - scale * factor;
        if (band.step == 3) exponent -= 8 * info.subblock_gain[band.window];
        const float gain = quarterPower(exponent);
        const int used = std::min<int>(band.count, count - line);
        const uint16_t* place = places.data() + band.first;
        for (int k = 0; k < used; ++k) spectrum[place[k * band.step]] = stored[line + k] * gain;
        line += used;
        // Windows interleave, so one that ends early can stop below the window before it; hence
        // the maximum.
        highestLine = std::max(highestLine, band.first + (used - 1) * band.step);
    }

    VQMP3Synthesis::Block& block = blocks[channel];
    block.type = info.block_type;
    if (info.mixed_block_flag) block.longSubbands = 3 * shortBands[rate][3] / VQMP3Synthesis::lineRows;
    block.activeSubbands = highestLine / VQMP3Synthesis::lineRows + 1;
}

void Mp3Lines::joinChannels(const VQMP3FrameHeader& header, const VQMP3GranuleInfo& right) {
    if (header.hasIntensityStereo()) {
        applyIntensity(header, right);
    } else {
        for (int row = 0; row < VQMP3Synthesis::lineRows; ++row)
            for (int i = 0; i < VQMP3Synthesis::subbands; ++i)
                middleAndSide(lines[0][row][i], lines[1][row][i]);
    }
    // Joining can bring sound into the channel that ended lower, so both are transformed up to the
    // higher end.
    blocks[0].activeSubbands = blocks[1].activeSubbands =
        std::max(blocks[0].activeSubbands, blocks[1].activeSubbands);
}

// Above the last sound of the right channel there is one sound for both; the scale factors of the right
// channel tell where it comes from.
void Mp3Lines::applyIntensity(const VQMP3FrameHeader& header, const VQMP3GranuleInfo& right) {
    const BandLayout& layout = layoutOf(header, right);
    const ScaleFactors& factors = m_scaleFactors[1];
    float *leftLines = lines[0][0], *rightLines = lines[1][0];
    bool sounds[3] = {}; // whether the right channel has a sound of its own here or above, by window
    // Runs from the top down, so that `sounds` already covers everything above the current band.
    for (int i = layout.count - 1; i >= 0; --i) {
        const Band& band = layout.bands[i];
        const uint16_t* place = places.data() + band.first;
        bool& sound = sounds[band.window];
        // The long bands of a mixed block lie below all three windows, so a sound in one window is
        // enough to end the sharing.
        if (band.step == 1) sound = sounds[0] || sounds[1] || sounds[2];
        for (int k = 0; k < band.count && !sound; ++k) sound = rightLines[place[k * band.step]] != 0;

        // The highest bands have no scale factor and take that of their neighbours.
        const int neighbour = i >= layout.count - band.step ? i - band.step : i;
        const int position = factors.values[neighbour], highest = factors.highest[neighbour];
        // In version 0 a position from 7 up, otherwise the highest value that fits the bits, marks
        // a band that is not shared. A width of 0 bits leaves only position 0, which gives both
        // sides the full volume.
        const bool shared =
            !sound && (header.version == 0 ? position < 7 : highest == 0 || position < highest);
        if (!shared && !header.hasMidSideStereo()) continue;
        const Balance balance = shared ? intensityBalance(header, right, position) : Balance{};
        for (int k = 0; k < band.count; ++k) {
            float &left = leftLines[place[k * band.step]], &other = rightLines[place[k * band.step]];
            if (shared) {
                // The right line comes first, as it needs the left one unchanged.
                other = left * balance.right;
                left *= balance.left;
            } else {
                middleAndSide(left, other);
            }
        }
    }
}

} // namespace lorimel
