#pragma once

#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "loadtags/PathParts.h"
#include "services/MusicBrainzElements.h"

namespace lorimel {

// Names of songs and of those who made them.

// Takes "-=,.()/%" and spaces off both ends.
std::string VQTextTrimSeparators(std::string_view text);

// What a name such as "Artist - Title" tells, as pairs of "TITLE", "ALBUM", "ARTIST", "ALBUMARTIST" and
// "YEAR" with their values.
std::vector<std::pair<std::string, std::string>> VQTagLibImportTagListFromName(std::string_view name);

// The year and the track number that the names of a song and its folders tell; 0 when there is none.
int VQTagLibImportYearFromNames(const PathNames& names);
int VQTagLibImportNumberFromPart(const std::string& fileName, const std::string& folderName);

// The first two artists of a credit: "Ann, Bea".
std::string VQMusicBrainzJoinCreditNames(const MusicBrainzArtists& artists);

} // namespace lorimel
