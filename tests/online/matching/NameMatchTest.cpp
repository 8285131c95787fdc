/*
 * Checks the loose comparison of names and the helpers around it: keys that drop what rarely
 * matters, a measure of likeness, tests for names that say nothing or consist of signs, and ways
 * to vary or split a name for a search. The flags decide how much difference the comparison
 * forgives, so the same pair can appear with both results.
 */
#include "matching/NameMatch.h"

#include <gmock/gmock.h>

using namespace lorimel;

using testing::ElementsAre;

TEST(NameMatch, ComparesNames) {
    struct Row {
        const char *a, *b;
        unsigned flags;
        bool same;
    };
    // Flags are bits, and the rows show what they forgive. "Album 2" and "Album 3" differ under 1
    // and 3 but match under 9, so 8 makes the difference at the end of a name; 13 adds 4 and also
    // forgives the number in front of "2 Album". Under 1, "abcdefg" and "abcdefx" match at a
    // likeness of 0.8, while "abcdef" and "abcdex" fail at 0.75.
    for (const auto& [a, b, flags, same] : std::initializer_list<Row>{
             {"Beatles", "The Beatles", 0, false},
             {"Beatles", "The Beatles", 9, true},
             {"Help!", "help", 0, false},
             {"Help!", "help", 9, true},
             {"Abbey Road", "Abbey Road (Remastered)", 9, true},
             {"Album 2", "Album 3", 9, true},
             {"Album 2", "Album 3", 1, false},
             {"Album 2", "Album 3", 3, false},
             {"2 Album", "3 Album", 9, false},
             {"2 Album", "3 Album", 13, true},
             {"love", "lovelight", 9, false},
             {"love", "lovelight", 255, true},
             {"a", "abc", 255, false},
             {"ab", "abcdefghijklmnopqrrr", 255, false}, // ten times as long
             {"abcdefg", "abcdefx", 1, true},
             {"abcdef", "abcdex", 1, false},
             {"Symphony No. 5 in C", "Symphony No. 7 in C", 255, false},
             {"Symphony No. 5 in C", "Simphony No. 5 in C", 255, true},
             {"Bjork", "BJÖRK", 9, true},
             {"Ｗｉｄｅ", "wide", 9, true},
             {"-", "", 9, true},
             {"+", "÷", 9, false},
             {"The", "And", 9, false},
             {"Песня (Часть 1) Начало", "Песня (Часть 1) Конец", 9, false},
             {"Песня (Live)", "песня", 9, true},
             {"ガ", "カ", 9, false},
         })
        EXPECT_EQ(VQStringMatchFuzzy(a, b, flags), same) << a << " | " << b << " | " << flags;
}

TEST(NameMatch, MakesKeys) {
    // Keys lose a leading "The", spaces and the letter s, hence "beatle" and "ongtitle". They are
    // meant for comparing, not for display.
    EXPECT_EQ(VQStringMatchNormalize("The Beatles"), "beatle");
    EXPECT_EQ(VQStringMatchNormalize("Song Title (Live) [Remastered]"), "ongtitle");
    // Bracketed text is dropped only if something else is left; otherwise the key would be empty.
    EXPECT_EQ(VQStringMatchNormalize("(Live)"), "live");
    EXPECT_EQ(VQStringMatchNormalize("1999"), "1999");
    EXPECT_EQ(VQStringMatchNormalize(" - "), "");
    // The part "11" is missing from the key unless the number 11 is passed along as well.
    EXPECT_EQ(VQStringMatchKey({"Artist", "Album", "11"}), "artitalbum");
    EXPECT_EQ(VQStringMatchKey({"Artist", "Album", "11"}, 11), "artitalbum11");
}

TEST(NameMatch, MeasuresLikeness) {
    // The numbers agree with counting shared runs of three letters: "abcdefg" and "abcdefx" have
    // five each and share four, so 2 * 4 / 10 = 0.8. For "abcdef" and "abcdex" it is 2 * 3 / 8 =
    // 0.75.
    EXPECT_DOUBLE_EQ(VQStringSimilarity("abcdefg", "abcdefx"), 0.8);
    EXPECT_DOUBLE_EQ(VQStringSimilarity("abcdef", "abcdex"), 0.75);
    EXPECT_DOUBLE_EQ(VQStringSimilarity("same", "same"), 1);
}

TEST(NameMatch, KnowsNamesThatSayNothing) {
    for (const char* name : {"", " ", "-", "A", "ab", "12", "Track 01", "Track01", "12 Tracks", "Unknown",
                             "EP", "Various Artists", "Unbekannter Interpret", "Seite A 01", "audiotrack",
                             "Audio Track 3", "0123456789abcdef"})
        EXPECT_TRUE(VQStringIsPlaceholderName(name)) << name;
    // Being short is not enough to say nothing: "U2" and "M83" mix letters and digits and count as
    // names, unlike "ab" or "12".
    for (const char* name : {"Help!", "Abba", "U2", "M83", "UB40", "10cc", "2Pac", "Blink-182",
                             "Unknown Pleasures", "ある晴れた日の長い歌の題名"})
        EXPECT_FALSE(VQStringIsPlaceholderName(name)) << name;
}

TEST(NameMatch, KnowsBandsThatAreCalledBySigns) {
    for (const char* name : {"!!!", "+/-"}) EXPECT_TRUE(isNameOfSigns(name)) << name;
    for (const char* name : {"", " ", "-", "???", "...", "P!nk", "÷", "1+1"})
        EXPECT_FALSE(isNameOfSigns(name)) << name;
}

TEST(NameMatch, FindsFormsToSearchFor) {
    std::vector<std::string> variants;
    // The result is the name without its bracket. The list goes on from there to looser forms:
    // first without accents, then just the part before the colon.
    EXPECT_EQ(VQStringMatchVariants("Sigur Rós: Takk (Live)", 3, &variants), "Sigur Rós: Takk");
    EXPECT_THAT(variants, ElementsAre("Sigur Rós: Takk", "Sigur Ros: Takk", "Sigur Rós"));
    // The list still holds three forms from the call above, so this also shows that old content is
    // cleared.
    EXPECT_EQ(VQStringMatchVariants("", 3, &variants), "");
    EXPECT_THAT(variants, ElementsAre());
}

TEST(NameMatch, SplitsNames) {
    // The dash inside the brackets does not split, and the text behind the bracket stays with its
    // part.
    EXPECT_THAT(VQStringSplitParts("Artist: Title [Live - Remix] Edit"),
                ElementsAre("Artist", "Title [Live - Remix] Edit"));
    // "a one" repeats "A One" apart from case, so it is left out and the first spelling stays.
    EXPECT_THAT(VQStringSplitParts("A One / B Two \\ a one - C Three"),
                ElementsAre("A One", "B Two", "C Three"));
    EXPECT_THAT(VQStringSplitParts(" - "), ElementsAre());
}
