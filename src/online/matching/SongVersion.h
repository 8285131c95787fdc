#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace lorimel {

// Without blanks, brackets and the signs around them.
std::vector<std::string> wordsOf(std::string_view text);

// What tells a version of a song from the others: "live at wembley" for "Song (Live at Wembley)" and "Song -
// Live at Wembley". Empty for the song itself, and for "Song (2009 Remaster)" and "Song (I Can't Wait)".
std::string versionOfTitle(std::string_view title);

// "Live in Bern", "Kitchen Demos", "BBC Sessions"
bool namesVersion(std::string_view album);

} // namespace lorimel
