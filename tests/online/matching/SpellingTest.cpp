
/*
 * Checks how the spelling a user has is judged against a known one, for albums, plain names and
 * credits, with a Fit as the result. It also covers names that programs fill in when they have
 * none, and the version named in a title. The comparisons forgive case, accents and small slips,
 * but not a different number or guest.
 */
#include <gtest/gtest.h>

#include "matching/Remarks.h"
#include "matching/Spelling.h"

using namespace lorimel;

TEST(Spelling, TellsHowWellTheNameOfAnAlbumFits) {
    // Silent is separate from Contrary: two empty names give no evidence, whereas "Love" and
    // "Live" speak against each other. A leading zero, as in "Volume 01", lowers the result to
    // Alike, and a missing number makes it Contrary.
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
    // The table lists the known name first, but the function takes the user's own name first. Both
    // are text, so the compiler would not notice a swap.
    for (const auto& each : cases)
        EXPECT_EQ(fitOfAlbumNames(each.own, each.known), each.fit) << each.known << " | " << each.own;
}

TEST(Spelling, IsTheSameWithoutCaseAndSpecialLetters) {
    // Only the first row spells out std::pair: the loop deduces its element type from it, and the
    // other braces convert to that type. The rows include letters that turn into two, such as ß to
    // SS and œ to oe, and the Greek final ς, which has to equal Σ.
    for (const auto& [name, typed] : {std::pair{"Straße nach Süden", "STRASSE NACH SUDEN"},
                                      {"Cœur de loup", "Coeur de Loup"},
                                      {"Νίκος", "ΝΙΚΟΣ"},
                                      {"Blæst på Søen", "Blaest pa Soen"},
                                      {"Łukasz", "LUKASZ"},
                                      {"Işıl İz", "ISIL IZ"},
                                      {"Đêm Đông", "Dem Dong"},
                                      {"Ёлка", "ЕЛКА"}})
        EXPECT_EQ(fitOfNames(typed, name), Fit::Same) << name;
    // Four of the five characters agree, which would pass for a slip in a long Latin word.
    EXPECT_EQ(fitOfNames("赤いガラス", "遠いガラス"), Fit::Contrary) << "each letter is a word";
}

TEST(Spelling, TellsHowWellCreditsFit) {
    // Order and separator don't matter, so "Ann; Ben" equals "Ben & Ann". A guest named on one
    // side alone gives Alike, but two different guests, or the guest without the main artist, are
    // Contrary.
    const struct {
        const char *own, *known;
        Fit fit;
    } cases[] = {{"Ann; Ben", "Ben & Ann", Fit::Same},
                 {"Moss & Mortar", "Moss & Mortar feat. Ina", Fit::Alike},
                 {"Ann feat. Ben", "Ann feat. Cleo", Fit::Contrary},
                 {"Ben", "Ann feat. Ben", Fit::Contrary}};
    for (const auto& each : cases) EXPECT_EQ(fitOfCredits(each.own, each.known), each.fit) << each.own;
}

TEST(Spelling, KnowsWhatProgramsWriteForWantOfAName) {
    // The whole name has to fit the pattern: "Track 07" stands for no name, but "Tracks of My
    // Years" does not, and "Pista" without a number is a name.
    for (const char* name :
         {"", "-", "Track 07", "Titel 2", "UNKNOWN", "<Unknown>", "Unbekannter Interpret", "Artiste inconnu",
          "Album desconocido", "Дорожка 3", "不明なアーティスト", "Unknown Album (12/3/2004 9:11:00 PM)"})
        EXPECT_TRUE(standsForNoName(name)) << name;
    // "7" and "X" count as real names here, whereas VQStringIsPlaceholderName rejects "12" and
    // "A", so the two tests can't replace each other.
    for (const char* name : {"7", "X", "Pista", "The Unknown", "Unknown Pleasures", "Tracks of My Years"})
        EXPECT_FALSE(standsForNoName(name)) << name;
}

TEST(SongVersion, StandsInBracketsOrBehindADash) {
    // Remarks on a remaster or the album version yield no version, and neither does a bracket that
    // belongs to the title, such as "(I Can't Wait)".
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
