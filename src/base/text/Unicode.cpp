/*
 * Changes the case of whole texts, folds away accents and width, and normalises typography. The
 * UTF-8 functions for lower case, folding and normalising have a short way for pure ASCII and
 * otherwise go through QString by way of changed(). Folding looks up each UTF-16 unit in a table
 * made at first use, and falls back to foldCharacterByCharacter for the whole text as soon as one
 * unit depends on its neighbours. The table is itself filled with that slower function, so both
 * ways follow the same rules.
 */
#include "text/Unicode.h"

#include <QList>
#include <algorithm>
#include <array>

#include "text/Characters.h"
#include "text/TextEncoding.h"

namespace lorimel {

namespace {

template <typename Change>
std::string changed(std::string_view text, Change change) {
    const QString wide = VQStringUTF8ToUTF16(text);
    // The conversion ends at the first bad byte. When nothing comes before that, the bytes are
    // returned unchanged instead of being lost.
    return wide.isEmpty() ? std::string(text) : VQStringUTF16ToUTF8(change(wide));
}

// Folding

bool losesMarks(char32_t letter) {
    const QChar::Script script = QChar::script(letter);
    return script == QChar::Script_Latin || script == QChar::Script_Greek || script == QChar::Script_Cyrillic;
}

bool isWidthVariant(QChar character) {
    const QChar::Decomposition tag = character.decompositionTag();
    return tag == QChar::Wide || tag == QChar::Narrow;
}

QString foldCharacterByCharacter(const QString& text) {
    QString plain;
    for (const QChar character : text) {
        if (isWidthVariant(character))
            plain += character.decomposition();
        else
            plain += character;
    }
    QString folded;
    // Tells whether the last character that was not a mark loses its marks; marks before any such
    // character stay.
    bool dropMarks = false;
    // Form D splits letters from their marks: "é" becomes "e" and U+0301, and the mark is dropped.
    // "が" becomes "か" and U+3099, which stays because the script is Hiragana, and form C joins the
    // two again.
    for (const QChar character : plain.normalized(QString::NormalizationForm_D)) {
        const bool mark = character.category() == QChar::Mark_NonSpacing;
        if (!mark) dropMarks = losesMarks(character.unicode());
        if (!mark || !dropMarks) folded += character;
    }
    return folded.normalized(QString::NormalizationForm_C);
}

// What a character folds to whatever stands beside it; 0 when that depends on its neighbours.
char16_t foldAlone(char16_t unit) {
    const QChar character(unit);
    const bool hangulPart = unit >= 0x1100 && unit < 0x1200;
    // Half of a surrogate pair means nothing alone, a mark belongs to the letter before it, and
    // the Hangul parts can join into a syllable in form C.
    if (character.isSurrogate() || character.isMark() || hangulPart) return 0;
    if (character.decompositionTag() == QChar::NoDecomposition) return unit;
    const QString folded = foldCharacterByCharacter(character);
    // The table has room for one unit, so a longer result is left to the slow way as well.
    return folded.size() == 1 && !folded[0].isMark() ? folded[0].unicode() : 0;
}

using FoldTable = std::array<char16_t, 0x10000>;

const FoldTable& foldTable() {
    // Made once, by the first caller, and never freed, so the reference stays valid until the
    // program ends. It takes 65,536 entries of two bytes, 128 KiB.
    static const FoldTable& table = *[] {
        auto* made = new FoldTable;
        for (std::size_t unit = 0; unit < made->size(); ++unit) (*made)[unit] = foldAlone(char16_t(unit));
        return made;
    }();
    return table;
}

// Normalising

struct Replacement {
    char16_t from;
    char to;
};
constexpr Replacement replacements[] = {
    {0x0060, '\''}, {0x00AB, '"'}, {0x00B4, '\''}, {0x00BB, '"'},  {0x2010, '-'},  {0x2011, '-'},
    {0x2012, '-'},  {0x2013, '-'}, {0x2014, '-'},  {0x2015, '-'},  {0x2018, '\''}, {0x2019, '\''},
    {0x201B, '\''}, {0x201C, '"'}, {0x201D, '"'},  {0x201F, '"'},  {0x2022, '-'},  {0x2023, '-'},
    {0x2032, '\''}, {0x2033, '"'}, {0x2034, '"'},  {0x2035, '\''}, {0x2036, '"'},  {0x2037, '"'},
    {0x204F, ';'},  {0x2057, '"'}, {0x301C, '~'},
};
// The binary search in replaced() needs this order; a new row must go in its place.
static_assert(std::ranges::is_sorted(replacements, {}, &Replacement::from));

QChar replaced(QChar character) {
    const auto* row = std::ranges::lower_bound(replacements, character.unicode(), {}, &Replacement::from);
    return row != std::end(replacements) && row->from == character ? QLatin1Char(row->to) : character;
}

} // namespace

std::string VQStringUnicodeLowercase(std::string_view text) {
    if (isASCIIText(text)) return asLowerCase(text);
    return changed(text, [](const QString& wide) { return wide.toLower(); });
}

std::string VQStringUnicodeFold(std::string_view text) {
    if (isASCIIText(text)) return std::string(text);
    return changed(text, [](const QString& wide) { return VQStringUnicodeFold(wide); });
}

QString VQStringUnicodeFold(const QString& text) {
    const FoldTable& table = foldTable();
    const auto changes = [&](QChar character) { return table[character.unicode()] != character; };
    const auto first = std::find_if(text.begin(), text.end(), changes);
    // Nothing to fold: the text is returned without being copied or detached.
    if (first == text.end()) return text;

    QString folded = text;
    // The units before the first change map to themselves and can be skipped.
    for (QChar* character = folded.data() + (first - text.begin()); character != folded.end(); ++character) {
        const char16_t alone = table[character->unicode()];
        // Starts again from the untouched text, not from the half-folded copy. "é" as one unit is
        // found in the table, but "e" followed by U+0301 comes here.
        if (alone == 0) return foldCharacterByCharacter(text);
        *character = alone;
    }
    return folded;
}

std::string VQStringUnicodeNormalize(std::string_view text) {
    // Of the characters in the replacement table only the backtick is ASCII, and form KC leaves
    // ASCII as it is.
    if (isASCIIText(text)) return VQStrReplaceChar(text, '`', '\'');
    return changed(text, VQNSStringNormalize);
}

QString VQNSStringNormalize(const QString& text) {
    QString plain = text;
    // Must come before form KC, which would turn U+2033 into two single primes and U+00B4 into a
    // space with a combining accent.
    std::transform(plain.begin(), plain.end(), plain.begin(), replaced);
    return plain.normalized(QString::NormalizationForm_KC);
}

char32_t VQCharToUpperUnicode(char32_t character) {
    // The upper-case form may be longer: "ß" becomes "SS", of which "S" is returned.
    const QList<uint> upper = QString::fromUcs4(&character, 1).toUpper().toUcs4();
    return upper.isEmpty() ? character : upper.first();
}

std::string VQStringCapitalizeWords(std::string_view text) {
    const VQCharacterSet alphanumerics(kVQCharacterSetAlphanumerics);
    std::u32string characters = VQStringUTF8ToUTF32(text);
    bool inWord = false;
    for (char32_t& c : characters) {
        const bool isWord = alphanumerics.Contains(c);
        // Only a word character that follows none is changed, so capitals further inside a word
        // stay.
        if (isWord && !inWord) c = VQCharToUpperUnicode(c);
        inWord = isWord;
    }
    return VQStringUTF32ToUTF8(characters);
}

} // namespace lorimel
