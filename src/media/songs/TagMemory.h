#pragma once

#include <cstdint>

namespace lorimel {

// Hundreds of songs are saved at once, as long as their tags fit into memory together. One whose tags are
// larger than all that is saved alone.
class TagMemory {
  public:
    static constexpr int most = 32 << 20; // each tag is there several times

    explicit TagMemory(std::int64_t bytes); // waits until there is room
    ~TagMemory();
    TagMemory(const TagMemory&) = delete;
    TagMemory& operator=(const TagMemory&) = delete;

  private:
    const int m_bytes;
};

} // namespace lorimel
