#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

// Values inside the one text that stands for a field.

// Splits at ";", at two backslashes, at two slashes when the text holds no web address, and at the extra
// characters. Empty values are left out.
std::vector<std::string> VQStringTokenize(std::string_view text, std::string_view extraDelimiters = {});

// Joins what is not empty with "; ".
std::string VQStringListJoin(const std::vector<std::string>& values);

// A number and its total.
struct VQIntPair {
    int number = 0, total = 0;
    bool operator==(const VQIntPair&) const = default;
};
// The first two numbers in the text.
VQIntPair VQIntPairParse(std::string_view text);
// "3", "3/12", "0/12" or nothing.
std::string VQIntPairFormat(VQIntPair pair);

// The number at the start of the text, with its sign; 0 when there is none.
std::int64_t VQIntParse(std::string_view text);
// Empty for 0 and below.
std::string VQIntFormat(std::int64_t number);

// With a decimal point in every language of the user. At most two decimals, and empty for 0.
double VQDoubleParse(std::string_view text);
std::string VQDoubleFormat(double number);
