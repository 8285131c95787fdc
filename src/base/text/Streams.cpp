/*
 * Reads and writes bytes in the caller's memory at a position that moves on with each call.
 */
#include "text/Streams.h"

namespace lorimel {

void VQMemoryWriteStream::seek(std::size_t offset) {
    if (offset <= m_block.size()) m_position = offset;
}

void VQMemoryWriteStream::write(const void* source, std::size_t count) {
    // Overwrites up to the end and appends the rest.
    m_block.replace(m_position, count, static_cast<const char*>(source), count);
    m_position += count;
}

std::string_view VQMemoryReadStream::read(std::size_t count) {
    const std::string_view bytes = m_bytes.substr(m_position, count);
    m_position += bytes.size();
    return bytes;
}

} // namespace lorimel
