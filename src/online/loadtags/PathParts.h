#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace lorimel {

// The pieces from which the tags of a path are guessed.

// In UTF-8, whatever the name was written in, and with the quotes and dashes of the keyboard.
std::string readableName(std::string_view name);

struct PathNames {
    std::string file = {};                 // without extensions
    std::string folder = {}, parent = {};  // the nearest folders with a name that may be an artist or album
    std::vector<std::string> folders = {}; // all of the collection, the nearest first
};
PathNames namesOfPath(std::string_view path);

// "Music", "Volume 2", "1999": names by which few artists and albums go.
bool isNameWithoutMusic(std::string_view folder);

// Exactly `count` fields of a name such as "Artist - Album - 2001", without those that are no names: numbers,
// years, dates, "LP" and "EP". The last field takes what is too much; missing ones are empty.
std::vector<std::string> VQTextSplitFields(std::string_view text, std::size_t count);

} // namespace lorimel
