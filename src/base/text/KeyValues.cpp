/*
 * Breaks text into lines and lines into keys with values, then finds them again by key. Parse
 * passes each line that is neither blank nor a skipped comment to VQKeyValueSplit and appends what
 * it yields, dropping lines that cannot be split. GetNumber builds on Find, so both see the first
 * of several equal keys.
 */
#include "text/KeyValues.h"

#include <algorithm>
#include <charconv>
#include <utility>

#include "text/Characters.h"
#include "text/Codecs.h"
#include "text/TextLines.h"

namespace lorimel {

namespace {

std::string cleaned(std::string_view text, bool decode) {
    text = trimBlanks(text);
    // Decoding can bring out new blanks, as in "%20name", hence the second trim.
    return std::string(decode ? trimBlanks(VQBufferAppendURLDecoded(text)) : text);
}

} // namespace

bool VQKeyValueSplit(VQKeyValueEntry& entry, std::string_view line, char separator, unsigned options) {
    entry = {};
    // The split precedes decoding, so an escaped separator stays part of its side: with "=",
    // "a%3Db=c" gives "a=b" and "c". Later separators belong to the value.
    const std::size_t end = line.find(separator);
    if (end == line.npos) return false;
    const bool decode = options & kVQKeyValueURLDecode;
    std::string key = cleaned(line.substr(0, end), decode);
    if (key.empty()) return false;
    if (options & kVQKeyValueUnquoteKey) key = withoutQuotes(key);
    if (options & kVQKeyValueLowercaseKey) key = asLowerCase(key);
    entry.key = std::move(key);
    entry.value = cleaned(line.substr(end + 1), decode);
    if (options & kVQKeyValueUnquoteValue) entry.value = withoutQuotes(entry.value);
    return true;
}

const VQKeyValueEntry* VQKeyValueList::Find(std::string_view key) const {
    const auto found = std::find_if(entries.begin(), entries.end(), [&](const VQKeyValueEntry& entry) {
        return equalsIgnoringCase(entry.key, key);
    });
    return found == entries.end() ? nullptr : &*found;
}

double VQKeyValueList::GetNumber(std::string_view key) const {
    const VQKeyValueEntry* entry = Find(key);
    if (!entry) return 0;
    const std::string_view value = entry->value;
    // "-3.5 dB" is read from the "3" and gives 3.5. Without a digit or point the range is empty
    // and the number stays 0.
    const std::size_t start = std::min(value.find_first_of("0123456789."), value.size());
    double number = 0;
    std::from_chars(value.data() + start, value.data() + value.size(), number);
    return number;
}

bool VQKeyValueText::Parse(std::string_view text) {
    entries.clear();
    bool restart = false;
    VQTextForEachLine(text, m_lineCharacter, LineBlanks::Trim, [&](std::string_view line) {
        if (line.empty()) {
            restart = m_options & kVQKeyValueBlankLineRestarts;
            return true;
        }
        // The entries are cleared only when another line follows the blank one, so blank lines at
        // the end of the text lose nothing. A comment line clears them too, as it is tested
        // afterwards.
        if (std::exchange(restart, false)) entries.clear();
        if (line.starts_with('#') && (m_options & kVQKeyValueSkipComments)) return true;
        VQKeyValueEntry entry;
        if (VQKeyValueSplit(entry, line, m_separator, m_options)) entries.push_back(std::move(entry));
        return true;
    });
    return !entries.empty();
}

} // namespace lorimel
