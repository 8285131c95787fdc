#pragma once

#include <cstdint>

#include "audio/Mp3Frame.h"

namespace lorimel {

// Reads the lines of one granule and channel, which lie between two bit positions, in the order in which
// they are stored; lines are those values to the power of 4/3. `regions` holds the lines at which the second
// and the third code table begin. Answers how many lines there are; those behind them are silent, but their
// values are not written.
int decodeMp3Huffman(const uint8_t* bytes, uint32_t position, uint32_t end, const VQMP3GranuleInfo& info,
                     const int regions[2], float lines[576]);

} // namespace lorimel
