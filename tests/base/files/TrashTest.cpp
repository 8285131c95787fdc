/*
 * Throws files into the Bin and looks at what arrives: the file itself below files, a note on its
 * origin below info, and the new path that is told through the second argument. The fixture leads
 * XDG_DATA_HOME into a TempFolder, on the same disk as the songs of most tests. The last two tests
 * need a Bin at the top of another disk or mount, and skip themselves where they cannot have one.
 */
#include "files/Trash.h"

#include <gtest/gtest.h>
#include <sched.h>
#include <sys/mount.h>
#include <unistd.h>

#include <QDir>
#include <QFile>
#include <filesystem>
#include <fstream>
#include <thread>

#include "support/TempFolder.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

namespace {

// The Bin of a new user.
struct Trash : testing::Test {
    // Members are initialised before this body runs, so the old value is already kept in before
    // when the variable changes.
    Trash() { qputenv("XDG_DATA_HOME", folder.path(u"not/yet/there"_s).toUtf8()); }
    // This body runs before the members are destroyed, so the folder still exists while its
    // contents are removed.
    ~Trash() override {
        qputenv("XDG_DATA_HOME", before);
        std::filesystem::remove_all(folder.path(u"not"_s).toStdString()); // names that Qt does not know
    }
    const TempFolder folder;
    const QByteArray before = qgetenv("XDG_DATA_HOME");
};

} // namespace

TEST_F(Trash, IsMadeWhereTheDesktopLooksForIt) {
    const QString song = folder.path(u"song.mp3"_s);
    QFile file(song);
    ASSERT_TRUE(file.open(QFile::WriteOnly));
    file.close();
    std::string moved;
    EXPECT_TRUE(VQFileMoveToTrash(song.toStdString(), &moved));
    EXPECT_EQ(moved, folder.path(u"not/yet/there/Trash/files/song.mp3"_s).toStdString());
    EXPECT_TRUE(QFile::exists(folder.path(u"not/yet/there/Trash/info/song.mp3.trashinfo"_s)));
    EXPECT_FALSE(QFile::exists(song));
}

TEST_F(Trash, TakesNamesInAnyEncodingAndSeveralOfOne) {
    const std::string song = folder.path().toStdString() + "/K\xF6nig 100%.mp3";
    // The same path is thrown away twice. The second file finds its name taken in the Bin and gets
    // a 2 before the extension.
    for (const char* name : {"K\xF6nig 100%.mp3", "K\xF6nig 100% 2.mp3"}) {
        std::ofstream(song) << name;
        std::string moved;
        ASSERT_TRUE(VQFileMoveToTrash(song, &moved));
        EXPECT_TRUE(moved.ends_with(name));
        EXPECT_FALSE(std::filesystem::exists(song));
        std::ifstream info(folder.path(u"not/yet/there/Trash/info/"_s).toStdString() + name + ".trashinfo");
        std::string line;
        std::getline(info, line);
        EXPECT_EQ(line, "[Trash Info]");
        std::getline(info, line);
        // The note names the original path in both rounds, without the 2. Bytes are escaped one by
        // one: F6 becomes %F6, the space %20 and the percent sign %25.
        EXPECT_TRUE(line.ends_with("/K%F6nig%20100%25.mp3")) << line;
    }
    // The song has gone by now, so a missing file is refused just as an empty path is.
    EXPECT_FALSE(VQFileMoveToTrash(song));
    EXPECT_FALSE(VQFileMoveToTrash({}));
}

TEST_F(Trash, TakesNothingThatALinkInThePathLeadsTo) {
    const std::string song = folder.write(u"private/song.mp3"_s).toStdString(),
                      link = folder.path(u"album"_s).toStdString();
    std::filesystem::create_symlink("private", link);
    EXPECT_FALSE(VQFileMoveToTrash(link + "/song.mp3"));
    EXPECT_TRUE(std::filesystem::exists(song));
}

TEST_F(Trash, TakesTheLongestNames) {
    // One byte, 125 letters of two bytes and the extension make 255 bytes, the usual limit for a
    // name. The note needs room for .trashinfo as well, so the name must be shortened, but not
    // within a letter.
    const std::string letters = "a" + QString(u'ä').repeated(125).toStdString(), song = letters + ".mp3";
    for (const char* end : {"ä.mp3", "ä 2.mp3"}) {
        std::ofstream(folder.path().toStdString() + '/' + song) << "song";
        std::string moved;
        ASSERT_TRUE(VQFileMoveToTrash(folder.path().toStdString() + '/' + song, &moved));
        EXPECT_TRUE(moved.ends_with(end)) << moved;
    }
}

// On a disk that several people use, another user may have made the Bin first, to get what is thrown into it.
TEST_F(Trash, OfAnotherUserIsNotTaken) {
    namespace fs = std::filesystem;
    const fs::path disk = "/dev/shm", bin = disk / (".Trash-" + std::to_string(getuid())),
                   song = disk / "lorimel-test-song.mp3";
    constexpr uid_t somebodyElse = 4711;
    // A Bin that is already there must end the test before anything is created, because the one
    // used here is deleted with all its contents at the end.
    if (!fs::exists(disk) || fs::exists(bin) || !fs::create_directory(bin)) GTEST_SKIP() << "no second disk";
    std::ofstream(song) << "song";
    // Without root the Bin stays our own, and only the second half is tested.
    const bool isTheirs = chown(bin.c_str(), somebodyElse, somebodyElse) == 0; // by root alone
    if (isTheirs) {
        EXPECT_FALSE(VQFileMoveToTrash(song));
        EXPECT_TRUE(fs::exists(song));
        EXPECT_TRUE(fs::is_empty(bin));
        // Given back to us, the same Bin must be accepted, which shows that its owner was the
        // reason for the refusal.
        EXPECT_EQ(chown(bin.c_str(), getuid(), getgid()), 0);
    }
    EXPECT_TRUE(VQFileMoveToTrash(song));
    EXPECT_TRUE(fs::exists(bin / "files" / song.filename()));
    fs::remove_all(bin);
    fs::remove(song);
}

TEST_F(Trash, TakesWhatLiesBelowASecondMountOfTheSameDisk) {
    folder.write(u"disk/song.mp3"_s);
    const std::string disk = folder.path(u"disk"_s).toStdString(),
                      mount = folder.makeFolder(u"mount"_s).toStdString();
    bool isMounted = false, isMoved = false;
    // The new mount namespace belongs to this thread alone, so the song must be moved in here as
    // well. Making the mounts private first keeps the new one from spreading to the rest of the
    // system.
    std::thread([&] {
        isMounted = unshare(CLONE_NEWNS) == 0 &&
                    ::mount("", "/", nullptr, MS_REC | MS_PRIVATE, nullptr) == 0 &&
                    ::mount(disk.c_str(), mount.c_str(), nullptr, MS_BIND, nullptr) == 0;
        isMoved = isMounted && VQFileMoveToTrash(mount + "/song.mp3");
    }).join();
    if (!isMounted) GTEST_SKIP() << "only root can mount";
    EXPECT_TRUE(isMoved);
    // A rename cannot cross from one mount to another even on one disk, so the Bin has to be at
    // the top of the mount. Seen from outside the thread, that is the folder disk.
    EXPECT_TRUE(std::filesystem::exists(disk + "/.Trash-" + std::to_string(getuid()) + "/files/song.mp3"));
}
