#include "files/FileReplace.h"
#include "files/WriteWholeFile.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <sys/xattr.h>
#include <unistd.h>

#include <QDir>
#include <QFile>
#include <csignal>
#include <filesystem>
#include <thread>
#include <vector>

#include "support/OrdinaryPermissions.h"
#include "support/SizeLimit.h"
#include "support/TempFolder.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

namespace {

// The new version of a file that exists.
struct Replacement : testing::Test {
    TempFolder folder;
    const std::string path = folder.path(u"file"_s).toStdString();

    QByteArray content() const { return folder.read(u"file"_s); }
    QStringList files() const { return QDir(folder.path()).entryList(QDir::Files); }
    Replacement() { writeFileAtOnce(path, "old"); }
    void replace(const std::string& keepOldAs = {}) {
        const FilePlace place(FilePlace::resolve(path));
        VQFileHandle old = place.open(O_RDWR);
        FileReplacement replacement(place);
        replacement.file().Write("new", 3);
        const FileStamp stamp(old);
        if (meanwhile) meanwhile();
        replacement.replace(old, stamp, keepOldAs);
    }
    struct stat status() const {
        struct stat result;
        stat(path.c_str(), &result);
        return result;
    }
    std::string otherName(const char* name) const {
        return folder.path(QString::fromLatin1(name)).toStdString();
    }

    std::function<void()> meanwhile;
};

// An access list that lets user 4711 do everything.
QByteArray accessList() {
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
    ASSERT_EQ(chmod(path.c_str(), 04750), 0);
    ASSERT_EQ(setxattr(path.c_str(), "user.mood", "calm", 4, 0), 0);
    replace("file.bak");
    EXPECT_EQ(content(), "new");
    EXPECT_EQ(folder.read(u"file.bak"_s), "old");
    EXPECT_EQ(status().st_mode & 07777, 0750u); // nothing runs as somebody else after a change
    EXPECT_EQ(status().st_uid, isTheirs ? 4711 : geteuid());
    EXPECT_EQ(status().st_gid, isTheirs ? 4712 : getegid());
    char mood[4];
    EXPECT_EQ(getxattr(path.c_str(), "user.mood", mood, sizeof mood), 4);
    EXPECT_THROW(replace("file.bak"), FileError);
    EXPECT_EQ(folder.read(u"file.bak"_s), "old");
    EXPECT_EQ(QDir(folder.path()).entryList(QDir::AllEntries | QDir::Hidden | QDir::NoDotAndDotDot).size(),
              2);
}

TEST_F(Replacement, IsNoMoreReadableThanTheOldFile) {
    chmod(path.c_str(), 0640);
    const QByteArray list = accessList();
    const std::string folderPath = folder.path().toStdString();
    if (setxattr(folderPath.c_str(), "system.posix_acl_default", list.data(), size_t(list.size()), 0) != 0)
        GTEST_SKIP() << "no access lists here";
    replace();
    EXPECT_EQ(content(), "new");
    EXPECT_LT(getxattr(path.c_str(), "system.posix_acl_access", nullptr, 0), 0);
    EXPECT_EQ(status().st_mode & 07777, 0640u);
}

TEST_F(Replacement, OfAFileWithTwoNamesIsWrittenInPlace) {
    ASSERT_EQ(link(path.c_str(), otherName("other").c_str()), 0);
    replace();
    EXPECT_EQ(folder.read(u"other"_s), "new");
    replace("kept");
    EXPECT_EQ(folder.read(u"kept"_s), "new");
    EXPECT_EQ(files(), (QStringList{u"file"_s, u"kept"_s, u"other"_s}));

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

// What the files share while they are replaced.
struct SharedFolder : Replacement {
    std::vector<std::string> hidden() const {
        std::vector<std::string> names;
        for (const auto& entry : std::filesystem::directory_iterator(folder.path().toStdString()))
            if (PrivateFolder::isNameOf(entry.path().filename().string())) names.push_back(entry.path());
        return names;
    }
    void replaceOften(const std::string& name, int times) const {
        for (int time = 0; time < times; ++time)
            if (!writeFileAtOnce(otherName(name.c_str()), std::to_string(time))) std::abort();
    }
    // Several threads replace a file each, while they look for what others have left behind.
    void replaceOnThreads(int process) const {
        std::vector<std::thread> threads;
        for (int thread = 0; thread < 6; ++thread)
            threads.emplace_back([this, name = std::to_string(process * 10 + thread)] {
                for (int round = 0; round < 20; ++round) {
                    replaceOften(name, 5);
                    for (const std::string& other : hidden()) PrivateFolder::removeLeftover(other);
                }
            });
        for (std::thread& thread : threads) thread.join();
    }
};

TEST_F(SharedFolder, ServesManyThreadsAndProcessesAndGoesWithTheLast) {
    const pid_t child = fork();
    replaceOnThreads(child == 0);
    if (child == 0) _exit(0);
    int status = 0;
    waitpid(child, &status, 0);
    EXPECT_EQ(status, 0);
    EXPECT_EQ(files().size(), 13);
    for (const QString& name : files()) EXPECT_EQ(folder.read(name), name == "file"_L1 ? "old" : "4");
    EXPECT_TRUE(hidden().empty());
}

TEST_F(SharedFolder, WhatAKilledProgramHasLeftBehindGoesUnlessSomebodyIsAtWork) {
    const FilePlace place(FilePlace::resolve(path));
    const pid_t child = fork();
    if (child == 0) {
        FileReplacement replacement(place);
        replacement.file().Write("new", 3);
        VQFileHandle old = place.open(O_RDWR);
        try {
            replacement.replace(old, FileStamp()); // which it no longer has
        } catch (const FileError&) {
            kill(getpid(), SIGKILL);
        }
    }
    waitpid(child, nullptr, 0);
    ASSERT_EQ(hidden().size(), 1u);
    const std::string left = hidden().front();

    VQFileHandle worker(left);
    ASSERT_EQ(flock(worker.descriptor(), LOCK_EX), 0);
    PrivateFolder::removeLeftover(left);
    EXPECT_EQ(hidden().size(), 1u);
    worker.Close();
    replace();
    EXPECT_TRUE(hidden().empty());
    EXPECT_EQ(content(), "new");
}
