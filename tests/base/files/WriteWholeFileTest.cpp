/*
 * Checks that writeFileAtOnce either replaces a file completely or leaves it as it was, and which
 * links it follows on the way. The fixture offers one path in a fresh TempFolder, and content and
 * files read back what is really there. Tests with links of another user need root and skip
 * themselves without it. The last test lets a second thread exchange the target while it is being
 * written.
 */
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
    // Initialised from folder, so it has to be declared after it.
    const std::string path = folder.path(u"file"_s).toStdString();

    QByteArray content() const { return folder.read(u"file"_s); }
    QStringList files() const { return QDir(folder.path()).entryList(QDir::Files); }
};

} // namespace

TEST_F(WriteFileAtOnce, WritesAllOrNothing) {
    EXPECT_TRUE(writeFileAtOnce(path, "old"));
    // The function passed last can still call the writing off: when it returns false, the old
    // content must stay.
    EXPECT_FALSE(writeFileAtOnce(path, "new", [] { return false; }));
    {
        const SizeLimit fullDisk(100);
        // 200 bytes are more than the limit of 100, so the writing itself fails here.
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
    // Putting a new file in the place of the link would also give the right content, but would
    // destroy the link.
    EXPECT_TRUE(QFileInfo(QString::fromStdString(link)).isSymLink());
}

TEST_F(WriteFileAtOnce, ReplacesALinkOfAnotherUserButFollowsFolders) {
    constexpr uid_t somebody = 12'345;
    const std::string shared = folder.makeFolder(u"shared"_s).toStdString(), link = shared + "/list.m3u",
                      next = shared + "/next", way = shared + "/way";
    // Three ways to the same list.m3u: directly, through our own link next, and through the
    // foreign folder link way, which leads up and down again.
    for (const std::string& written : {link, next, way + "/shared/list.m3u"}) {
        ASSERT_TRUE(writeFileAtOnce(path, "old"));
        // Made anew in each round, because a successful write turns list.m3u from a link into a
        // plain file.
        for (const auto& [name, target] : {std::pair(link, "../file"), {next, "list.m3u"}, {way, ".."}}) {
            std::filesystem::remove(name);
            ASSERT_EQ(symlink(target, name.c_str()), 0);
        }
        // lchown gives away the link itself; chown would change the owner of its target.
        for (const std::string& foreign : {link, way})
            if (lchown(foreign.c_str(), somebody, somebody) != 0)
                GTEST_SKIP() << "only root can give a link away";
        EXPECT_TRUE(writeFileAtOnce(written, "new")) << written;
        // The file behind the foreign link is untouched, and the text is in list.m3u itself.
        EXPECT_EQ(content(), "old") << written;
        EXPECT_EQ(folder.read(u"shared/list.m3u"_s), "new") << written;
    }
}

TEST_F(WriteFileAtOnce, ReplacesNothingButFilesThatMayBeWritten) {
    const std::string pipe = folder.path(u"pipe"_s).toStdString();
    ASSERT_TRUE(writeFileAtOnce(path, "old") && mkfifo(pipe.c_str(), 0600) == 0 &&
                chmod(path.c_str(), 0400) == 0);
    // Root may write whatever the mode says, so 0400 means something only with the rights of an
    // ordinary user. A rename would need no right to the file at all, so the file's own mode has
    // to be respected separately.
    const OrdinaryPermissions permissions;
    EXPECT_FALSE(writeFileAtOnce(path, "new"));
    // Opening a pipe for writing normally waits for a reader, and there is none here.
    EXPECT_FALSE(writeFileAtOnce(pipe, "new"));
    EXPECT_FALSE(writeFileAtOnce(folder.path().toStdString(), "new"));
    EXPECT_EQ(content(), "old");
    EXPECT_TRUE(std::filesystem::is_fifo(pipe));
}

TEST_F(WriteFileAtOnce, WritesInFoldersThatTakeNoNewFiles) {
    ASSERT_TRUE(writeFileAtOnce(path, "old") && chmod(folder.path().toUtf8(), 0500) == 0);
    {
        const OrdinaryPermissions permissions;
        // With 0500 no second file can be made beside this one, so the new text has to go into the
        // existing file.
        EXPECT_TRUE(writeFileAtOnce(path, "new"));
    }
    chmod(folder.path().toUtf8(), 0700);
    EXPECT_EQ(content(), "new");
}

// Whoever may write in the folder can put a link there between any two looks at it, or take it away.
TEST_F(WriteFileAtOnce, AForeignLinkIsNotFollowedAtAnyMoment) {
    constexpr uid_t somebody = 12'345;
    constexpr int attempts = 400;
    const std::string shared = folder.makeFolder(u"shared"_s).toStdString(), list = shared + "/list",
                      link = shared + "/link";
    folder.write(u"private/file"_s, "private");
    // The link is made and given away under another name and then renamed, so that list is never a
    // link of our own, which might be followed.
    const auto putLink = [&] {
        return symlink("../private/file", link.c_str()) == 0 &&
               lchown(link.c_str(), somebody, somebody) == 0 && rename(link.c_str(), list.c_str()) == 0;
    };
    if (!putLink()) GTEST_SKIP() << "only root can give a link away";
    // The jthread asks its loop to stop and joins it when the test is left, also after a failed
    // assertion.
    const std::jthread other([&](const std::stop_token& end) {
        while (!end.stop_requested()) {
            putLink();
            unlink(list.c_str());
        }
    });
    int written = 0;
    for (int count = 0; count < attempts; ++count) {
        written += writeFileAtOnce(list, "new");
        ASSERT_EQ(folder.read(u"private/file"_s), "private") << "in attempt " << count;
    }
    // Refusing every attempt would protect the private file as well, so at least one must succeed.
    EXPECT_GT(written, 0);
}
