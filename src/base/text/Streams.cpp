#include "text/Streams.h"

#include <algorithm>
#include <cstdarg>
#include <cstdio>

namespace lorimel {

void VQMemoryWriteStream::seek(std::size_t offset) {
    if (offset <= m_block.size()) m_position = offset;
}

void VQMemoryWriteStream::write(const void* source, std::size_t count) {
    m_block.replace(m_position, count, static_cast<const char*>(source), count);
    m_position += count;
}

std::string_view VQMemoryReadStream::read(std::size_t count) {
    const std::string_view bytes = m_bytes.substr(m_position, count);
    m_position += bytes.size();
    return bytes;
}

std::string VQStringAssignFormat(const char* format, ...) {
    va_list arguments, again;
    va_start(arguments, format);
    va_copy(again, arguments);
    const int length = std::vsnprintf(nullptr, 0, format, arguments);
    std::string text(std::max(length, 0), '\0');
    std::vsnprintf(text.data(), text.size() + 1, format, again);
    va_end(again);
    va_end(arguments);
    return text;
}

} // namespace lorimel
