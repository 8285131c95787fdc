#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "tags/TagKeys.h"

namespace lorimel {

// Values inside the one text that stands for a field.

// Splits at ";", at two backslashes, at two slashes when the text holds no web address, and at the extra
// characters. Empty values are left out.
std::vector<std::string> VQStringTokenize(std::string_view text, std::string_view extraDelimiters = {});

// Joins what is not empty.
std::string VQStringListJoin(const std::vector<std::string>& values, std::string_view separator = "; ");

// A number and its total.
struct IntPair {
    int number = 0, total = 0;
    bool operator==(const IntPair&) const = default;
};
// The first two numbers in the text.
IntPair VQIntPairParse(std::string_view text);
// "3", "3/12", "0/12" or nothing.
std::string VQIntPairFormat(IntPair pair);

// The number at the start of the text, with its sign; 0 when there is none.
std::int64_t parseInt(std::string_view text);
// Empty for 0 and below.
std::string VQIntFormat(std::int64_t number);

// With a decimal point in every language of the user. At most two decimals, and empty for 0.
double parseDouble(std::string_view text);
std::string VQDoubleFormat(double number);

// Bytes of a tag that do not name their encoding, or call it Latin-1: UTF-8 when they can be, since many
// programs write that into every field, and Latin-1 otherwise. They end with the first zero byte.
std::string decodeTagText(std::string_view bytes);

// The text in Latin-1; nothing when it has other characters.
std::optional<std::string> tagTextToLatin1(std::string_view text);

// The form in which the value of a key is stored: "007" is no track number, "7" is. What cannot be stored
// becomes empty.
std::string VQTagValueNormalize(const std::string& value, VQTagKey key);

// Ratings on a scale from 0 to `scale`, and 0 to 5 stars.
int VQRatingToStars(int rating, int scale);
int VQRatingFromStars(int stars, int scale);

} // namespace lorimel
