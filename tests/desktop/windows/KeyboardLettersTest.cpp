/*
 * Checks withKeyboardLetters against a table: each row holds a list of titles and the same list
 * with an ampersand before the letter chosen for each title.
 */
#include "windows/KeyboardLetters.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;
using namespace lorimel;

TEST(KeyboardLetters, EachTitleHasItsOwn) {
    const struct {
        QStringList titles, underlined;
    } rows[] = {
        {{u"Save"_s, u"Select Row"_s, u""_s}, {u"&Save"_s, u"Select &Row"_s, u""_s}},
        {{u"Copy"_s, u"Cu&t"_s, u"R && C"_s, u"Trim"_s}, {u"&Copy"_s, u"Cu&t"_s, u"&R && C"_s, u"Tr&im"_s}},
        {{u"&Reload"_s, u"&Revert"_s, u"Tr&im"_s}, {u"&Reload"_s, u"R&evert"_s, u"Tr&im"_s}},
        // One goes to another letter, so that all have one.
        {{u"ab"_s, u"a"_s}, {u"a&b"_s, u"&a"_s}},
        {{u"a"_s, u"a"_s}, {u"&a"_s, u"a"_s}},
    };
    // A taken letter moves on: Revert gets "e", as Reload has "R".
    for (const auto& row : rows) EXPECT_EQ(withKeyboardLetters(row.titles), row.underlined);
}
