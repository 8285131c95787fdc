#pragma once

#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "loadtags/NameCleanup.h"
#include "loadtags/TagValues.h"

enum VQTagLibImportPathFlags : unsigned {
    kVQTagLibImportPathTexts = 0x1,   // titles, artists, albums and the candidates
    kVQTagLibImportPathNumbers = 0x2, // year and track number
    kVQTagLibImportPathAll = 0xFF,
    kVQTagLibImportPathCapitalize = 0x100,
    kVQTagLibImportPathSingleName = 0x200, // the text is one name, not a path
};

// What the names on a file's path tell: always "title", "artist", "artist2", "artist3", "album", "album2",
// "albumArtist", "year" and "trackNumber"; besides, the pieces of the path for the user to pick from, under
// "file0" to "file18" and "folder0" to "folder15".
VQTagDictionary VQTagLibImportTagsFromPath(std::string_view path, unsigned flags = kVQTagLibImportPathAll);

// The same for one descriptive text such as "Artist - Title".
VQTagDictionary VQTagLibImportTagsFromName(std::string_view name, unsigned flags = kVQTagLibImportPathAll);

// The same as pairs of "TITLE", "ALBUM", "ARTIST", "ALBUMARTIST" and "YEAR" with their values.
std::vector<std::pair<std::string, std::string>> VQTagLibImportTagListFromName(std::string_view name);
