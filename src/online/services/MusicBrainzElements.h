#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "services/LookupRecords.h"
#include "text/JsonXml.h"

namespace lorimel {

// The elements that the replies of MusicBrainz are made of. An element may be null.

using MusicBrainzArtists = std::vector<VQTagLibNetworkAlbum>;

// Nothing without an id and a name.
std::optional<VQTagLibNetworkAlbum> VQMusicBrainzParseArtist(const tinyxml2::XMLElement* element);

// The artists that the element is credited to.
MusicBrainzArtists VQMusicBrainzParseArtistCredit(const tinyxml2::XMLElement* element);

// Whatever the name: there are artists called "!!!" and "LP".
bool isSomebody(const VQTagLibNetworkAlbum& creditedArtist);

// Adds a name to "Ann, Bea", unless it is there or stands for nobody.
bool VQMusicBrainzAppendName(std::string& text, std::string_view name);
// Whom the element is credited to, as it is printed: "Ann feat. Bea". Empty when that is nobody.
std::string creditText(const tinyxml2::XMLElement* element);

std::vector<std::string> VQMusicBrainzParseTagList(const tinyxml2::XMLElement* element,
                                                   std::string_view listName = "tag-list",
                                                   std::string_view itemName = "tag");

// Who made a recording, and the works that were recorded.
struct MusicBrainzRelations {
    std::string performer, composer, lyricist;
};
MusicBrainzRelations VQMusicBrainzParseRelationList(const tinyxml2::XMLElement* element);

struct MusicBrainzRelease {
    VQTagLibNetworkRelease release; // without tracks; called as its album is
    std::string printedName;
    MusicBrainzArtists artists;
};
MusicBrainzRelease VQMusicBrainzParseRelease(const tinyxml2::XMLElement* element);

} // namespace lorimel
