/*
 * Checks the parser for lists of keys and values and its lookup of numbers. Entries keep their
 * order and duplicates, and options switch on comments, unquoting, decoding and restarting at
 * blank lines.
 */
#include "text/KeyValues.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using namespace lorimel;

using testing::ElementsAre;

namespace {

// Joins each entry as "key:value" for short comparisons, and checks on every call that Parse()
// returns true just when there are entries.
std::vector<std::string> parsed(std::string_view text, unsigned options = 0) {
    VQKeyValueText list('=', '\n', options);
    const bool any = list.Parse(text);
    EXPECT_EQ(any, !list.entries.empty());
    std::vector<std::string> all;
    for (const VQKeyValueEntry& entry : list.entries) all.push_back(entry.key + ':' + entry.value);
    return all;
}

} // namespace

TEST(KeyValues, ParsesKeysAndValues) {
    EXPECT_THAT(parsed("a=1\r\nb=2\r\na=3"), ElementsAre("a:1", "b:2", "a:3"));
    // Only the first "=" divides. Lines without one or without a key are dropped, an empty value
    // stays, and "#" is an ordinary character unless comments are skipped.
    EXPECT_THAT(parsed(" a = x = y \n=v\nk=\nnothing\n\n#c=1"), ElementsAre("a:x = y", "k:", "#c:1"));
    EXPECT_THAT(parsed("\n \n"), ElementsAre());

    // An entry behind a blank line throws away those before it. The blank line at the end has no
    // entry behind it, so b stays.
    EXPECT_THAT(parsed("a=1\n\nb=2\n\n", kVQKeyValueBlankLineRestarts), ElementsAre("b:2"));
    EXPECT_THAT(parsed("#a=1\nb=2", kVQKeyValueSkipComments), ElementsAre("b:2"));
    EXPECT_THAT(parsed("Name%20One=A+B", kVQKeyValueURLDecode | kVQKeyValueLowercaseKey),
                ElementsAre("name one:A B"));
    // Quotes go in several layers and need not match. A key that becomes empty by unquoting is
    // kept, unlike one that was empty from the start.
    EXPECT_THAT(parsed("\"'a'\"='b'\"\n''=\"", kVQKeyValueUnquoteKey | kVQKeyValueUnquoteValue),
                ElementsAre("a:b", ":"));
}

TEST(KeyValues, ReadsNumbersByKey) {
    VQKeyValueText list('=', '\n');
    list.Parse("a=1\na=3\nversion=version 2.5 beta\nnegative=-5\ntext=abc\nempty=\nhalf=.5");
    // Keys match without regard to case, and the first of two wins, so "A" gives 1. The number
    // starts at the first digit or point, which loses the minus of -5.
    const std::pair<const char*, double> numbers[] = {{"A", 1},      {"version", 2.5}, {"negative", 5},
                                                      {"text", 0},   {"empty", 0},     {"half", 0.5},
                                                      {"missing", 0}};
    for (const auto& [key, number] : numbers) EXPECT_EQ(list.GetNumber(key), number) << key;
}
