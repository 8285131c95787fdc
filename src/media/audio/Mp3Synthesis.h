#pragma once

#include <cstdint>

namespace lorimel {

// Turns the spectral lines of Layer III into samples.
class VQMP3Synthesis {
  public:
    static constexpr int lineRows = 18, subbands = 32, granuleFrames = lineRows * subbands;

    // The lines of one granule and channel: line n is [n % 18][n / 18]. Lines of short blocks lie as their
    // windows do: the three windows of one frequency side by side.
    using Lines = float[lineRows][subbands];

    struct Block {
        int type;           // 0 to 3; 2 stands for short blocks
        int longSubbands;   // of a mixed block, the first ones, which are long whatever the type; else 0
        int activeSubbands; // only silence above them
    };

    // Forgets what sounded before.
    void Reset() { *this = VQMP3Synthesis(); }

    // For each channel of a granule; changes the lines.
    void TransformLines(int channel, Lines& lines, const Block& block);

    // Then once for all of them. Writes 576 frames.
    void WriteSamples(int channels, int32_t* samples);

  private:
    static constexpr int windowSlots = 16;

    void transformSlots(int channels);

    // The second half of each window waits for the next granule.
    alignas(16) float m_overlap[2][lineRows][subbands] = {};
    // The samples of every subband, one row for each time slot; the second channel follows the first one.
    alignas(16) float m_slots[2 * lineRows + 2][subbands] = {};
    // What the synthesis window runs over: 15 slots of the last granule, then those of this one.
    alignas(16) float m_history[2][windowSlots - 1 + lineRows][2 * subbands] = {};
};

} // namespace lorimel
