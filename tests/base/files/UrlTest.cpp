/*
 * Compares what the address functions make of addresses, plain paths and incomplete texts with
 * tables of expected results. The two kinds follow different rules: a # ends the path of an
 * address but belongs to the name in a plain path. The last test searches lines of text for both
 * kinds.
 */
#include "files/Url.h"

#include <gmock/gmock.h>

#include "support/TempFolder.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

using testing::ElementsAre;

TEST(Url, IsSplit) {
    // The parts are scheme, host, path with query, and port, where 0 means that none was given. A
    // port ends at the first character that is no digit. A leading slash makes a file path, even
    // with :// further on.
    const std::pair<const char*, VQURLParts> cases[] = {
        {"s://h:8080/a?b", {"s", "h", "/a?b", 8080}},
        {"http://h?b", {"http", "h", "?b", 0}},
        {"http://h:80x", {"http", "h", "", 80}},
        {"http://h:", {"http", "h", "", 0}},
        {"/a b/c", {"file", "", "/a b/c", 0}},
        {"/a://b", {"file", "", "/a://b", 0}},
        {"h/a", {"", "h", "/a", 0}},
    };
    for (const auto& [url, parts] : cases) EXPECT_EQ(VQURLSplit(url), parts) << url;
    // Unlike the plain split, this fills gaps: http, the path / and the port of the scheme, whose
    // case does not matter.
    EXPECT_EQ(VQURLPartsFromText("h"), (VQURLParts{"http", "h", "/", 80}));
    EXPECT_EQ(VQURLPartsFromText("HTTPS://h/a"), (VQURLParts{"HTTPS", "h", "/a", 443}));
}

TEST(Url, IsTidied) {
    // The default port goes and dots are resolved, but only before the question mark. A plus stays
    // a plus, and a percent sign without digits stays, too.
    const std::pair<const char*, const char*> cases[] = {
        {"http://h:80/a/./b//../c/?x=/../y", "http://h/a/c/?x=/../y"},
        {"http://h:8080", "http://h:8080/"},
        {"//server/a%20b+c%0A/", "//server/a b+c\n"},
        {"100%", "100%"},
    };
    for (const auto& [text, tidy] : cases) EXPECT_EQ(VQURLNormalize(text), tidy) << text;
}

TEST(Url, OfAFileIsItsPath) {
    EXPECT_EQ(VQURLToPath("FILE://localhost/a%20b/../c%3F"), "/c?");
    EXPECT_EQ(VQURLToPath("http://h/a%20b"), "http://h/a%20b");
    EXPECT_EQ(VQURLToPath("/a%20b"), "/a%20b");
    // The byte \xff is not valid UTF-8, yet the way to an address and back must keep it.
    const std::string path = "/AC\\DC/100% \xff?#ü.mp3";
    EXPECT_EQ(VQURLToPath(VQCFURLFromPath(path)), path);
}

TEST(Url, FolderAndName) {
    struct Case {
        const char *text, *folder, *name;
    };
    // A slash in the query starts no folder, and the top folder of a host keeps its slash.
    for (const Case& test : {
             Case{"http://h/a/b.mp3?q/r#f", "http://h/a", "b"},
             {"http://h/b.mp3", "http://h/", "b"},
             {"http://h/a/", "http://h/a", "a"},
             {"/a/b#1.mp3", "/a", "b#1"},
         }) {
        EXPECT_EQ(VQURLGetFolder(test.text), test.folder);
        EXPECT_EQ(VQURLFileName(test.text), test.name);
    }
}

TEST(Url, IsJoined) {
    EXPECT_EQ(VQURLJoinPath("/a", "b\\c.mp3"), "/a/b/c.mp3");
    // The query is dropped before joining. One leading slash then replaces the whole path, and two
    // replace the host as well.
    EXPECT_EQ(VQURLJoinPath("http://h/a?q", "b.mp3"), "http://h/a/b.mp3");
    EXPECT_EQ(VQURLJoinPath("http://h/a", "/b.mp3"), "http://h/b.mp3");
    EXPECT_EQ(VQURLJoinPath("https://h/a", "//i/b.mp3"), "https://i/b.mp3");
}

TEST(Url, PathsAndAddressesAreFoundAmongLines) {
    const std::string path = "/music/a b";
    const std::string text = " " + path + "\r\n\r\nnothing\nhttp://h/x\r" + VQCFURLFromPath(path) + "\n";
    // A limit of 0 means no limit, and a path that occurs twice is listed twice.
    EXPECT_THAT(VQTextCollectPathsAndURLs(text, 0), ElementsAre(path, "http://h/x", path));
    EXPECT_THAT(VQTextCollectPathsAndURLs(text, 2), ElementsAre(path, "http://h/x"));

    std::string misses;
    for (int i = 0; i < 10; ++i) misses += "a title\n";
    // Ten lines without a find are put up with; after the eleventh the search gives up.
    EXPECT_THAT(VQTextCollectPathsAndURLs(misses + path, 1), ElementsAre(path));
    EXPECT_THAT(VQTextCollectPathsAndURLs(misses + "a title\n" + path, 1), ElementsAre());
}
