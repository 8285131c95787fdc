/*
 * Checks MD5 digests against known values, with the input given whole or in pieces.
 */
#include "text/Md5.h"

#include <gtest/gtest.h>

using namespace lorimel;

TEST(Md5, GivesTheSameInAnyPieces) {
    const std::string text =
        "12345678901234567890123456789012345678901234567890123456789012345678901234567890";
    VQMD5 digest;
    EXPECT_EQ(digest.finalHex(), "d41d8cd98f00b204e9800998ecf8427e");
    // The 80 bytes cross MD5's block of 64, and the sizes end before, at and beyond that border.
    for (const size_t piece : {1, 7, 64, 80}) {
        // finalHex() ends a digest, so each round must start afresh.
        digest.init();
        for (size_t at = 0; at < text.size(); at += piece)
            digest.update(std::string_view(text).substr(at, piece));
        EXPECT_EQ(digest.finalHex(), "57edf4a22be3c955ac49da2e2107b67a");
    }
}
