/*
 * Rounds a wanted bit rate up to one that the codec's list offers. A rate above the list gets its
 * highest entry, and a codec number without a list gets the rate back unchanged.
 */
#include "audio/BitRates.h"

#include <algorithm>
#include <span>

namespace lorimel {

namespace {

constexpr int32_t mpeg[] = {8, 16, 24, 32, 40, 48, 56, 64, 80, 96, 112, 128, 160, 192, 224, 256, 320};
constexpr int32_t wide[] = {8,   16,  24,  32,  40,  48,  56,  64,  80,  96,  112,
                            128, 160, 192, 224, 256, 320, 384, 448, 512, 576, 640};
constexpr int32_t narrow[] = {16, 24, 32, 40, 48};
constexpr std::span<const int32_t> all(wide);

// Codec 40 takes 18 entries from the second on, 16 to 448, so 500 becomes 448 there.
constexpr struct {
    int32_t codec;
    std::span<const int32_t> rates;
} codecs[] = {{AudioBitRateCodec_MPEG, mpeg},
              {37, all},
              {38, all.subspan(1)},
              {39, all.subspan(1)},
              {40, all.subspan(1, 18)},
              {41, all.subspan(1)},
              {42, narrow}};

} // namespace

int32_t VQAudioBitRateSnap(int32_t codec, int32_t bitRate) {
    for (const auto& [number, rates] : codecs) {
        if (number != codec) continue;
        // The binary search needs ascending lists. For MPEG, 100 gives 112, and 112 stays.
        const auto found = std::lower_bound(rates.begin(), rates.end(), bitRate);
        return found == rates.end() ? rates.back() : *found;
    }
    return bitRate;
}

} // namespace lorimel
