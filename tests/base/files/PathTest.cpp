/*
 * Tests functions that take paths apart, join, shorten and clean them. Most cases are tables of
 * texts that need no file on the disk; the last test makes a linked folder, because there the text
 * and the disk give different answers. A thread through the tables is the backslash: it separates
 * names in paths such as "C:\x", but belongs to the name once a path begins with a slash.
 */
#include "files/Path.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include "support/TempFolder.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

TEST(Path, IsTakenApart) {
    struct Case {
        const char *path, *folder, *fullName, *name, *extension;
    };
    // The extension comes back in lower case and with its dot. A name that begins with its last
    // dot, such as ".hidden", is both name and extension, and a path that ends with a separator
    // has an empty file name.
    for (const Case& test : {
             Case{"/a/b.mp3", "/a", "b.mp3", "b", ".mp3"},
             {"/b.mp3", "/", "b.mp3", "b", ".mp3"},
             {"/", "/", "", "", ""},
             {"", "", "", "", ""},
             {"b.mp3", "", "b.mp3", "b", ".mp3"},
             {"a/b/", "a/b", "", "", ""},
             {"C:\\x\\Song.MP3", "C:\\x", "Song.MP3", "Song", ".mp3"},
             {"\\b.mp3", "", "b.mp3", "b", ".mp3"},
             {"/x/a.b.c", "/x", "a.b.c", "a.b", ".c"},
             {"/x/name.", "/x", "name.", "name", "."},
             {"/x/.hidden", "/x", ".hidden", ".hidden", ".hidden"},
             {"/a.b/c", "/a.b", "c", "c", ""},
             {"a.tar.GZ", "", "a.tar.GZ", "a.tar", ".gz"},
             {"/x/AC\\DC.mp3", "/x", "AC\\DC.mp3", "AC\\DC", ".mp3"},
         }) {
        SCOPED_TRACE(test.path);
        EXPECT_EQ(VQPath::GetFolderFromPath(test.path), test.folder);
        EXPECT_EQ(VQPath::GetFullFileNameFromPath(test.path), test.fullName);
        EXPECT_EQ(VQPath::GetFileNameFromPath(test.path), test.name);
        EXPECT_EQ(VQFileExt::GetLowerExtension(test.path), test.extension);
    }
    // Japanese names of 255 characters have 765 bytes.
    const std::string longName(765, 'x');
    EXPECT_EQ(VQPath::GetFileNameFromPath("/a/" + longName + ".mp3"), longName);
}

TEST(Path, NamesOutOfListsAreJoined) {
    struct Case {
        const char *folder, *name, *suffix, *joined;
    };
    // Backslashes in the name become slashes, while those in a folder that begins with a slash
    // stay. One slash stands between the parts however many were given, and an empty name adds
    // none.
    for (const Case& test : {
             Case{"/a", "b.mp3", "", "/a/b.mp3"},
             {"/a/", "/b", "", "/a/b"},
             {"/a", "/b", ".txt", "/a/b.txt"},
             {"", "b", ".txt", "b.txt"},
             {"C:\\dir\\", "x", "", "C:/dir/x"},
             {"/a", "", "", "/a"},
             {"/", "", "", ""},
             {"/a", "CD1\\b.mp3", "", "/a/CD1/b.mp3"},
             {"/AC\\DC", "b.mp3", "", "/AC\\DC/b.mp3"},
         })
        EXPECT_EQ(VQPathJoin::Join(test.folder, test.name, test.suffix), test.joined);
    // JoinEntry leaves the name as it is, unlike Join above, so "..\b" stays one entry of "/a" and
    // does not lead out of it.
    EXPECT_EQ(VQPathJoin::JoinEntry("/a", "..\\b"), "/a/..\\b");
    EXPECT_EQ(VQPathJoin::JoinEntry("/", "b"), "/b");
}

TEST(Path, IsCondensedInTheMiddle) {
    const std::string path = "/Users/user/Music/Albums/Live/track01.mp3";
    // The results stay below the limit. This one has 27 characters, and keeping "/Music" too would
    // make 33.
    EXPECT_EQ(VQPath::CondensePath(path, 30), "/Users/user/.../track01.mp3");
    // The path has exactly 41 characters and is still shortened, to 40.
    EXPECT_EQ(VQPath::CondensePath(path, 41), "/Users/user/Music/Albums/.../track01.mp3");
    EXPECT_EQ(VQPath::CondensePath(path, 60), path);
    EXPECT_EQ(VQPath::CondensePath("Music/Albums/Live/track01.mp3", 20), "");
    // Even the shortest form, "//.../c.mp3", has 11 characters, so nothing fits and the result is
    // empty.
    EXPECT_EQ(VQPath::CondensePath("/a/b/c.mp3", 10), "");
    EXPECT_EQ(VQPath::CondensePath("/Music/Albums/c.mp3", 12), "//.../c.mp3");
    EXPECT_EQ(VQPath::CondensePath("////", 2), "");
}

TEST(Path, SeparatorsAndRoots) {
    EXPECT_EQ(VQPath::RemoveTrailingSeparators("/a/b//"), "/a/b");
    EXPECT_EQ(VQPath::RemoveTrailingSeparators("/"), "/");
    EXPECT_EQ(VQPathNormalize("a\\b//"), "a/b/");
    EXPECT_TRUE(VQPathEndsWithSeparator("a\\"));
    EXPECT_FALSE(VQPathEndsWithSeparator("/a\\"));
    for (const char* path : {"/", "C:x", "\\\\server\\x"}) EXPECT_TRUE(VQPathIsAbsolute(path)) << path;
    // One backslash in front is not enough, and a drive must be a letter.
    for (const char* path : {"", "Music/a.mp3", "\\x", "1:x"}) EXPECT_FALSE(VQPathIsAbsolute(path)) << path;
}

TEST(Path, IsStandardized) {
    const std::string home = qgetenv("HOME").toStdString();
    // Above the root there is just the root again, so "/a/../../b" ends at "/b". In a relative
    // path ".." stays, and "~" stands for the home folder just at the front.
    const std::pair<std::string, std::string> cases[] = {
        {"/a//b/./c/", "/a/b/c"},     {"/a/../../b", "/b"}, {"a/../b", "a/../b"}, {"a\\b\\", "a/b"},
        {"/AC\\DC/x", "/AC\\DC/x"},   {"//", "/"},          {"./", "."},          {"", ""},
        {"~/Music", home + "/Music"}, {"/a/~", "/a/~"},
    };
    for (const auto& [path, standard] : cases) EXPECT_EQ(VQPathStandardize(path), standard) << path;
}

TEST(Path, TheParentOfALinkedFolderIsTheOneOnTheDisk) {
    const TempFolder folder;
    // The temporary folder may itself be reached through a link, which would spoil the comparison
    // with resolved paths.
    const std::string root = QDir(folder.path()).canonicalPath().toStdString();
    folder.write(u"elsewhere/deep/x"_s);
    ASSERT_EQ(symlink((root + "/elsewhere/deep").c_str(), (root + "/link").c_str()), 0);
    // The link leads to elsewhere/deep, whose parent is elsewhere. The text alone would give the
    // root as the parent.
    EXPECT_EQ(VQPathStandardize(root + "/link/../y"), root + "/elsewhere/y");
    EXPECT_EQ(standardizePathText(root + "/link/../y"), root + "/y");
}
