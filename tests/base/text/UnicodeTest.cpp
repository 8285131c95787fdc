/*
 * Checks lowercasing, folding, normalizing and uppercasing of Unicode text by tables of input and
 * expected output. Folding and normalizing run on both UTF-8 and QString, so the two overloads
 * must agree.
 */
#include "text/Unicode.h"

#include <gtest/gtest.h>

using namespace lorimel;

using Texts = std::pair<std::string_view, std::string_view>;

TEST(Unicode, LowercasesEveryScript) {
    // A capital sigma at the end of a word becomes σ, not the final form ς.
    for (const auto& [text, lower] : {Texts{"AZ I", "az i"}, {"ÀB", "àb"}, {"ЖΣ Z", "жσ z"}, {"", ""}})
        EXPECT_EQ(VQStringUnicodeLowercase(text), lower);
    // FF cannot occur in UTF-8, so the result ends before it. The literal is split because "\xFFC"
    // would be read as one longer hex number.
    EXPECT_EQ(VQStringUnicodeLowercase("AB\xFF"
                                       "C"),
              "ab");
    // With the bad byte in front there is nothing to convert, and the text comes back whole.
    EXPECT_EQ(VQStringUnicodeLowercase("\xFF"
                                       "C"),
              "\xFF"
              "C");
}

TEST(Unicode, FoldsAccentsAndWidthsButNotCase) {
    const Texts texts[] = {
        {"Plain", "Plain"},
        {"Café ÉTÉ", "Cafe ETE"},
        {"Cafe\u0301", "Cafe"},
        {"Ёлка Йод", "Елка Иод"},
        {"Ὀρφεύς", "Ορφευς"},
        {"ＡＢＣ　ｄ", "ABC d"},
        {"が ば", "が ば"},                     // a voiced syllable is another one
        {"か\u3099", "が"},                     // ... however it is written
        {"ｶﾞ ﾊﾟ", "ガ パ"},                     // ... at half width as well
        {"한국 \u1112\u1161\u11AB", "한국 한"}, // syllables and their parts
        {"שָׁלוֹם", "שָׁלוֹם"},
        {"é😀", "e😀"},
        {"Ørsted ß", "Ørsted ß"},
    };
    for (const auto& [text, folded] : texts) {
        EXPECT_EQ(VQStringUnicodeFold(text), folded);
        // Using data() without a length works because these views cover whole literals, which end
        // in NUL.
        EXPECT_EQ(VQStringUnicodeFold(QString::fromUtf8(text.data())), QString::fromUtf8(folded.data()));
    }
}

TEST(Unicode, NormalizesTypographyAndCompatibilityForms) {
    // A long dash in the input becomes "-", but the one that U+FE58 turns into stays.
    const Texts texts[] = {
        {"“Don’t” — OK", "\"Don't\" - OK"},
        {"a`b", "a'b"},
        {"ﬁ", "fi"},
        {"„", "„"},
        {"\uFE58", "—"},
        {"Cafe\u0301 •", "Café -"},
        {"ジョン・レノン", "ジョン・レノン"},
        {"…", "..."}, // longer than the text was
        {"", ""},
    };
    for (const auto& [text, normalized] : texts) {
        EXPECT_EQ(VQStringUnicodeNormalize(text), normalized);
        EXPECT_EQ(VQNSStringNormalize(QString::fromUtf8(text.data())), QString::fromUtf8(normalized.data()));
    }
}

TEST(Unicode, GivesTheFirstCharacterOfTheUpperCaseForm) {
    EXPECT_EQ(VQCharToUpperUnicode(U'a'), U'A');
    EXPECT_EQ(VQCharToUpperUnicode(U'ж'), U'Ж');
    // The upper case of ß is "SS", of which one character can be returned.
    EXPECT_EQ(VQCharToUpperUnicode(U'ß'), U'S');
    EXPECT_EQ(VQCharToUpperUnicode(U'1'), U'1');
    EXPECT_EQ(VQCharToUpperUnicode(0x10428), char32_t(0x10400));
}
