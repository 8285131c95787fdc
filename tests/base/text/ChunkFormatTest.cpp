/*
 * Checks a binary format of tagged chunks, from the exact bytes written to reading them back. A
 * reader takes chunks in order, and a read with the wrong tag or a damaged length fails without
 * changing the caller's variable. Document type and minimum size are checked on opening.
 */
#include "text/ChunkFormat.h"

#include <gtest/gtest.h>

using namespace lorimel;

namespace {

std::string albumList() {
    VQChunkWriter writer;
    writer.writeText(10, "-");
    writer.writeText(11, "-");
    writer.writeInt32(chunkTagCount, 0);
    return writer.finish();
}

} // namespace

TEST(ChunkFormat, WritesTheStoredForm) {
    // The root's length 0x2C is 44: two texts of 14 bytes and a number of 16. With 24 bytes before
    // and 4 behind, that makes 72, which is passed because the literal contains zeros.
    const std::string expected(
        "\x02\x01\x7F\x7F\x02\x01\0\0\0\0\0\0" // document
        "\0\0\0\0\x2C\0\0\0\0\0\0\0"           // root
        "\x0A\0\x06\0\x02\0\0\0\0\0\0\0-\0"    // two texts
        "\x0B\0\x06\0\x02\0\0\0\0\0\0\0-\0"
        "\x02\0\x02\0\x04\0\0\0\0\0\0\0\0\0\0\0" // a number
        "\x02\x01\x7F\x7F",
        72);
    EXPECT_EQ(albumList(), expected);
}

TEST(ChunkFormat, ReadsWhatItWrote) {
    VQChunkWriter writer(7, 3);
    // The text is cut at its first invalid byte, so only "Björk" comes back. The literal is split
    // because "\xFF" would take the following "da" as more hex digits.
    writer.writeText(10, std::string("Björk\xFF") + "damaged");
    writer.writeInt32(12, -5);
    writer.writeDouble(25, 0.1);
    const std::string document = writer.finish();

    // The type asked for must match the 7 that was written.
    EXPECT_FALSE(VQChunkReader(document, 8).isOk());
    VQChunkReader reader(document, 7);
    ASSERT_TRUE(reader.isOk());
    EXPECT_EQ(reader.version(), 3);
    std::string text;
    std::int32_t number = 0;
    double fraction = 0;
    // A refused tag does not use up the chunk: the next line still reads it.
    EXPECT_FALSE(reader.readText(11, text)) << "another tag";
    EXPECT_TRUE(reader.readText(10, text));
    EXPECT_TRUE(reader.readInt32(12, number));
    EXPECT_TRUE(reader.readDouble(25, fraction));
    EXPECT_FALSE(reader.readInt32(0, number)) << "the end";
    EXPECT_EQ(text, "Björk");
    EXPECT_EQ(number, -5);
    EXPECT_EQ(fraction, 0.1);
}

TEST(ChunkFormat, DamagedLengthsAreNotRead) {
    std::string document = albumList();
    // The first text starts behind 24 bytes, and its length follows 4 bytes later, at 28.
    for (int byte = 28; byte < 36; ++byte) document[byte] = '\x7F'; // the length of the first text
    VQChunkReader reader(document);
    std::string text = "before";
    EXPECT_FALSE(reader.readText(10, text));
    EXPECT_EQ(text, "before");

    // Fewer than 24 bytes cannot hold both leading headers.
    for (std::size_t length = 0; length < 24; ++length)
        EXPECT_FALSE(VQChunkReader(std::string_view(document).substr(0, length)).isOk()) << length;
}
