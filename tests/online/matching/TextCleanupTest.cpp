/*
 * Checks the functions that tidy up raw texts: trimming, taking track numbers off the front,
 * bringing separators into one form and capitalising words. Many rows expect the input back
 * unchanged, because the harder part is to leave names such as "2Pac" or "80s Hits" alone.
 */
#include "matching/TextCleanup.h"

#include <gtest/gtest.h>

#include "text/Unicode.h"

using namespace lorimel;

namespace {

using Rows = std::initializer_list<std::pair<const char*, const char*>>;

void expectAll(std::string (*function)(std::string_view), Rows rows) {
    for (const auto& [text, expected] : rows) EXPECT_EQ(function(text), expected) << text;
}

} // namespace

TEST(TextCleanup, TrimsTexts) {
    EXPECT_EQ(VQTextTrim("  a\t\tb  "), "a b");
    EXPECT_EQ(VQTextTrim("a \r\n b"), "a b");
    // With true, line breaks survive inside the text: blanks before the break shrink to one space,
    // and the breaks at the end go.
    EXPECT_EQ(VQTextTrim(" a \t\r\nb\n\n", true), "a \r\nb");
    // Length alone must not change or shorten a text.
    const std::string longText(5000, 'x');
    EXPECT_EQ(VQTextTrim(longText), longText);
}

TEST(TextCleanup, TakesTrackNumbersOff) {
    // A number goes only if a title remains, so "12345" and "7 -" stay whole. Just one number is
    // taken: "05 10cc" keeps "10cc".
    expectAll(VQTextStripLeadingNumber, {{"03 - Title", "Title"},
                                         {"01_intro", "intro"},
                                         {"01Intro", "Intro"},
                                         {"07. Песня -", "Песня"},
                                         {"07Песня", "Песня"},
                                         {"80s Hits", "80s Hits"},
                                         {"00s Hits", "00s Hits"},
                                         {"4th of July", "4th of July"},
                                         {"1st Song", "1st Song"},
                                         {"2nd Song", "2nd Song"},
                                         {"2Pac", "2Pac"},
                                         {"05 10cc", "10cc"},
                                         {"1, 2, 3 Go", "1, 2, 3 Go"},
                                         {"12345", "12345"},
                                         {"7 -", "7 -"},
                                         {"", ""}});
}

TEST(TextCleanup, UnifiesSeparators) {
    // A hyphen without spaces belongs to the word, so "A-B" stays, while a slash or long dash
    // separates even without them.
    expectAll(VQTextUnifySeparators, {{"A/B", "A - B"},
                                      {"A - B", "A - B"},
                                      {"A -- B", "A - B"},
                                      {"A—B|C\\D", "A - B - C - D"},
                                      {"A-B", "A-B"},
                                      {"A= B", "A - B"},
                                      {"A & B&C", "A & B & C"}});
}

TEST(TextCleanup, CapitalizesWords) {
    // Just the first letters change, so "éTé" becomes "ÉTé". Here an apostrophe does start a new
    // word, unlike in VQTextCapitalize.
    expectAll(
        VQStringCapitalizeWords,
        {{"hip hop", "Hip Hop"}, {"r&b", "R&B"}, {"80s éTé", "80s ÉTé"}, {"rock'n'roll", "Rock'N'Roll"}});
}
