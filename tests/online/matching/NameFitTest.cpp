/*
 * Checks two judgements on names: nameFit grades how well a wanted name agrees with a known one,
 * and versionOfTitle picks the version, such as a live recording or remix, out of a title. Both
 * run through tables, and a failed row prints its texts.
 */
#include "matching/NameFit.h"

#include <gtest/gtest.h>

#include "matching/SongVersion.h"

using namespace lorimel;

TEST(NameFit, TellsHowWellANameFits) {
    // Numbers weigh more than letters: 6 against 0 is Other, though a single character differs,
    // while the slip "tue" for "the" is still Alike. A remark like "[Disc 2]" is ignored, but
    // differing volume numbers count even in brackets. Two empty names are Other, not equal.
    const struct {
        const char *known, *wanted;
        NameFit fit;
    } cases[] = {
        {"Hits of the Summer 6", "hits_of_the_summer_6", NameFit::Very},
        {"Hits of the Summer 6", "Hits of the Summer 0", NameFit::Other},
        {"Hits of the Summer 6", "Hits of tue Summer 6", NameFit::Alike},
        {"Hits of the Summer 6", "Hits of the Summer", NameFit::Other},
        {"Night Train 7: Original Soundtrack", "Night Train 7: Original Soundt", NameFit::Alike},
        {"Abbey Road (2009 Remaster)", "Abbey Road", NameFit::Same},
        {"Abbey Road", "Abbey Road [Disc 2]", NameFit::Same},
        {"Hits (Vol. 2)", "Hits (Vol. 3)", NameFit::Other},
        {"Led Zeppelin II", "Led Zeppelin IV", NameFit::Other},
        {"Now, Volume 1", "Now, Volume 01", NameFit::Alike},
        {"Ágætis byrjun", "Agætis byrjun", NameFit::Same},
        {"Love", "Live", NameFit::Other},
        {"Heart...", "Heat", NameFit::Alike},
        {"Machine (I Can't Wait)", "Mchine", NameFit::Alike},
        {"青い月", "白い月", NameFit::Other},
        {"", "", NameFit::Other},
    };
    for (const auto& each : cases)
        EXPECT_EQ(nameFit(each.known, each.wanted), each.fit) << each.known << " | " << each.wanted;
}

TEST(SongVersion, StandsInBracketsOrBehindADash) {
    // The version comes back in lower case without its brackets, and empty if there is none.
    // "Oasis - Live Forever" shows that "Live" behind a dash is not enough.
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
