#pragma once

#include <cmath>
#include <cstdint>
#include <limits>

namespace lorimel {

// Full scale of the samples that decoders deliver; 16 times that of 16 bits.
constexpr int32_t fullScaleOfSample = 1 << 19;

// A number out of a file can be anything.
template <typename Float>
int32_t saturateSample(Float value) {
    using Limits = std::numeric_limits<int32_t>;
    if (std::isnan(value)) return 0;
    if (value >= -Float(Limits::min())) return Limits::max();
    if (value <= Float(Limits::min())) return Limits::min();
    return int32_t(value);
}

// A sample of that type, of full scale for it, as decoders deliver it.
constexpr int32_t convertSample(uint8_t value) {
    return (value - 128) * 4096;
}
constexpr int32_t convertSample(int16_t value) {
    return value * 16;
}
constexpr int32_t convertSample(int32_t value) {
    return int32_t((int64_t(value) + 2048) >> 12);
}
constexpr int32_t convertSample(int64_t value) {
    return convertSample(int32_t(value >> 32));
}
inline int32_t convertSample(float value) {
    return saturateSample(value * float(fullScaleOfSample));
}
inline int32_t convertSample(double value) {
    return saturateSample(value * fullScaleOfSample);
}

} // namespace lorimel
