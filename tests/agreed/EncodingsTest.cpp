/*
 * Checks that text can be decoded by encoding numbers of either sign and that encoding names map
 * to such numbers.
 */
#include "agreed/Encodings.h"

#include <gtest/gtest.h>

#include "text/EncodingNumbers.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

TEST(Encodings, HaveNumbersOfTwoKinds) {
    // Both numbers read the bytes of the Latin letters as Windows Cyrillic: Ê is 0xCA, which is К
    // there.
    for (const int windowsCyrillic : {11, -0x0502})
        EXPECT_EQ(VQStringEncodingRoundTrip(u"Êèíî"_s, windowsCyrillic), u"Кино"_s);
    // An unknown number leaves the text unchanged.
    for (const int unknown : {0, 9999, -9999})
        EXPECT_EQ(VQStringEncodingRoundTrip(u"Êèíî"_s, unknown), u"Êèíî"_s);
    const std::pair<const char*, int> reported[] = {
        {"UTF-8", 4}, {"KOI8-R", -0x0A02}, {"BIG5", -0x0A03}, {"nonsense", 0}};
    for (const auto& [name, number] : reported) EXPECT_EQ(numberOfEncoding(name), number) << name;
}
