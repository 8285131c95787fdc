#include "text/TextRepair.h"

#include <algorithm>

#include "text/TextEncoding.h"
#include "text/WordList.h"

namespace lorimel {

namespace {

constexpr qsizetype longestText = 65'534;

// The bytes that were once taken for ISO Latin-1, or for what Windows writes in the west; null when they were
// something else.
QByteArray bytesOf(const QString& text, bool mayBeWindows) {
    constexpr std::u16string_view windowsOnly =
        u"€\x81‚ƒ„…†‡ˆ‰Š‹Œ\x8DŽ\x8F\x90‘’“”•–—˜™š›œ\x9DžŸ"; // from 0x80
    QByteArray bytes;
    bytes.reserve(text.size());
    for (const QChar character : text) {
        const std::size_t place = windowsOnly.find(character.unicode());
        if (character.unicode() < 0x100)
            bytes += char(character.unicode());
        else if (mayBeWindows && place != windowsOnly.npos)
            bytes += char(0x80 + place);
        else
            return {};
    }
    return bytes;
}

} // namespace

QString textReadAgain(const QString& text, const char* encoding) {
    if (text.size() > longestText) return text;
    // Only UTF-8 proves that it was right. For the others more than a dash or an apostrophe has to look
    // wrong.
    const bool mayBeWindows =
        encoding == std::string_view("UTF-8") || std::ranges::any_of(text, [](QChar character) {
            return character >= QChar(0xA0) && character <= QChar(0xFF);
        });
    const QByteArray bytes = bytesOf(text.left(text.indexOf(QChar::Null)), mayBeWindows);
    const std::string repaired =
        decodeText({bytes.data(), std::size_t(bytes.size())}, encoding).value_or(std::string());
    return repaired.empty() ? text : VQStringUTF8ToUTF16(repaired);
}

QString VQNSStringFirstValue(const QString& text) {
    return VQStringUTF8ToUTF16(VQTagValueFirst(VQStringUTF16ToUTF8(text)));
}

} // namespace lorimel
