#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

namespace lorimel {

// Bytes as text and back, and digests.

enum Base64Flags : unsigned { Base64_NoPadding = 1, Base64_NoLineBreaks = 2 };
std::string VQBase64Encode(std::string_view bytes, unsigned flags = 0);
// Skips whatever is no Base64 character.
std::string VQBase64Decode(std::string_view text);

enum URLEncodeFlags : unsigned {
    URLEncode_QueryValue = 1,
    URLEncode_PlaylistLocation = 6, // a location that may be a web address already
    URLEncode_FileURL = 10,         // "file://" and a path
};
std::string VQBufferAppendURLEncoded(std::string_view text, URLEncodeFlags flags);

enum URLDecodeFlags : unsigned {
    URLDecode_PlusIsSpace = 0,
    URLDecode_KeepPlus = 1,
    URLDecode_Path = 3, // the same, and names of files may hold control characters
};
// Otherwise a control character that was escaped becomes a space.
std::string VQBufferAppendURLDecoded(std::string_view text, URLDecodeFlags flags = URLDecode_PlusIsSpace);

// 32 lower-case hexadecimal digits.
std::string VQMD5HexDigest(std::string_view bytes);

// The title of a playlist entry, from its text or from the file name of its location: without escapes and
// outer blanks.
std::string VQStringAssignURLDecoded(std::string_view text);

} // namespace lorimel
