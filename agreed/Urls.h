#pragma once

#include <string>
#include <string_view>

#include "text/Characters.h"

namespace lorimel {

constexpr bool VQCharIsNotDigit(char character) {
    return !isDigitByte(character);
}

std::string VQURLFullFileName(std::string_view text); // with its extension

// "name.com" of "music.name.com", or the whole of it when the third level is kept.
std::string VQURLHostShortName(std::string_view host, bool keepThirdLevel);
std::string VQURLMakeFileName(std::string_view url, bool keepThirdLevel);

} // namespace lorimel
