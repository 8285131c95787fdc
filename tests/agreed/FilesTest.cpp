/*
 * Checks the file helpers against a real temporary folder: times, locks, copying, removal,
 * wildcards and temporary files. Most tests put files in place through the fixture, call a helper
 * by path and then read the folder again, so that a refused operation is also seen to have changed
 * nothing. Files held by others are played by a second descriptor with an flock lock.
 */
#include "agreed/Files.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include "files/FileInfo.h"
#include "files/SystemFolders.h"
#include "jobs/ProcessInterface.h"
#include "support/TempFolder.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

namespace {

// `folder` must stay declared before `root`, whose initializer asks it for the path.
struct AgreedFiles : testing::Test {
    TempFolder folder;
    const std::string root = folder.path().toStdString();

    std::string write(const QString& name, const QByteArray& content = "x") {
        return folder.write(name, content).toStdString();
    }
};

// Each question uses up one permission: with 2 the answers are no, no, then stop. The last
// progress is kept for the test to read.
struct StopAfter : VQProcessInterfaceStd {
    explicit StopAfter(int blocks) : m_blocks(blocks) {}
    bool isStopRequested() override { return m_blocks-- <= 0; }
    void setProgress(double fraction) override { progress = fraction; }
    double progress = 0;

  private:
    int m_blocks;
};

} // namespace

TEST_F(AgreedFiles, TheModificationTimeIsSetAlone) {
    const std::string path = write(u"file"_s);
    // utimensat takes the access time first and the modification time second. The fraction is cut
    // off, not rounded: 2,000.9 reads as 2,000.
    const timespec times[] = {{1'000, 500'000'000}, {2'000, 900'000'000}};
    ASSERT_EQ(utimensat(AT_FDCWD, path.c_str(), times, 0), 0);
    EXPECT_EQ(VQPathGetModificationTime(path), 2'000);
    const VQFileHandle file(path);
    EXPECT_TRUE(setModificationTime(file, 3'000));
    EXPECT_EQ(modificationTimeOf(file), 3'000);
    EXPECT_EQ(accessTimeOf(file), 1'000);
    // A handle without a file gives no time, whereas a missing path gives 0.
    EXPECT_FALSE(modificationTimeOf(VQFileHandle()));
    EXPECT_EQ(VQPathGetModificationTime(root + "/missing"), 0);
}

TEST_F(AgreedFiles, AFileThatOthersWriteIsNotEmptied) {
    struct Case {
        int heldLock;
        bool opensAlone;
    };
    for (const Case& test : {Case{LOCK_UN, true}, Case{LOCK_SH, false}, Case{LOCK_EX, false}}) {
        const std::string path = write(u"file"_s, "content");
        // flock locks belong to the opened file, not to the process, so this second descriptor
        // conflicts with the writer although both are in one process.
        VQFileHandle other(path);
        flock(other.descriptor(), test.heldLock);
        // Even a shared lock keeps the writer from opening, and the content must survive that.
        // Emptying the file before having the lock would lose it.
        EXPECT_EQ(VQFileWriter(path).isopen(), test.opensAlone) << test.heldLock;
        EXPECT_EQ(folder.read(u"file"_s), test.opensAlone ? "" : "content") << test.heldLock;

        write(u"file"_s, "content");
        // Opening with Keep succeeds in spite of the other's lock, because nothing is emptied.
        EXPECT_TRUE(VQFileOpenLocked(path, 20, FileContent::Keep).isopen()) << test.heldLock;
        EXPECT_EQ(folder.read(u"file"_s), "content") << test.heldLock;
    }
}

TEST_F(AgreedFiles, AnOrdinaryFolderIsOnNoDisc) {
    EXPECT_FALSE(VQPathIsOnReadOnlyVolume(root));
    EXPECT_FALSE(VQPathIsOnReadOnlyVolume(root + "/missing"));
}

TEST_F(AgreedFiles, OnlyAnEmptyFolderIsRemoved) {
    const std::string file = write(u"a/file"_s);
    // The folder still holds a file here. The guard in the next block deletes that file when its
    // scope ends, after which the same call succeeds.
    EXPECT_FALSE(VQRemoveDirectory(root + "/a"));
    { const VQScopedFileRemove remove(file); }
    EXPECT_TRUE(VQRemoveDirectory(root + "/a"));
}

TEST_F(AgreedFiles, ACopyHasContentAndTime) {
    const std::string from = write(u"from"_s, QByteArray(100'000, 'a') + "end");
    setModificationTime(VQFileHandle(from), 5'000);
    // The old target is longer than the 100,003 bytes of the source, so a copy that did not
    // shorten it would leave b's at the end.
    write(u"to"_s, QByteArray(200'000, 'b'));
    ASSERT_TRUE(VQFileOperations::CopyFile(from, root + "/to"));
    EXPECT_EQ(folder.read(u"to"_s), folder.read(u"from"_s));
    EXPECT_EQ(VQPathGetModificationTime(root + "/to"), 5'000);

    // A source that cannot be copied must not leave an empty target behind.
    EXPECT_FALSE(VQFileOperations::CopyFile(root + "/missing", root + "/new"));
    EXPECT_FALSE(VQFileOperations::CopyFile(root, root + "/new")) << "a folder";
    EXPECT_FALSE(VQFileSystem::PathExists(root + "/new"));

    StopAfter process(2);
    EXPECT_FALSE(VQFileOperations::CopyFile(process, from, root + "/to"));
    // The stop comes after 65,536 of 100,003 bytes were reported, which is 0.655.
    EXPECT_NEAR(process.progress, 0.655, 0.001);
}

TEST_F(AgreedFiles, AFileIsNeverCopiedOntoItself) {
    const std::string file = write(u"song"_s, "music");
    ASSERT_EQ(symlink(file.c_str(), (root + "/symbolic").c_str()), 0);
    ASSERT_EQ(link(file.c_str(), (root + "/hard").c_str()), 0);
    // The three paths differ as text but lead to one file. Emptying the target would destroy the
    // source before it is read.
    for (const char* name : {"/song", "/symbolic", "/hard"}) {
        EXPECT_FALSE(VQFileOperations::CopyFile(file, root + name)) << name;
        EXPECT_EQ(folder.read(u"song"_s), "music");
    }
}

// The open succeeds and the first read fails; taking that for the end would report an empty copy
// as a success.
TEST_F(AgreedFiles, AReadErrorIsNoEndOfTheFile) {
    // The first page of a process's memory can be opened but not read.
    EXPECT_FALSE(VQFileOperations::CopyFile("/proc/self/mem", root + "/to"));
}

TEST_F(AgreedFiles, AFileThatSomebodyWritesIsLeftAlone) {
    const std::string from = write(u"from"_s), to = write(u"to"_s, "theirs");
    const VQFileHandle writer(open(to.c_str(), O_RDWR));
    // The exclusive lock has to be held before both calls, each of which then gives up without
    // touching the content.
    ASSERT_EQ(flock(writer.descriptor(), LOCK_EX), 0);
    EXPECT_FALSE(VQFileOperations::CopyFile(from, to));
    EXPECT_FALSE(VQFileWriteData(to, "ours"));
    EXPECT_EQ(folder.read(u"to"_s), "theirs");
}

TEST(Wildcards, StandForCharacters) {
    struct Case {
        const char *pattern, *name;
        bool matches;
    };
    // A star may stand for nothing, as in "*.mp3" against ".mp3". In "*ab*cd" the search has to go
    // on past the first "ab" and "c" until "cd" ends the name.
    for (const Case& test : {
             Case{"*", "", true},
             {"a?c", "abc", true},
             {"a?c", "ac", false},
             {"*.MP3", "song.mp3", true},
             {"*.mp3", ".mp3", true},
             {"*ab*cd", "abacabxcd", true},
             {"a**", "a", true},
             {"a", "ab", false},
             {"*a", "*ba", false}, // the star is taken as the one in the name
         })
        EXPECT_EQ(VQWildcardMatchNoCase(test.pattern, test.name), test.matches)
            << test.pattern << ' ' << test.name;
    EXPECT_FALSE(VQWildcardMatch("*.MP3", "song.mp3"));
    // A matcher that tried each way of dividing the name among the stars would practically never
    // return here.
    EXPECT_FALSE(VQWildcardMatch("*a*a*a*a*a*a*a*a*a*a*b", std::string(200, 'a'))) << "in an instant";
}

TEST_F(AgreedFiles, ATemporaryFileLiesInTheUsersFolder) {
    // The guards delete both files at the end of the test, even when an expectation fails.
    const VQScopedFileRemove first(VQTempFileCreate());
    const std::string path = VQTempFileCreate();
    const VQScopedFileRemove second(path);
    EXPECT_TRUE(path.starts_with(VQSystemFolders::TemporaryDirectory() + '/'));
    EXPECT_TRUE(VQFileSystem::PathExists(path));
}
