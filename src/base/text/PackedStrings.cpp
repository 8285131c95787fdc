#include "text/PackedStrings.h"

#include <cstdint>
#include <unordered_set>

#include "text/Buffer.h"
#include "text/Characters.h"
#include "text/Codecs.h"
#include "text/TextEncoding.h"

namespace lorimel {

namespace {

constexpr std::uint32_t tag = 0x45535156;
constexpr std::uint32_t trailers[] = {1, 2, 3}; // added to tag, count and size behind the data
constexpr std::size_t textSize = 260;           // with the zero byte
constexpr std::uint32_t greatestSize = 0xFF'FFFF, greatestCount = 0xFFFF;

void writeWords(VQBuffer& block, std::initializer_list<std::uint32_t> words) {
    for (const std::uint32_t word : words) block.writeUInt32BE(word);
}

} // namespace

std::string VQStringListPack(const std::vector<std::string>& texts, std::size_t maximum) {
    VQBuffer data;
    data.writeString("", true);
    std::unordered_set<std::string> packed = {""};
    for (const std::string& text : texts) {
        if (packed.size() >= maximum) break;
        const auto [added, isNew] = packed.insert(asLowerCase(VQStrCopyUTF8(textBeforeZero(text), textSize)));
        if (isNew) data.writeString(*added, true);
    }

    const std::uint32_t size = data.size(), count = packed.size();
    VQBuffer block;
    writeWords(block, {size, count, tag});
    if (!block.writeCompressed(data)) return {};
    writeWords(block, {tag + trailers[0], count + trailers[1], size + trailers[2]});
    return VQBufferAppendURLEncoded(VQBase64Encode(block.view(), Base64_NoPadding | Base64_NoLineBreaks),
                                    URLEncode_QueryValue);
}

std::optional<std::vector<std::string>> VQStringListUnpack(std::string_view line, StringListFlags flags) {
    std::string base64;
    if (flags == StringList_PlainBase64)
        base64 = VQStrReplaceChar(line, ' ', '+');
    else
        base64 = VQBufferAppendURLDecoded(line, URLDecode_KeepPlus);

    VQBuffer block(VQBase64Decode(base64)), data;
    block.reserveAndSetPosition(0);
    const std::uint32_t size = block.readUInt32BE(), count = block.readUInt32BE();
    if (size == 0 || size > greatestSize || count == 0 || count > greatestCount) return std::nullopt;
    if (block.readUInt32BE() != tag || !block.readCompressed(data) || data.size() != size)
        return std::nullopt;
    for (const std::uint32_t expected : {tag + trailers[0], count + trailers[1], size + trailers[2]})
        if (block.readUInt32BE() != expected) return std::nullopt;

    if (!data.readString().empty()) return std::nullopt;
    std::vector<std::string> texts;
    while (texts.size() + 1 < count) {
        const std::string_view text = data.readString();
        if (text.empty()) return std::nullopt;
        texts.emplace_back(text);
    }
    return texts;
}

} // namespace lorimel
