#pragma once

#include <string>
#include <string_view>

namespace lorimel {

// Links to searches in the browser. Texts may be empty; without any there is no link, and the answer is
// empty.

// The names are searched for as they stand, the word anywhere on the page.
std::string VQWebSearchGoogleURL(std::string_view artist, std::string_view album, std::string_view title,
                                 std::string_view word = {});
std::string VQWebSearchLyricsURL(std::string_view artist, std::string_view album, std::string_view title,
                                 std::string_view word = {});

std::string VQWebSearchDiscogsURL(std::string_view artist, std::string_view album, std::string_view title);

// The database of recording codes, by names and by the code itself.
std::string VQWebSearchISRCArtistURL(std::string_view artist, std::string_view album, std::string_view title);
std::string VQWebSearchISRCCodeURL(std::string_view code);

// The page that finds the release or the recording that a file's tags mean.
std::string VQMusicBrainzTagLookupURL(std::string_view artist, std::string_view release,
                                      std::string_view track);

} // namespace lorimel
