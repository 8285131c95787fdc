#include "files/FileOperations.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include "files/FileHandle.h"
#include "files/FileInfo.h"
#include "files/Path.h"
#include "jobs/ProcessInterface.h"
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

struct StopAfter : VQProcessInterfaceStd {
    explicit StopAfter(int blocks) : m_blocks(blocks) {}
    bool isStopRequested() override { return m_blocks-- <= 0; }
    void setProgress(double fraction) override { progress = fraction; }
    double progress = 0;

  private:
    int m_blocks;
};

} // namespace

TEST_F(FileOperations, ACopyHasContentAndTime) {
    const std::string from = write(u"from"_s, QByteArray(100'000, 'a') + "end");
    VQFileHandle(open(from.c_str(), O_RDWR)).SetModificationTime(5'000);
    write(u"to"_s, QByteArray(200'000, 'b'));
    ASSERT_TRUE(VQFileOperations::CopyFile(from, root + "/to"));
    EXPECT_EQ(folder.read(u"to"_s), folder.read(u"from"_s));
    EXPECT_EQ(VQPathGetModificationTime(root + "/to"), 5'000);

    EXPECT_FALSE(VQFileOperations::CopyFile(root + "/missing", root + "/new"));
    EXPECT_FALSE(VQFileOperations::CopyFile(root, root + "/new")) << "a folder";
    EXPECT_FALSE(VQFileSystem::PathExists(root + "/new"));

    StopAfter process(2);
    EXPECT_FALSE(VQFileOperations::CopyFile(process, from, root + "/to"));
    EXPECT_NEAR(process.progress, 0.655, 0.001);
}

TEST_F(FileOperations, AFileIsNeverCopiedOntoItself) {
    const std::string file = write(u"song"_s, "music");
    ASSERT_EQ(symlink(file.c_str(), (root + "/symbolic").c_str()), 0);
    ASSERT_EQ(link(file.c_str(), (root + "/hard").c_str()), 0);
    for (const char* name : {"/song", "/symbolic", "/hard"}) {
        EXPECT_FALSE(VQFileOperations::CopyFile(file, root + name)) << name;
        EXPECT_EQ(folder.read(u"song"_s), "music");
    }
}

TEST_F(FileOperations, AReadErrorIsNoEndOfTheFile) {
    // The first page of a process's memory can be opened but not read.
    EXPECT_FALSE(VQFileOperations::CopyFile("/proc/self/mem", root + "/to"));
}

TEST_F(FileOperations, AFileThatSomebodyWritesIsLeftAlone) {
    const std::string from = write(u"from"_s), to = write(u"to"_s, "theirs");
    const VQFileHandle writer(open(to.c_str(), O_RDWR));
    ASSERT_EQ(flock(writer.descriptor(), LOCK_EX), 0);
    EXPECT_FALSE(VQFileOperations::CopyFile(from, to));
    EXPECT_FALSE(VQFileWriteData(to, "ours"));
    EXPECT_EQ(folder.read(u"to"_s), "theirs");
}

TEST_F(FileOperations, RemovingAFolderLeavesEverythingElseAlone) {
    write(u"keep"_s);
    const std::string outside = VQPath::GetFolderFromPath(write(u"outside/keep"_s));
    const std::string tree = root + "/tree";
    write(u"tree/"_s + (QString(100, u'd') + u'/').repeated(30) + u"file"_s);
    write(u"tree/..\\keep"_s);
    ASSERT_EQ(symlink(outside.c_str(), (tree + "/link").c_str()), 0);
    const std::string locked = write(u"tree/locked"_s);
    VQFileSetLocked(locked, true);

    ASSERT_EQ(symlink(tree.c_str(), (root + "/link").c_str()), 0);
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
        VQPathCommonFolder(base, test.folder, PathCommonFolderUnchecked | PathCommonFolderOfFolder);
        EXPECT_EQ(base, test.common) << test.base << " and " << test.folder;
    }

    std::string base;
    VQPathCommonFolder(base, write(u"a/file"_s));
    EXPECT_EQ(base, root + "/a");
    VQPathCommonFolder(base, root + "/missing/file");
    EXPECT_EQ(base, root + "/a");
    VQPathCommonFolder(base, write(u"b/file"_s));
    EXPECT_EQ(base, root);
}
