#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace lorimel {

// Text that consists of keys with their values.

struct VQKeyValueEntry {
    std::string key, value;
};

enum KeyValueOptions : unsigned {
    kVQKeyValueURLDecode = 0x2,
    kVQKeyValueUnquoteKey = 0x4,
    kVQKeyValueUnquoteValue = 0x8,
    kVQKeyValueLowercaseKey = 0x10,
    kVQKeyValueBlankLineRestarts = 0x2000, // what follows a blank line replaces what stood before it
    kVQKeyValueSkipComments = 0x4000,      // lines that begin with "#"
};

// Splits a line at its first separator; false when it has none, or nothing in front of it.
bool VQKeyValueSplit(VQKeyValueEntry& entry, std::string_view line, char separator, unsigned options = 0);

// Keys with their values in the order of the text; a key may occur more than once.
class VQKeyValueList {
  public:
    std::vector<VQKeyValueEntry> entries;

    // The first entry of that key, whatever its case; null when there is none.
    const VQKeyValueEntry* Find(std::string_view key) const;

    // The first number in the value of that key, without its sign; 0 when there is none.
    double GetNumber(std::string_view key) const;
};

class VQKeyValueText : public VQKeyValueList {
  public:
    VQKeyValueText(char separator, char lineCharacter, unsigned options = 0)
        : m_separator(separator), m_lineCharacter(lineCharacter), m_options(options) {}

    // Replaces the entries by those of the text; false when it has none.
    bool Parse(std::string_view text);

  private:
    char m_separator, m_lineCharacter;
    unsigned m_options;
};

} // namespace lorimel
