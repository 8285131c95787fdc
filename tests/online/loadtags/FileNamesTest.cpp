/*
 * Checks file names that are built from tags under a set of flags. The low bits choose which tags
 * take part, the high ones how they are joined and written. Expected results show the cleaning of
 * single tags, of the finished name, and the limit on its length in bytes.
 */
#include "loadtags/FileNames.h"

#include <gtest/gtest.h>

#include <map>

using namespace lorimel;

namespace {

// Takes the tags by value, because looking up a missing one with [] adds it as an empty string.
std::string fileName(std::map<std::string, std::string, std::less<>> tags, unsigned flags) {
    return VQFileNameFromTags([&](std::string_view key) { return tags[std::string(key)]; }, flags);
}

} // namespace

TEST(FileNames, AreMadeOfTags) {
    // 4103 is 0x1007: the three tags chosen by 7, joined with " - ". The number is filled up to
    // two digits, and a slash or colon leaves just one space.
    EXPECT_EQ(fileName({{"trackNumber", "3"}, {"artist", "AC/DC"}, {"title", "Live: One"}}, 4103),
              "03 - AC DC - Live One");
    EXPECT_EQ(fileName({{"artist", " Band\n"}, {"title", "Song"}}, 4103), "Band - Song");
    const std::map<std::string, std::string, std::less<>> tags{{"trackNumber", "1"}, {"albumArtist", "All"},
                                                               {"artist", "Band"},   {"album", "LP"},
                                                               {"title", "Song"},    {"year", "1999"}};
    EXPECT_EQ(fileName(tags, 0x3F), "01 All Band LP Song (1999)");
    // 0x2000 joins with underscores and leaves the year without brackets; 0x4000 below makes the
    // letters small.
    EXPECT_EQ(fileName(tags, 0x2027), "01_Band_Song_1999");
    EXPECT_EQ(fileName(tags, 0x4006), "band song");
    EXPECT_EQ(fileName(tags, 0x20), "1999");
    EXPECT_EQ(fileName(tags, 0), "");
    EXPECT_EQ(fileName({{"trackNumber", "7"}, {"artist", "Nils"}}, 4103), "") << "without a title";
    EXPECT_EQ(fileName({{"title", "...Baby"}}, FileNameTitle), "Baby") << "a hidden file";
    EXPECT_EQ(fileName({{"title", "/ .5: The Gray Chapter"}}, FileNameTitle), "5 The Gray Chapter");
    // Dots are dropped only at the start of the whole name; behind the artist they stay.
    EXPECT_EQ(fileName({{"artist", "B"}, {"title", "...Baby"}}, FileNameArtist | FileNameTitle), "B ...Baby");
}

TEST(FileNames, FitIntoTheFileSystem) {
    std::string title, longest;
    for (int i = 0; i < 200; ++i) title += "Ж";
    for (int i = 0; i < 120; ++i) longest += "Ж";
    // "Ж" takes two bytes in UTF-8, so 120 of them fill the limit of 240 bytes. With an "a" in
    // front only 119 fit whole, which gives 1 + 238 = 239.
    EXPECT_EQ(fileName({{"title", title}}, FileNameTitle), longest);
    EXPECT_EQ(fileName({{"title", 'a' + title}}, FileNameTitle).size(), 239u) << "a character was cut in two";
}
