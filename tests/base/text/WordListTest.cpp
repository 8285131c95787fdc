/*
 * Checks number parsing, splitting by a caller's separator and the choice of a tag's first value.
 */
#include "text/WordList.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using namespace lorimel;

using testing::ElementsAre;

TEST(WordList, ANumberTooLargeIsNone) {
    EXPECT_EQ(VQToken("99999999999999999999").number, 0);
}

TEST(WordList, TokensKeepBlanksWhenAsked) {
    std::vector<std::string> all;
    const auto split = [&](unsigned flags) {
        all.clear();
        // The first callback returns the length of the separator at the start of the rest, or 0
        // for none.
        return VQTokenizeT(
            std::string_view(" a ; ;b"), flags,
            [](std::string_view rest) { return rest[0] == ';' ? 1U : 0U; },
            [&](std::string_view token) { all.emplace_back(token); });
    };
    EXPECT_EQ(split(0), 3U);
    EXPECT_THAT(all, ElementsAre("a", "", "b"));
    // Without trimming, the middle token is a blank and therefore not empty, so skipping empty
    // tokens drops nothing.
    EXPECT_EQ(split(kVQTokenizeNoTrim | kVQTokenizeSkipEmpty), 3U);
    EXPECT_THAT(all, ElementsAre(" a ", " ", "b"));
}

TEST(WordList, TakesTheFirstValueOfATagText) {
    // A single slash does not separate, and a text with a web address is not split at "//".
    const std::pair<const char*, const char*> texts[] = {
        {"Rock; Pop", "Rock"}, {" ; ;Pop", "Pop"}, {"Rock//Pop", "Rock"},
        {"AC/DC", "AC/DC"},    {"a\\\\b", "a"},    {"see http://x.org//a;b", "see http://x.org//a"},
        {" ;; ", ""},          {"", ""},
    };
    for (const auto& [text, first] : texts) EXPECT_EQ(VQTagValueFirst(text), first) << text;
}
