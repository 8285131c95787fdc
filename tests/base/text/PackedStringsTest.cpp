/*
 * Packs lists of strings into one line of text that can stand in a URL, and unpacks them. Packing
 * lowers capitals and drops empty and repeated strings, and a damaged line gives no list at all.
 */
#include "text/PackedStrings.h"

#include <gtest/gtest.h>

#include "text/Codecs.h"

using namespace lorimel;

using Texts = std::vector<std::string>;

TEST(PackedStrings, ComeBackOnceEachAndWithoutCapitals) {
    // Each é takes two bytes, and neither survives: a long text is cut between characters, never
    // inside one.
    const std::string longText(258, 'x');
    const Texts texts = {"Rock", "rock", "", longText + "éé", "a b:1"};
    const std::string line = VQStringListPack(texts);
    EXPECT_EQ(VQStringListUnpack(line), (Texts{"rock", longText, "a b:1"}));
    EXPECT_EQ(line.find_first_of("+/= \r\n"), line.npos);

    // Takes off only the URL layer. "+" must survive because it is a Base64 digit; it is then
    // turned into a blank, which the plain form has to accept in its place.
    std::string plain = VQBufferAppendURLDecoded(line, URLDecode_KeepPlus);
    std::replace(plain.begin(), plain.end(), '+', ' ');
    EXPECT_EQ(VQStringListUnpack(plain, StringList_PlainBase64), VQStringListUnpack(line));

    // An empty list packs into a valid line, which differs from a damaged one.
    EXPECT_EQ(VQStringListUnpack(VQStringListPack({})), Texts());
    EXPECT_EQ(VQStringListUnpack(VQStringListPack({"a", "b", "c"}, 3)), (Texts{"a", "b"}));
}

TEST(PackedStrings, DamagedLinesAreRefused) {
    const std::string bytes = VQBase64Decode(VQBufferAppendURLDecoded(VQStringListPack({"rock", "pop"})));
    const auto isAccepted = [](const std::string& block) {
        return VQStringListUnpack(VQBase64Encode(block), StringList_PlainBase64).has_value();
    };
    ASSERT_TRUE(isAccepted(bytes));
    constexpr std::size_t headerSize = 12, trailerSize = 12;
    // Each shortened block must be refused, and so must each flipped bit in the 12 bytes at either
    // end. Flips in between are not tested.
    for (std::size_t i = 0; i < bytes.size(); ++i) {
        EXPECT_FALSE(isAccepted(bytes.substr(0, i))) << i;
        if (i >= headerSize && i < bytes.size() - trailerSize) continue;
        std::string damaged = bytes;
        damaged[i] ^= 1;
        EXPECT_FALSE(isAccepted(damaged)) << i;
    }
}
