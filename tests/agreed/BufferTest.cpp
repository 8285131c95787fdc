/*
 * Exercises a growing byte buffer with one position shared by reads and writes, first with plain
 * numbers and text, then with wrapped memory, copies, formatted text and compressed blocks. The
 * tests write, set the position back and read again, so a wrong position shows up as wrong
 * content. Several also look behind the content, where four zero bytes are expected.
 */
#include "agreed/Buffer.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <limits>
#include <memory>

using namespace lorimel;

namespace {

// Deliberately reads past size(), which is valid because the buffer keeps zeros there. The
// explicit length copies them instead of stopping at the first.
std::string bytesBehindData(const VQBuffer& buffer) {
    return std::string(buffer.data() + buffer.size(), 4);
}

const std::string fourZeros(4, '\0');

// Lays out a block by hand: size, compressed size, both big-endian, then the bytes. The position
// goes back to 0 because readCompressed starts reading at the header.
VQBuffer blockOf(std::uint32_t size, std::uint32_t compressedSize, std::string_view bytes) {
    VQBuffer block;
    block.writeUInt32BE(size);
    block.writeUInt32BE(compressedSize);
    block.writeString(bytes);
    block.reserveAndSetPosition(0);
    return block;
}

} // namespace

TEST(VQBuffer, BlocksGrowInStepsAndNeverShrink) {
    // The capacities equal count + 15 rounded up to a multiple of 16: 17 + 15 = 32 stays at 32,
    // while 18 + 15 = 33 becomes 48. Even a count of 0 gets a block.
    for (const auto& [count, capacity] :
         {std::pair(0, 16), {1, 16}, {2, 32}, {17, 32}, {18, 48}, {1000, 1024}}) {
        VQBuffer buffer;
        buffer.reserve(count);
        EXPECT_EQ(buffer.capacity(), capacity) << count;
        buffer.reserve(0);
        EXPECT_EQ(buffer.capacity(), capacity) << count;
        EXPECT_EQ(buffer.size(), 0);
    }
}

TEST(VQBuffer, ReadsWhatWasWritten) {
    VQBuffer buffer;
    buffer.writeUInt32BE(0x01020304);
    // With true the closing zero is written too, so the content is 4 + 3 + 1 = 8 bytes.
    buffer.writeString("ab", true);
    buffer.writeString("c");
    EXPECT_EQ(buffer.view(), std::string_view("\1\2\3\4ab\0c", 8));
    EXPECT_EQ(bytesBehindData(buffer), fourZeros);

    buffer.reserveAndSetPosition(0);
    EXPECT_EQ(buffer.readUInt32BE(), 0x01020304u);
    EXPECT_EQ(buffer.readString(), "ab");
    // No zero follows the "c"; the end of the content closes this string, and a further read gives
    // an empty one.
    EXPECT_EQ(buffer.readString(), "c");
    EXPECT_EQ(buffer.readString(), "");

    // Behind position 5 lie three bytes: b, zero and c. The read returns 3 and fills the remaining
    // two places of the array with zeros.
    buffer.reserveAndSetPosition(5);
    char bytes[5] = {1, 1, 1, 1, 1};
    EXPECT_EQ(buffer.read(bytes, 5), 3);
    EXPECT_EQ(std::string_view(bytes, 5), std::string_view("b\0c\0\0", 5));
    buffer.reserveAndSetPosition(5);
    // A number cut short reads as 0 and still uses up the bytes, leaving the position at the end,
    // 8.
    EXPECT_EQ(buffer.readUInt32BE(), 0u) << "three bytes are no number";
    EXPECT_EQ(buffer.position(), 8);
}

TEST(VQBuffer, WritesBehindTheEndAndInside) {
    VQBuffer buffer("abcdef");
    buffer.reserveAndSetPosition(1);
    buffer.writeString("XY");
    EXPECT_EQ(buffer.view(), "aXYdef");

    // A position behind the end does not change the size. The write does: 100 + 3 = 103.
    buffer.reserveAndSetPosition(100);
    EXPECT_EQ(buffer.size(), 6);
    buffer.writeString("end");
    EXPECT_EQ(buffer.size(), 103);
    EXPECT_EQ(buffer.view().substr(100), "end");
    EXPECT_EQ(bytesBehindData(buffer), fourZeros);

    // The position stood at 103 and has to follow the content down to 2.
    buffer.resize(2);
    EXPECT_EQ(buffer.position(), 2);
    EXPECT_EQ(bytesBehindData(buffer), fourZeros);
}

TEST(VQBuffer, WrappedMemoryStaysTheCallersUntilTheBufferGrows) {
    auto memory = std::make_unique<char[]>(16); // exactly as long, so that a sanitizer sees a read behind it
    std::memcpy(memory.get(), "0123456789abcdef", 16);
    VQBuffer buffer(memory.get(), 16, false);
    EXPECT_EQ(buffer.readString(), "0123456789abcdef");

    // Setting the position moves the content into a block of the buffer's own, where zeros can
    // stand behind it; the caller's 16 bytes have no room for them.
    buffer.reserveAndSetPosition(0);
    EXPECT_NE(buffer.data(), memory.get());
    EXPECT_EQ(buffer.view(), "0123456789abcdef");
    EXPECT_EQ(bytesBehindData(buffer), fourZeros);

    VQBuffer wrapped(memory.get(), 16, false);
    // A copy of a wrapping buffer looks at the same memory, so the X shows in both. The next write
    // needs 1 + 16 = 17 bytes, which makes `wrapped` move to its own block and leaves `second` as
    // it was.
    const VQBuffer second = wrapped;
    wrapped.writeString("X");
    EXPECT_EQ(second.view(), "X123456789abcdef");
    wrapped.writeString("0123456789abcdef");
    EXPECT_EQ(second.view(), "X123456789abcdef");
    EXPECT_EQ(wrapped.view(), "X0123456789abcdef");
}

TEST(VQBuffer, CopiesAreIndependent) {
    VQBuffer buffer("text");
    // A buffer made from text starts with its position at the end, so this write appends.
    VQBuffer copy = buffer;
    copy.writeString("s");
    EXPECT_EQ(buffer.view(), "text");
    EXPECT_EQ(copy.view(), "texts");
    copy = *&copy;
    EXPECT_EQ(copy.view(), "texts");
    buffer = std::move(copy);
    EXPECT_EQ(buffer.view(), "texts");
}

TEST(VQBuffer, FormatsTextOfAnyLength) {
    VQBuffer buffer("<>");
    // The text goes in at position 1 and overwrites the ">", which is why the result has none.
    buffer.reserveAndSetPosition(1);
    const std::string text(10'000, 'x');
    EXPECT_EQ(buffer.appendFormat("%s%d", text.c_str(), 7), text + '7');
    EXPECT_EQ(buffer.view(), '<' + text + '7');
}

TEST(VQBuffer, CompressedBlocksComeBackWhole) {
    for (const std::string& text : {std::string(), std::string("short"), std::string(100'000, 'a')}) {
        VQBuffer document("head");
        ASSERT_TRUE(document.writeCompressed(VQBuffer(text)));
        // The tail shows that reading stops exactly where the block ends, and the older content in
        // `found` has to be replaced, even by an empty text.
        document.writeString("tail");

        document.reserveAndSetPosition(4);
        VQBuffer found("older content");
        ASSERT_TRUE(document.readCompressed(found));
        EXPECT_EQ(found.view(), text);
        EXPECT_EQ(document.readString(), "tail");
    }
}

TEST(VQBuffer, BlocksThatClaimTooMuchAreRefused) {
    struct Case {
        const char* name;
        std::uint32_t size, compressedSize;
        bool isAccepted;
    };
    // Five bytes follow the header in all cases, and a compressed size of 0 marks them as stored.
    // 0xFFFFFFFF is -1 when taken as a signed number. A refused block leaves `found` empty.
    for (const Case& test : {Case{"stored", 5, 0, true}, Case{"stored, more than is there", 6, 0, false},
                             Case{"compressed, more than is there", 5, 6, false},
                             Case{"above the greatest size", 1u << 28, 5, false},
                             Case{"more than the bytes can unpack to", 1'000'000, 5, false},
                             Case{"negative", 0xFFFF'FFFF, 0, false}, Case{"no zlib stream", 5, 5, false}}) {
        VQBuffer found, block = blockOf(test.size, test.compressedSize, "12345");
        EXPECT_EQ(block.readCompressed(found), test.isAccepted) << test.name;
        EXPECT_EQ(found.view(), test.isAccepted ? "12345" : "") << test.name;
    }
    // At the end of the content there is no header at all; this counts as an empty block, so the
    // call succeeds and clears the old content.
    VQBuffer found("old"), atEnd("text");
    EXPECT_TRUE(atEnd.readCompressed(found));
    EXPECT_TRUE(found.isEmpty());
}

TEST(VQBuffer, WritesNoBlockThatCannotBeRead) {
    // 2^28 bytes is the size that reading refuses above. The memory is wrapped, not copied, and
    // stays with the unique_ptr. A refused write must not leave half a header behind "head".
    constexpr std::size_t tooLarge = 1 << 28;
    const std::unique_ptr<void, decltype(&std::free)> memory(std::calloc(tooLarge, 1), &std::free);
    VQBuffer document("head");
    EXPECT_FALSE(document.writeCompressed(VQBuffer(memory.get(), tooLarge, false)));
    EXPECT_EQ(document.view(), "head");
}

TEST(VQBuffer, OutOfMemoryIsAnExceptionThatLeavesTheContent) {
    VQBuffer buffer("text");
    try {
        // Rounding this count up would wrap around to a small number, so it has to be refused
        // before the old block is given up.
        buffer.reserve(std::numeric_limits<std::size_t>::max());
        FAIL() << "no exception";
    } catch (const VQExceptionStd& exception) {
        EXPECT_EQ(exception.code(), 1);
        EXPECT_EQ(exception.className(), "VQBufferException");
    }
    EXPECT_EQ(buffer.view(), "text");
}
