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

// The number in a file's name, or else in its folder's, that is most likely the track's; 0 when there is
// none.
int VQTagLibImportNumberFromPart(std::string_view fileName, std::string_view folderName);

// 2 for a song in "CD2" or "Album (Disc 2)"; 0 when the folder tells none.
int discNumberOfPath(std::string_view path);

} // namespace lorimel
