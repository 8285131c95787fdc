/*
 * Turns bytes from outside into UTF-8 and converts between UTF-8, UTF-16 and UTF-32. What counts
 * as a well-formed character is decided in characterLength; the valid prefix rests on it, and so
 * do the conversions from UTF-8. UTF-32 passes through QString in both directions. The bytes of a
 * file are tried for a byte-order mark first, then for the pattern of zeros that UTF-16 leaves.
 * Other encodings go through iconv.
 */
#include "text/TextEncoding.h"

#include <iconv.h>

#include <QList>
#include <QtEndian>
#include <algorithm>
#include <cstdint>
#include <cstring>
#include <memory>

namespace lorimel {

namespace {

// How many ASCII bytes the text begins with, eight at a time as far as that goes.
std::size_t asciiPrefixLength(std::string_view text) {
    std::size_t length = 0;
    for (std::uint64_t eight; length + sizeof eight <= text.size(); length += sizeof eight) {
        std::memcpy(&eight, text.data() + length, sizeof eight);
        // One high bit set means a byte above 0x7F somewhere in these eight; the loop below finds
        // which, and also takes the last bytes that fill no block.
        if (eight & 0x8080808080808080U) break;
    }
    while (length < text.size() && static_cast<unsigned char>(text[length]) < 0x80) ++length;
    return length;
}

// The length of the well-formed character the text begins with, 0 when there is none.
std::size_t characterLength(std::string_view text) {
    const auto byte = [&](std::size_t i) { return static_cast<unsigned char>(text[i]); };
    const unsigned first = byte(0);
    if (first < 0x80) return 1;
    // 0x80 to 0xBF only continue a character, 0xC0 and 0xC1 could only begin overlong forms, and
    // from 0xF5 on the value would pass U+10FFFF.
    if (first < 0xC2 || first > 0xF4) return 0;
    const std::size_t length = first < 0xE0 ? 2 : first < 0xF0 ? 3 : 4;
    if (text.size() < length) return 0;

    // Some first bytes narrow the second one: no overlong forms, no surrogates, nothing above U+10FFFF.
    const unsigned lowest = first == 0xE0 ? 0xA0 : first == 0xF0 ? 0x90 : 0x80;
    const unsigned highest = first == 0xED ? 0x9F : first == 0xF4 ? 0x8F : 0xBF;
    if (byte(1) < lowest || byte(1) > highest) return 0;
    for (std::size_t i = 2; i < length; ++i)
        if ((byte(i) & 0xC0) != 0x80) return 0;
    return length;
}

template <typename Unit>
std::basic_string<Unit> units(std::string_view bytes, bool bigEndian) {
    // An odd byte at the end is dropped: five bytes give two units of UTF-16.
    std::basic_string<Unit> text(bytes.size() / sizeof(Unit), Unit());
    if (bigEndian)
        qFromBigEndian<Unit>(bytes.data(), text.size(), text.data());
    else
        qFromLittleEndian<Unit>(bytes.data(), text.size(), text.data());
    return text.substr(0, text.find(Unit()));
}

std::string decodeUTF32(std::string_view bytes, bool bigEndian) {
    return VQStringUTF32ToUTF8(units<char32_t>(bytes, bigEndian));
}

} // namespace

std::string decodeUTF16(std::string_view bytes, bool isBigEndian) {
    const std::u16string text = units<char16_t>(bytes, isBigEndian);
    // Below 0x80 a unit equals its UTF-8 byte, so such text is copied without a conversion.
    const bool isASCII = std::ranges::all_of(text, [](char16_t unit) { return unit < 0x80; });
    return isASCII ? std::string(text.begin(), text.end()) : VQStringUTF16ToUTF8(text);
}

bool isASCIIText(std::string_view text) {
    return asciiPrefixLength(text) == text.size();
}

std::size_t VQUTF8ValidPrefixLength(std::string_view text) {
    std::size_t valid = asciiPrefixLength(text);
    while (valid < text.size()) {
        const std::size_t length = characterLength(text.substr(valid));
        if (length == 0) break;
        valid += length;
    }
    return valid;
}

std::string VQStrCopyUTF8(std::string_view text, std::size_t size) {
    // Without this, size - 1 would wrap round to the largest number and cut nothing.
    if (size == 0) return {};
    const std::string_view room = text.substr(0, size - 1);
    // Asked of the whole text, not of what fits: "é" with size 2 leaves room for its first byte
    // alone, and the answer is empty, not half a character. With size 5, "café" is first cut to
    // "caf\xC3" and then to "caf".
    const bool beginsAsUTF8 = !text.empty() && characterLength(text) > 0;
    return std::string(beginsAsUTF8 ? room.substr(0, VQUTF8ValidPrefixLength(room)) : room);
}

std::string VQStringAssignText(std::string_view text) {
    return VQStrCopyUTF8(text, std::string::npos);
}

std::string_view textBeforeZero(std::string_view bytes) {
    return bytes.substr(0, bytes.find('\0'));
}

QString VQStringUTF8ToUTF16(std::string_view text) {
    // Cut before the conversion, as fromUtf8 would put replacement characters in place of bad
    // bytes.
    return QString::fromUtf8(text.data(), qsizetype(VQUTF8ValidPrefixLength(text)));
}

std::string VQStringUTF16ToUTF8(QStringView text) {
    return text.toUtf8().toStdString();
}

std::u32string VQStringUTF8ToUTF32(std::string_view text) {
    const QList<uint> characters = VQStringUTF8ToUTF16(text).toUcs4();
    return {characters.begin(), characters.end()};
}

std::string VQStringUTF32ToUTF8(std::u32string_view text) {
    return VQStringUTF16ToUTF8(QString::fromUcs4(text.data(), qsizetype(text.size())));
}

std::optional<std::string> VQTextDecodeBOM(std::string_view bytes) {
    using namespace std::string_view_literals;
    // The mark of UTF-32 begins like that of UTF-16 and therefore goes first.
    if (bytes.starts_with("\0\0\xFE\xFF"sv)) return decodeUTF32(bytes.substr(4), true);
    if (bytes.starts_with("\xFF\xFE\0\0"sv)) return decodeUTF32(bytes.substr(4), false);
    if (bytes.starts_with("\xFE\xFF"sv)) return decodeUTF16(bytes.substr(2), true);
    if (bytes.starts_with("\xFF\xFE"sv)) return decodeUTF16(bytes.substr(2), false);
    // A single bad byte, such as in an old file name, must not cost the rest of the text.
    if (bytes.starts_with("\xEF\xBB\xBF"sv)) return std::string(textBeforeZero(bytes.substr(3)));
    return std::nullopt;
}

std::string textOfFile(std::string bytes) {
    if (auto marked = VQTextDecodeBOM(bytes)) return std::move(*marked);
    // Half of the bytes of every Latin letter and of every line break are zero, always the same half.
    constexpr int fewest = 2;
    int zeros[2] = {};
    // Counts the zeros at even and at odd offsets: 00 41 00 42 gives 2 and 0, so big-endian; 41 00
    // 42 00 gives 0 and 2, so little-endian.
    for (std::size_t i = 0; i < bytes.size(); ++i) zeros[i % 2] += bytes[i] == 0;
    const auto [first, second] = zeros;
    // Zeros at both kinds of offset or at neither do not point to UTF-16, and a single zero is too
    // little to go by.
    if ((first == 0) == (second == 0) || first + second < fewest) return bytes;
    return decodeUTF16(bytes, first > 0);
}

std::optional<std::string> decodeText(std::string_view bytes, const char* encoding) {
    const std::unique_ptr<void, int (*)(iconv_t)> converter(iconv_open("UTF-8", encoding), iconv_close);
    if (converter.get() == iconv_t(-1)) return std::nullopt;

    constexpr std::size_t mostBytesPerByte = 4;
    std::string given(bytes), text(bytes.size() * mostBytesPerByte, '\0');
    char *in = given.data(), *out = text.data();
    std::size_t inLeft = given.size(), outLeft = text.size();
    constexpr auto failed = std::size_t(-1);
    // Moves the pointers and counts on, so that the second call writes behind this one's output.
    // It fails on invalid input, on input that breaks off inside a character, and when the output
    // needs more than four times the size of the input.
    if (iconv(converter.get(), &in, &inLeft, &out, &outLeft) == failed) return std::nullopt;
    // Some encodings hold a character back, in case a mark follows.
    if (iconv(converter.get(), nullptr, nullptr, &out, &outLeft) == failed) return std::nullopt;
    // Cuts off the room not used: "é€" in CP1252 is 2 bytes and gets room for 8; 5 are written and
    // 3 go.
    text.resize(text.size() - outLeft);
    return text;
}

std::string readableText(std::string_view text) {
    if (VQUTF8ValidPrefixLength(text) == text.size()) return std::string(text);
    // CP1252 has no character for some bytes, such as 0x81, and then gives nothing. ISO-8859-1 has
    // one for every byte and therefore comes last.
    for (const char* encoding : {"CP1252", "ISO-8859-1"})
        if (auto decoded = decodeText(text, encoding)) return std::move(*decoded);
    return std::string(text);
}

} // namespace lorimel
