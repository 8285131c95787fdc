/*
 * Checks how genre words are recognised, traced to a main genre, turned into clean lists and
 * completed while typing. Classification maps different spellings to one name with flags, and the
 * lists show the same unified names, with main genres added or unknown words dropped depending on
 * the flags passed in. The expected values depend on the genre table behind these functions, so a
 * change to that table can change them.
 */
#include "matching/Genres.h"

#include <gmock/gmock.h>

using namespace lorimel;

using testing::ElementsAre;

TEST(Genres, ClassifiesWords) {
    struct Row {
        const char *word, *name;
        unsigned flags;
    };
    // Different spellings end in one entry: "drum and bass" and "Drum N Bass" both give "Drum &
    // Bass" with the same flags. A word that is no known genre, like the empty one, gives an empty
    // name and no flags.
    for (const auto& [word, name, flags] :
         std::initializer_list<Row>{{"rock", "Rock", 0x1110},
                                    {"Hip Hop!", "Hip-Hop", 0x1111},
                                    {"aor", "AOR", 0x0011},
                                    {"drum and bass", "Drum & Bass", 0x0111},
                                    {"Drum N Bass", "Drum & Bass", 0x0111},
                                    {"punk", "Punk Rock", 0x0111},
                                    {"rai", "Raï", 0x0011},
                                    {"seen live", "", 0},
                                    {"", "", 0}}) {
        EXPECT_EQ(VQGenreClassify(word).name, name) << word;
        EXPECT_EQ(VQGenreClassify(word).flags, flags) << word;
    }
}

TEST(Genres, FindsMainGenres) {
    // The main genre can't be read off the words of a style: "Acid Jazz" belongs to "Electronic",
    // while "Jazz Blues" belongs to "Jazz". "Rock" gives an empty result because it is a main
    // genre itself, and so does "Zamrock", for which no main genre is found.
    for (const auto& [word, genre] :
         std::initializer_list<std::pair<const char*, const char*>>{{"Progressive Metal", "Rock"},
                                                                    {"Acid Jazz", "Electronic"},
                                                                    {"Deathgrind", "Rock"},
                                                                    {"Electropop", "Electronic"},
                                                                    {"Folk Punk", "Rock"},
                                                                    {"Jazz Blues", "Jazz"},
                                                                    {"Northern Soul", "Funk / Soul"},
                                                                    {"Psybient", "Electronic"},
                                                                    {"Zamrock", ""},
                                                                    {"Rock", ""},
                                                                    {"", ""}})
        EXPECT_EQ(VQGenreFromStyle(word), genre) << word;
}

TEST(Genres, MakesCleanLists) {
    using List = std::vector<std::string>;
    struct Row {
        List words;
        unsigned flags;
        List expected;
    };
    // With flags 7 the first list loses "seen live" and gains "Electronic", which goes ahead of
    // the sorted rest; with 0 nothing is added and "Seen Live" stays. A main genre is not added by
    // 7 if the list already has one: "Jazz" with "Acid Jazz" stays as it is, whereas 14 puts
    // "Electronic" in front. Spellings that end in the same name count once, and entries made of
    // signs or blanks vanish.
    for (const auto& [words, flags, expected] : std::initializer_list<Row>{
             {{"rock and roll", "drum n bass", "seen live", "idm"},
              7,
              {"Electronic", "Drum & Bass", "IDM", "Rock & Roll"}},
             {{"rock and roll", "drum n bass", "seen live", "idm"},
              0,
              {"Drum & Bass", "IDM", "Rock & Roll", "Seen Live"}},
             {{"rock", "Rock", "ROCK", "-", " "}, 0, {"Rock"}},
             {{"Acid Jazz"}, 7, {"Electronic", "Acid Jazz"}},
             {{"Jazz", "Acid Jazz"}, 7, {"Jazz", "Acid Jazz"}},
             {{"Jazz", "Acid Jazz"}, 14, {"Electronic", "Jazz", "Acid Jazz"}},
             {{"progressive death metal"}, 7, {"Progressive Death Metal"}},
             {{"progressive death metal"}, 1, {}},
             {{}, 255, {}},
         })
        EXPECT_EQ(VQGenreNormalize(words, flags), expected) << testing::PrintToString(words) << flags;
}

TEST(Genres, CompletesTypedText) {
    // ElementsAre demands the complete list in this order, so a new genre that starts with "hip"
    // has to be added here too.
    EXPECT_THAT(VQGenreFindByPrefix("HIP"), ElementsAre("Hip-Hop", "Hip-House", "Hiplife"));
    EXPECT_THAT(VQGenreFindByPrefix("ao"), ElementsAre("AOR"));
    EXPECT_THAT(VQGenreFindByPrefix("drum &"), ElementsAre("Drum & Bass"));
    EXPECT_THAT(VQGenreFindByPrefix("ra\xC3\xAF"), ElementsAre());
    // Empty input offers nothing instead of the whole table.
    EXPECT_THAT(VQGenreFindByPrefix(""), ElementsAre());
}
