#include "text/TextRepair.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;
using namespace lorimel;

namespace {

constexpr int windowsCyrillic = 11, utf8 = 4, ascii = 1, shiftJis = 8;
constexpr int windowsCyrillicExtended = -0x0502, windowsVietnamese = -0x0508, koi8 = -0x0A02;

} // namespace

TEST(TextRepair, ReadsATextAgainInTheRightEncoding) {
    EXPECT_EQ(VQStringEncodingRoundTrip(u"Êèíî"_s, windowsCyrillic), u"Кино"_s);
    EXPECT_EQ(VQStringEncodingRoundTrip(u"Êèíî"_s, windowsCyrillicExtended), u"Кино"_s);
    EXPECT_EQ(VQStringEncodingRoundTrip(u"CafÃ©"_s, utf8), u"Café"_s);
    EXPECT_EQ(VQStringEncodingRoundTrip(u"Ãœber â€™Ã\u009Fâ€™ Ã¤"_s, utf8), u"Über ’ß’ ä"_s);
    EXPECT_EQ(VQStringEncodingRoundTrip(u"Êèíî – Çâåçäà"_s, windowsCyrillic), u"Кино – Звезда"_s);
    EXPECT_EQ(VQStringEncodingRoundTrip(u"‰F‘½“cƒqƒJƒ‹"_s, shiftJis), u"宇多田ヒカル"_s);
    EXPECT_EQ(VQStringEncodingRoundTrip(u"a"_s, windowsVietnamese), u"a"_s);
}

TEST(TextRepair, LeavesWhatItCannotRepair) {
    constexpr int unknown = 9999;
    const std::pair<QString, int> texts[] = {
        {u"Кино"_s, windowsCyrillic},
        {u"Kino"_s, windowsCyrillic},
        {u"Don’t – “Stop”"_s, koi8},
        {u"Café"_s, utf8},
        {u"“Café”"_s, utf8},
        {u"Ã¤ 日本"_s, utf8},
        {u"Café"_s, ascii},
        {u"Êèíî"_s, unknown},
        {u"Êèíî"_s, 0},
        {u""_s, windowsCyrillic},
        {QString(65'535, u'ê'), windowsCyrillic},
    };
    for (const auto& [text, encoding] : texts) EXPECT_EQ(VQStringEncodingRoundTrip(text, encoding), text);
}

TEST(TextRepair, TakesTheFirstValueOfATagText) {
    EXPECT_EQ(VQNSStringFirstValue(u"Rock; Pop"_s), u"Rock"_s);
    EXPECT_EQ(VQNSStringFirstValue(u" ; "_s), u""_s);
}
