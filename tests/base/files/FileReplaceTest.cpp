/*
 * Tests how a file gets new content through a second file that takes its place, and what must hold
 * when others interfere. The fixture starts with a file that says "old"; replace() writes "new"
 * beside it, stamps the old file and then asks for the exchange. A test can set a function that
 * runs between the stamp and the exchange, which is where a change by somebody else must be
 * noticed. The other way in, writeFileAtOnce(), goes on in cases where replace() refuses.
 */
#include "files/FileReplace.h"
#include "files/WriteWholeFile.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <sys/xattr.h>
#include <unistd.h>

#include <QDir>
#include <QFile>
#include <atomic>
#include <csignal>
#include <filesystem>
#include <thread>

#include "support/FakeClock.h"
#include "support/OrdinaryPermissions.h"
#include "support/SizeLimit.h"
#include "support/TempFolder.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

namespace {

// The new version of a file that exists.
struct Replacement : testing::Test {
    TempFolder folder;
    // This is initialized from the folder, so it has to be declared after it.
    const std::string path = folder.path(u"file"_s).toStdString();

    QByteArray content() const { return folder.read(u"file"_s); }
    // Hidden files are not listed here. Tests that look for leftovers ask for QDir::Hidden
    // themselves.
    QStringList files() const { return QDir(folder.path()).entryList(QDir::Files); }
    Replacement() { writeFileAtOnce(path, "old"); }
    void replace() {
        const FilePlace place(FilePlace::resolve(path));
        FileReplacement replacement(place);
        replacement.file().Write("new", 3);
        // The stamp must be taken before the interference. Taken later, it would describe the
        // changed file, and the exchange would have nothing to notice.
        const FileStamp old = place.stamp();
        if (meanwhile) meanwhile();
        replacement.replace(old);
    }
    // Fails with FileError if the name is already taken, since create() does not replace a file.
    void copyTo(const char* name) const {
        const FilePlace place(FilePlace::resolve(otherName(name)));
        FileReplacement replacement(place, FileReplacement::NewFile);
        replacement.copy(VQFileHandle(path));
        replacement.create();
    }
    struct stat status() const {
        struct stat result;
        stat(path.c_str(), &result);
        return result;
    }
    std::string otherName(const char* name) const {
        return folder.path(QString::fromLatin1(name)).toStdString();
    }

    // Runs once in each replace(), after the stamp. It is empty unless a test sets it, and calling
    // an empty function would throw.
    std::function<void()> meanwhile;
};

// An access list that lets user 4711 do everything.
QByteArray accessList() {
    // The lengths are given because the bytes contain zeros, which would otherwise end the text.
    // An entry takes eight bytes, four for kind and rights and four for the user, low byte first:
    // 0x67, 0x12 is 0x1267, which is 4711.
    QByteArray list("\2\0\0\0", 4);
    const auto entry = [&](char kind, char rights, const char* user = "\xFF\xFF\xFF\xFF") {
        for (const char byte : {kind, '\0', rights, '\0'}) list += byte;
        list += QByteArray(user, 4);
    };
    entry(0x01, 7);
    entry(0x02, 7, "\x67\x12\0\0");
    entry(0x04, 0);
    entry(0x10, 7);
    entry(0x20, 0);
    return list;
}

} // namespace

TEST_F(Replacement, KeepsPermissionsAndAttributes) {
    const bool isTheirs = chown(path.c_str(), 4711, 4712) == 0; // as only root can give it away
    // This comes after chown, because a change of owner can clear the set-user-ID bit that the
    // test needs.
    ASSERT_EQ(chmod(path.c_str(), 04750), 0);
    ASSERT_EQ(setxattr(path.c_str(), "user.mood", "calm", 4, 0), 0);
    replace();
    EXPECT_EQ(content(), "new");
    EXPECT_EQ(status().st_mode & 07777, 0750u); // nothing runs as somebody else after a change
    EXPECT_EQ(status().st_uid, isTheirs ? 4711 : geteuid());
    EXPECT_EQ(status().st_gid, isTheirs ? 4712 : getegid());
    char mood[4];
    EXPECT_EQ(getxattr(path.c_str(), "user.mood", mood, sizeof mood), 4);
    // Hidden entries are included, so a temporary file left behind would show up here.
    EXPECT_EQ(QDir(folder.path()).entryList(QDir::AllEntries | QDir::Hidden | QDir::NoDotAndDotDot),
              QStringList{u"file"_s});
}

TEST_F(Replacement, GoesOnWhileSomebodySetsTheFirstAttribute) {
    std::atomic<bool> isDone = false;
    std::thread other([&] {
        while (!isDone) {
            // The file has one attribute at one moment and none at the next, so a replacement can
            // meet both states while it copies the attributes.
            setxattr(path.c_str(), "user.mood", "calm", 4, 0);
            removexattr(path.c_str(), "user.mood");
        }
    });
    for (int count = 0; count < 300; ++count) try {
            replace();
        } catch (const FileInUse&) { // a change at the last moment
        }
    isDone = true;
    other.join();
    // With the other thread gone nothing excuses a failure, so this last replacement has to
    // succeed.
    replace();
    EXPECT_EQ(content(), "new");
}

TEST_F(Replacement, ACopyIsLikeTheFile) {
    ASSERT_EQ(chmod(path.c_str(), 0640), 0);
    const timespec times[] = {{1'000'000, 0}, {1'000'000, 0}};
    ASSERT_EQ(utimensat(AT_FDCWD, path.c_str(), times, 0), 0);
    copyTo("file.bak");
    EXPECT_EQ(folder.read(u"file.bak"_s), "old");
    struct stat copied;
    ASSERT_EQ(stat(otherName("file.bak").c_str(), &copied), 0);
    EXPECT_EQ(copied.st_mode & 07777, 0640u);
    EXPECT_EQ(copied.st_mtime, 1'000'000);
    EXPECT_THROW(copyTo("file.bak"), FileError);
}

TEST_F(Replacement, IsNoMoreReadableThanTheOldFile) {
    chmod(path.c_str(), 0640);
    const QByteArray list = accessList();
    const std::string folderPath = folder.path().toStdString();
    // Files made in this folder now inherit the list. The new file would thus be open to user
    // 4711, whom the old one with 0640 keeps out, unless the replacement drops what it inherited.
    if (setxattr(folderPath.c_str(), "system.posix_acl_default", list.data(), size_t(list.size()), 0) != 0)
        GTEST_SKIP() << "no access lists here";
    replace();
    EXPECT_EQ(content(), "new");
    EXPECT_LT(getxattr(path.c_str(), "system.posix_acl_access", nullptr, 0), 0);
    EXPECT_EQ(status().st_mode & 07777, 0640u);
}

TEST_F(Replacement, OfAFileWithTwoNamesIsWrittenInPlace) {
    ASSERT_EQ(link(path.c_str(), otherName("other").c_str()), 0);
    // A file renamed into place would take over one name and leave "old" under the other. Both
    // names show "new" only if the content goes into the existing file.
    replace();
    EXPECT_EQ(folder.read(u"other"_s), "new");
    EXPECT_EQ(files(), (QStringList{u"file"_s, u"other"_s}));

    // A name of NAME_MAX bytes is as long as the system allows, so a temporary name cannot be made
    // by adding to it.
    const std::string longest = otherName(std::string(NAME_MAX, 'n').c_str());
    ASSERT_EQ(link(path.c_str(), longest.c_str()), 0);
    EXPECT_TRUE(writeFileAtOnce(longest, "newest"));
    EXPECT_EQ(content(), "newest");
}

TEST_F(Replacement, ComesToNothingWhenAnotherFileHasTakenThePlace) {
    const std::string other = otherName("other");
    meanwhile = [&] {
        writeFileAtOnce(other, "theirs");
        std::filesystem::rename(other, path);
    };
    EXPECT_THROW(replace(), FileError);
    EXPECT_EQ(content(), "theirs");
    writeFileAtOnce(other, "private");
    // Now the place is taken by a link. Writing through it would overwrite the file it points to,
    // so both that file and the link must be unchanged afterwards.
    meanwhile = [&] {
        std::filesystem::remove(path);
        std::filesystem::create_symlink(other, path);
    };
    EXPECT_THROW(replace(), FileError);
    EXPECT_EQ(folder.read(u"other"_s), "private");
    EXPECT_TRUE(std::filesystem::is_symlink(path));
}

TEST_F(Replacement, ANewFileTakesNobodysName) {
    const FilePlace place(FilePlace::resolve(path));
    FileReplacement created(place);
    created.file().Write("new", 3);
    EXPECT_THROW(created.create(), FileError);
    EXPECT_EQ(content(), "old");
}

// A spreadsheet keeps what was exported to it open. Whoever exports again wants the new one.
TEST_F(Replacement, AWriterIsInTheWayOfNoExport) {
    const VQFileHandle writer(open(path.c_str(), O_RDWR));
    EXPECT_THROW(replace(), FileInUse);
    EXPECT_EQ(content(), "old");
    // The writer is still open here: what stops replace() does not stop writeFileAtOnce().
    EXPECT_TRUE(writeFileAtOnce(path, "new"));
    EXPECT_EQ(content(), "new");
}

TEST_F(Replacement, WhatAKilledProgramHasLeftGoesAfterADay) {
    const FilePlace place(FilePlace::resolve(path));
    const pid_t child = fork();
    if (child == 0) {
        FileReplacement replacement(place);
        replacement.file().Write("new", 3);
        try {
            replacement.replace(FileStamp()); // which it no longer has
        } catch (const FileError&) {
            // The replacement was declared outside the try block, so it still exists here, and the
            // kill keeps its destructor from tidying up.
            kill(getpid(), SIGKILL);
        }
    }
    waitpid(child, nullptr, 0);
    constexpr auto all = QDir::Files | QDir::Hidden;
    const QStringList left = QDir(folder.path()).entryList(all);
    ASSERT_EQ(left.size(), 2);
    const auto tidyUp = [&] {
        // The list includes the file itself, which must survive although it is offered for removal
        // too.
        for (const QString& name : left) FileReplacement::removeLeftover(folder.path(name).toStdString());
        return QDir(folder.path()).entryList(all).size();
    };
    EXPECT_EQ(tidyUp(), 2);
    // At first the leftover is too young and both files stay. Two days later by the fake clock it
    // goes, and one file is left.
    const FakeClock clock(QDateTime::currentDateTime().addDays(2));
    EXPECT_EQ(tidyUp(), 1);
    EXPECT_EQ(content(), "old");
}
