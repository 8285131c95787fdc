/*
 * Translates encoding names to signed numbers and back by searching one table from the top. The
 * sign tells which column a number belongs to: positive ones are compared with ns, negative ones
 * with the negated cf.
 */
#include "text/EncodingNumbers.h"

#include <algorithm>
#include <string_view>

namespace lorimel {

namespace {

// When a row has both numbers, the name gives ns, but either leads back to the name: "CP1251"
// becomes 11, and both 11 and -0x0502 are read as "CP1251".
struct Encoding {
    std::int32_t ns, cf;   // 0: has no number of that kind
    std::string_view name; // as iconv knows it
};
// The order of rows matters for names that occur twice: "GBK" gives -0x0421 and "BIG5" gives
// -0x0A03, while the numbers of their later rows are still understood.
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
    {0, 0x0422, "CP949"},       {0, 0x0505, "CP1255"},       {0, 0x0506, "CP1256"},
    {0, 0x0507, "CP1257"},      {0, 0x0508, "CP1258"},       {0, 0x0631, "GBK"},
    {0, 0x0632, "GB18030"},     {0, 0x0930, "EUC-CN"},       {0, 0x0931, "EUC-TW"},
    {0, 0x0940, "EUC-KR"},      {0, 0x0A02, "KOI8-R"},       {0, 0x0A03, "BIG5"},
    {0, 0x0423, "BIG5"},        {0, 0x0A08, "KOI8-U"},
};

} // namespace

std::int32_t numberOfEncoding(const char* name) {
    // The comparison is exact, so "utf-8" gives 0. The name must not be null.
    const auto* row = std::ranges::find(encodings, std::string_view(name), &Encoding::name);
    return row == std::end(encodings) ? 0 : row->ns ? row->ns : -row->cf;
}

const char* encodingOfNumber(std::int32_t number) {
    const auto* row = std::ranges::find_if(encodings, [&](const Encoding& row) {
        // 0 must match nothing, or it would find the first row that lacks a number.
        return number > 0 ? row.ns == number : number < 0 && -row.cf == number;
    });
    return row == std::end(encodings) ? nullptr : row->name.data();
}

} // namespace lorimel
