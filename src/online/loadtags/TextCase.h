#pragma once

#include <string>
#include <string_view>

namespace lorimel {

// By the rules of the user's language:
std::string VQTextLowercase(std::string_view text);
std::string VQTextUppercase(std::string_view text);
std::string VQTextCapitalize(std::string_view text);   // Every Word Like This
std::string VQTextSentenceCase(std::string_view text); // Every sentence like this. And this.

// By the same rules everywhere: the Way Titles Are Written. Names such as "McCartney" and "AC/DC" stay.
std::string VQTextTitleCase(std::string_view text);

} // namespace lorimel
