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
    EXPECT_THAT(names("/x/Band/Live Set/CD1.mp3"), ElementsAre("Live Set", "Band", "x"));
    EXPECT_THAT(names("/Music/CD1.mp3"), ElementsAre("CD1", "", ""));
    EXPECT_THAT(names("/Band/disc 10/2001/Song.mp3.flac"), ElementsAre("Song", "Band", ""));
    EXPECT_THAT(names("/10cc/12a/Song"), ElementsAre("Song", "10cc", ""));
    EXPECT_THAT(names("/20011/Disc 1 - Bonus/Vol. 2"), ElementsAre("Vol. 2", "Disc 1 - Bonus", "20011"));
}

TEST(PathParts, SplitsFields) {
    EXPECT_THAT(VQTextSplitFields("Artist - Album - 2001", 2), ElementsAre("Artist", "Album"));
    EXPECT_THAT(VQTextSplitFields("Artist - Album - Extra - More", 3),
                ElementsAre("Artist", "Album", "Extra More"));
    EXPECT_THAT(VQTextSplitFields("Artist - LP - 07 - 01.02.2003 - Album", 2),
                ElementsAre("Artist", "Album"));
    EXPECT_THAT(VQTextSplitFields("Artist - 000 - x", 2), ElementsAre("Artist", "000"));
    EXPECT_THAT(VQTextSplitFields("Band (Live - 1999)", 2), ElementsAre("Band (Live - 1999)", ""));
    EXPECT_THAT(VQTextSplitFields("Band (Live - 1999", 2), ElementsAre("Band (Live", ""));
    EXPECT_THAT(VQTextSplitFields("Simon & Garfunkel - Song", 2), ElementsAre("Simon & Garfunkel", "Song"));
    EXPECT_THAT(VQTextSplitFields("2001", 2), ElementsAre("2001", ""));
    EXPECT_THAT(VQTextSplitFields("", 2), ElementsAre("", ""));
}

TEST(PathParts, FindsYears) {
    EXPECT_EQ(VQTagLibImportYearFromNames({"1990 Mix", "Best Of 1975-1980", ""}), 1975);
    EXPECT_EQ(VQTagLibImportYearFromNames({"1990 Mix", "1850", "Album (1985)"}), 1985);
    EXPECT_EQ(VQTagLibImportYearFromNames({"1990 Mix", "", ""}), 1990);
    EXPECT_EQ(VQTagLibImportYearFromNames({"Mix 7", "", ""}), 0);
}

TEST(PathParts, FindsTheDiscOfAFolder) {
    const std::pair<const char*, int> cases[] = {{"/m/Album/CD2/01 Salt.mp3", 2},
                                                 {"/m/Album/cd 3/Salt.mp3", 3},
                                                 {"/m/Album (Disc 2)/Salt.mp3", 2},
                                                 {"/m/Album [CD1]/Salt.mp3", 1},
                                                 {"/m/Album - Disk 4 - Live/Salt.mp3", 4},
                                                 {"/m/Disco 3/CD2.mp3", 0},
                                                 {"/m/CD 1999/Salt.mp3", 0},
                                                 {"/m/Album/2-07 Salt.mp3", 2},
                                                 {"/m/AC_DC/2 Salt.mp3", 0}};
    for (const auto& [path, disc] : cases) EXPECT_EQ(discNumberOfPath(path), disc) << path;
}

TEST(PathParts, FindsTrackNumbers) {
    struct Row {
        const char *file, *folder;
        int number;
    };
    for (const auto& [file, folder, number] :
         std::initializer_list<Row>{{"05 - Title", "", 5},
                                    {"Artist - Album - 07 - Title", "", 7},
                                    {"Vol. 2 - 05 Title", "", 5},
                                    {"2-07 Open Water", "", 7},
                                    {"Symphony No 5 BWV 12", "", 0},
                                    {"Blink-182 - Dammit", "Blink-182", 0},
                                    {"50 Cent - In da Club", "", 0},
                                    {"Prince - 1999", "", 0},
                                    {"Track 07", "", 7},
                                    {"Title CD2 #7 x", "", 7},
                                    {"Title (2001 Remaster)", "", 0},
                                    {"Title", "12 - Band", 12},
                                    {"Title", "Band 12", 0},
                                    {"Symphony 1999", "Band 12", 0},
                                    {"12/05/99 Title", "", 0},
                                    {"Title", "Band", 0}})
        EXPECT_EQ(VQTagLibImportNumberFromPart(file, folder), number) << file;
}

TEST(NameCleanup, TakesRemarksOffNames) {
    EXPECT_EQ(VQTagLibImportCleanName("01_Blue_Hours (Live)"), "Blue Hours");
    EXPECT_EQ(VQTagLibImportCleanName("01_Blue_Hours (Live)", ImportCleanYears), "Blue Hours (Live)");
    EXPECT_EQ(VQTagLibImportCleanName("AC/DC"), "AC - DC");
    const auto [text, rounds] =
        VQTagLibImportTitleCleanup("Album Title - 2004 (Deluxe) [Remastered]", ImportCleanAll);
    EXPECT_EQ(text, "Album Title");
    EXPECT_EQ(rounds, 3);
}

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
