#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "text/Streams.h"

namespace lorimel {

// The binary form of cached records: a flat run of tagged values. A record reads exactly the run of tags
// that it writes; a list is its count followed by the runs of its elements.
constexpr std::uint16_t chunkTagCount = 2;

class VQChunkWriter {
  public:
    explicit VQChunkWriter(std::uint32_t kind = 0, std::uint16_t version = 0);
    VQChunkWriter(const VQChunkWriter&) = delete;
    VQChunkWriter& operator=(const VQChunkWriter&) = delete;

    void writeInt32(std::uint16_t tag, std::int32_t value);
    void writeDouble(std::uint16_t tag, double value);
    void writeText(std::uint16_t tag, std::string_view text);

    // The whole document; the writer is done with it.
    std::string finish();

  private:
    void writeHeader(std::uint16_t tag, std::uint16_t type, std::uint64_t length);

    std::string m_document;
    VQMemoryWriteStream m_stream{m_document};
};

class VQChunkReader {
  public:
    // The document must outlive the reader.
    explicit VQChunkReader(std::string_view document, std::uint32_t kind = 0);

    // False when the document is something else.
    bool isOk() const { return m_isOk; }
    std::uint16_t version() const { return m_version; }

    // True when the next value carries the tag and is whole; else the value stays as it was.
    bool readInt32(std::uint16_t tag, std::int32_t& value);
    bool readDouble(std::uint16_t tag, double& value);
    bool readText(std::uint16_t tag, std::string& text);

  private:
    std::optional<std::string_view> next(std::uint16_t tag);
    template <typename Value>
    bool readNumber(std::uint16_t tag, Value& value);

    VQMemoryReadStream m_children{{}};
    bool m_isOk = false;
    std::uint16_t m_version = 0;
};

} // namespace lorimel
