/*
 * Packs a list of texts into one line that fits in a URL query, and unpacks it. Inside the Base64
 * stand size, count and tag, then the compressed data, then the three again in reverse order with
 * small additions. The data is a run of texts that each end in a zero byte, led by an empty one
 * that is counted too. Unpacking returns nothing as soon as one of these values disagrees.
 */
#include "text/PackedStrings.h"

#include <algorithm>
#include <unordered_set>

#include "text/Characters.h"
#include "text/Codecs.h"
#include "text/CompressedBlock.h"
#include "text/TextEncoding.h"

namespace lorimel {

namespace {

constexpr quint32 tag = 0x45535156;
constexpr quint32 trailers[] = {1, 2, 3}; // added to tag, count and size behind the data
constexpr std::size_t textSize = 260;     // with the zero byte
constexpr quint32 greatestSize = 0xFF'FFFF, greatestCount = 0xFFFF;

// The text up to its zero byte, or all that is left.
std::string_view takeText(std::string_view& data) {
    const std::string_view text = data.substr(0, data.find('\0'));
    // The last text may lack its zero byte; the minimum keeps the step inside the data.
    data.remove_prefix(std::min(text.size() + 1, data.size()));
    return text;
}

} // namespace

std::string VQStringListPack(const std::vector<std::string>& texts, std::size_t maximum) {
    // The zero byte is the empty first text, and the set holds it as well. Empty texts are
    // therefore never added, and a maximum of 3 leaves room for two texts.
    QByteArray data(1, '\0');
    std::unordered_set<std::string> packed = {""};
    for (const std::string& text : texts) {
        if (packed.size() >= maximum) break;
        // Duplicates are judged after shortening and lowering the case, so "Rock" and "rock" are
        // packed once.
        const auto [added, isNew] = packed.insert(asLowerCase(VQStrCopyUTF8(textBeforeZero(text), textSize)));
        if (isNew) data.append(added->c_str(), qsizetype(added->size()) + 1);
    }

    const quint32 size = quint32(data.size()), count = quint32(packed.size());
    QByteArray block;
    QDataStream stream(&block, QIODevice::WriteOnly);
    stream << size << count << tag;
    if (!writeCompressed(stream, data)) return {};
    // For "rock" alone the size is 6 and the count 2, so tag + 1, 4 and 9 follow the data.
    stream << tag + trailers[0] << count + trailers[1] << size + trailers[2];
    return VQBufferAppendURLEncoded(
        VQBase64Encode(block.toStdString(), Base64_NoPadding | Base64_NoLineBreaks), URLEncode_QueryValue);
}

std::optional<std::vector<std::string>> VQStringListUnpack(std::string_view line, StringListFlags flags) {
    // A plus sign is a Base64 character: here it is restored where it became a space, and
    // otherwise kept while escapes are decoded.
    const std::string base64 = flags == StringList_PlainBase64
                                   ? VQStrReplaceChar(line, ' ', '+')
                                   : VQBufferAppendURLDecoded(line, URLDecode_KeepPlus);
    QDataStream stream(QByteArray::fromStdString(VQBase64Decode(base64)));
    quint32 size = 0, count = 0, foundTag = 0;
    stream >> size >> count >> foundTag;
    // Values missing from a short stream read as 0 and are refused here.
    if (size == 0 || size > greatestSize || count == 0 || count > greatestCount || foundTag != tag)
        return std::nullopt;
    const std::optional<QByteArray> data = readCompressed(stream);
    // The view below spans size bytes, so the data must have exactly that many.
    if (!data || data->size() != qsizetype(size)) return std::nullopt;
    for (const quint32 expected : {tag + trailers[0], count + trailers[1], size + trailers[2]}) {
        quint32 found = 0;
        stream >> found;
        if (found != expected) return std::nullopt;
    }

    std::string_view rest(data->constData(), size);
    if (!takeText(rest).empty()) return std::nullopt;
    std::vector<std::string> texts;
    // The count includes the empty first text. Running out of data early yields an empty text,
    // which is refused.
    while (texts.size() + 1 < count) {
        const std::string_view text = takeText(rest);
        if (text.empty()) return std::nullopt;
        texts.emplace_back(text);
    }
    return texts;
}

} // namespace lorimel
