/*
 * Checks that writeFileAtOnce either replaces a file's whole content or fails and leaves the old
 * content in place. Each test works in its own temporary folder and sets up one obstacle, such as
 * a refusing callback, a size limit, a link, a pipe or missing permissions.
 */
#include "tags/FileReplace.h"

#include <gtest/gtest.h>
#include <sys/stat.h>
#include <unistd.h>

#include <QDir>
#include <QFile>
#include <filesystem>

#include "support/OrdinaryPermissions.h"
#include "support/TempFolder.h"
#include "tags/SizeLimit.h"

using namespace Qt::StringLiterals;

namespace {

struct WriteFileAtOnce : testing::Test {
    TempFolder folder;
    const std::string path = folder.path(u"file"_s).toStdString();

    // Gives nothing if the file cannot be opened, so a missing file looks like an empty one.
    QByteArray content() const {
        QFile file(QString::fromStdString(path));
        return file.open(QFile::ReadOnly) ? file.readAll() : QByteArray();
    }
    QStringList files() const { return QDir(folder.path()).entryList(QDir::Files); }
};

} // namespace

TEST_F(WriteFileAtOnce, WritesAllOrNothing) {
    EXPECT_TRUE(writeFileAtOnce(path, "old"));
    // The callback has the last word: if it returns false, the old content stays.
    EXPECT_FALSE(writeFileAtOnce(path, "new", [] { return false; }));
    {
        // 200 bytes do not fit into the limit of 100, so writing fails halfway. The limit ends
        // with this block, before the next write.
        const SizeLimit fullDisk(100);
        EXPECT_FALSE(writeFileAtOnce(path, std::string(200, 'x')));
    }
    EXPECT_EQ(content(), "old");
    EXPECT_TRUE(writeFileAtOnce(path, "new"));
    EXPECT_EQ(content(), "new");
    // Neither the failed nor the successful writes may leave another file behind.
    EXPECT_EQ(files(), QStringList{u"file"_s});
    EXPECT_FALSE(writeFileAtOnce(folder.path(u"missing/file"_s).toStdString(), "new"));
}

TEST_F(WriteFileAtOnce, WritesTheFileBehindALink) {
    const std::string link = folder.path(u"link"_s).toStdString();
    // The link's target is relative to the folder in which the link lies.
    ASSERT_TRUE(writeFileAtOnce(path, "old") && symlink("file", link.c_str()) == 0);
    EXPECT_TRUE(writeFileAtOnce(link, "new"));
    EXPECT_EQ(content(), "new");
    EXPECT_TRUE(QFileInfo(QString::fromStdString(link)).isSymLink());
}

TEST_F(WriteFileAtOnce, ReplacesNothingButFilesThatMayBeWritten) {
    const std::string pipe = folder.path(u"pipe"_s).toStdString();
    ASSERT_TRUE(writeFileAtOnce(path, "old") && mkfifo(pipe.c_str(), 0600) == 0 &&
                chmod(path.c_str(), 0400) == 0);
    // Comes after the preparations, so only the writes that must be refused run under it.
    const OrdinaryPermissions permissions;
    EXPECT_FALSE(writeFileAtOnce(path, "new"));
    EXPECT_FALSE(writeFileAtOnce(pipe, "new"));
    EXPECT_FALSE(writeFileAtOnce(folder.path().toStdString(), "new"));
    EXPECT_EQ(content(), "old");
    EXPECT_TRUE(std::filesystem::is_fifo(pipe));
}

TEST_F(WriteFileAtOnce, WritesInFoldersThatTakeNoNewFiles) {
    // A folder with mode 0500 takes no new entries, so no second file can be put beside the old
    // one; the existing file has to be written itself.
    ASSERT_TRUE(writeFileAtOnce(path, "old") && chmod(folder.path().toUtf8(), 0500) == 0);
    {
        const OrdinaryPermissions permissions;
        EXPECT_TRUE(writeFileAtOnce(path, "new"));
    }
    // Files can be removed only from a folder that may be written, so the mode is set back before
    // the test ends.
    chmod(folder.path().toUtf8(), 0700);
    EXPECT_EQ(content(), "new");
}
