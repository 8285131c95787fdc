#pragma once

#include <string_view>

#include "loadtags/NameCleanup.h"
#include "loadtags/TagValues.h"

namespace lorimel {

enum PathFlags : unsigned {
    ImportPathTexts = 0x1,   // titles, artists, albums and the candidates
    ImportPathNumbers = 0x2, // year and track number
    ImportPathAll = 0xFF,
    ImportPathCapitalize = 0x100,
    ImportPathSingleName = 0x200, // the text is one name, not a path
};

// What the names on a file's path tell: always "title", "artist", "artist2", "artist3", "album", "album2",
// "albumArtist", "year" and "trackNumber"; besides, the pieces of the path for the user to pick from, under
// "file0" to "file18" and "folder0" to "folder15".
TagDictionary VQTagLibImportTagsFromPath(std::string_view path, unsigned flags = ImportPathAll);

// The same for one descriptive text such as "Artist - Title".
TagDictionary VQTagLibImportTagsFromName(std::string_view name, unsigned flags = ImportPathAll);

} // namespace lorimel
