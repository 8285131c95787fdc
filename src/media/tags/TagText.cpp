/*
 * Converts between the texts in which tag values travel and numbers, pairs, lists, star ratings
 * and encodings. The number parsers do not report failure: what they cannot read becomes 0, and
 * the number formatters turn 0 into an empty text, which means no value. VQTagValueNormalize joins
 * the two, so a numeric field without a usable number ends up empty.
 */
#include "tags/TagText.h"

#include <algorithm>
#include <charconv>
#include <cmath>

#include "tags/TagDates.h"
#include "text/Characters.h"
#include "text/TextEncoding.h"
#include "text/WordList.h"

namespace lorimel {

namespace {

// Numbers may have blanks in front, and a plus sign.
std::string_view numberStart(std::string_view text) {
    while (!text.empty() && static_cast<unsigned char>(text.front()) <= 32) text.remove_prefix(1);
    // std::from_chars takes no plus sign, so "+5" loses it here. "+-5" keeps it and so reads as 0
    // instead of -5.
    if (text.size() > 1 && text.front() == '+' && text[1] != '-') text.remove_prefix(1);
    return text;
}

// Takes the next run of digits off the text. 0 when there is none, or when it is too large.
int takeNumber(std::string_view& text) {
    const char* end = text.data() + text.size();
    const char* digits = std::find_if(text.data(), end, isDigitByte);
    int number = 0;
    // When the number is too large, std::from_chars leaves the 0 in place but still moves past its
    // digits, so the next call starts behind them. "3/12" gives 3 and leaves "/12".
    const char* rest = std::from_chars(digits, end, number).ptr;
    text = {rest, std::size_t(end - rest)};
    return number;
}

std::string normalizeYear(const std::string& text) {
    const std::int64_t year = parseInt(text);
    // Of digits run together the last four count: "31122024" becomes "2024". "1999-05-01" reads as
    // 1999 and is kept whole by the next line.
    if (year > 9999) return VQIntFormat(year % 10000);
    return year > 0 ? text : std::string();
}

} // namespace

std::vector<std::string> VQStringTokenize(std::string_view text, std::string_view extraDelimiters) {
    std::vector<std::string> values;
    VQTokenizeT(text, kVQTokenizeSkipEmpty, VQStringDelimiters(text, extraDelimiters),
                [&](std::string_view value) { values.emplace_back(value); });
    return values;
}

std::string VQStringListJoin(const std::vector<std::string>& values, std::string_view separator) {
    std::string text;
    for (const std::string& value : values) {
        if (value.empty()) continue;
        if (!text.empty()) text += separator;
        text += value;
    }
    return text;
}

IntPair VQIntPairParse(std::string_view text) {
    IntPair pair;
    pair.number = takeNumber(text);
    pair.total = takeNumber(text);
    return pair;
}

std::string VQIntPairFormat(IntPair pair) {
    const int number = std::max(pair.number, 0), total = std::max(pair.total, 0);
    // A total without a number keeps a 0 in front, as in "0/12"; 3 without a total is "3".
    return total == 0 ? VQIntFormat(number) : std::to_string(number) + '/' + std::to_string(total);
}

std::int64_t parseInt(std::string_view text) {
    text = numberStart(text);
    std::int64_t number = 0;
    std::from_chars(text.data(), text.data() + text.size(), number);
    return number;
}

std::string VQIntFormat(std::int64_t number) {
    return number > 0 ? std::to_string(number) : std::string();
}

double parseDouble(std::string_view text) {
    text = numberStart(text);
    double number = 0;
    std::from_chars(text.data(), text.data() + text.size(), number);
    // std::from_chars also accepts "inf" and "nan".
    return std::isfinite(number) ? number : 0;
}

std::string VQDoubleFormat(double number) {
    // Written this way round, the test turns away NaN too.
    if (!(number > 0)) return {};
    char buffer[400]; // the largest number has 309 digits
    std::string text(buffer,
                     std::to_chars(buffer, std::end(buffer), number, std::chars_format::fixed, 2).ptr);
    // 128.50 becomes "128.5", and 100.00 becomes "100.", whose point goes next; the point shields
    // the zeros before it. 0.001 was rounded to "0.00" and ends up empty.
    text.erase(text.find_last_not_of('0') + 1);
    if (text.back() == '.') text.pop_back();
    return text == "0" ? std::string() : text;
}

std::string decodeTagText(std::string_view bytes) {
    bytes = textBeforeZero(bytes);
    // Bytes that are valid UTF-8 as a whole are taken as such, anything else as Latin-1, where
    // each byte is one character.
    if (VQUTF8ValidPrefixLength(bytes) == bytes.size()) return std::string(bytes);
    return QString::fromLatin1(bytes.data(), qsizetype(bytes.size())).toStdString();
}

std::optional<std::string> tagTextToLatin1(std::string_view text) {
    const QString wide = VQStringUTF8ToUTF16(text);
    if (std::any_of(wide.begin(), wide.end(), [](QChar c) { return c.unicode() > 0xFF; })) return {};
    return wide.toLatin1().toStdString();
}

std::string VQTagValueNormalize(const std::string& value, VQTagKey key) {
    if (trimBlanks(value).empty()) return {};
    switch (key) {
        case VQTagKey_Year:
            return normalizeYear(value);
        case VQTagKey_Track:
        case VQTagKey_Disc:
        case VQTagKey_MovementNumber:
            return VQIntPairFormat(VQIntPairParse(value));
        case VQTagKey_Tempo:
            return VQDoubleFormat(parseDouble(value));
        case VQTagKey_Rating:
        case VQTagKey_PlayCounter:
            return VQIntFormat(parseInt(value));
        case VQTagKey_IsCompilation:
        case VQTagKey_IsPodcast:
        case VQTagKey_IsClassical:
            return parseInt(value) != 0 ? "1" : "";
        case VQTagKey_ReleaseDate:
            return VQDateNormalize(value);
        case VQTagKey_Advisory:
            return VQIntFormat(std::min<std::int64_t>(parseInt(value), 2));
        default:
            return value;
    }
}

// Rounds down: at scale 255 a star is worth 51, so 196 gives 3. The scale must be above 0. What
// VQRatingFromStars makes of 3 stars, 153, comes back as 3.
int VQRatingToStars(int rating, int scale) {
    return std::clamp(int(rating / (float(scale) / 5)), 0, 5);
}

int VQRatingFromStars(int stars, int scale) {
    return std::clamp(stars, 0, 5) * scale / 5;
}

} // namespace lorimel
