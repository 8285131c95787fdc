/*
 * Checks that moving a file to the trash creates the missing folders below XDG_DATA_HOME, together
 * with the info file of the desktop's trash layout.
 */
#include "core/Trash.h"

#include <gtest/gtest.h>

#include <QDir>
#include <QFile>
#include <QScopeGuard>

#include "support/TempFolder.h"

using namespace Qt::StringLiterals;

TEST(Trash, OfANewUserIsMadeWhereTheDesktopLooksForIt) {
    const TempFolder folder;
    const QByteArray before = qgetenv("XDG_DATA_HOME");
    // The guard restores the variable even if an assertion leaves the test early.
    const auto restore = qScopeGuard([&] { qputenv("XDG_DATA_HOME", before); });
    qputenv("XDG_DATA_HOME", folder.path(u"not/yet/there"_s).toUtf8());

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
