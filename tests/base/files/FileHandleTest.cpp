/*
 * Reads, moves and locks files through handles, and plays the other party that holds a lock or a
 * lease on the same file. The writer must obtain its lock before it empties anything, waiting no
 * longer than it is told to, and opening a file that someone keeps must fail after a bounded time.
 */
#include "files/FileHandle.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/file.h>
#include <sys/stat.h>

#include <csignal>

#include "support/TempFolder.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

namespace {

struct FileHandle : testing::Test {
    TempFolder folder;
    // Initialised from `folder`, which therefore has to be declared before it.
    const std::string path = folder.write(u"file"_s, "content").toStdString();

    QByteArray content() const { return folder.read(u"file"_s); }
};

} // namespace

TEST_F(FileHandle, ReadsAndMoves) {
    VQFileHandle file(path);
    char bytes[16];
    EXPECT_EQ(file.Read(bytes, 3), 3);
    // Three bytes read and two skipped lead to position 5 of 7, so the next read gets only the
    // last two.
    EXPECT_EQ(file.Skip(2), 5);
    EXPECT_EQ(file.Read(bytes, sizeof bytes), 2);
    EXPECT_EQ(std::string_view(bytes, 2), "nt");
    EXPECT_EQ(file.Seek(1), 1);
    EXPECT_EQ(file.Tell(), 1);
    EXPECT_EQ(file.Size(), 7);
    EXPECT_EQ(file.Write("x", 1), 0) << "opened for reading";

    VQFileHandle moved = std::move(file);
    EXPECT_TRUE(moved.isopen());
    // A handle that was moved from behaves like a closed one: reads and size give 0, and seeking
    // gives -1.
    EXPECT_EQ(file.Read(bytes, 1), 0);
    EXPECT_EQ(file.Size(), 0);
    EXPECT_EQ(file.Seek(0), -1);
    EXPECT_FALSE(file.Open(folder.path(u"missing"_s).toStdString()));
}

TEST_F(FileHandle, APipeIsAnEmptyFile) {
    const std::string pipe = folder.path(u"pipe.mp3"_s).toStdString();
    ASSERT_EQ(mkfifo(pipe.c_str(), 0600), 0);
    char byte;
    EXPECT_EQ(VQFileHandle(pipe).Read(&byte, 1), 0) << "at once, or this test never ends";
}

TEST_F(FileHandle, AFileThatOthersWriteIsNotEmptied) {
    // No lock and a shared one let the writer in, an exclusive one does not.
    for (const auto& [heldLock, opens] : {std::pair(LOCK_UN, true), {LOCK_SH, true}, {LOCK_EX, false}}) {
        folder.write(u"file"_s, "content");
        VQFileHandle other(path);
        flock(other.descriptor(), heldLock);
        EXPECT_EQ(VQLockedFileWriter(path, 20).isopen(), opens) << heldLock;
        // If the file were emptied on opening, before the lock was obtained, the exclusive case
        // would lose its content.
        EXPECT_EQ(content(), opens ? "" : "content") << heldLock;
    }
}

TEST_F(FileHandle, WaitsForALockThatIsGivenBack) {
    VQFileHandle other(path);
    // Taken before the thread starts, so the writer is sure to find the file locked. It is
    // released after about 30 of the 5,000 milliseconds allowed.
    flock(other.descriptor(), LOCK_EX);
    std::thread owner([&] {
        std::this_thread::sleep_for(std::chrono::milliseconds(30));
        other.Close();
    });
    VQLockedFileWriter writer(path, 5'000);
    owner.join();
    EXPECT_TRUE(writer.isopen());
    EXPECT_EQ(writer.Write("new", 3), 3);
    EXPECT_EQ(content(), "new");
}

// Their owner may do that with all songs of a folder.
TEST_F(FileHandle, WhoeverKeepsManyFilesDoesNotHoldUpEachOfThem) {
    std::vector<VQFileHandle> kept;
    for (const char* name : {"1", "2", "3", "4", "5"}) {
        const std::string path = folder.write(QLatin1StringView(name), "x").toStdString();
        // Each handle takes over its descriptor, so clearing the list closes them and gives up the
        // leases.
        kept.emplace_back(open(path.c_str(), O_RDWR | O_CLOEXEC));
        fcntl(kept.back().descriptor(), F_SETSIG, SIGURG); // the usual signal ends the program
        if (fcntl(kept.back().descriptor(), F_SETLEASE, F_WRLCK) != 0) GTEST_SKIP() << "There are no leases";
    }
    const auto start = std::chrono::steady_clock::now();
    for (const char* name : {"1", "2", "3", "4", "5"})
        EXPECT_FALSE(VQFileHandle(folder.path(QLatin1StringView(name)).toStdString()).isopen());
    // The limit is for all five files together, so the waits for the single ones must not add up.
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(5));
    kept.clear();
    EXPECT_TRUE(VQFileHandle(folder.path(u"1"_s).toStdString()).isopen());
}

TEST_F(FileHandle, NewFilesFollowTheCreationMask) {
    const mode_t mask = umask(027);
    VQLockedFileWriter(folder.path(u"new"_s).toStdString(), 0);
    // The mask belongs to the whole process, so it is put back before an assertion can end the
    // test. New files get 0666 without the bits of 027, which is 0640.
    umask(mask);
    struct stat status;
    ASSERT_EQ(stat(folder.path(u"new"_s).toUtf8(), &status), 0);
    EXPECT_EQ(status.st_mode & 0777, 0640);
}
