/*
 * Converts bytes to Base64, percent escapes and MD5 digests, and the first two back again.
 * QByteArray does the Base64 work and VQMD5 the digest, while the URL encoder and decoder each
 * walk the bytes once. Their flags decide which printable characters are escaped, and how the
 * decoder treats plus signs and control characters. None of the functions reports an error: an
 * escape that is malformed is copied as it stands.
 */
#include "text/Codecs.h"

#include <QByteArray>
#include <algorithm>

#include "text/Characters.h"
#include "text/Md5.h"

namespace lorimel {

namespace {

// The array borrows the bytes, so it must not outlive them; both callers use it within a single
// expression.
QByteArray withoutCopy(std::string_view bytes) {
    return QByteArray::fromRawData(bytes.data(), qsizetype(bytes.size()));
}

// The break goes in front of each line but the first, so 76 characters stay one line, 77 become
// two, and no break ends the text.
std::string inLines(std::string_view text, std::size_t lineLength) {
    std::string lines;
    for (std::size_t start = 0; start < text.size(); start += lineLength) {
        if (start > 0) lines += "\r\n";
        lines += text.substr(start, lineLength);
    }
    return lines;
}

// -1 when it is none.
constexpr int hexDigit(char character) {
    const char lower = VQCharToLower(character);
    if (lower >= '0' && lower <= '9') return lower - '0';
    if (lower >= 'a' && lower <= 'f') return lower - 'a' + 10;
    return -1;
}

constexpr std::string_view escapedCharacters(URLEncodeFlags flags) {
    switch (flags) {
        case URLEncode_QueryValue:
            return "[]<> /%+=#?&'\"";
        case URLEncode_PlaylistLocation:
            return "[]<> '\"";
        case URLEncode_FileURL:
            return "[]<>#?&%'\"";
    }
    return {};
}

} // namespace

std::string VQBase64Encode(std::string_view bytes, unsigned flags) {
    constexpr std::size_t lineLength = 76;
    const auto padding =
        flags & Base64_NoPadding ? QByteArray::OmitTrailingEquals : QByteArray::KeepTrailingEquals;
    const std::string text = withoutCopy(bytes).toBase64(padding).toStdString();
    return flags & Base64_NoLineBreaks ? text : inLines(text, lineLength);
}

std::string VQBase64Decode(std::string_view text) {
    return QByteArray::fromBase64(withoutCopy(text)).toStdString();
}

std::string VQBufferAppendURLEncoded(std::string_view text, URLEncodeFlags flags) {
    constexpr char digits[] = "0123456789ABCDEF";
    const std::string_view escaped = escapedCharacters(flags);
    std::string encoded;
    encoded.reserve(text.size() + text.size() / 4);
    for (const unsigned char byte : text) {
        // "%" is not in the playlist set, so "%20" passes through unchanged there, while a query
        // value turns it into "%2520".
        if (byte >= 0x20 && byte < 0x7F && escaped.find(char(byte)) == escaped.npos)
            encoded += char(byte);
        else
            encoded.append({'%', digits[byte >> 4], digits[byte & 15]});
    }
    return encoded;
}

std::string VQBufferAppendURLDecoded(std::string_view text, URLDecodeFlags flags) {
    // For a path only "%00" becomes a space; otherwise everything below 0x20 does.
    const int lowest = flags == URLDecode_Path ? 1 : ' ';
    std::string decoded;
    decoded.reserve(text.size());
    for (std::size_t i = 0; i < text.size(); ++i) {
        // Both digits must exist before they are read, so "%4" at the end of the text is copied
        // literally.
        const int high = text[i] == '%' && i + 2 < text.size() ? hexDigit(text[i + 1]) : -1;
        const int low = high >= 0 ? hexDigit(text[i + 2]) : -1;
        if (low >= 0) {
            // "%41" gives 4 << 4 | 1 = 65, an "A". The comparison uses the int, as a char from
            // 0x80 up may be negative.
            const int byte = high << 4 | low;
            decoded += byte < lowest ? ' ' : char(byte);
            i += 2;
        } else {
            decoded += text[i] == '+' && flags == URLDecode_PlusIsSpace ? ' ' : text[i];
        }
    }
    return decoded;
}

std::string VQMD5HexDigest(std::string_view bytes) {
    VQMD5 digest;
    digest.update(bytes);
    return digest.finalHex();
}

// Trimming comes after decoding, so blanks that were written as "%20" go as well.
std::string VQStringAssignURLDecoded(std::string_view text) {
    return std::string(trimBlanks(VQBufferAppendURLDecoded(text, URLDecode_KeepPlus)));
}

} // namespace lorimel
