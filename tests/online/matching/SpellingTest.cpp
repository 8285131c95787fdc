
#include <gtest/gtest.h>

#include "matching/SongVersion.h"
#include "matching/Spelling.h"

using namespace lorimel;

TEST(Spelling, TellsHowWellTheNameOfAnAlbumFits) {
    const struct {
        const char *known, *own;
        Fit fit;
    } cases[] = {
        {"Hits of the Summer 6", "hits_of_the_summer_6", Fit::Same},
        {"Hits of the Summer 6", "Hits of the Summer 0", Fit::Contrary},
        {"Hits of the Summer 6", "Hits of tue Summer 6", Fit::Alike},
        {"Hits of the Summer 6", "Hits of the Summer", Fit::Contrary},
        {"Night Train 7: Original Soundtrack", "Night Train 7: Original Soundt", Fit::Alike},
        {"Abbey Road (2009 Remaster)", "Abbey Road", Fit::Same},
        {"Abbey Road", "Abbey Road [Disc 2]", Fit::Same},
        {"Hits (Vol. 2)", "Hits (Vol. 3)", Fit::Contrary},
        {"Led Zeppelin II", "Led Zeppelin IV", Fit::Contrary},
        {"Now, Volume 1", "Now, Volume 01", Fit::Alike},
        {"Ágætis byrjun", "Agætis byrjun", Fit::Same},
        {"Love", "Live", Fit::Contrary},
        {"Heart...", "Heat", Fit::Alike},
        {"青い月", "白い月", Fit::Contrary},
        {"", "", Fit::Silent},
    };
    for (const auto& each : cases)
        EXPECT_EQ(fitOfAlbums(each.own, each.known), each.fit) << each.known << " | " << each.own;
}

TEST(SongVersion, StandsInBracketsOrBehindADash) {
    const struct {
        const char *title, *version;
    } cases[] = {
        {"Song (Live at Wembley)", "live at wembley"},
        {"Song - Live at Wembley", "live at wembley"},
        {"Song (feat. Ann) [Tim's Remix]", "tim's remix"},
        {"Oasis - Live Forever", ""},
        {"Live and Let Die", ""},
        {"Song (2009 Remaster)", ""},
        {"Song (Album Version)", ""},
        {"Song (I Can't Wait)", ""},
    };
    for (const auto& each : cases) EXPECT_EQ(versionOfTitle(each.title), each.version) << each.title;
}
