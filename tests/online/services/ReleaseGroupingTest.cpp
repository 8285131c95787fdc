/*
 * Builds albums from short edition descriptions, has sortReleases fold and order them, and checks
 * what is left. The helper sorts the album in place and hands back its releases. Each entry that
 * remains stands for one group and keeps the group's editions in its alternatives, so the tests
 * can look at the values chosen as well as at what was folded.
 */
#include "services/ReleaseGrouping.h"

#include <gtest/gtest.h>

using namespace lorimel;

namespace {

// Editions that set nothing but an id agree in group, name, year and track count, and so fold into
// one. Designated initializers must follow the order of the fields, so moving a field here breaks
// the tests below.
struct Edition {
    const char *id, *status = "Official", *primaryType = "Album", *secondaryType = "";
    int year = 1994, trackCount = 12;
    const char *label = "", *catalogNumber = "", *asin = "", *barcode = "";
    const char* releaseGroupId = "group";
    const char* name = "Night Tides";
};

std::vector<VQTagLibNetworkAlbumRelease> grouped(const std::vector<Edition>& editions) {
    VQTagLibNetworkAlbum album;
    for (const Edition& each : editions) {
        VQTagLibNetworkAlbumRelease& release = album.releases.emplace_back();
        release.set(each.name, each.id);
        release.status = each.status;
        release.primaryType = each.primaryType;
        release.secondaryType = each.secondaryType;
        release.year = each.year;
        release.trackCount = each.trackCount;
        release.label = each.label;
        release.catalogNumber = each.catalogNumber;
        release.asin = each.asin;
        release.barcode = each.barcode;
        release.releaseGroupId = each.releaseGroupId;
    }
    sortReleases(album);
    return album.releases;
}

} // namespace

TEST(ReleaseGrouping, FoldsTheEditionsOfOneAlbum) {
    const auto albums = grouped({{.id = "1", .year = 1994, .trackCount = 12},
                                 {.id = "2", .year = 1992, .trackCount = 12},
                                 {.id = "3", .status = "official", .year = 0, .trackCount = 11},
                                 {.id = "4", .year = 2001, .trackCount = 15},
                                 {.id = "5", .status = "Promotion", .year = 1991}});
    // Editions 1 to 4 become one entry, as Official and official are the same status. The
    // promotion stays apart although its group id is the same.
    ASSERT_EQ(albums.size(), 2);
    EXPECT_EQ(albums[0].id, "2");
    EXPECT_EQ(albums[0].status, "Official");
    EXPECT_EQ(albums[0].year, 1992);
    EXPECT_EQ(albums[0].trackCount, 12);
    // Four editions give four alternatives: the one that lends the entry its id is among them.
    ASSERT_EQ(albums[0].alternatives.size(), 4);
    EXPECT_EQ(albums[0].alternatives.back().id, "3") << "those without a year last";
    // Its year 1991 is earlier than 1992, yet it comes second: the status outweighs the year.
    EXPECT_EQ(albums[1].status, "Promotion");
}

TEST(ReleaseGrouping, ChoosesWhatMostEditionsAgreeOn) {
    const struct {
        std::vector<Edition> editions;
        // Two of four editions with 10 tracks do not settle the count, and 12 is expected. Three
        // of four do, and it stays 10.
        int trackCount;
        // Live wins with one of two editions but not with one of four. One EP against one Single
        // gives Single, and against one Album gives Album.
        const char *primaryType, *secondaryType;
    } cases[] = {
        {{{.id = "1", .trackCount = 10},
          {.id = "2", .trackCount = 10},
          {.id = "3", .year = 1995, .trackCount = 11},
          {.id = "4", .year = 1996, .trackCount = 12}},
         12,
         "Album",
         ""},
        {{{.id = "1", .trackCount = 10},
          {.id = "2", .trackCount = 10},
          {.id = "3", .trackCount = 10},
          {.id = "4", .trackCount = 12}},
         10,
         "Album",
         ""},
        {{{.id = "1", .secondaryType = "live"}, {.id = "2"}}, 12, "Album", "Live"},
        {{{.id = "1", .secondaryType = "live"}, {.id = "2"}, {.id = "3"}, {.id = "4"}}, 12, "Album", ""},
        {{{.id = "1", .secondaryType = "CompilationVA"},
          {.id = "2", .secondaryType = "CompilationVA"},
          {.id = "3", .secondaryType = "compilation"}},
         12,
         "Album",
         "Compilation"},
        {{{.id = "1", .primaryType = "EP"}, {.id = "2", .primaryType = "Single"}}, 12, "Single", ""},
        {{{.id = "1", .primaryType = "EP"}, {.id = "2", .primaryType = "Album"}}, 12, "Album", ""},
    };
    for (const auto& each : cases) {
        const auto albums = grouped(each.editions);
        ASSERT_EQ(albums.size(), 1);
        EXPECT_EQ(albums[0].trackCount, each.trackCount);
        EXPECT_EQ(albums[0].primaryType, each.primaryType);
        EXPECT_EQ(albums[0].secondaryType, each.secondaryType);
    }
}

TEST(ReleaseGrouping, TakesLabelAndNumbersOfTheBestDescribedEdition) {
    const auto albums = grouped({{.id = "1", .label = "Other", .catalogNumber = "O 1", .asin = "B01"},
                                 {.id = "2", .label = "Main", .catalogNumber = "M 1", .barcode = "401"},
                                 {.id = "3", .label = "Main", .catalogNumber = "M 2", .barcode = "402"},
                                 {.id = "4", .label = "Nobody"}});
    ASSERT_EQ(albums.size(), 1);
    EXPECT_EQ(albums[0].label, "Main");
    // Number and barcode both come from edition 2. M 1 beside 402 would describe an edition that
    // nobody listed.
    EXPECT_EQ(albums[0].catalogNumber, "M 1");
    EXPECT_EQ(albums[0].barcode, "401");
    EXPECT_EQ(albums[0].asin, "B01") << "what it does not tell comes from the others";
}

TEST(ReleaseGrouping, WithoutAGroupTheNameTells) {
    // A group id of "-" or an empty one counts as none, so editions 1 and 3 meet by their name,
    // whatever its case. Edition 4 has no tracks and makes no third album.
    const auto albums = grouped({{.id = "1", .releaseGroupId = "-", .name = "Night Tides"},
                                 {.id = "2", .releaseGroupId = "-", .name = "Ebb"},
                                 {.id = "3", .releaseGroupId = "", .name = "night tides"},
                                 {.id = "4", .trackCount = 0, .releaseGroupId = "unheard"}});
    ASSERT_EQ(albums.size(), 2);
    EXPECT_EQ(albums[0].name, "Ebb");
    EXPECT_EQ(albums[1].alternatives.size(), 2);
}
