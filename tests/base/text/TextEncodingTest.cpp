/*
 * Checks how text of uncertain encoding becomes UTF-8 and is converted between Unicode forms.
 * Damaged UTF-8 is mostly cut at its first bad byte, while text from files is kept whole. A byte
 * order mark decides the encoding where there is one; otherwise UTF-16 has to be recognised by its
 * contents.
 */
#include "text/TextEncoding.h"

#include <gmock/gmock.h>

using namespace Qt::StringLiterals;
using namespace std::string_literals;
using namespace lorimel;

TEST(TextEncoding, FindsTheWellFormedBeginningOfUTF8) {
    // Pairs a text with the number of bytes before its first malformed sequence. A sequence counts
    // whole or not at all, so the two bytes of an unfinished "€" give 0.
    const std::pair<std::string_view, std::size_t> texts[] = {
        {"", 0},
        {"plain text, longer than a word", 30},
        {"\xE2\x82\xAC", 3},
        {"\xF0\x9F\x98\x80!", 5},
        {"abc\xE9"
         "def",
         3},
        {"12345678\xFF", 8},
        {"\xE2\x82", 0},         // incomplete
        {"\xC0\xAF", 0},         // overlong
        {"\xE0\x9F\xBF", 0},     // overlong
        {"\xF0\x8F\xBF\xBF", 0}, // overlong
        {"\xED\xA0\x80", 0},     // half of a surrogate pair
        {"\xED\x41\x80", 0},
        {"\xF4\x90\x80\x80", 0}, // above U+10FFFF
        {"\xFC\x80\x80\x80\x80\x80", 0},
    };
    for (const auto& [text, length] : texts)
        EXPECT_EQ(VQUTF8ValidPrefixLength(text), length)
            << QByteArray(text.data(), text.size()).toHex().data();
}

TEST(TextEncoding, CutsTextBetweenCharacters) {
    // The size includes a closing zero: "aé" has three bytes and needs 4. With 3, half of é would
    // fit, so all of it is left out.
    EXPECT_EQ(VQStrCopyUTF8("aé", 3), "a");
    EXPECT_EQ(VQStrCopyUTF8("aé", 4), "aé");
    EXPECT_EQ(VQStrCopyUTF8("é", 2), "");
    EXPECT_EQ(VQStrCopyUTF8("a", 0), "");
    EXPECT_EQ(VQStringAssignText("t\xE9t\xE9"), "t");
    // Cutting at a bad first byte would leave nothing, so the text is kept unchanged instead.
    EXPECT_EQ(VQStringAssignText("\xE9t\xE9"), "\xE9t\xE9");
}

TEST(TextEncoding, ConvertsBetweenTheUnicodeForms) {
    const std::string text = "aé日😀";
    EXPECT_EQ(VQStringUTF8ToUTF16(text), u"aé日😀"_s);
    EXPECT_EQ(VQStringUTF8ToUTF32(text), U"aé日😀");
    EXPECT_EQ(VQStringUTF16ToUTF8(u"aé日😀"), text);
    EXPECT_EQ(VQStringUTF32ToUTF8(U"aé日😀"), text);

    EXPECT_EQ(VQStringUTF8ToUTF16("ab\xFF"
                                  "c"),
              u"ab"_s);
    // A lone surrogate has no UTF-8 form; either a replacement or its omission is accepted.
    EXPECT_THAT(VQStringUTF16ToUTF8(QChar(0xD800) + u"a"_s), testing::AnyOf("?a", "a")); // half a character
}

TEST(TextEncoding, DecodesTextBehindAByteOrderMark) {
    // The suffix s keeps the zeros inside the literals. FF FE 00 00 must be tried as UTF-32 before
    // UTF-16, whose mark is its beginning. Text ends at a zero unit, and without a whole mark
    // there is no result.
    const std::pair<std::string, std::optional<std::string>> texts[] = {
        {"\0\0\xFE\xFF\0\0\0A\0\1\xF6\0"s, "A😀"},
        {"\xFF\xFE\0\0A\0\0\0"s, "A"},
        {"\xFE\xFF\0A\x20\xAC"s, "A€"},
        {"\xFF\xFE"
         "A\0\xAC\x20!"s,
         "A€"}, // half a unit at the end
        {"\xFF\xFE"
         "A\0\0\0B\0"s,
         "A"},
        {"\xFF\xFE"s, ""},
        {"\xEF\xBB\xBFé"s, "é"},
        {"\xEF\xBB"s, std::nullopt},
        {"abc"s, std::nullopt},
    };
    for (const auto& [bytes, text] : texts)
        EXPECT_EQ(VQTextDecodeBOM(bytes), text) << QByteArray::fromStdString(bytes).toHex().data();
}

// Cyrillic letters put a non-zero byte in both halves of a unit, so a test for zeros in every
// second byte would not be enough.
TEST(TextEncoding, KnowsUTF16WithoutAMark) {
    const std::u16string text = u"Ночь\\1.mp3\r\n";
    std::string little, big;
    for (const char16_t unit : text) {
        // Splits each unit by hand, low byte first and then high byte first, so the test does not
        // depend on the machine's byte order.
        little.append({char(unit), char(unit >> 8)});
        big.append({char(unit >> 8), char(unit)});
    }
    for (const std::string& bytes : {little, big, "\xFF\xFE" + little})
        EXPECT_EQ(textOfFile(bytes), "Ночь\\1.mp3\r\n");
    // Latin-1 text and plain text with a few zeros at its end must not be taken for UTF-16; the
    // bytes come back unchanged.
    for (const std::string& bytes : {"caf\xE9.mp3"s, "a.mp3\n\0"s, "a.mp3\n\0\0\0"s, ""s})
        EXPECT_EQ(textOfFile(bytes), bytes);
}

// With a UTF-8 mark only the mark is removed. Cutting at the bad byte would lose the second line
// of the list.
TEST(TextEncoding, ABadByteBehindAByteOrderMarkDoesNotCostTheRest) {
    EXPECT_EQ(VQTextDecodeBOM("\xEF\xBB\xBF"
                              "caf\xE9.mp3\nnext.mp3"),
              "caf\xE9.mp3\nnext.mp3");
}
