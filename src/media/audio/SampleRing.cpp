/*
 * A queue of samples in a circular buffer: Write() adds behind the held ones, Read() takes the
 * oldest, and both split their copy where the buffer ends.
 */
#include "audio/SampleRing.h"

#include <algorithm>

namespace lorimel {

void VQSampleRing::Write(const int32_t* samples, size_t count) {
    if (m_available + count > m_samples.size()) {
        std::vector<int32_t> larger(std::max(m_available + count, m_samples.size() * 3 / 2));
        const size_t held = m_available;
        // This lays the held samples out from index 0 but also empties the ring, so their count is
        // saved before and set again afterwards.
        Read(larger.data(), held);
        m_samples.swap(larger);
        m_read = 0;
        m_available = held;
    }
    // With room for 8, reading at 6 and 4 held, writing starts at 2.
    const size_t place = m_samples.empty() ? 0 : (m_read + m_available) % m_samples.size();
    const size_t first = std::min(count, m_samples.size() - place);
    std::copy_n(samples, first, m_samples.data() + place);
    std::copy_n(samples + first, count - first, m_samples.data());
    m_available += count;
}

size_t VQSampleRing::Read(int32_t* samples, size_t count) {
    count = std::min(count, m_available);
    if (count == 0) return 0;
    const size_t first = std::min(count, m_samples.size() - m_read);
    std::copy_n(m_samples.data() + m_read, first, samples);
    std::copy_n(m_samples.data(), count - first, samples + first);
    m_read = (m_read + count) % m_samples.size();
    m_available -= count;
    return count;
}

} // namespace lorimel
