/*
 * Turns the lines of a granule into interleaved integer samples in two stages. TransformLines runs
 * for each channel: it reduces aliases, transforms and windows four subbands at once, adds the
 * half kept from the granule before and leaves 18 time slots of 32 subbands. WriteSamples then
 * runs once: a cosine transform turns each slot into a row of the history, and a window over 16
 * such rows gives 32 samples per slot. The overlap and the history carry over, so granules must
 * come in order, and a silent one must pass through as well.
 */
#include "audio/Mp3Synthesis.h"

#include <algorithm>
#include <cmath>

#include "audio/Mp3Tables.h"
#include "audio/Mp3Transforms.h"

namespace lorimel {

namespace {

constexpr int lanes = 4, rows = VQMP3Synthesis::lineRows, windowLength = 2 * rows, shortLength = 12;

struct Windows {
    // By block type, type 2 missing. Every second sample of every second subband has the opposite sign: the
    // polyphase filter wants it so.
    Lanes longBlock[4][windowLength];
    float shortBlock[shortLength];
    Lanes signs[2] = {{1, 1, 1, 1}, {1, -1, 1, -1}};

    constexpr Windows() : longBlock{}, shortBlock{} {
        for (int i = 0; i < shortLength; ++i) shortBlock[i] = float(sineOf((2 * i + 1) / 48.0));
        for (int i = 0; i < windowLength; ++i) {
            const float sine = float(sineOf((2 * i + 1) / 144.0));
            // The start window ends and the stop window begins like a short one, so that they
            // overlap with short blocks correctly. Start is the sine up to sample 17, 1 up to 23,
            // the falling half of the short window up to 29 (sample 24 takes shortBlock[6]) and
            // then 0; stop is its mirror image.
            float start = sine, stop = sine;
            if (i >= 30) {
                start = 0;
            } else if (i >= 24) {
                start = shortBlock[i - 18];
            } else if (i >= 18) {
                start = 1;
            }
            if (i < 6) {
                stop = 0;
            } else if (i < 12) {
                stop = shortBlock[i - 6];
            } else if (i < 18) {
                stop = 1;
            }
            const float odd = i % 2 ? -1.0f : 1.0f;
            longBlock[0][i] = Lanes{sine, odd * sine, sine, odd * sine};
            longBlock[1][i] = Lanes{start, odd * start, start, odd * start};
            longBlock[3][i] = Lanes{stop, odd * stop, stop, odd * stop};
        }
    }
};
constexpr Windows windows;

// Each pair is cosine and sine of one angle, so cs * cs + ca * ca is 1 and two lines are only
// rotated into each other. For -0.6 they are about 0.857 and -0.514.
struct AliasReduction {
    float cs[8], ca[8];

    AliasReduction() {
        constexpr double c[8] = {-0.6, -0.535, -0.33, -0.185, -0.095, -0.041, -0.0142, -0.0037};
        for (int i = 0; i < 8; ++i) {
            cs[i] = float(1 / std::sqrt(1 + c[i] * c[i]));
            ca[i] = float(c[i] / std::sqrt(1 + c[i] * c[i]));
        }
    }
};

// At the boundaries below the first `subbands`.
void reduceAliases(VQMP3Synthesis::Lines& lines, int subbands) {
    static const AliasReduction factors;
    for (int i = 0; i < 8; ++i) {
        float* __restrict below = lines[rows - 1 - i];
        // Shifted by one subband, so that one index reaches both sides of a boundary: row 17 - i
        // below it and row i above it. With i under 8 these rows differ, which __restrict relies
        // on.
        float* __restrict above = lines[i] + 1;
        const float cs = factors.cs[i], ca = factors.ca[i];
        for (int boundary = 0; boundary < subbands - 1; ++boundary) {
            const float low = below[boundary], high = above[boundary];
            below[boundary] = low * cs - high * ca;
            above[boundary] = high * cs + low * ca;
        }
    }
}

// The inverse transform of N lines gives 2N samples, most of them twice.
template <int N>
[[gnu::always_inline]] inline void inverseTransform(const Lanes* lines, Lanes* samples) {
    Lanes half[N];
    CosineTransform4<N>::run(lines, half);
    // The first N samples are odd about their middle, the others even: for N = 18, sample 17 is
    // minus sample 0 and sample 35 equals sample 18.
    for (int i = 0; i < N / 2; ++i) {
        samples[i] = half[N / 2 + i];
        samples[N - 1 - i] = -half[N / 2 + i];
        samples[N + i] = -half[N / 2 - 1 - i];
        samples[2 * N - 1 - i] = -half[N / 2 - 1 - i];
    }
}

void transformLongBlock(const Lanes* lines, int type, Lanes* samples) {
    inverseTransform<rows>(lines, samples);
    for (int i = 0; i < windowLength; ++i) samples[i] *= windows.longBlock[type][i];
}

void transformShortBlocks(const Lanes* lines, Lanes* samples) {
    // The three windows add up where they overlap, at samples 6 to 17, 12 to 23 and 18 to 29, so
    // the sum has to start from zero. Six samples at either end stay silent.
    std::fill_n(samples, windowLength, Lanes{});
    for (int window = 0; window < 3; ++window) {
        Lanes windowLines[6], windowSamples[shortLength];
        for (int i = 0; i < 6; ++i) windowLines[i] = lines[3 * i + window];
        inverseTransform<6>(windowLines, windowSamples);
        for (int i = 0; i < shortLength; ++i)
            samples[6 + 6 * window + i] += windowSamples[i] * windows.shortBlock[i];
    }
    // The short window holds no signs, unlike the long ones, so they are applied to the sum.
    for (int i = 0; i < windowLength; ++i) samples[i] *= windows.signs[i % 2];
}

void transformBlock(const Lanes* lines, int type, Lanes* samples) {
    if (type == 2) {
        transformShortBlocks(lines, samples);
    } else {
        transformLongBlock(lines, type, samples);
    }
}

} // namespace

void VQMP3Synthesis::TransformLines(int channel, Lines& lines, const Block& block) {
    int active = block.activeSubbands;
    // Short blocks have aliases reduced only between the long subbands of a mixed block; 2 of
    // these have one boundary.
    const int reduced = block.type == 2 ? block.longSubbands : subbands;
    if (reduced > 0) {
        // The reduction carries sound into one more subband: with 3 active ones, the boundary
        // between subbands 2 and 3 is still handled, and 4 are active afterwards.
        reduceAliases(lines, std::min(reduced, active + 1));
        active = std::min(active + 1, subbands);
    }

    for (int subband = 0; subband < subbands; subband += lanes) {
        float(*const overlap)[subbands] = m_overlap[channel];
        float(*const slots)[subbands] = m_slots + channel * rows;
        // Silent subbands need no transform, but the second half of the last granule still has to
        // sound. Clearing the overlap keeps it from sounding again.
        if (subband >= active) {
            for (int i = 0; i < rows; ++i) {
                storeLanes(slots[i] + subband, loadLanes(overlap[i] + subband));
                storeLanes(overlap[i] + subband, Lanes{});
            }
            continue;
        }
        Lanes input[rows], samples[windowLength];
        for (int i = 0; i < rows; ++i) input[i] = loadLanes(lines[i] + subband);
        if (subband + lanes <= block.longSubbands) {
            transformLongBlock(input, 0, samples);
        } else {
            transformBlock(input, block.type, samples);
            if (subband < block.longSubbands) { // the first two subbands are long, the next two are not
                Lanes longSamples[windowLength];
                transformLongBlock(input, 0, longSamples);
                for (int i = 0; i < windowLength; ++i)
                    samples[i] = __builtin_shufflevector(longSamples[i], samples[i], 0, 1, 6, 7);
            }
        }
        for (int i = 0; i < rows; ++i) {
            // The old overlap has to be added before the next line replaces it.
            storeLanes(slots[i] + subband, samples[i] + loadLanes(overlap[i] + subband));
            storeLanes(overlap[i] + subband, samples[rows + i]);
        }
    }
}

// The matrixing of the synthesis filter: 64 values for every slot, which are 32 different ones.
void VQMP3Synthesis::transformSlots(int channels) {
    // Groups of four ignore where a channel ends. In stereo the group at 16 holds two slots of
    // each channel; in mono its last two rows are computed but not kept.
    for (int first = 0; first < channels * rows; first += lanes) {
        Lanes input[subbands], output[subbands];
        for (int i = 0; i < subbands; i += lanes) {
            for (int row = 0; row < lanes; ++row) input[i + row] = loadLanes(m_slots[first + row] + i);
            // From here each vector holds one subband at four time slots, so one run transforms
            // four slots.
            transposeLanes(input + i);
        }
        CosineTransform2<subbands>::run(input, output);

        alignas(16) float values[lanes][subbands];
        for (int i = 0; i < subbands; i += lanes) {
            transposeLanes(output + i);
            for (int row = 0; row < lanes; ++row) storeLanes(values[row] + i, output[i + row]);
        }
        for (int row = 0; row < lanes && first + row < channels * rows; ++row) {
            const int slot = first + row;
            // Rows 0 to 14 belong to the granule before, so slot 0 goes to row 15.
            float* history = m_history[slot / rows][windowSlots - 1 + slot % rows];
            const float* value = values[row];
            // The cosines repeat with other signs: entries 47 and 49, for example, are both minus
            // value[1]. Entry 16 would sum cosines of odd multiples of a quarter turn, which are
            // 0.
            for (int i = 0; i < 16; ++i) history[i] = value[16 + i];
            history[16] = 0;
            for (int i = 1; i < 32; ++i) history[48 - i] = -value[i];
            for (int i = 0; i < 16; ++i) history[48 + i] = -value[i];
        }
    }
}

void VQMP3Synthesis::WriteSamples(int channels, int32_t* samples) {
    static const auto window = [] {
        struct {
            alignas(16) float values[windowSlots][subbands];
        } result;
        constexpr float fullScale = 524288 / 65536; // of a decoder over that of the table
        // Values up to 256 come straight from the table. The rest mirror them with the sign
        // turned, except at multiples of 64: value 300 is minus entry 212, value 320 is entry 192.
        for (int i = 0; i < windowSlots * subbands; ++i) {
            const int32_t value = i <= 256      ? VQMP3Tables::synthesisWindow[i]
                                  : i % 64 == 0 ? VQMP3Tables::synthesisWindow[512 - i]
                                                : -VQMP3Tables::synthesisWindow[512 - i];
            result.values[i / subbands][i % subbands] = fullScale * float(value);
        }
        return result;
    }();

    transformSlots(channels);
    // Has to divide the 18 rows, or the last group would run past them.
    constexpr int together = 6; // slots that share each value of the window
    // The upper bound is the largest float below 2 to the power of 31. 2147483647 would round up
    // to that power, which int32_t cannot hold.
    constexpr float highest = 2147483520.0f, lowest = -2147483648.0f;
    for (int channel = 0; channel < channels; ++channel) {
        float(*const history)[2 * subbands] = m_history[channel];
        for (int slot = 0; slot < rows; slot += together) {
            for (int i = 0; i < subbands; i += lanes) {
                Lanes sums[together] = {};
                for (int tap = 0; tap < windowSlots; ++tap) {
                    const Lanes factor = loadLanes(window.values[tap] + i);
                    // Each tap looks one slot further back and takes the lower 32 values when
                    // even, the upper 32 when odd. Slot 0 with tap 15 reaches row 0, the oldest
                    // one kept.
                    float(*const first)[2 * subbands] = history + windowSlots - 1 + slot - tap;
                    for (int n = 0; n < together; ++n)
                        sums[n] += factor * loadLanes(first[n] + tap % 2 * subbands + i);
                }
                for (int n = 0; n < together; ++n) {
                    // With two channels, the second one at slot 1 and i = 4 starts at (32 + 4) * 2
                    // + 1 = 73.
                    int32_t* target = samples + ((slot + n) * subbands + i) * channels + channel;
                    for (int lane = 0; lane < lanes; ++lane)
                        target[lane * channels] = int32_t(std::clamp(sums[n][lane], lowest, highest));
                }
            }
        }
        // The last 15 rows become the past of the next granule. Rows 18 to 32 and rows 0 to 14 do
        // not overlap, so a plain copy will do.
        std::copy_n(history[rows], (windowSlots - 1) * 2 * subbands, history[0]);
    }
}

} // namespace lorimel
