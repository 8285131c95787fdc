/*
 * Checks what is reported about paths: their existence and kind, sizes and free space, the making
 * of folders, and locks on a file or on a folder above it. The fixture creates files and links
 * below one temporary root, and a link's target need not exist.
 */
#include "files/FileInfo.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/stat.h>
#include <unistd.h>

#include "files/Path.h"
#include "support/TempFolder.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

namespace {

struct FileInfo : testing::Test {
    TempFolder folder;
    const std::string root = folder.path().toStdString();

    std::string write(const QString& name, const QByteArray& content = {}) {
        return folder.write(name, content).toStdString();
    }
    std::string link(const std::string& target, const char* name) {
        const std::string path = VQPathJoin::JoinEntry(root, name);
        EXPECT_EQ(symlink(target.c_str(), path.c_str()), 0);
        return path;
    }
};

} // namespace

TEST_F(FileInfo, TellsWhatAPathIs) {
    struct Case {
        std::string path;
        bool exists, isFile, isFolder, isLink;
    };
    const std::string file = write(u"file"_s);
    // A link takes file or folder from its target and still counts as a link. The dangling one
    // exists although it is neither. The last path has a zero byte after a real name, so a check
    // that stopped there would wrongly find the file.
    for (const Case& test : {
             Case{file, true, true, false, false},
             {root, true, false, true, false},
             {link(file, "to file"), true, true, false, true},
             {link(root, "to folder"), true, false, true, true},
             {link("missing", "to nothing"), true, false, false, true},
             {root + "/missing", false, false, false, false},
             {"", false, false, false, false},
             {file + std::string("\0.txt", 5), false, false, false, false},
         }) {
        SCOPED_TRACE(test.path);
        EXPECT_EQ(VQFileSystem::PathExists(test.path), test.exists);
        EXPECT_EQ(VQFileInfo::IsFile(test.path), test.isFile);
        EXPECT_EQ(VQFileInfo::IsDirectory(test.path), test.isFolder);
        EXPECT_EQ(VQPathIsSymlink(test.path), test.isLink);
    }
}

TEST_F(FileInfo, Size) {
    const std::string file = write(u"file"_s, "12345");
    EXPECT_EQ(VQFileSizeOfPath(file), 5);
    EXPECT_EQ(VQFileSizeOfPath(root + "/missing"), 0);
    EXPECT_GT(VQVolumeFreeSpace(root), 0);
    // Free space is reported even for a path that does not exist, unlike the size, which is 0
    // then.
    EXPECT_GT(VQVolumeFreeSpace(root + "/missing"), 0);
}

TEST_F(FileInfo, FoldersAreMadeOnce) {
    EXPECT_TRUE(VQMakeDirectory(root + "/a"));
    // A folder that already exists counts as success. A missing parent is not created, and a file
    // of that name is a failure.
    EXPECT_TRUE(VQMakeDirectory(root + "/a"));
    EXPECT_FALSE(VQMakeDirectory(root + "/missing/a"));
    const std::string file = write(u"a/file"_s);
    EXPECT_FALSE(VQMakeDirectory(file));
}

// Only the administrator may lock files, and not on every volume.
TEST_F(FileInfo, LocksAreSeenAndOpenedAlongAPathOfAnyLength) {
    // Four nested names of 100 characters give a path of over 400, although each name on its own
    // is short enough for the file system.
    const QString deep = (QString(100, u'a') + u'/').repeated(4);
    const std::string file = write(deep + u"file"_s, "x");
    const std::string parent = VQPath::GetFolderFromPath(file), top = root + '/' + std::string(100, 'a');
    VQFileSetLocked(top, true);
    if (!VQFileInfo::IsLocked(top)) GTEST_SKIP() << "this user cannot lock files here";
    VQFileSetLocked(file, true);

    EXPECT_TRUE(VQFileInfo::IsLocked(file));
    // The parent has no lock of its own. Looking along its path finds the one on the topmost
    // folder.
    EXPECT_FALSE(VQFileInfo::IsLocked(parent));
    EXPECT_TRUE(VQFileInfo::IsLockedInPath(parent));
    // Must release both the file and the distant folder `top`, or the check along the whole path
    // would still find a lock.
    VQFileInfo::UnlockWithParents(file);
    EXPECT_FALSE(VQFileInfo::IsLockedInPath(file));
}
