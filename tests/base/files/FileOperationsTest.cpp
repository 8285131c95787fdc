/*
 * Tests the removal and making of folders and the search for a common folder, on real files below
 * a TempFolder. The fixture's write() makes a file there and hands its path back as a std::string
 * for the functions under test. The tests change the disk and then look at it, so the order of
 * their steps matters.
 */
#include "files/FileOperations.h"

#include <gtest/gtest.h>
#include <sys/stat.h>
#include <unistd.h>

#include "files/FileInfo.h"
#include "files/Path.h"
#include "support/TempFolder.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

namespace {

struct FileOperations : testing::Test {
    TempFolder folder;
    const std::string root = folder.path().toStdString();

    std::string write(const QString& name, const QByteArray& content = "x") {
        return folder.write(name, content).toStdString();
    }
};

} // namespace

TEST_F(FileOperations, RemovingAFolderLeavesEverythingElseAlone) {
    write(u"keep"_s);
    const std::string outside = VQPath::GetFolderFromPath(write(u"outside/keep"_s));
    const std::string tree = root + "/tree";
    write(u"tree/"_s + (QString(100, u'd') + u'/').repeated(30) + u"file"_s);
    // The backslash is part of this file's name. Were it taken for a separator, removing the entry
    // would hit root/keep, which is read again below.
    write(u"tree/..\\keep"_s);
    ASSERT_EQ(symlink(outside.c_str(), (tree + "/link").c_str()), 0);
    const std::string locked = write(u"tree/locked"_s);
    VQFileSetLocked(locked, true);

    ASSERT_EQ(symlink(tree.c_str(), (root + "/link").c_str()), 0);
    // A link to a folder is refused even with a slash behind it, which makes the system follow the
    // link. That the locked file is still there shows that nothing was removed through it.
    for (const std::string& noFolder : {root + "/link", root + "/link/", root + "/keep", std::string()})
        EXPECT_FALSE(VQFileOperations::RemoveRecursive(noFolder)) << noFolder;
    EXPECT_TRUE(VQFileSystem::PathExists(locked));

    EXPECT_TRUE(VQFileOperations::RemoveRecursive(tree));
    EXPECT_FALSE(VQFileSystem::PathExists(tree));
    EXPECT_EQ(folder.read(u"keep"_s), "x");
    EXPECT_EQ(folder.read(u"outside/keep"_s), "x");
}

TEST_F(FileOperations, MissingFoldersAreMade) {
    EXPECT_TRUE(VQFileOperations::MakeDirectories(root + "/a/b/c/"));
    EXPECT_TRUE(VQFileSystem::FolderExists(root + "/a/b/c"));
    EXPECT_FALSE(VQFileOperations::MakeDirectories(write(u"file"_s) + "/a/b"));
}

TEST_F(FileOperations, TheCommonFolderHoldsWholeNames) {
    struct Case {
        const char *base, *folder, *common;
    };
    for (const Case& test : {
             Case{"", "/Music/A/", "/Music/A"},
             {"/Music/A", "/Music/B", "/Music"},
             {"/Music/A", "/Music/A/CD1", "/Music/A"},
             {"/Music/A/CD1", "/Music/A", "/Music/A"},
             {"/Music/Album", "/Music/Album 2", "/Music"},
             {"/Music/A/CD1", "/Music/AB", "/Music"},
             {"/x", "/y", "/"},
             {"/music", "/Music", "/"},
             {"/", "/x", "/"},
             {"/x", "relative", "/x"},
         }) {
        std::string base = test.base;
        // The flags let the cases name folders that need not exist. Whole names are compared, so
        // "/Music/Album" and "/Music/Album 2" have just "/Music" in common.
        VQPathCommonFolder(base, test.folder, PathCommonFolderUnchecked | PathCommonFolderOfFolder);
        EXPECT_EQ(base, test.common) << test.base << " and " << test.folder;
    }

    std::string base;
    VQPathCommonFolder(base, write(u"a/file"_s));
    EXPECT_EQ(base, root + "/a");
    // Without the flags a path that is not on the disk leaves the base as it was.
    VQPathCommonFolder(base, root + "/missing/file");
    EXPECT_EQ(base, root + "/a");
    VQPathCommonFolder(base, write(u"b/file"_s));
    EXPECT_EQ(base, root);
}
