/*
 * Runs the functions that change the case of text over tables of input and expected output, which
 * expectAll compares row by row. The tables mix accents, combining marks, Cyrillic and
 * abbreviations, since a change of case must handle whole characters and not bytes. Where the
 * language of the user matters, a UserLanguage object is set up first.
 */
#include "loadtags/TextCase.h"

#include <gtest/gtest.h>

#include "support/UserLanguage.h"

using namespace lorimel;

namespace {

using Rows = std::initializer_list<std::pair<const char*, const char*>>;

void expectAll(std::string (*function)(std::string_view), Rows rows) {
    // A failed EXPECT_EQ lets the loop go on, so one run shows all wrong rows, each named by its
    // input.
    for (const auto& [text, expected] : rows) EXPECT_EQ(function(text), expected) << text;
}

} // namespace

TEST(TextCase, WritesTitles) {
    // Small words such as "of" and "by" stay small inside a title but get a capital at its start,
    // at its end, and after a colon or bracket: "the best of THE" becomes "The Best of The". Words
    // with inner capitals, such as "McCartney", stay as they are.
    expectAll(VQTextTitleCase,
              {{"the lord of the rings", "The Lord of the Rings"},
               {"ce\u0301sa\u0301ria e\u0301vora e\u0301", "Ce\u0301sa\u0301ria E\u0301vora E\u0301"},
               {"songs to live by", "Songs to Live By"},
               {"the best of THE", "The Best of The"},
               {"AC/DC and McCartney in the U.S.A.", "AC/DC and McCartney in the U.S.A."},
               {"the r&b album", "The R&B Album"},
               {"mr. jones", "Mr. Jones"},
               {"İstanbul deli", "İstanbul Deli"},
               {"hello world.", "Hello world."},
               {"'don't go' - live", "'Don't Go' - Live"},
               {"die straße und ŉ stein", "Die Straße und ŉ Stein"},
               {"песня для тебя", "Песня для Тебя"},
               {"1999 - 2001", "1999 - 2001"},
               {"the 21st b-52's and p!nk", "The 21st B-52's and P!nk"},
               {"song (the remix): a new 'hope'", "Song (The Remix): A New 'Hope'"},
               {"", ""}});
}

TEST(TextCase, WritesSentences) {
    const UserLanguage english(QLocale::English);
    expectAll(VQTextSentenceCase, {{"HELLO THERE. HOW ARE YOU?", "Hello there. How are you?"},
                                   {"ÉTÉ\nICI", "Été\nIci"},
                                   {" ÄÄNI ", " Ääni "},
                                   {"", ""}});
}

TEST(TextCase, WritesWords) {
    // Unlike title case, this lowers the rest of each word, so "AC/DC" becomes "Ac/Dc". A slash
    // starts a new word, an apostrophe does not.
    expectAll(VQTextCapitalize, {{"hELLO wORLD", "Hello World"},
                                 {"DELİ İSTANBUL", "Deli İstanbul"},
                                 {"don't AC/DC 80s", "Don't Ac/Dc 80s"},
                                 {"", ""}});
    expectAll(VQTextUppercase, {{"straße été", "STRASSE ÉTÉ"}});
    expectAll(VQTextLowercase, {{"ÀB", "àb"}, {"İki", "iki"}});
}

TEST(TextCase, FollowsTheLanguageOfTheUser) {
    const UserLanguage turkish(QLocale::Turkish);
    EXPECT_EQ(VQTextUppercase("title"), "TİTLE");
    EXPECT_EQ(VQTextCapitalize("ILIK istanbul"), "Ilık İstanbul");
    EXPECT_EQ(VQTextTitleCase("in title"), "In Title");
}
