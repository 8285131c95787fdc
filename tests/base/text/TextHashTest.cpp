/*
 * Checks the naming of cache files, the walk over lines of text, and the parser of keys and
 * values. File names are lower-cased keys or, where a key is too long or unsuitable, MD5 digests.
 * The line walk calls a function for each line and can be stopped by it.
 */
#include "text/TextHash.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "text/Codecs.h"

using namespace lorimel;

using testing::ElementsAre;

namespace {

// Collects the lines and checks on every call that the returned count equals the number of lines
// accepted.
std::vector<std::string> lines(std::string_view text, char end = '\n', LineBlanks blanks = LineBlanks::Trim) {
    std::vector<std::string> all;
    const std::size_t count = VQTextForEachLine(text, end, blanks, [&](std::string_view line) {
        all.emplace_back(line);
        return true;
    });
    EXPECT_EQ(count, all.size());
    return all;
}

// Joins entries as "key:value", which keeps their order and duplicates visible.
std::vector<std::string> parsed(std::string_view text, unsigned options = 0) {
    VQKeyValueText list('=', '\n', options);
    const bool any = list.Parse(text);
    EXPECT_EQ(any, !list.entries.empty());
    std::vector<std::string> all;
    for (const VQKeyValueEntry& entry : list.entries) all.push_back(entry.key + ':' + entry.value);
    return all;
}

} // namespace

// Stored caches are found again only while these values stay.
TEST(TextHash, NamesOfCacheFilesNeverChange) {
    // 63 characters still serve as a name, lower-cased. At 70 the name is a digest, taken of the
    // lower-cased key, so case makes no difference there either.
    const std::string letters(70, 'A');
    EXPECT_EQ(VQCacheKeyToFileName(letters.substr(0, 63)), std::string(63, 'a'));
    EXPECT_EQ(VQCacheKeyToFileName(letters), VQMD5HexDigest(std::string(70, 'a')));
    // No character here can stand in a file name, so a digest keeps the key from ending up without
    // a name. Only an empty key gives an empty name.
    EXPECT_EQ(VQCacheKeyToFileName("?!"), "c16da609b86c01f16a2c609eac4ccb0c");
    EXPECT_EQ(VQCacheKeyToFileName(""), "");
}

TEST(TextHash, NoKeyNamesAFolderOfTheCache) {
    // Both consist of permitted characters but would name the cache folder or its parent, so they
    // are hashed.
    for (const char* key : {".", ".."}) EXPECT_EQ(VQCacheKeyToFileName(key), VQMD5HexDigest(key));
}

TEST(TextHash, WalksLinesWhateverEndsThem) {
    EXPECT_THAT(lines("a\nb\r\n c \rd"), ElementsAre("a", "b", "c", "d"));
    // An empty line in the middle is reported, but an end at the very end of the text starts no
    // further line.
    EXPECT_THAT(lines("a\n\nb\n"), ElementsAre("a", "", "b"));
    // "\n\r" is two ends with an empty line between them; only "\r\n" counts as one.
    EXPECT_THAT(lines("a\n\rb\r"), ElementsAre("a", "", "b"));
    EXPECT_THAT(lines("\r\r\n\r\n"), ElementsAre("", "", ""));
    // Keep leaves the blanks, but the "\r" still goes because it belongs to the line end.
    EXPECT_THAT(lines(" a\r\n b \n", '\n', LineBlanks::Keep), ElementsAre(" a", " b "));
    // With another end character a newline no longer divides; here it is trimmed away like a
    // blank.
    EXPECT_THAT(lines("a|b\n|c", '|'), ElementsAre("a", "b", "c"));
    // The length of 6 takes in the zero and what follows. The walk stops at the zero, so "c" is
    // never reported.
    EXPECT_THAT(lines(std::string_view("a\nb\0c\n", 6)), ElementsAre("a", "b"));
    EXPECT_THAT(lines(""), ElementsAre());
}

TEST(TextHash, StopsTheWalkWhenToldTo) {
    int calls = 0;
    // The second call returns false and ends the walk. It is not counted, so two calls give 1, and
    // "c" is not visited.
    EXPECT_EQ(VQTextForEachLine("a\nb\nc", '\n', LineBlanks::Trim, [&](auto) { return ++calls < 2; }), 1U);
    EXPECT_EQ(calls, 2);
}

TEST(TextHash, ParsesKeysAndValues) {
    EXPECT_THAT(parsed("a=1\r\nb=2\r\na=3"), ElementsAre("a:1", "b:2", "a:3"));
    EXPECT_THAT(parsed(" a = x = y \n=v\nk=\nnothing\n\n#c=1"), ElementsAre("a:x = y", "k:", "#c:1"));
    EXPECT_THAT(parsed("\n \n"), ElementsAre());

    // The restart happens only when another entry follows, so the blank line at the end does not
    // empty the list.
    EXPECT_THAT(parsed("a=1\n\nb=2\n\n", kVQKeyValueBlankLineRestarts), ElementsAre("b:2"));
    EXPECT_THAT(parsed("#a=1\nb=2", kVQKeyValueSkipComments), ElementsAre("b:2"));
    // Decoding applies to both sides, but only the key is lower-cased.
    EXPECT_THAT(parsed("Name%20One=A+B", kVQKeyValueURLDecode | kVQKeyValueLowercaseKey),
                ElementsAre("name one:A B"));
    EXPECT_THAT(parsed("\"'a'\"='b'\"\n''=\"", kVQKeyValueUnquoteKey | kVQKeyValueUnquoteValue),
                ElementsAre("a:b", ":"));
}

TEST(TextHash, ReadsNumbersByKey) {
    VQKeyValueText list('=', '\n');
    list.Parse("a=1\na=3\nversion=version 2.5 beta\nnegative=-5\ntext=abc\nempty=\nhalf=.5");
    // Text before a number is skipped and text behind it ignored, so "version 2.5 beta" gives 2.5.
    // Without a number or without the key the result is 0.
    const std::pair<const char*, double> numbers[] = {{"A", 1},      {"version", 2.5}, {"negative", 5},
                                                      {"text", 0},   {"empty", 0},     {"half", 0.5},
                                                      {"missing", 0}};
    for (const auto& [key, number] : numbers) EXPECT_EQ(list.GetNumber(key), number) << key;
}
