/*
 * Checks the steps that turn a path into names: namesOfPath picks the file, folder and parent that
 * say something, VQTextSplitFields cuts a name at its dashes, and the cleanup functions take off
 * remarks and years. Each is tried by itself on plain text, so no file has to exist.
 */
#include "loadtags/PathParts.h"

#include <gmock/gmock.h>

#include "loadtags/NameCleanup.h"

using namespace lorimel;

using testing::ElementsAre;

TEST(PathParts, ChoosesNames) {
    const auto names = [](const char* path) {
        const PathNames all = namesOfPath(path);
        return std::vector{all.file, all.folder, all.parent};
    };
    // A file called only CD1 says nothing, so the names above it move down by one. In the next row
    // nothing better is left, and CD1 stays.
    EXPECT_THAT(names("/x/Band/Live Set/CD1.mp3"), ElementsAre("Live Set", "Band", "x"));
    EXPECT_THAT(names("/Music/CD1.mp3"), ElementsAre("CD1", "", ""));
    EXPECT_THAT(names("/Band/disc 10/2001/Song.mp3.flac"), ElementsAre("Song", "Band", ""));
    EXPECT_THAT(names("/10cc/12a/Song"), ElementsAre("Song", "10cc", ""));
    // Five digits are no year and "Bonus" is more than a disc number, so both folders count as
    // names.
    EXPECT_THAT(names("/20011/Disc 1 - Bonus/Vol. 2"), ElementsAre("Vol. 2", "Disc 1 - Bonus", "20011"));
}

TEST(PathParts, SplitsFields) {
    EXPECT_THAT(VQTextSplitFields("Artist - Album - 2001", 2), ElementsAre("Artist", "Album"));
    // Fields beyond the limit are joined to the last one with a space. Years, dates, tracks and
    // "LP" fall away before that, and missing fields come back empty.
    EXPECT_THAT(VQTextSplitFields("Artist - Album - Extra - More", 3),
                ElementsAre("Artist", "Album", "Extra More"));
    EXPECT_THAT(VQTextSplitFields("Artist - LP - 07 - 01.02.2003 - Album", 2),
                ElementsAre("Artist", "Album"));
    EXPECT_THAT(VQTextSplitFields("Artist - 000 - x", 2), ElementsAre("Artist", "000"));
    // A dash inside closed brackets does not split. If the bracket is never closed, it does, and
    // the year is then dropped as a field of its own.
    EXPECT_THAT(VQTextSplitFields("Band (Live - 1999)", 2), ElementsAre("Band (Live - 1999)", ""));
    EXPECT_THAT(VQTextSplitFields("Band (Live - 1999", 2), ElementsAre("Band (Live", ""));
    EXPECT_THAT(VQTextSplitFields("Simon & Garfunkel - Song", 2), ElementsAre("Simon & Garfunkel", "Song"));
    EXPECT_THAT(VQTextSplitFields("2001", 2), ElementsAre("2001", ""));
    EXPECT_THAT(VQTextSplitFields("", 2), ElementsAre("", ""));
}

TEST(NameCleanup, TakesRemarksOffNames) {
    EXPECT_EQ(VQTagLibImportCleanName("01_Blue_Hours (Live)"), "Blue Hours");
    // With ImportCleanYears alone, "(Live)" stays, though the track number and the underscores
    // still go.
    EXPECT_EQ(VQTagLibImportCleanName("01_Blue_Hours (Live)", ImportCleanYears), "Blue Hours (Live)");
    EXPECT_EQ(VQTagLibImportCleanName("AC/DC"), "AC - DC");
    const auto [text, rounds] =
        VQTagLibImportTitleCleanup("Album Title - 2004 (Deluxe) [Remastered]", ImportCleanAll);
    EXPECT_EQ(text, "Album Title");
    EXPECT_EQ(rounds, 3);
}

// A year goes only if enough of a name is left: "Concert" is, "Live" is not. "Кино" has four
// letters but eight bytes in UTF-8, one more than "Concert", so length must be counted in letters.
// 1850 is not taken for a year.
TEST(NameCleanup, TakesYearsOffLongerNames) {
    for (const auto& [name, cleaned] :
         std::initializer_list<std::pair<const char*, const char*>>{{"Greatest Hits - 1999", "Greatest Hits"},
                                                                    {"Concert-1999", "Concert"},
                                                                    {"Live-1999", "Live-1999"},
                                                                    {"Кино 1988", "Кино 1988"},
                                                                    {"1999", "1999"},
                                                                    {"Concert 1850", "Concert 1850"},
                                                                    {"Track 12", "Track 12"}})
        EXPECT_EQ(VQTagLibImportCleanName(name), cleaned);
}
