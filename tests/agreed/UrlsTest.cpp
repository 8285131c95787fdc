/*
 * Checks which file name or host name is drawn from an address, with each case listing the input
 * next to the text expected from it.
 */
#include "agreed/Urls.h"

#include <gtest/gtest.h>

using namespace lorimel;

TEST(AgreedUrls, FullNames) {
    // The query goes before the last slash is looked for, so "q/r" does no harm. A plain path
    // keeps its "#".
    for (const auto& [text, name] :
         {std::pair("http://h/a/b.mp3?q/r#f", "b.mp3"), {"http://h/a/", "a"}, {"/a/b#1.mp3", "b#1.mp3"}})
        EXPECT_EQ(VQURLFullFileName(text), name);
}

TEST(AgreedUrls, ShortNamesOfHosts) {
    struct Case {
        const char *host, *name, *longName;
    };
    for (const Case& test : {
             // The long form keeps "music" but still drops "www" and "news". "co.uk" counts as one
             // ending, and numeric addresses stay whole.
             Case{"www.name.com", "name.com", "name.com"},
             {"music.name.com", "name.com", "music.name.com"},
             {"news.name.co.uk", "name.co.uk", "name.co.uk"},
             {"name.com", "name.com", "name.com"},
             {"10.0.0.1", "10.0.0.1", "10.0.0.1"},
             {"localhost", "localhost", "localhost"},
         }) {
        EXPECT_EQ(VQURLHostShortName(test.host, false), test.name);
        EXPECT_EQ(VQURLHostShortName(test.host, true), test.longName);
    }
    // The port and the path are dropped too.
    EXPECT_EQ(VQURLMakeFileName("http://music.name.com:81/x", true), "music.name.com");
    EXPECT_EQ(VQURLMakeFileName("", true), "");
}
