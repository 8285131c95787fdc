#pragma once

#include <map>
#include <string>
#include <string_view>

// Texts by the key names of a record. Every source of tags answers in this form; an empty text is no value.
using VQTagDictionary = std::map<std::string, std::string, std::less<>>;

namespace lorimel {

// Empty when there is none.
const std::string& valueOf(const VQTagDictionary& tags, std::string_view key);

// The one way in which the values of two sources meet. Empty ones never count.
enum class Merge { Replace, FillGaps };
void merge(VQTagDictionary& tags, const VQTagDictionary& others, Merge how);

} // namespace lorimel
