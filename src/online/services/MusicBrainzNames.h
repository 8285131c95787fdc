#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "services/MusicBrainzElements.h"

namespace lorimel {

// Names of artists and songs on their way into a search and out of it.

// What is searched for: without remarks in brackets, and without the number at the end of a title.
std::string VQMusicBrainzQueryName(std::string_view name, bool isArtist);

// As words in a search: nothing in the text has a meaning of its own there.
std::string musicBrainzQueryText(std::string_view text);

// "Song" for "Song (Live) [Remix]"; nothing when the title has no brackets or only these.
std::optional<std::string> VQMusicBrainzTitleWithoutBrackets(std::string_view title);

// By the name, the sort name or an alias; `matchFlags` are those of VQStringMatchFuzzy.
bool isCalled(const VQTagLibNetworkAlbum& artist, std::string_view name, unsigned matchFlags);

// The artist that the wanted name and id mean; both may be empty. Null when it is none of them.
const VQTagLibNetworkAlbum* VQMusicBrainzCreditArtist(const MusicBrainzArtists& artists,
                                                      std::string_view wantedName, std::string_view wantedId);

} // namespace lorimel
