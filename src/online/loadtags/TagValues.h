#pragma once

#include <map>
#include <string>
#include <string_view>

namespace lorimel {

// Texts by the key names of a record. Every source of tags answers in this form; an empty text is no value.
using TagDictionary = std::map<std::string, std::string, std::less<>>;

// Empty when there is none.
const std::string& valueOf(const TagDictionary& tags, std::string_view key);

// The one way in which the values of two sources meet. Empty ones never count.
enum class Merge { Replace, FillGaps };
void merge(TagDictionary& tags, const TagDictionary& others, Merge how);

} // namespace lorimel
