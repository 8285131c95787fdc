/*
 * Checks splitting names into tokens, by words or at dashes, and two tests on digits and years. A
 * token carries its text and the number found in it, or 0. One list serves several splits in a
 * row, so each call must first drop the tokens of the last one.
 */
#include "agreed/Words.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using namespace lorimel;

using testing::ElementsAre;
using Token = std::pair<std::string, int>;

namespace {

// Plain pairs can be compared and printed by the matchers.
std::vector<Token> tokens(const VQTokenList& list) {
    std::vector<Token> all;
    for (const VQToken& token : list) all.emplace_back(token.text, token.number);
    return all;
}

} // namespace

TEST(Words, SplitsNamesIntoWords) {
    VQTokenList list;
    EXPECT_TRUE(list.SplitWords("03 - Love Me (Live).mp3"));
    // A dash between spaces is a word of its own. The number need not come first: "(Live).mp3"
    // gives 3.
    EXPECT_THAT(tokens(list), ElementsAre(Token{"03", 3}, Token{"-", 0}, Token{"Love", 0}, Token{"Me", 0},
                                          Token{"(Live).mp3", 3}));
    EXPECT_TRUE(list.SplitWords("a+été😀cd02"));
    // The plus sign and the emoji separate words and vanish, while accented letters belong to a
    // word.
    EXPECT_THAT(tokens(list), ElementsAre(Token{"a", 0}, Token{"été", 0}, Token{"cd02", 2}));
    EXPECT_TRUE(list.SplitWords(std::string(300, 'x')));
    // A word is cut after 259 characters, and the rest does not become a second token.
    EXPECT_THAT(tokens(list), ElementsAre(Token{std::string(259, 'x'), 0}));
    EXPECT_FALSE(list.SplitWords("   "));
    EXPECT_TRUE(list.empty());
}

TEST(Words, SplitsNamesAtDashes) {
    VQTokenList list;
    // The dash at the start does not produce an empty part.
    EXPECT_TRUE(list.SplitDashParts(" - Artist - Album - 01 - Title"));
    EXPECT_THAT(tokens(list),
                ElementsAre(Token{"Artist", 0}, Token{"Album", 0}, Token{"01", 1}, Token{"Title", 0}));
    // The dash in brackets does not split, so 2001 stays with the artist. Underscores are read as
    // spaces.
    EXPECT_TRUE(list.SplitDashParts("Artist (Live - 2001) - Album_-_a_b"));
    EXPECT_THAT(tokens(list),
                ElementsAre(Token{"Artist (Live - 2001)", 2001}, Token{"Album", 0}, Token{"a b", 0}));
    // The bracket is never closed. The result is false, yet the name is split and the parts are
    // there to use.
    EXPECT_FALSE(list.SplitDashParts("x (y - z"));
    EXPECT_THAT(tokens(list), ElementsAre(Token{"x (y", 0}, Token{"z", 0}));
    // Apostrophes inside a word or before "Til" do not open a quotation that would hide the
    // dashes.
    EXPECT_TRUE(list.SplitDashParts("Devil's Choir - 'Til Dawn - Don't Go"));
    EXPECT_THAT(tokens(list),
                ElementsAre(Token{"Devil's Choir", 0}, Token{"'Til Dawn", 0}, Token{"Don't Go", 0}));
    EXPECT_FALSE(list.SplitDashParts("Don't 'Stop - Go'"));
    EXPECT_FALSE(list.SplitDashParts(""));
}

TEST(Words, TellNumbersFromYears) {
    // Digits of other scripts count as well, here the Arabic three.
    for (const char* text : {" 12-34. ", "٣"}) EXPECT_TRUE(VQTextIsDigitsOrPunctuation(text)) << text;
    for (const char* text : {"1 / 2", "12a", ""}) EXPECT_FALSE(VQTextIsDigitsOrPunctuation(text)) << text;
    for (const int value : {1, 1919, 9998}) EXPECT_TRUE(VQYearIsImplausible(value)) << value;
    // False does not promise a real year, since 0 and 9999 get it too.
    for (const int value : {0, 2000, 9999}) EXPECT_FALSE(VQYearIsImplausible(value)) << value;
}
