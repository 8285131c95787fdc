#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace lorimel {

// What stands behind the name of a song or an album, in brackets or behind a dash.

enum RemarkTopics : unsigned {
    OnFile = 1,    // "(Disc 1 of 2)", "[2014, MP3, 320]", ", Disc 2"
    OnEdition = 2, // "(2011 Remaster)", "[Deluxe Edition]"
    OnGuests = 4,  // "(feat. Ann)"
    OnVersion = 8, // "(Live at Wembley)", "- Album Version"
};
// The plain name without those of its last remarks that are on one of the topics.
std::string withoutRemarks(std::string_view name, unsigned topics);

// What tells a version of a song from the others: "live at wembley" for "Song (Live at Wembley)" and "Song -
// Live at Wembley". Empty for the song itself, and for "Song (2009 Remaster)" and "Song (I Can't Wait)".
std::string versionOfTitle(std::string_view title);

// "Live in Bern", "Kitchen Demos", "BBC Sessions"
bool namesVersion(std::string_view album);

// The text without case, typography and underscores.
std::string plainName(std::string_view name);

// Without blanks, brackets and the signs around them.
std::vector<std::string> wordsOf(std::string_view text);

} // namespace lorimel
