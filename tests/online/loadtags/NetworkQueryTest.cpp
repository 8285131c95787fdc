/*
 * Feeds tag dictionaries to VQTagLibImportNetworkQueryFromTags and checks the query that comes
 * back. The first test covers the lists of artists, albums and titles, the second the numbers and
 * the flags for wished tags. No network is used, since the query is plain data that is compared in
 * place.
 */
#include "loadtags/NetworkQuery.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using namespace lorimel;

using Names = std::vector<std::string>;

TEST(NetworkQuery, CollectsTheNamesASongMayHave) {
    const struct {
        TagDictionary values;
        Names artists, albums, titles;
    } cases[] = {
        {{}, {}, {}, {}},
        {{{"artist", "The Harbour Band"}, {"albumArtist", "Harbour Band"}, {"album", "Night Tides"}},
         {"The Harbour Band"},
         {"Night Tides"},
         {}},
        {{{"artist", "Queen"},
          {"artist2", "Queen + Paul Rodgers"},
          {"album", "Greatest Hits"},
          {"album2", "Greatest Hits Vol. 2"}},
         {"Queen"},
         {"Greatest Hits"},
         {}},
        {{{"title", "01 - The Harbour Band - Open Water"}, {"artist", "-"}, {"album", " "}},
         {"The Harbour Band"},
         {},
         {"Open Water", "The Harbour Band - Open Water"}},
        {{{"title", "1999"}, {"artist", "Track 07"}}, {}, {}, {}},
        {{{"artist", "!!!"}}, {"!!!"}, {}, {}},
        {{{"title", "Open_Water"}, {"album", "Night_Tides"}}, {}, {"Night Tides"}, {"Open Water"}},
    };
    for (const auto& each : cases) {
        const auto query = VQTagLibImportNetworkQueryFromTags(each.values, {});
        EXPECT_EQ(query.artists, each.artists);
        EXPECT_EQ(query.albums, each.albums);
        // Artists and albums must match exactly, order included, but for titles it is enough that
        // the listed ones are among those found. The next check closes the gap for rows without
        // titles, where a stray one would otherwise pass.
        for (const std::string& title : each.titles) EXPECT_THAT(query.titles, testing::Contains(title));
        EXPECT_EQ(query.titles.empty(), each.titles.empty());
    }
}

TEST(NetworkQuery, ReadsNumbersAndWishes) {
    const auto query = VQTagLibImportNetworkQueryFromTags({{"trackNumber", "03/12"}, {"year", "1987-05-01"}},
                                                          {"genre", "title"});
    // "03/12" gives 3, the part before the slash without its zero, and a full date gives its year.
    EXPECT_EQ(query.trackNumber, 3);
    EXPECT_EQ(query.year, 1987);
    EXPECT_TRUE(query.wantsGenre);
    EXPECT_FALSE(query.wantsYear || query.wantsTags);
    for (const char* text : {"21", "-1", "x", ""})
        EXPECT_EQ(VQTagLibImportNetworkQueryFromTags({{"trackNumber", text}}, {}).trackNumber, 0) << text;
}
