#pragma once

#include <string>
#include <string_view>

#include "services/MusicBrainzElements.h"

namespace lorimel {

// Names of songs and of those who made them.

// Takes "-=,.()/%" and spaces off both ends.
std::string VQTextTrimSeparators(std::string_view text);

// The first two artists of a credit: "Ann, Bea".
std::string VQMusicBrainzJoinCreditNames(const MusicBrainzArtists& artists);

} // namespace lorimel
