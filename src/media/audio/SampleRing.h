#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

namespace lorimel {

// Samples that were decoded ahead of their reading.
class VQSampleRing {
  public:
    size_t available() const { return m_available; }
    void clear() { m_available = m_read = 0; }

    // Grows when there is no room.
    void Write(const int32_t* samples, size_t count);
    // Answers how many there were.
    size_t Read(int32_t* samples, size_t count);

  private:
    std::vector<int32_t> m_samples;
    size_t m_read = 0, m_available = 0;
};

} // namespace lorimel
