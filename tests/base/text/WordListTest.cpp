#include "text/WordList.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using namespace lorimel;

using testing::ElementsAre;
using Token = std::pair<std::string, int>;

namespace {

std::vector<Token> tokens(const VQTokenList& list) {
    std::vector<Token> all;
    for (const VQToken& token : list) all.emplace_back(token.text, token.number);
    return all;
}

} // namespace

TEST(WordList, SplitsNamesIntoWords) {
    VQTokenList list;
    EXPECT_TRUE(list.SplitWords("03 - Love Me (Live).mp3"));
    EXPECT_THAT(tokens(list), ElementsAre(Token{"03", 3}, Token{"-", 0}, Token{"Love", 0}, Token{"Me", 0},
                                          Token{"(Live).mp3", 3}));
    EXPECT_TRUE(list.SplitWords("a+été😀cd02"));
    EXPECT_THAT(tokens(list), ElementsAre(Token{"a", 0}, Token{"été", 0}, Token{"cd02", 2}));
    EXPECT_TRUE(list.SplitWords(std::string(300, 'x')));
    EXPECT_THAT(tokens(list), ElementsAre(Token{std::string(259, 'x'), 0}));
    EXPECT_FALSE(list.SplitWords("   "));
    EXPECT_TRUE(list.empty());
}

TEST(WordList, SplitsNamesAtDashes) {
    VQTokenList list;
    EXPECT_TRUE(list.SplitDashParts(" - Artist - Album - 01 - Title"));
    EXPECT_THAT(tokens(list),
                ElementsAre(Token{"Artist", 0}, Token{"Album", 0}, Token{"01", 1}, Token{"Title", 0}));
    EXPECT_TRUE(list.SplitDashParts("Artist (Live - 2001) - Album_-_a_b"));
    EXPECT_THAT(tokens(list),
                ElementsAre(Token{"Artist (Live - 2001)", 2001}, Token{"Album", 0}, Token{"a b", 0}));
    EXPECT_FALSE(list.SplitDashParts("x (y - z"));
    EXPECT_THAT(tokens(list), ElementsAre(Token{"x (y", 0}, Token{"z", 0}));
    EXPECT_TRUE(list.SplitDashParts("Devil's Choir - 'Til Dawn - Don't Go"));
    EXPECT_THAT(tokens(list),
                ElementsAre(Token{"Devil's Choir", 0}, Token{"'Til Dawn", 0}, Token{"Don't Go", 0}));
    EXPECT_FALSE(list.SplitDashParts("Don't 'Stop - Go'"));
    EXPECT_FALSE(list.SplitDashParts(""));
}

TEST(WordList, ANumberTooLargeIsNone) {
    EXPECT_EQ(VQToken("99999999999999999999").number, 0);
}

TEST(WordList, TokensKeepBlanksWhenAsked) {
    std::vector<std::string> all;
    const auto split = [&](unsigned flags) {
        all.clear();
        return VQTokenizeT(
            std::string_view(" a ; ;b"), flags,
            [](std::string_view rest) { return rest[0] == ';' ? 1U : 0U; },
            [&](std::string_view token) { all.emplace_back(token); });
    };
    EXPECT_EQ(split(0), 3U);
    EXPECT_THAT(all, ElementsAre("a", "", "b"));
    EXPECT_EQ(split(kVQTokenizeNoTrim | kVQTokenizeSkipEmpty), 3U);
    EXPECT_THAT(all, ElementsAre(" a ", " ", "b"));
}

TEST(WordList, TakesTheFirstValueOfATagText) {
    const std::pair<const char*, const char*> texts[] = {
        {"Rock; Pop", "Rock"}, {" ; ;Pop", "Pop"}, {"Rock//Pop", "Rock"},
        {"AC/DC", "AC/DC"},    {"a\\\\b", "a"},    {"see http://x.org//a;b", "see http://x.org//a"},
        {" ;; ", ""},          {"", ""},
    };
    for (const auto& [text, first] : texts) EXPECT_EQ(VQTagValueFirst(text), first) << text;
}
