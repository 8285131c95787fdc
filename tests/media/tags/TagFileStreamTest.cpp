/*
 * Tests that edits in a TagFileStream stay in memory until commit(), which then brings them to the
 * file as a whole or leaves the old song. The tests edit a file named "song" in a folder of their
 * own and read it back past the stream. The inode tells whether a save wrote into the file or put
 * a new one in its place. SizeLimit and RecordedDisk stand in for full, failing and unusual disks.
 * What RecordedDisk is told is static, so a test that changes its behaviour has to set it back to
 * Ext4.
 */
#include "tags/TagFileStream.h"

#include <gtest/gtest.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include <QDateTime>
#include <QFile>
#include <algorithm>
#include <chrono>
#include <filesystem>
#include <random>
#include <thread>

#include "RecordedDisk.h"
#include "files/FilePlace.h"
#include "files/SaveInProgress.h"
#include "files/SaveJournal.h"
#include "files/SystemFolders.h"
#include "support/SizeLimit.h"
#include "support/TempFolder.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

using TagLib::ByteVector;

namespace {

class TagFileStreamTest : public testing::Test {
  protected:
    // Reads from the disk and not through a stream, so edits that are not committed do not show.
    QByteArray read() const { return folder.read(u"song"_s); }
    struct stat status() const {
        struct stat result;
        stat(path.c_str(), &result);
        return result;
    }

    inline static const QByteArray content = QByteArray("HEAD") + QByteArray(300'000, 's') + "TAIL";
    // Has to be declared before path, whose initial value writes the song into this folder.
    TempFolder folder;
    std::string path = folder.write(u"song"_s, content).toStdString();
};

} // namespace

TEST_F(TagFileStreamTest, ShowsEditsAtOnceAndWritesThemWithCommit) {
    TagFileStream stream(path);
    // Replaces 4 bytes by 11, so what follows moves by 7. The places used below are those of the
    // edited song, not of the file on the disk.
    stream.insert("longer head", 0, 4);
    stream.seek(-4, TagFileStream::End);
    stream.writeBlock("tail");
    stream.seek(7);
    // "longer " takes the places 0 to 6, so six bytes from 7 on are "head" and the first two of
    // the sound.
    EXPECT_EQ(stream.readBlock(6), ByteVector("headss"));
    EXPECT_EQ(read(), content);

    stream.commit();
    const QByteArray edited = "longer head" + content.mid(4).chopped(4) + "tail";
    EXPECT_EQ(read(), edited);
    // The stream can be used on after a commit, and now counts from the new state: 11 bytes of
    // head and 4 of tail go away.
    stream.removeBlock(0, 11);
    stream.truncate(stream.length() - 4);
    stream.commit();
    EXPECT_EQ(read(), content.mid(4).chopped(4));
}

// A program that is killed in the middle of it would leave half a song.
TEST_F(TagFileStreamTest, TheSoundOfAShortSongIsNotMovedInItsPlace) {
    const QByteArray sound(1000, 's');
    // This reader keeps the old file open. If the sound were moved within that file, the reader
    // would see it below; with a new file under the old name it still gets the old bytes.
    QFile reader(folder.write(u"song"_s, "HEAD" + sound));
    ASSERT_TRUE(reader.open(QFile::ReadOnly));
    TagFileStream stream(path);
    stream.insert("longer head", 0, 4);
    stream.commit();
    EXPECT_EQ(read(), "longer head" + sound);
    EXPECT_EQ(reader.readAll(), "HEAD" + sound);
}

// Zeros in their place would be saved over the sound or the cover.
TEST_F(TagFileStreamTest, WhatTheDiskDoesNotGiveIsNoZeros) {
    TagFileStream stream(path);
    // The file shrinks after the stream has been opened, so 50,000 lies within the song the stream
    // knows, but behind the 100 bytes that are left.
    std::filesystem::resize_file(path, 100);
    for (const unsigned long length : {10ul, 200'000ul}) {
        // Repeated for each length, so that the second read does not depend on where the failed
        // one left the position.
        stream.seek(50'000);
        EXPECT_THROW(stream.readBlock(length), FileError) << length;
    }
}

TEST_F(TagFileStreamTest, WritesLongTablesNumberByNumber) {
    TagFileStream stream(path);
    stream.seek(4);
    // 50,000 blocks of 4 bytes, each written where the last one ended, cover 4 to 200,004. The
    // length stays, so the rest of the song has to be untouched.
    for (int i = 0; i < 50'000; ++i) stream.writeBlock("4444");
    stream.commit();
    EXPECT_EQ(read(), "HEAD" + QByteArray(200'000, '4') + content.mid(200'004));
}

TEST_F(TagFileStreamTest, TheFileKeepsItsOwnerPermissionsAndNames) {
    chmod(path.c_str(), 0640);
    TagFileStream stream(path);
    stream.insert("x", 0, 0);
    stream.commit();
    EXPECT_EQ(status().st_mode & 07777, 0640u);

    const std::string otherName = folder.path(u"other"_s).toStdString(),
                      link = folder.path(u"link"_s).toStdString();
    // A second name for the same file. It shows the edit below only if the save writes into that
    // file, as a new file would part the two names.
    ASSERT_EQ(::link(path.c_str(), otherName.c_str()), 0);
    ASSERT_EQ(symlink(path.c_str(), link.c_str()), 0);
    // Saving through the link has to change the song it points to, and not put a file in place of
    // the link.
    TagFileStream linked(link);
    linked.insert("y", 0, 0);
    linked.commit();
    EXPECT_EQ(read(), "yx" + content);
    EXPECT_EQ(folder.read(u"other"_s), read());
    EXPECT_EQ(QDir(folder.path()).entryList(QDir::Files), (QStringList{u"link"_s, u"other"_s, u"song"_s}));
}

TEST_F(TagFileStreamTest, AFullDiskChangesNothing) {
    // A file may have 300,018 bytes at most, while the edits below would need 300,108 or 300,106.
    const SizeLimit limit(content.size() + 10);
    const long end = content.size();
    struct Place {
        long start, replaced;
    };
    // The last one is begun, and the old bytes have to come back.
    for (const Place place : {Place{0, 0}, {end - 2, 0}, {end - 2, 2}}) {
        TagFileStream stream(path);
        stream.seek(2);
        // An edit that needs no room. It must not stay either when the rest of the commit fails.
        stream.writeBlock("XX");
        stream.insert(ByteVector(100, 'n'), place.start, place.replaced);
        EXPECT_THROW(stream.commit(), FileError);
        EXPECT_TRUE(read() == content) << place.start << ' ' << place.replaced;
    }
    EXPECT_EQ(QDir(folder.path()).entryList(QDir::Files), QStringList{u"song"_s});
}

// Some disks need room for each changed block, and for the old one again.
TEST_F(TagFileStreamTest, WhereBlocksAreWrittenElsewhereAFullDiskNeedsNoRoomForTheOldOnes) {
    RecordedDisk::behaveLike(RecordedDisk::Btrfs);
    const ino_t old = status().st_ino;
    // Overwrites bytes from 600 on without changing the length of the song.
    const auto edit = [&](long length) {
        TagFileStream stream(path);
        stream.seek(600);
        stream.writeBlock(ByteVector(unsigned(length), 'n'));
        stream.commit();
    };
    edit(100);
    // A short edit is written into the file itself.
    EXPECT_EQ(status().st_ino, old);
    const QByteArray before = read();
    RecordedDisk::record([] {});
    RecordedDisk::fillUp(1'000'000);
    EXPECT_THROW(edit(200'000), FileError);
    EXPECT_TRUE(read() == before);
    RecordedDisk::fillUp(0);
    edit(200'000);
    RecordedDisk::record({});
    RecordedDisk::behaveLike(RecordedDisk::Ext4);
    EXPECT_TRUE(read() == content.first(600) + QByteArray(200'000, 'n') + content.mid(200'600));
    // The long edit went into a new file, although the length is the same. Where changed blocks
    // are written elsewhere anyway, this spares the room for a copy of the old ones.
    EXPECT_NE(status().st_ino, old);
}

TEST_F(TagFileStreamTest, SavesOnDisksThatKnowNoExchangeOfNames) {
    chmod(path.c_str(), 0640);
    for (const auto disk : {RecordedDisk::Stick, RecordedDisk::Share})
        for (const long replaced : {4, 11}) { // with 11 the sound stays where it is
            const ino_t old = status().st_ino;
            // Each round edits what the last one left. In the third the song begins with "longer
            // head" and loses 4 bytes, so "er head" stays behind the new head.
            const QByteArray before = read();
            RecordedDisk::behaveLike(disk);
            TagFileStream stream(path);
            stream.insert("longer head", 0, replaced);
            stream.commit();
            RecordedDisk::behaveLike(RecordedDisk::Ext4);
            EXPECT_TRUE(read() == "longer head" + before.mid(replaced));
            // The stick keeps the file in both cases, the share gets a new one in both.
            EXPECT_EQ(status().st_ino == old, disk == RecordedDisk::Stick);
            EXPECT_EQ(status().st_mode & 07777, 0640u);
            EXPECT_EQ(QDir(folder.path()).entryList(QDir::Files | QDir::Hidden), QStringList{u"song"_s});
        }
}

// The room for a log is that of one song here.
TEST_F(TagFileStreamTest, SongsWithSeveralNamesWaitForRoomForTheirLogs) {
    QByteArray sound(300'000, 's');
    // Random bytes do not shrink when packed, so a copy of the sound needs its full length. The
    // generator starts with its default seed, which gives the same bytes in each run.
    std::ranges::generate(sound, std::mt19937());
    // 450,000 bytes hold one song of 300,000, but not two. The second and third song can be saved
    // only once the room of the one before is free again.
    const SizeLimit room(rlim_t(sound.size()) * 3 / 2);
    for (const QString& name : {u"first"_s, u"second"_s, u"third"_s}) {
        const std::string song = folder.write(name, sound).toStdString();
        // With a second name the song cannot be replaced by a new file, so it has to be written in
        // its place, which takes a log.
        std::filesystem::create_hard_link(song, song + " again");
        TagFileStream stream(song);
        stream.insert(ByteVector(1000, 'n'), 0, 0);
        EXPECT_NO_THROW(stream.commit()) << name.toStdString();
        EXPECT_TRUE(folder.read(name) == QByteArray(1000, 'n') + sound);
    }
}

// The disk took everything, the end of the file was cut off, and then the last bytes did not arrive.
TEST_F(TagFileStreamTest, AFlushThatFailsBringsBackTheEndThatWasCutOff) {
    TagFileStream stream(path);
    stream.writeBlock("head");
    stream.truncate(content.size() - 5000);
    // Has to come right before the commit, so that it is the flush of this save that fails.
    RecordedDisk::failNextFlush();
    EXPECT_THROW(stream.commit(), FileError);
    EXPECT_TRUE(read() == content);
}

using TagFileStreamDeathTest = TagFileStreamTest; // before there are threads

TEST_F(TagFileStreamDeathTest, WritesNothingOnceTheProgramEnds) {
    // The child gets a copy of the calling thread alone. A lock held by another thread would stay
    // locked in it for good, hence the name of the suite: GoogleTest runs those ending in
    // DeathTest first.
    const pid_t child = fork();
    if (child == 0) {
        SaveInProgress::finishAll();
        // The commit may block for good after finishAll(), so the thread is not joined; the child
        // gives it 100 ms instead.
        std::thread([this] {
            TagFileStream stream(path);
            stream.writeBlock("head");
            stream.commit();
        }).detach();
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
        // Ends with 0 if the song is unchanged. _exit() runs no destructors and no exit handlers,
        // and keeps the child from going on with the other tests.
        _exit(read() != content);
    }
    int status = 0;
    waitpid(child, &status, 0);
    EXPECT_EQ(status, 0);
}

// Whoever may read a song can do that.
TEST_F(TagFileStreamTest, SavesASongThatSomebodyElseHasLocked) {
    const VQFileHandle reader(path);
    // Such a lock belongs to the opened file and not to the process, so it also stands against a
    // second descriptor in this test.
    ASSERT_EQ(flock(reader.descriptor(), LOCK_EX), 0);
    TagFileStream stream(path, TagFileStream::ForSaving);
    stream.writeBlock("head");
    stream.commit();
    EXPECT_TRUE(read() == "head" + content.mid(4));
}

TEST_F(TagFileStreamTest, SavesWithoutRoomForTheLog) {
    // remove() takes away a folder only if it is empty, so the logs of earlier songs have to be
    // done with first.
    SaveJournal::shared().bringSongsToDisk();
    const std::string logs = VQAppSupportFolder("Saving");
    std::filesystem::remove(logs);
    const auto edit = [&](const char* head, const char* tail) {
        TagFileStream stream(path);
        stream.writeBlock(head);
        stream.seek(-4, TagFileStream::End);
        stream.writeBlock(tail);
        stream.commit();
    };
    const ino_t old = status().st_ino;
    edit("head", "tail");
    const QByteArray edited = "head" + content.mid(4).chopped(4) + "tail";
    EXPECT_TRUE(read() == edited);
    // The length did not change, yet without a log the old bytes could not be brought back after a
    // crash in the middle of writing.
    EXPECT_NE(status().st_ino, old); // a new file has taken the place

    // Now a new file would part the two names, and writing in place needs the log. Neither way is
    // left, so the save has to refuse.
    ASSERT_EQ(link(path.c_str(), folder.path(u"other"_s).toStdString().c_str()), 0);
    try {
        edit("HEAD", "TAIL");
        ADD_FAILURE() << "a power failure would have left half a song";
    } catch (const FileError& error) {
        EXPECT_STREQ(error.what(), "Your home folder is full, or cannot be written.");
    }
    EXPECT_TRUE(read() == edited);
    // Later tests in this process need the folder again.
    std::filesystem::create_directory(logs);
}

TEST_F(TagFileStreamTest, DoesNotWriteIntoAFileThatSomebodyElseChanged) {
    const auto replaceFile = [&] {
        const QString other = folder.write(u"other"_s, content); // the same bytes, but another file
        ASSERT_EQ(rename(other.toStdString().c_str(), path.c_str()), 0);
    };
    int changes = 0;
    const auto changeFile = [&] {
        QFile file(QString::fromStdString(path));
        ASSERT_TRUE(file.open(QFile::ReadWrite) && file.write(content) == content.size());
        // Bytes and length are the same as before, so the time is what gives the change away. It
        // moves by 100 seconds more each time, so no two changes share one.
        file.setFileTime(QDateTime::currentDateTime().addSecs(100 * ++changes), QFile::FileModificationTime);
    };
    for (const TagFileStream::Mode mode : {TagFileStream::ForReading, TagFileStream::ForSaving})
        for (const bool isReplaced : {false, true})
            for (const long replacedBytes : {0, 1}) { // with the same length it is written in its place
                if (mode == TagFileStream::ForSaving && !isReplaced) continue; // nobody can do that
                TagFileStream stream(path, mode);
                stream.insert("x", 0, replacedBytes);
                // Comes after the stream was opened and before it commits, which is the gap the
                // test is about. Both ways leave the bytes of content, so an "x" in the file could
                // come from the commit alone.
                isReplaced ? replaceFile() : changeFile();
                EXPECT_THROW(stream.commit(), FileError) << mode << isReplaced << replacedBytes;
                EXPECT_TRUE(read() == content);
            }
}
