#include "text/WordList.h"

#include <QString>
#include <algorithm>

#include "text/Characters.h"
#include "text/TextEncoding.h"

namespace lorimel {

namespace {

// Words are looked for in names, and no name is longer than that.
constexpr qsizetype longestName = 259;

std::int32_t firstNumber(std::string_view text) {
    return numberAtStart(text.substr(std::min(text.find_first_of("0123456789"), text.size())));
}

} // namespace

VQStringDelimiters::VQStringDelimiters(std::string_view text, std::string_view extra)
    : m_extra(extra),
      m_doubleSlash(text.find("http://") == text.npos && text.find("https://") == text.npos &&
                    text.find("ftp://") == text.npos) {}

std::size_t VQStringDelimiters::operator()(std::string_view rest) const {
    if (rest.starts_with(';')) return 1;
    if (rest.starts_with("\\\\") || (m_doubleSlash && rest.starts_with("//"))) return 2;
    return m_extra.find(rest.front()) == m_extra.npos ? 0 : 1;
}

std::string VQTagValueFirst(std::string_view text) {
    std::string first;
    VQTokenizeT(text, kVQTokenizeSkipEmpty, VQStringDelimiters(text), [&](std::string_view value) {
        if (first.empty()) first = value;
    });
    return first;
}

VQToken::VQToken(std::string_view text) : number(firstNumber(text)), text(text) {}

bool VQTokenList::SplitWords(std::string_view text) {
    clear();
    const QString wide = VQStringUTF8ToUTF16(text).left(longestName);
    const std::u16string_view name(QStringView(wide).utf16(), wide.size());
    const VQCharacterSet alphanumerics(kVQCharacterSetAlphanumerics);
    const VQCharacterSet punctuation(kVQCharacterSetPunctuation);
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
    const auto separatorLength = [](std::string_view rest) { return rest.starts_with(" - ") ? 3U : 0U; };
    VQTokenizeT(std::string_view(spaced), kVQTokenizeSkipGroups | kVQTokenizeSkipEmpty, separatorLength,
                [this](std::string_view part) { emplace_back(part); });
    return size() > 2;
}

} // namespace lorimel
