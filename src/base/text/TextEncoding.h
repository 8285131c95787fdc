#pragma once

#include <QString>
#include <cstddef>
#include <optional>
#include <string>
#include <string_view>

namespace lorimel {

// Text on its way between UTF-8, UTF-16, UTF-32 and the bytes of a file. UTF-8 that is damaged counts up
// to its first bad byte.

bool isASCIIText(std::string_view text);

// The length in bytes of the whole, well-formed characters at the start.
std::size_t VQUTF8ValidPrefixLength(std::string_view text);

// What an array of that many bytes can hold of the text with a zero byte behind it, cut between characters.
// Text that does not even begin as UTF-8 comes back as it is, cut to the same length.
std::string VQStrCopyUTF8(std::string_view text, std::size_t size);

// The same without a limit: what the program stores and shows of a text that came from outside.
std::string VQStringAssignText(std::string_view text);

// The bytes in front of the first zero byte, or all of them.
std::string_view textBeforeZero(std::string_view bytes);

// A character without a form in the other encoding becomes "?".
QString VQStringUTF8ToUTF16(std::string_view text);
std::string VQStringUTF16ToUTF8(QStringView text);
std::u32string VQStringUTF8ToUTF32(std::string_view text);
std::string VQStringUTF32ToUTF8(std::u32string_view text);

// Up to the first zero.
std::string decodeUTF16(std::string_view bytes, bool isBigEndian);

// The text behind a byte-order mark, as UTF-8; nothing when the bytes begin with none.
std::optional<std::string> VQTextDecodeBOM(std::string_view bytes);

// The text of a file, or of its first part: as UTF-8 when it has a mark or can only be UTF-16, else its
// bytes.
std::string textOfFile(std::string bytes);

// The bytes in an encoding, under its name for iconv, as UTF-8; nothing when they are not valid in it.
std::optional<std::string> decodeText(std::string_view bytes, const char* encoding);

// What a person would read: the text itself, or bytes that are no UTF-8 as Windows writes them in the west.
std::string readableText(std::string_view text);

} // namespace lorimel
