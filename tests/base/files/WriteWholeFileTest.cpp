#include "files/WriteWholeFile.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/stat.h>
#include <unistd.h>

#include <QDir>
#include <QFileInfo>
#include <filesystem>
#include <thread>

#include "support/OrdinaryPermissions.h"
#include "support/SizeLimit.h"
#include "support/TempFolder.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

namespace {

struct WriteFileAtOnce : testing::Test {
    TempFolder folder;
    const std::string path = folder.path(u"file"_s).toStdString();

    QByteArray content() const { return folder.read(u"file"_s); }
    QStringList files() const { return QDir(folder.path()).entryList(QDir::Files); }
};

} // namespace

TEST_F(WriteFileAtOnce, WritesAllOrNothing) {
    EXPECT_TRUE(writeFileAtOnce(path, "old"));
    EXPECT_FALSE(writeFileAtOnce(path, "new", [] { return false; }));
    {
        const SizeLimit fullDisk(100);
        EXPECT_FALSE(writeFileAtOnce(path, std::string(200, 'x')));
    }
    EXPECT_EQ(content(), "old");
    EXPECT_TRUE(writeFileAtOnce(path, "new"));
    EXPECT_EQ(content(), "new");
    EXPECT_EQ(files(), QStringList{u"file"_s});
    EXPECT_FALSE(writeFileAtOnce(folder.path(u"missing/file"_s).toStdString(), "new"));
}

TEST_F(WriteFileAtOnce, WritesTheFileBehindALink) {
    const std::string link = folder.path(u"link"_s).toStdString();
    ASSERT_TRUE(writeFileAtOnce(path, "old") && symlink("file", link.c_str()) == 0);
    EXPECT_TRUE(writeFileAtOnce(link, "new"));
    EXPECT_EQ(content(), "new");
    EXPECT_TRUE(QFileInfo(QString::fromStdString(link)).isSymLink());
}

TEST_F(WriteFileAtOnce, ALinkOfAnotherUserLeadsNowhere) {
    constexpr uid_t somebody = 12'345;
    const std::string shared = folder.path(u"shared"_s).toStdString(), link = shared + "/list.m3u",
                      next = shared + "/next";
    ASSERT_TRUE(writeFileAtOnce(path, "old") && mkdir(shared.c_str(), 0700) == 0 &&
                symlink("../file", link.c_str()) == 0 && symlink("list.m3u", next.c_str()) == 0);
    if (lchown(link.c_str(), somebody, somebody) != 0) GTEST_SKIP() << "only root can give a link away";
    for (const std::string& each : {link, next}) {
        EXPECT_FALSE(writeFileAtOnce(each, "new"));
        EXPECT_THROW(writeWholeFile(each, "new"), FileError);
    }
    EXPECT_EQ(content(), "old");
}

TEST_F(WriteFileAtOnce, ReplacesNothingButFilesThatMayBeWritten) {
    const std::string pipe = folder.path(u"pipe"_s).toStdString();
    ASSERT_TRUE(writeFileAtOnce(path, "old") && mkfifo(pipe.c_str(), 0600) == 0 &&
                chmod(path.c_str(), 0400) == 0);
    const OrdinaryPermissions permissions;
    EXPECT_FALSE(writeFileAtOnce(path, "new"));
    EXPECT_FALSE(writeFileAtOnce(pipe, "new"));
    EXPECT_FALSE(writeFileAtOnce(folder.path().toStdString(), "new"));
    EXPECT_EQ(content(), "old");
    EXPECT_TRUE(std::filesystem::is_fifo(pipe));
}

TEST_F(WriteFileAtOnce, WritesInFoldersThatTakeNoNewFiles) {
    ASSERT_TRUE(writeFileAtOnce(path, "old") && chmod(folder.path().toUtf8(), 0500) == 0);
    {
        const OrdinaryPermissions permissions;
        EXPECT_TRUE(writeFileAtOnce(path, "new"));
    }
    chmod(folder.path().toUtf8(), 0700);
    EXPECT_EQ(content(), "new");
}

// Whoever may write in the folder can change what a name leads to between any two looks at it.
TEST_F(WriteFileAtOnce, AForeignLinkIsNotFollowedAtAnyMoment) {
    constexpr uid_t somebody = 12'345;
    constexpr int attempts = 1'500;
    const std::string shared = folder.makeFolder(u"shared"_s).toStdString(), list = shared + "/list",
                      link = shared + "/link", way = shared + "/way", wayLink = shared + "/away";
    folder.write(u"private/file"_s, "private");
    folder.makeFolder(u"shared/way"_s);
    ASSERT_TRUE(writeFileAtOnce(list, "old") && symlink("../private/file", link.c_str()) == 0 &&
                symlink("../private", wayLink.c_str()) == 0);
    if (lchown(link.c_str(), somebody, somebody) != 0 || lchown(wayLink.c_str(), somebody, somebody) != 0)
        GTEST_SKIP() << "only root can give a link away";
    const std::jthread other([&](const std::stop_token& end) {
        while (!end.stop_requested()) {
            renameat2(AT_FDCWD, list.c_str(), AT_FDCWD, link.c_str(), RENAME_EXCHANGE);
            renameat2(AT_FDCWD, way.c_str(), AT_FDCWD, wayLink.c_str(), RENAME_EXCHANGE);
        }
    });
    int written = 0;
    for (int count = 0; count < attempts; ++count) {
        written += writeFileAtOnce(list, "new");
        written += writeFileAtOnce(way + "/file", "new");
        ASSERT_EQ(folder.read(u"private/file"_s), "private") << "in attempt " << count;
    }
    EXPECT_GT(written, 0);
}
