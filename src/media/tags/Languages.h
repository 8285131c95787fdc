#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace lorimel {

// "English" for "eng"; empty for a code that is unknown or of another kind.
std::string VQLanguageNameFromCode(std::string_view code);

// "eng" for "English", "en", "Engl" and "English (UK)"; empty when nothing fits.
std::string VQLanguageCodeFromText(std::string_view text);

// The languages to offer, in alphabetical order.
std::vector<std::string> VQLanguageNameList();

} // namespace lorimel
