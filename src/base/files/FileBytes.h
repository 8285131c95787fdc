#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace lorimel {

class VQProcessInterface;

// Tells files apart by their size, their first and their last bytes. Empty when the file cannot be read or
// a stop was requested.
std::string VQMD5HexDigestOfFile(VQProcessInterface& process, std::string_view path, std::uint32_t chunkSize);

// The whole file or its first `maximum` bytes.
std::optional<std::string> VQFileLoad(std::string_view path, std::size_t maximum = 0);

// A whole text file, see `textOfFile`; nothing when it cannot be read, or is too large for a text.
std::optional<std::string> VQTextFileLoad(const std::string& path);

} // namespace lorimel
