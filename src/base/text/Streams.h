#pragma once

#include <cstddef>
#include <string>
#include <string_view>

namespace lorimel {

// Writes into a text of the caller, which it empties first.
class VQMemoryWriteStream {
  public:
    explicit VQMemoryWriteStream(std::string& block) : m_block(block) { block.clear(); }

    std::size_t position() const { return m_position; }
    // Back to what was written, to replace it. An offset behind the end is ignored.
    void seek(std::size_t offset);
    void write(const void* source, std::size_t count);

  private:
    std::string& m_block;
    std::size_t m_position = 0;
};

// Reads from memory of the caller.
class VQMemoryReadStream {
  public:
    explicit VQMemoryReadStream(std::string_view bytes) : m_bytes(bytes) {}

    std::size_t remaining() const { return m_bytes.size() - m_position; }
    // The next bytes, fewer when there are no more.
    std::string_view read(std::size_t count);

  private:
    std::string_view m_bytes;
    std::size_t m_position = 0;
};

} // namespace lorimel
