#include "text/TextRepair.h"

#include <algorithm>

#include "text/TextEncoding.h"
#include "text/WordList.h"

namespace lorimel {

namespace {

constexpr qsizetype longestText = 65'534;

struct Encoding {
    std::int32_t ns, cf; // 0: has no number of that kind
    const char* name;    // as iconv knows it
};
constexpr Encoding encodings[] = {
    {1, 0x0600, "ASCII"},       {3, 0x0920, "EUC-JP"},       {4, 0x08000100, "UTF-8"},
    {5, 0x0201, "ISO-8859-1"},  {8, 0x0A01, "SHIFT_JIS"},    {9, 0x0202, "ISO-8859-2"},
    {11, 0x0502, "CP1251"},     {12, 0x0500, "CP1252"},      {13, 0x0503, "CP1253"},
    {14, 0x0504, "CP1254"},     {15, 0x0501, "CP1250"},      {21, 0x0820, "ISO-2022-JP"},
    {30, 0, "MACINTOSH"},       {0, 0x0007, "MAC-CYRILLIC"}, {0, 0x001D, "MAC-CENTRALEUROPE"},
    {0, 0x0203, "ISO-8859-3"},  {0, 0x0204, "ISO-8859-4"},   {0, 0x0205, "ISO-8859-5"},
    {0, 0x0206, "ISO-8859-6"},  {0, 0x0207, "ISO-8859-7"},   {0, 0x0208, "ISO-8859-8"},
    {0, 0x0209, "ISO-8859-9"},  {0, 0x020A, "ISO-8859-10"},  {0, 0x020B, "ISO-8859-11"},
    {0, 0x020D, "ISO-8859-13"}, {0, 0x020E, "ISO-8859-14"},  {0, 0x020F, "ISO-8859-15"},
    {0, 0x0210, "ISO-8859-16"}, {0, 0x0400, "CP437"},        {0, 0x0410, "CP850"},
    {0, 0x0412, "CP852"},       {0, 0x0413, "CP855"},        {0, 0x041B, "CP866"},
    {0, 0x041D, "CP874"},       {0, 0x0420, "CP932"},        {0, 0x0421, "GBK"},
    {0, 0x0422, "CP949"},       {0, 0x0423, "BIG5"},         {0, 0x0505, "CP1255"},
    {0, 0x0506, "CP1256"},      {0, 0x0507, "CP1257"},       {0, 0x0508, "CP1258"},
    {0, 0x0631, "GBK"},         {0, 0x0632, "GB18030"},      {0, 0x0930, "EUC-CN"},
    {0, 0x0931, "EUC-TW"},      {0, 0x0940, "EUC-KR"},       {0, 0x0A02, "KOI8-R"},
    {0, 0x0A03, "BIG5"},        {0, 0x0A08, "KOI8-U"},
};

const char* encodingName(std::int64_t encoding) {
    const auto number = std::int32_t(encoding);
    const auto* row = std::find_if(std::begin(encodings), std::end(encodings), [&](const Encoding& row) {
        return number > 0 ? row.ns == number : number < 0 && row.cf == -std::int64_t(number);
    });
    return row == std::end(encodings) ? nullptr : row->name;
}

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

QString VQStringEncodingRoundTrip(const QString& text, std::int64_t encoding) {
    const char* name = encodingName(encoding);
    if (!name || text.size() > longestText) return text;
    // Only UTF-8 proves that it was right. For the others more than a dash or an apostrophe has to look
    // wrong.
    const bool mayBeWindows =
        name == std::string_view("UTF-8") || std::ranges::any_of(text, [](QChar character) {
            return character >= QChar(0xA0) && character <= QChar(0xFF);
        });
    const QByteArray bytes = bytesOf(text.left(text.indexOf(QChar::Null)), mayBeWindows);
    const std::string repaired =
        decodeText({bytes.data(), std::size_t(bytes.size())}, name).value_or(std::string());
    return repaired.empty() ? text : VQStringUTF8ToUTF16(repaired);
}

QString VQNSStringFirstValue(const QString& text) {
    return VQStringUTF8ToUTF16(VQTagValueFirst(VQStringUTF16ToUTF8(text)));
}

} // namespace lorimel
