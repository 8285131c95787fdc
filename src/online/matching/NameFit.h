#pragma once

#include <string>
#include <string_view>

namespace lorimel {

// "Hits 2" and "Hits 3", "Part II" and "Part IV", "Hits 2" and "Hits".
bool haveOtherNumbers(std::string_view a, std::string_view b);

// As misspelt names do.
bool differInFewLetters(std::string_view a, std::string_view b);

// The text without case, typography and underscores.
std::string plainName(std::string_view name);

} // namespace lorimel
