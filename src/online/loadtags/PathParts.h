#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace lorimel {

// The pieces from which the tags of a path are guessed.

// In UTF-8, whatever the name was written in, and with the quotes and dashes of the keyboard.
std::string readableName(std::string_view name);

struct PathNames {
    std::string file;           // without extensions
    std::string folder, parent; // the nearest folders with a name that may be an artist or album
};
PathNames namesOfPath(std::string_view path);

// Exactly `count` fields of a name such as "Artist - Album - 2001", without those that are no names: numbers,
// years, dates, "LP" and "EP". The last field takes what is too much; missing ones are empty.
std::vector<std::string> VQTextSplitFields(std::string_view text, std::size_t count);

// The first year in the names of the folder, its parent and the file; 0 when there is none.
int VQTagLibImportYearFromNames(const PathNames& names);

// The number in front of a file's name: 7 for "07 - Title" and "2-07 Title", where 2 is the disc. The name
// begins behind `length`.
struct FrontNumber {
    std::size_t length = 0;
    int disc = 0, track = 0;
};
FrontNumber frontNumberOf(std::string_view name);

// The number in a file's name, or else in its folder's, that is most likely the track's; 0 when there is
// none.
int VQTagLibImportNumberFromPart(std::string_view fileName, std::string_view folderName);

// 2 for a song in "CD2" or "Album (Disc 2)", and for "2-07 Title"; 0 when none is told.
int discNumberOfPath(std::string_view path);

} // namespace lorimel
