/*
 * Checks the links to search pages letter by letter. A part that is empty leaves out its
 * parameter, and when nothing is known the link is empty too. Google still gets a link if there is
 * only the extra word.
 */
#include "services/WebSearch.h"

#include <gtest/gtest.h>

using namespace lorimel;

namespace {

TEST(VQWebSearch, LinksHoldWhatIsKnown) {
    const std::string sigurRos = "Sigur Rós", byrjun = "Ágætis byrjun";
    // Texts are percent-encoded as UTF-8. The & in "A&B" must become %26, or it would end the
    // parameter early. Spaces within a phrase become %20, since + stands between the phrases.
    const struct {
        std::string link, expected;
    } cases[] = {
        {VQWebSearchGoogleURL(sigurRos, "", byrjun, "lyrics"),
         "https://www.google.com/search?q=%22Sigur%20R%C3%B3s%22+%22%C3%81g%C3%A6tis%20byrjun%22+lyrics"},
        {VQWebSearchGoogleURL("", "", "", "lyrics"), "https://www.google.com/search?q=lyrics"},
        {VQWebSearchGoogleURL("", "", ""), ""},
        {VQWebSearchLyricsURL("A\"&B", "", "C"), "https://genius.com/search?q=%22A%22%26B%22+%22C%22"},
        {VQWebSearchDiscogsURL("AC/DC", "", "T.N.T."),
         "https://www.discogs.com/search/?artist=AC%2FDC&track=T.N.T."},
        {VQWebSearchISRCArtistURL("", "", "Jóga"),
         "https://isrcsearch.ifpi.org/#!/search?trackTitle=J%C3%B3ga&tab=search&showReleases"},
        {VQWebSearchISRCArtistURL("", "", ""), ""},
        {VQWebSearchISRCCodeURL("GBAYE0601498"),
         "https://isrcsearch.ifpi.org/#!/search?isrcCode=GBAYE0601498&tab=lookup&showReleases=false"},
        {VQWebSearchISRCCodeURL(""), ""},
        {VQMusicBrainzTagLookupURL("Sigur", "A&B", ""),
         "https://musicbrainz.org/taglookup?tag-lookup.artist=Sigur&tag-lookup.release=A%26B"},
        {VQMusicBrainzTagLookupURL("", "", "Jóga"),
         "https://musicbrainz.org/taglookup?tag-lookup.track=J%C3%B3ga"},
        {VQMusicBrainzTagLookupURL("", "", ""), ""},
    };
    for (const auto& [link, expected] : cases) EXPECT_EQ(link, expected);
}

} // namespace
