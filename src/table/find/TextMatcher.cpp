/*
 * Brings query and texts into one comparable UTF-8 form, looks for the query's bytes and then
 * checks whether each hit respects letters and has the place that the search type asks for. The
 * same search serves many joined texts and a single one, so the end of the string and a separator
 * both count as the end of a text. For a single text, byte positions are translated back into
 * ranges of the original string, which replacing relies on.
 */
#include "find/TextMatcher.h"

#include <algorithm>
#include <cstring>

#include "files/Settings.h"
#include "text/TextEncoding.h"

namespace lorimel {

namespace {

// Loading and saving share these names; a change here would leave stored choices unread.
constexpr char section[] = "VQTagLibRecordTextFinder";
constexpr char filterKey[] = "FilterEnabled", caseKey[] = "CaseSensitiveSearch", typeKey[] = "SearchType";

} // namespace

VQTextFinderOptions VQTextFinderOptionsLoad() {
    const VQTextFinderOptions usual;
    return {.filterEnabled = VQSettingGetBool(section, filterKey, usual.filterEnabled),
            .caseSensitiveSearch = VQSettingGetBool(section, caseKey, usual.caseSensitiveSearch),
            .searchType = VQSettingGetInt(section, typeKey, usual.searchType)};
}

void VQTextFinderOptionsSave(const VQTextFinderOptions& options) {
    VQSettingSetBool(section, filterKey, options.filterEnabled);
    VQSettingSetBool(section, caseKey, options.caseSensitiveSearch);
    VQSettingSetInt(section, typeKey, options.searchType);
}

namespace {

// Of well-formed UTF-8 that does not end there.
char32_t characterAt(std::string_view text, std::size_t position) {
    // Goes through an unsigned byte first: where char is signed, 0xCC would otherwise widen to
    // 0xFFFFFFCC.
    const auto byte = [&](std::size_t offset) { return char32_t(std::uint8_t(text[position + offset])); };
    const auto more = [&](std::size_t offset) { return byte(offset) & 0x3F; };
    if (byte(0) < 0x80) return byte(0);
    // For example 0xCC 0x81: 0x0C shifted by 6 is 0x300, and with the low bits of the second byte
    // 0x301, an acute accent.
    if (byte(0) < 0xE0) return (byte(0) & 0x1F) << 6 | more(1);
    if (byte(0) < 0xF0) return (byte(0) & 0x0F) << 12 | more(1) << 6 | more(2);
    return (byte(0) & 0x07) << 18 | more(1) << 12 | more(2) << 6 | more(3);
}

bool isTextStart(std::string_view texts, std::size_t position) {
    return position == 0 || texts[position - 1] == TextMatcher::separator;
}
bool isTextEnd(std::string_view texts, std::size_t position) {
    return position == texts.size() || texts[position] == TextMatcher::separator;
}

bool isMarkAt(std::string_view texts, std::size_t position) {
    constexpr auto firstByteOfMarks = std::uint8_t(0xCC);
    // The end is tested first, so neither a separator nor a byte behind the string is decoded.
    // Combining marks begin at U+0300, which is 0xCC 0x80; smaller bytes, ASCII among them, need
    // no decoding.
    if (isTextEnd(texts, position) || std::uint8_t(texts[position]) < firstByteOfMarks) return false;
    return QChar::isMark(characterAt(texts, position));
}

// Whether a character may melt with the one before it.
bool isPartOfLetter(QChar character) {
    const char16_t unit = character.unicode();
    // Vowels and final consonants of Hangul, which normalization joins with the consonant before
    // them into one syllable.
    const bool isHangulPart = (unit >= 0x1160 && unit < 0x1200) || (unit >= 0xD7B0 && unit < 0xD800);
    return character.isMark() || character.isLowSurrogate() || isHangulPart;
}

} // namespace

TextMatcher::TextMatcher(const QString& query, const VQTextFinderOptions& options)
    : m_isCaseSensitive(options.caseSensitiveSearch), m_searchType(options.searchType) {
    // Not in the initializer list: m_query is declared first and would be set before
    // m_isCaseSensitive, which compared reads.
    m_query = compared(query);
}

std::string TextMatcher::compared(const QString& text) const {
    if (m_isCaseSensitive) return text.toStdString();
    QString folded = text.normalized(QString::NormalizationForm_C);
    // Goes unit by unit, so the length stays. The dotted capital is mapped by hand to a plain i,
    // so that "istanbul" finds it too.
    for (QChar& character : folded) character = character == u'İ' ? QChar(u'i') : character.toCaseFolded();
    return folded.toStdString();
}

void TextMatcher::join(std::string& texts, const QString& text) const {
    char16_t allBits = 0;
    for (const QChar character : text) allBits |= character.unicode();
    // A unit of 0x80 or more leaves a high bit in the sum, so this holds for pure ASCII alone. The
    // short way must give just what compared gives, since the query went through that;
    // normalization leaves ASCII as it is.
    if (allBits < 0x80) {
        const std::size_t begin = texts.size();
        const char caseBit = m_isCaseSensitive ? 0 : 'a' - 'A'; // not read again for each letter
        texts.resize(begin + text.size());
        std::transform(text.begin(), text.end(), texts.begin() + begin, [caseBit](QChar character) {
            const char letter = char(character.unicode());
            return letter >= 'A' && letter <= 'Z' ? char(letter | caseBit) : letter;
        });
    } else {
        texts += compared(text);
    }
    // The byte 0xFF does not occur in UTF-8, so no match can reach from one text into the next.
    texts += separator;
}

// Each occurrence that has the right place is a match; `from` is where to go on.
std::size_t TextMatcher::nextMatch(std::string_view texts, std::size_t& from) const {
    // An empty query would be found at once and without moving on.
    if (m_query.empty()) return std::string_view::npos;
    while (from < texts.size()) {
        // Goes by lengths, so a zero character within a text does not end the search.
        const void* found = memmem(texts.data() + from, texts.size() - from, m_query.data(), m_query.size());
        if (!found) break;
        const std::size_t position = static_cast<const char*>(found) - texts.data();
        const bool isOccurrence = isWhole(texts, position);
        from = position + (isOccurrence ? m_query.size() : 1);
        if (isOccurrence && isWanted(texts, position)) return position;
    }
    return std::string_view::npos;
}

bool TextMatcher::isWhole(std::string_view texts, std::size_t position) const {
    // With case counting, "e" is refused in an "e" followed by a separate accent, as a mark stands
    // right behind the hit. A hit that begins with a mark is let through at the start of a text,
    // where there is no letter before it.
    return (isTextStart(texts, position) || !isMarkAt(texts, position)) &&
           !isMarkAt(texts, position + m_query.size());
}

bool TextMatcher::isWanted(std::string_view texts, std::size_t position) const {
    const bool isAtStart = isTextStart(texts, position);
    const bool isAtEnd = isTextEnd(texts, position + m_query.size());
    switch (m_searchType) {
        case VQTextFinderSearchTypeContains:
            return true;
        case VQTextFinderSearchTypeStartsWith:
            return isAtStart;
        case VQTextFinderSearchTypeEndsWith:
            return isAtEnd;
        case VQTextFinderSearchTypeMatches:
            return isAtStart && isAtEnd;
        default:
            return false;
    }
}

QList<TextRange> TextMatcher::matches(const QString& text) const {
    if (isEmpty() || text.isEmpty()) return {};
    const std::string searched = compared(text);
    std::vector<std::size_t> positions;
    visitMatches(searched, [&](std::size_t position) {
        positions.push_back(position);
        return true;
    });
    if (positions.empty()) return {};
    return originalRanges(text, searched, positions);
}

QList<TextRange> TextMatcher::originalRanges(const QString& text, std::string_view searched,
                                             const std::vector<std::size_t>& positions) const {
    const auto length = m_query.size();
    QList<TextRange> ranges;
    if (isASCIIText(searched) && std::size_t(text.size()) == searched.size()) {
        for (const std::size_t position : positions) ranges.append({qsizetype(position), qsizetype(length)});
        return ranges;
    }

    // Where each letter ends, with its accents, here and there.
    struct Letter {
        std::size_t searchedEnd;
        qsizetype end;
    };
    // The first entry is the end before the first letter, so that each letter has a predecessor.
    // Letters are compared one by one, and their sizes add up to those of the whole text only if
    // nothing melts across two of them.
    std::vector<Letter> letters = {{0, 0}};
    for (qsizetype begin = 0, end; begin < text.size(); begin = end) {
        for (end = begin + 1; end < text.size() && isPartOfLetter(text[end]);) ++end;
        letters.push_back({letters.back().searchedEnd + compared(text.mid(begin, end - begin)).size(), end});
    }
    for (const std::size_t position : positions) {
        // For "Éa" the ends are 0/0, 2/1 and 3/2. A match of "a" at byte 2 starts behind the entry
        // 2/1 and ends at 3/2, which gives location 1 and length 1. A position inside a letter
        // widens to the whole letter.
        const auto afterStart = std::ranges::upper_bound(letters, position, {}, &Letter::searchedEnd);
        const auto last = std::ranges::lower_bound(letters, position + length, {}, &Letter::searchedEnd);
        const qsizetype location = std::prev(afterStart)->end;
        ranges.append({location, last->end - location});
    }
    return ranges;
}

QString TextMatcher::replaced(const QString& text, const QString& replacement) const {
    const QList<TextRange> ranges = matches(text);
    if (ranges.isEmpty()) return text;
    QString result;
    qsizetype done = 0;
    // The ranges rise without overlap and refer to the old text, so the gaps can be copied as they
    // are. Replacing "b" by "xy" in "abcabc" gives "axycaxyc".
    for (const TextRange& range : ranges) {
        result += QStringView(text).mid(done, range.location - done);
        result += replacement;
        done = range.end();
    }
    result += QStringView(text).mid(done);
    return result;
}

} // namespace lorimel
