#pragma once

#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "services/MusicBrainzElements.h"

namespace lorimel {

// Names of songs and of those who made them.

// Takes "-=,.()/%" and spaces off both ends.
std::string VQTextTrimSeparators(std::string_view text);

// What a name such as "Artist - Title" tells, as pairs of "TITLE", "ALBUM", "ARTIST", "ALBUMARTIST" and
// "YEAR" with their values.
std::vector<std::pair<std::string, std::string>> VQTagLibImportTagListFromName(std::string_view name);

// The first two artists of a credit: "Ann, Bea".
std::string VQMusicBrainzJoinCreditNames(const MusicBrainzArtists& artists);

} // namespace lorimel
