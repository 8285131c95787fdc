/*
 * Checks the line walker through a helper that gathers the lines it hands out and compares their
 * number with the returned count; a second test stops the walk early.
 */
#include "text/TextLines.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using namespace lorimel;

using testing::ElementsAre;

namespace {

std::vector<std::string> lines(std::string_view text, char end = '\n', LineBlanks blanks = LineBlanks::Trim) {
    std::vector<std::string> all;
    const std::size_t count = VQTextForEachLine(text, end, blanks, [&](std::string_view line) {
        all.emplace_back(line);
        return true;
    });
    EXPECT_EQ(count, all.size());
    return all;
}

} // namespace

TEST(TextLines, WalksLinesWhateverEndsThem) {
    EXPECT_THAT(lines("a\nb\r\n c \rd"), ElementsAre("a", "b", "c", "d"));
    EXPECT_THAT(lines("a\n\nb\n"), ElementsAre("a", "", "b"));
    // "\n\r" is two line ends with an empty line between them, unlike "\r\n", which is one.
    EXPECT_THAT(lines("a\n\rb\r"), ElementsAre("a", "", "b"));
    EXPECT_THAT(lines("\r\r\n\r\n"), ElementsAre("", "", ""));
    EXPECT_THAT(lines(" a\r\n b \n", '\n', LineBlanks::Keep), ElementsAre(" a", " b "));
    EXPECT_THAT(lines("a|b\n|c", '|'), ElementsAre("a", "b", "c"));
    // The explicit length carries the text past the NUL, where the walk must end.
    EXPECT_THAT(lines(std::string_view("a\nb\0c\n", 6)), ElementsAre("a", "b"));
    EXPECT_THAT(lines(""), ElementsAre());
}

TEST(TextLines, StopsTheWalkWhenToldTo) {
    int calls = 0;
    // The line that is answered with false is not counted: two calls, but a count of 1.
    EXPECT_EQ(VQTextForEachLine("a\nb\nc", '\n', LineBlanks::Trim, [&](auto) { return ++calls < 2; }), 1U);
    EXPECT_EQ(calls, 2);
}
