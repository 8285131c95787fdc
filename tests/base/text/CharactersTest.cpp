/*
 * Checks character tests and simple edits on UTF-8 text. The byte functions fold only ASCII
 * letters and leave longer characters alone, while the character sets work on whole Unicode code
 * points.
 */
#include "text/Characters.h"

#include <gtest/gtest.h>

using namespace lorimel;

TEST(Characters, ByteFunctionsKnowOnlyTheLettersAToZ) {
    EXPECT_EQ(asLowerCase("AZ[É"), "az[É");
    EXPECT_TRUE(equalsIgnoringCase("Title", "tITLE"));
    EXPECT_FALSE(equalsIgnoringCase("Title", "Titles"));
    // The bytes of é and É differ and are not folded, so the words count as different. Searching
    // below follows the same rule.
    EXPECT_FALSE(equalsIgnoringCase("café", "CAFÉ"));

    EXPECT_EQ(VQStrCaseStr("Hello World", "WORLD"), 6U);
    EXPECT_EQ(VQStrCaseStr("café", "CAFÉ"), std::nullopt);
    // An empty search text is never found, unlike with std::string::find, which gives 0.
    EXPECT_EQ(VQStrCaseStr("Hello", ""), std::nullopt);
    EXPECT_EQ(VQStrCaseStr("", "a"), std::nullopt);
}

TEST(Characters, TrimsAndCollapsesBlanksAndControlCharacters) {
    EXPECT_EQ(trimBlanks("\t\r a  b é\n "), "a  b é");
    EXPECT_EQ(trimBlanks(" \n"), "");
    // Each run of blanks becomes one space, at the ends too: nothing is trimmed here, while
    // trimBlanks keeps the inner runs.
    EXPECT_EQ(VQStringCollapseSpaces("  a\t\n b é "), " a b é ");
    EXPECT_EQ(VQStrReplaceChar("a b c", ' ', '+'), "a+b+c");
}

TEST(Characters, SetsHoldTheirKindsOfCharacters) {
    struct {
        CharacterSetKind kind;
        // Each row lists members and near misses. A combining accent counts as a letter, ½ and Ⅳ
        // are alphanumeric without being decimal digits, and a newline is not plain whitespace.
        std::u32string_view inside, outside;
    } const sets[] = {
        {kVQCharacterSetLetters, U"aЖ日\u0301", U"5- "},
        {kVQCharacterSetDecimalDigits, U"5٣", U"a½Ⅳ"},
        {kVQCharacterSetAlphanumerics, U"a5½Ⅳ日", U"-+ 😀"},
        {kVQCharacterSetPunctuation, U"-.('\"_«…", U"+$|~^` a"},
        {kVQCharacterSetWhitespace, U" \t\u00A0\u3000", U"\na"},
        {kVQCharacterSetWhitespaceAndNewlines, U" \t\n\r\u0085\u2028\u3000", U"a."},
        {kVQCharacterSetNewlines, U"\n\r\u0085\u2029", U" \t"},
        {kVQCharacterSetIllegal, U"\u0378", U"a\u200B"},
    };
    for (const auto& [kind, inside, outside] : sets) {
        // One set is built for each row and asked about single code points; a failure prints the
        // code point as a number.
        const VQCharacterSet set(kind);
        for (const char32_t character : inside)
            EXPECT_TRUE(set.Contains(character)) << kind << ' ' << +character;
        for (const char32_t character : outside)
            EXPECT_FALSE(set.Contains(character)) << kind << ' ' << +character;
    }
}

TEST(Characters, TellsTextsOfDigitsAndPunctuation) {
    for (const char* text : {" 12-34. ", "1 / 2", "٣"})
        EXPECT_TRUE(VQTextIsDigitsSpacesOrPunctuation(text)) << text;
    // Blanks alone are not enough: at least one digit or punctuation mark is needed, so "   " and
    // "" fail.
    for (const char* text : {"1 of 2", "12a", "   ", ""})
        EXPECT_FALSE(VQTextIsDigitsSpacesOrPunctuation(text)) << text;
}

TEST(Characters, EveryOccurrenceIsReplacedOnce) {
    // The search goes on behind the inserted text. Each "a" gives "aa" once, so three become six
    // and the loop ends.
    EXPECT_EQ(VQStringReplaceAll("aaa", "a", "aa"), "aaaaaa");
    EXPECT_EQ(VQStringReplaceAll("xabab", "ab", ""), "x");
    EXPECT_EQ(VQStringReplaceAll("abc", "", "x"), "abc");
}
