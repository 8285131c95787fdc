/*
 * Checks that a text decoded with the wrong character set is turned back into its bytes and read
 * again, and that it comes back unchanged where this cannot work.
 */
#include "text/TextRepair.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;
using namespace lorimel;

TEST(TextRepair, ReadsATextAgainInTheRightEncoding) {
    EXPECT_EQ(textReadAgain(u"Êèíî"_s, "CP1251"), u"Кино"_s);
    EXPECT_EQ(textReadAgain(u"CafÃ©"_s, "UTF-8"), u"Café"_s);
    // Both œ (byte 9C) and the control character U+009F (byte 9F) must turn back into single
    // bytes.
    EXPECT_EQ(textReadAgain(u"Ãœber â€™Ã\u009Fâ€™ Ã¤"_s, "UTF-8"), u"Über ’ß’ ä"_s);
    EXPECT_EQ(textReadAgain(u"Êèíî – Çâåçäà"_s, "CP1251"), u"Кино – Звезда"_s);
    EXPECT_EQ(textReadAgain(u"‰F‘½“cƒqƒJƒ‹"_s, "SHIFT_JIS"), u"宇多田ヒカル"_s);
    EXPECT_EQ(textReadAgain(u"a"_s, "CP1258"), u"a"_s);
}

TEST(TextRepair, LeavesWhatItCannotRepair) {
    // The last text differs from a repairable one just in its length of 65,535 characters.
    const std::pair<QString, const char*> texts[] = {
        {u"Кино"_s, "CP1251"},
        {u"Kino"_s, "CP1251"},
        {u"Don’t – “Stop”"_s, "KOI8-R"},
        {u"Café"_s, "UTF-8"},
        {u"“Café”"_s, "UTF-8"},
        {u"Ã¤ 日本"_s, "UTF-8"},
        {u"Café"_s, "ASCII"},
        {u"Êèíî"_s, "unknown"},
        {u""_s, "CP1251"},
        {QString(65'535, u'ê'), "CP1251"},
    };
    for (const auto& [text, encoding] : texts) EXPECT_EQ(textReadAgain(text, encoding), text);
}

TEST(TextRepair, TakesTheFirstValueOfATagText) {
    EXPECT_EQ(VQNSStringFirstValue(u"Rock; Pop"_s), u"Rock"_s);
    // Blanks around the separator are no value.
    EXPECT_EQ(VQNSStringFirstValue(u" ; "_s), u""_s);
}
