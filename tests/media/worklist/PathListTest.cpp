/*
 * Normalizes paths and addresses in place, classifies them by the flags that come back, and checks
 * whether files can be read. The files are made in a temporary folder first, because a path to
 * nothing gets no flags at all.
 */
#include "worklist/PathList.h"

#include <gmock/gmock.h>

#include "jobs/ProcessInterface.h"
#include "support/OrdinaryPermissions.h"
#include "support/TempFolder.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

using testing::ElementsAre;

TEST(PathList, NormalizesAndClassifies) {
    const TempFolder folder;
    const std::string base = folder.path().toStdString();
    folder.write(u"a b.mp3"_s);
    folder.write(u"a.cue"_s);
    folder.write(u"a.m3u"_s);
    folder.write(u"a.url"_s);
    VQProcessInterfaceStd nobody;
    // The path is copied into a list of its own, since the call rewrites its argument and the
    // flags should tell of one path only.
    const auto classesOf = [&](std::string path) {
        std::vector<std::string> paths = {std::move(path)};
        return VQPathListNormalizeURLs(nobody, paths);
    };
    EXPECT_EQ(classesOf("file://" + base + "/a%20b.mp3"), 0x001);
    // Files share 0x001, and a kind adds its own bit: a cue sheet gives 1 + 2 = 3, a playlist 1 +
    // 4 = 5.
    EXPECT_EQ(classesOf(base + "/./a.cue"), 0x003);
    EXPECT_EQ(classesOf(base + "/a.m3u"), 0x005);
    EXPECT_EQ(classesOf(base + "/a.url"), 0x009);
    EXPECT_EQ(classesOf(base + "/"), 0x100);
    EXPECT_EQ(classesOf("HTTP://example.org/a.mp3"), 0x200);
    EXPECT_EQ(classesOf(base + "/missing.mp3"), 0);

    // There is no folder x, so "x/.." has to be resolved in the text, not on the disk.
    std::vector<std::string> paths = {"file://" + base + "/a%20b.mp3", base + "//x/../a.cue/",
                                      "http://example.org/"};
    VQPathListNormalizeURLs(nobody, paths);
    EXPECT_THAT(paths, ElementsAre(base + "/a b.mp3", base + "/a.cue", "http://example.org/"));
    EXPECT_FALSE(VQPathLengthIsValid(""));
    EXPECT_TRUE(VQPathLengthIsValid(std::string(2046, 'a')));
    EXPECT_FALSE(VQPathLengthIsValid(std::string(2047, 'a')));
}

TEST(PathList, ChecksAccessToWhatPlaylistsNameToo) {
    const TempFolder folder;
    const std::string song = folder.write(u"locked/song.mp3"_s).toStdString(),
                      list = folder.write(u"list.m3u"_s, "missing.mp3\nlocked/song.mp3\n").toStdString();
    VQProcessInterfaceStd nobody;
    // Root may read a file whatever its mode, which would defeat the checks below.
    const OrdinaryPermissions permissions;
    // What is missing or on the web does not count as denied.
    EXPECT_TRUE(VQPathListCheckAccess(nobody, {song, list, "/missing.mp3", "http://example.org/"}));
    QFile::setPermissions(QString::fromStdString(song), QFile::WriteOwner);
    EXPECT_FALSE(VQPathListCheckAccess(nobody, {song}));
    // The list itself is readable; it fails for the song it names relative to its own folder.
    EXPECT_FALSE(VQPathListCheckAccess(nobody, {list}));
    EXPECT_TRUE(VQPathListCheckAccess(nobody, {folder.path().toStdString()}));
}
