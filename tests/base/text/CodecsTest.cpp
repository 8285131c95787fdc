/*
 * Checks Base64 and URL encoding in both directions. Encoders follow flags or the intended use,
 * while decoders accept damaged input: stray characters are skipped in Base64, and broken escapes
 * stay as they are in URLs.
 */
#include "text/Codecs.h"

#include <gtest/gtest.h>

using namespace lorimel;

TEST(Base64, EncodesWithAndWithoutPaddingAndLines) {
    const std::string line(76, 'A');
    struct Case {
        std::string bytes;
        unsigned flags;
        std::string text;
    };
    // 57 bytes make 76 characters, one full line without a break behind it. The 58th byte starts a
    // new line unless breaks are turned off.
    for (const Case& test :
         {Case{"", 0, ""}, Case{"ab", 0, "YWI="}, Case{"ab", Base64_NoPadding, "YWI"},
          Case{std::string(57, '\0'), 0, line}, Case{std::string(58, '\0'), 0, line + "\r\nAA=="},
          Case{std::string(58, '\0'), Base64_NoLineBreaks, line + "AA=="}}) {
        EXPECT_EQ(VQBase64Encode(test.bytes, test.flags), test.text);
        EXPECT_EQ(VQBase64Decode(test.text), test.bytes);
    }
    // Blanks, line breaks, "-", "_" and an early "=" are all skipped, which leaves "YWJj" twice.
    EXPECT_EQ(VQBase64Decode("Y W\r\nJ-_j=YWJj"), "abcabc");
}

TEST(URLEncoding, EscapesWhatItsUseDemands) {
    // One text for three uses: a query value escapes "/" and "+", a playlist keeps even "%", and a
    // file URL keeps blanks but escapes "%", "#" and "?".
    const std::string text = "a /%+=#?&'\"[]<>é\n~";
    EXPECT_EQ(VQBufferAppendURLEncoded(text, URLEncode_QueryValue),
              "a%20%2F%25%2B%3D%23%3F%26%27%22%5B%5D%3C%3E%C3%A9%0A~");
    EXPECT_EQ(VQBufferAppendURLEncoded(text, URLEncode_PlaylistLocation),
              "a%20/%+=#?&%27%22%5B%5D%3C%3E%C3%A9%0A~");
    EXPECT_EQ(VQBufferAppendURLEncoded(text, URLEncode_FileURL),
              "a /%25+=%23%3F%26%27%22%5B%5D%3C%3E%C3%A9%0A~");
}

TEST(URLDecoding, KeepsWhatIsNoEscape) {
    // Control characters become blanks, even when escaped. Only the path form keeps them, and
    // there too "%00" gives a blank.
    EXPECT_EQ(VQBufferAppendURLDecoded("a+b%41%0A%c3%A9%00"), "a bA é ");
    EXPECT_EQ(VQBufferAppendURLDecoded("a+b%01", URLDecode_KeepPlus), "a+b ");
    EXPECT_EQ(VQBufferAppendURLDecoded("a+b%01%0a%00", URLDecode_Path), "a+b\x01\n ");
    for (const char* text : {"%", "%4", "%4g", "100%%", ""}) EXPECT_EQ(VQBufferAppendURLDecoded(text), text);
    EXPECT_EQ(VQStringAssignURLDecoded("%20%20One+1%20"), "One+1");
}
