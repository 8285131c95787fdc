/*
 * Splits names into words or into parts at dashes, and judges short texts and years. Both
 * splitters clear the list, then give VQTokenizeT a function that tells how long the separator at
 * the start of the remaining text is, where 0 means none. What they return is a verdict on the
 * result; the tokens stay in the list either way.
 */
#include "agreed/Words.h"

#include <QString>
#include <algorithm>

#include "text/Characters.h"
#include "text/Dates.h"
#include "text/TextEncoding.h"

namespace lorimel {

bool VQTokenList::SplitWords(std::string_view text) {
    constexpr qsizetype longestName = 259;
    clear();
    const QString wide = VQStringUTF8ToUTF16(text).left(longestName);
    // A view into `wide`, which therefore has to live until the tokenizing is over.
    const std::u16string_view name(QStringView(wide).utf16(), wide.size());
    const VQCharacterSet alphanumerics(kVQCharacterSetAlphanumerics);
    const VQCharacterSet punctuation(kVQCharacterSetPunctuation);
    // Takes a whole run of separating characters at once: three blanks give 3, a letter gives 0.
    const auto separatorLength = [&](std::u16string_view rest) {
        std::size_t length = 0;
        while (length < rest.size() && !alphanumerics.Contains(rest[length]) &&
               !punctuation.Contains(rest[length]))
            ++length;
        return length;
    };
    VQTokenizeT(name, kVQTokenizeSkipEmpty, separatorLength,
                [this](std::u16string_view word) { emplace_back(VQStringUTF16ToUTF8(word)); });
    return !empty();
}

bool VQTokenList::SplitDashParts(std::string_view text) {
    clear();
    const std::string spaced = VQStrReplaceChar(text, '_', ' ');
    // The blanks belong to the separator: "A_-_B" becomes "A - B" and is cut, "A-B" stays whole.
    const auto separatorLength = [](std::string_view rest) { return rest.starts_with(" - ") ? 3U : 0U; };
    VQTokenizeT(std::string_view(spaced), kVQTokenizeSkipGroups | kVQTokenizeSkipEmpty, separatorLength,
                [this](std::string_view part) { emplace_back(part); });
    return size() > 2;
}

bool VQTextIsDigitsOrPunctuation(std::string_view text) {
    // The first check lets spaces pass anywhere, the second forbids them inside the trimmed text:
    // " 12 " can pass, "1 2" cannot.
    const QString trimmed = QString::fromUtf8(text.data(), qsizetype(text.size())).trimmed();
    return VQTextIsDigitsSpacesOrPunctuation(text) &&
           std::ranges::none_of(trimmed, [](QChar character) { return character.isSpace(); });
}

bool VQYearIsImplausible(int value) {
    // False is no proof of a plausible year: 0, negative numbers and 9999 upwards give false too.
    return value > 0 && value < 9999 && !VQYearIsPlausible(value);
}

} // namespace lorimel
