#pragma once

#include <algorithm>

namespace lorimel {

// Free room behind tags that stand in front of the sound. Without it, every longer title moves the sound.
inline constexpr long tagPadding = 4096;

// How much may be free before the file is written anew without it, as after the removal of a large picture.
constexpr long tagPaddingLimit(long fileLength) {
    return std::clamp(fileLength / 100, 4 * tagPadding, 1024L * 1024);
}

} // namespace lorimel
