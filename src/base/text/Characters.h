#pragma once

#include <charconv>
#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace lorimel {

// Kinds of characters, and what texts of bytes need most often. The functions on bytes know only the
// letters A to Z; Unicode.h knows all others.

constexpr char VQCharToLower(char byte) {
    return byte >= 'A' && byte <= 'Z' ? static_cast<char>(byte - 'A' + 'a') : byte;
}
constexpr bool isLetterByte(char byte) {
    return VQCharToLower(byte) >= 'a' && VQCharToLower(byte) <= 'z';
}
constexpr bool isDigitByte(char byte) {
    return byte >= '0' && byte <= '9';
}
constexpr bool VQIsSpaceOrControl(char byte) {
    return static_cast<unsigned char>(byte) <= 32;
}

// The decimal number that the text begins with; 0 without any, and when it is too large.
template <typename Number = int>
Number numberAtStart(std::string_view text) {
    Number number = 0;
    std::from_chars(text.data(), text.data() + text.size(), number);
    return number;
}

std::string asLowerCase(std::string_view text);
bool equalsIgnoringCase(std::string_view a, std::string_view b);
inline bool startsIgnoringCase(std::string_view text, std::string_view start) {
    return equalsIgnoringCase(text.substr(0, start.size()), start);
}

// Where the pattern first occurs in the text; nowhere when it is empty.
std::optional<std::size_t> VQStrCaseStr(std::string_view text, std::string_view pattern);

// Without the blanks and control characters at both ends.
std::string_view trimBlanks(std::string_view text);
std::string_view withoutQuotes(std::string_view text); // of both kinds, at both ends

// Control characters become blanks, and several blanks in a row one.
std::string VQStringCollapseSpaces(std::string_view text);

std::string VQStrReplaceChar(std::string_view text, char from, char to);
std::string VQStringReplaceAll(std::string_view text, std::string_view pattern, std::string_view replacement);

enum CharacterSetKind : std::uint32_t {
    kVQCharacterSetLetters = 1, // with the marks that go with them
    kVQCharacterSetDecimalDigits = 2,
    kVQCharacterSetAlphanumerics = 4,
    kVQCharacterSetPunctuation = 8,
    kVQCharacterSetWhitespace = 16,
    kVQCharacterSetWhitespaceAndNewlines = 32,
    kVQCharacterSetNewlines = 64,
    kVQCharacterSetIllegal = 128,
};

class VQCharacterSet {
  public:
    explicit VQCharacterSet(CharacterSetKind kind) : m_kind(kind) {}
    bool Contains(char32_t character) const;

  private:
    CharacterSetKind m_kind;
};

// Whether something is left of the UTF-8 text without the blanks around it, and all of that is digits,
// punctuation and blanks.
bool VQTextIsDigitsSpacesOrPunctuation(std::string_view text);

} // namespace lorimel
