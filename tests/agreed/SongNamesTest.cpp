/*
 * Checks how file names, folder names and credits are turned into artist, title, year and track
 * number, with plain text going in and tag pairs or numbers coming out.
 */
#include "agreed/SongNames.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using namespace lorimel;
using testing::ElementsAre, testing::Pair;

TEST(SongNames, LoseTheSignsAroundThem) {
    // Trimming may leave nothing at all, but a single letter keeps its dash: "A -" stays whole
    // while "AB -" becomes "AB".
    for (const auto& [text, trimmed] :
         {std::pair{"-- Title (.)", "Title"}, {"---", ""}, {"A -", "A -"}, {"AB -", "AB"}})
        EXPECT_EQ(VQTextTrimSeparators(text), trimmed);
}

TEST(SongNames, TheFirstTwoArtistsOfACreditAreNamed) {
    MusicBrainzArtists artists(4);
    // This entry does not count towards the two, so the names come from indexes 1 and 2 and Cy is
    // left out.
    artists[0].set("Various Artists", "89ad4ac3-39f7-470e-963a-56509c546377");
    artists[1].set("Ann", "a");
    artists[2].set("Bea", "b");
    artists[3].set("Cy", "c");
    EXPECT_EQ(VQMusicBrainzJoinCreditNames(artists), "Ann, Bea");
}

TEST(SongNames, TellArtistAndTitle) {
    EXPECT_THAT(VQTagLibImportTagListFromName("Nova Lights - Blue Hours"),
                ElementsAre(Pair("TITLE", "Blue Hours"), Pair("ARTIST", "Nova Lights"),
                            Pair("ALBUMARTIST", "Nova Lights")));
    EXPECT_THAT(VQTagLibImportTagListFromName("01 Intro"), ElementsAre(Pair("TITLE", "Intro")));
    // These bytes are not valid UTF-8, and the expected text is their reading in Latin-1.
    EXPECT_THAT(VQTagLibImportTagListFromName("\xC9t\xE9"), ElementsAre(Pair("TITLE", "Été")))
        << "from an old playlist";
    EXPECT_THAT(VQTagLibImportTagListFromName(""), ElementsAre());
}

TEST(SongNames, TellYearAndTrack) {
    EXPECT_EQ(VQTagLibImportYearFromNames({.file = "07 Intro", .folders = {"Night Drive (1998)"}}), 1998);
    EXPECT_EQ(VQTagLibImportNumberFromPart("07 Intro", "Night Drive"), 7);
    // The 182 hangs on a word and is no track number, so the result is 0.
    EXPECT_EQ(VQTagLibImportNumberFromPart("Blank-182 - Intro", "Night Drive"), 0);
}
