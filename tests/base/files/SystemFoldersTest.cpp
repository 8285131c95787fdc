/*
 * Checks the folders and temporary files that a program gets for its own use, and the reading of
 * alias files, against the real file system. Modes are read back through permissions, and links,
 * songs and aliases are laid out in TempFolders. aliasTo builds an alias number by number, so that
 * the resolver can be given complete, misleading and cut ones. Some tests change the creation mask
 * or the environment, which belong to the whole process, and put them back themselves.
 */
#include "files/SystemFolders.h"

#include <gtest/gtest.h>
#include <sys/stat.h>

#include <QtEndian>

#include "files/FileInfo.h"
#include "files/Path.h"
#include "support/TempFolder.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

namespace {

// A path that cannot be looked up gives 0, so a folder that was never made fails a comparison with
// 0700.
unsigned permissions(const std::string& path) {
    struct stat status;
    return stat(path.c_str(), &status) == 0 ? status.st_mode & 0777 : 0;
}

// An alias file as the Mac writes it, with nothing but the path in it.
QByteArray aliasTo(const QList<QByteArray>& names) {
    // Offsets count from the start of records, not of the file. For Music and song.mp3 the names
    // begin at 4 and 20, the list at 36, and the table of contents at 52.
    QByteArray records;
    const auto add = [&](quint32 number) {
        char bytes[4];
        qToLittleEndian(number, bytes);
        records.append(bytes, 4);
    };
    add(0); // where the table of contents begins, known at the end
    QList<quint32> offsets;
    for (const QByteArray& name : names) {
        offsets += quint32(records.size());
        add(quint32(name.size()));
        add(0x101);
        // Names are filled up to a multiple of four bytes, while the size written before them is
        // the real one: Music has size 5 and takes 8 bytes.
        records += name.leftJustified((name.size() + 3) / 4 * 4, '\0');
    }
    const auto list = quint32(records.size());
    add(quint32(4 * names.size()));
    add(0x601);
    for (const quint32 offset : offsets) add(offset);
    // Fills in the placeholder from above. It must happen before the table is appended, while the
    // size still is the place where the table begins.
    qToLittleEndian(quint32(records.size()), records.data());
    for (const quint32 number : {32u, 0xfffffffeu, 1u, 0u, 1u, 0x1004u, list, 0u}) add(number);
    // The length of 20 is given because the text has null bytes in it, at which it would otherwise
    // end.
    return QByteArray("book\0\0\0\0mark\0\0\0\0\x38\0\0\0", 20).leftJustified(0x38, '\0') + records;
}

} // namespace

TEST(SystemFolders, TheTemporaryFolderIsTheUsersOwn) {
    const std::string folder = VQSystemFolders::TemporaryDirectory();
    EXPECT_EQ(permissions(folder), 0700);
    EXPECT_EQ(VQSystemFolders::TemporaryDirectory(), folder);

    // Somebody else was there first.
    ASSERT_EQ(rmdir(folder.c_str()), 0);
    const TempFolder foreign;
    ASSERT_EQ(symlink(foreign.path().toUtf8(), folder.c_str()), 0);
    const std::string other = VQSystemFolders::TemporaryDirectory();
    EXPECT_EQ(permissions(other), 0700);
    // With the usual place taken by a link, the next choice must lie outside that parent folder.
    EXPECT_FALSE(other.starts_with(VQPath::GetFolderFromPath(folder)));
    unlink(folder.c_str());
}

TEST(SystemFolders, TemporaryFilesObeyTheCreationMask) {
    const TempFolder folder;
    const std::string place = folder.path().toStdString();
    // The mask applies to the whole process, so it is put back as soon as both files exist. A mask
    // of 027 leaves 0640 of 0666.
    const mode_t before = umask(027);
    const std::string path = VQTempFileCreateInFolder(place), other = VQTempFileCreateInFolder(place);
    umask(before);
    EXPECT_EQ(permissions(path), 0640);
    EXPECT_NE(path, other);
    EXPECT_TRUE(VQTempFileCreateInFolder(folder.path().toStdString(), ".wav").ends_with(".wav"));
    EXPECT_EQ(VQTempFileCreateInFolder(folder.path(u"missing"_s).toStdString()), "");
}

TEST(SystemFolders, TheProgramsFoldersAreForTheUserAlone) {
    const std::string own = VQAppSupportFolder(), caches = appCacheFolder();
    EXPECT_TRUE(own.starts_with(VQUserApplicationSupportFolder()));
    EXPECT_EQ(VQAppSupportFolder("Notes"), own + "/Notes");
    EXPECT_TRUE(VQFileSystem::FolderExists(own + "/Notes"));
    EXPECT_NE(caches, own);
    for (const std::string& folder : {own, caches}) {
        EXPECT_EQ(permissions(folder), 0700);
        chmod(folder.c_str(), 0755); // as it was made once
    }
    // Called for their effect alone: asking for a folder that exists must narrow its mode again.
    VQAppSupportFolder();
    appCacheFolder();
    EXPECT_EQ(permissions(own), 0700);
    EXPECT_EQ(permissions(caches), 0700);
}

TEST(SystemFolders, TheUserHasAName) {
    const QByteArray name = qgetenv("LOGNAME"), user = qgetenv("USER");
    // An empty LOGNAME counts as none, so USER answers. Once both are filled, LOGNAME wins.
    qputenv("LOGNAME", "");
    qputenv("USER", "ann");
    EXPECT_EQ(VQGetUserName(), "ann");
    qputenv("LOGNAME", "bob");
    EXPECT_EQ(VQGetUserName(), "bob");
    qputenv("LOGNAME", name);
    qputenv("USER", user);
}

TEST(SystemFolders, AliasFilesLeadToTheirTargets) {
    const TempFolder folder;
    const QString song = folder.write(u"Music/song.mp3"_s);
    const auto resolve = [&](const QByteArray& content) {
        return VQAliasFileResolve(folder.write(u"Lists/alias"_s, content).toStdString());
    };
    EXPECT_EQ(resolve(aliasTo(song.mid(1).toUtf8().split('/'))), song.toStdString());
    // The song is found by the end of the path, Music/song.mp3, below the folder that also holds
    // Lists with the alias.
    EXPECT_EQ(resolve(aliasTo({"Volumes", "Disk", "Music", "song.mp3"})), song.toStdString())
        << "on a moved disk";
    EXPECT_EQ(resolve(aliasTo({"Volumes", "Disk", "Music", "missing"})), "");
    EXPECT_EQ(resolve(aliasTo({""})), "") << "not the whole disk";
    EXPECT_EQ(resolve("book of songs, no alias at all"), "");

    const QByteArray alias = aliasTo({"Music", "song.mp3"});
    // Each cut loses the closing 0 and at least one byte more, so the alias is never complete.
    for (qsizetype length = 0; length < alias.size() - 4; ++length)
        EXPECT_EQ(resolve(alias.first(length)), "") << length;
    EXPECT_FALSE(VQIsAliasFile(folder.path().toStdString()));
}
