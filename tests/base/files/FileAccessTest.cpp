/*
 * Asks whether paths can be read or written and what kind of volume they are on, using a temporary
 * folder, a dangling link and a file without permissions.
 */
#include "files/FileAccess.h"

#include <gmock/gmock.h>
#include <sys/stat.h>
#include <unistd.h>

#include "support/TempFolder.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

TEST(FileAccess, WritingAFolderIsTriedWithoutATrace) {
    const TempFolder folder;
    const std::string root = folder.path().toStdString(), file = folder.write(u"file"_s).toStdString();
    EXPECT_TRUE(VQFileSystem::TestFolderWritable(root));
    // Hidden entries are listed too, so a test file left behind under a dotted name would show up.
    EXPECT_EQ(QDir(folder.path()).entryList(QDir::AllEntries | QDir::Hidden | QDir::NoDotAndDotDot),
              QStringList(u"file"_s));
    EXPECT_FALSE(VQFileSystem::TestFolderWritable(file));
    EXPECT_FALSE(VQFileSystem::TestFolderWritable("/proc/self")) << "nobody can write there";
}

TEST(FileAccess, Reading) {
    const TempFolder folder;
    const std::string root = folder.path().toStdString(), file = folder.write(u"file"_s).toStdString();
    ASSERT_EQ(symlink("missing", (root + "/dangling").c_str()), 0);
    EXPECT_TRUE(VQFileSystem::TestPathReadable(root));
    EXPECT_TRUE(VQFileSystem::TestPathReadable(file));
    // The link itself counts, not its absent target, whereas a path with no entry at all is
    // unreadable.
    EXPECT_TRUE(VQFileSystem::TestPathReadable(root + "/dangling"));
    EXPECT_FALSE(VQFileSystem::TestPathReadable(root + "/missing"));
    ASSERT_EQ(chmod(file.c_str(), 0), 0);
    // With mode 0 the answer depends on who runs the test: false for ordinary users, true for
    // root.
    EXPECT_EQ(VQFileSystem::TestPathReadable(file), geteuid() == 0)
        << "the administrator may read everything";
}

TEST(FileAccess, AnOrdinaryFolderIsOnNoDisc) {
    const TempFolder folder;
    const std::string root = folder.path().toStdString();
    // A kind of 0 asks for no property, so it holds for this folder too.
    EXPECT_TRUE(VQFileSystem::IsOnVolumeKind(root, 0));
    EXPECT_FALSE(VQFileSystem::IsOnVolumeKind(root, VQVolumeKindReadOnly));
    EXPECT_FALSE(VQFileSystem::IsOnRemovableVolume(root));
}
