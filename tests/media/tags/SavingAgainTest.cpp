/*
 * Checks what saving does when the song has changed since it was read. The fixture copies a sample
 * into a folder of its own and takes its mark, as a program does on loading. A test then plays the
 * others, who write, replace, remove or hold the file, and saves with the old mark. Either the new
 * value joins what the others wrote, or the save is refused with a message and the file stays as
 * it was. Two tests compare marks directly, without a file.
 */
#include <gtest/gtest.h>

#include <atomic>
#include <chrono>
#include <filesystem>
#include <fstream>
#include <thread>
#include <vector>

#include "files/FilePlace.h"
#include "support/TempFolder.h"
#include "support/TestMedia.h"
#include "tags/VQTagFile.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

// Between reading a song and saving it others can change the folder.

namespace {

class SavingAgain : public testing::TestWithParam<const char*> {
  protected:
    SavingAgain() { mark = VQTagFile::createWithPath(path)->mark(); }

    // A refusal comes as an exception or as false from save(). Both end as false with the reason
    // in error, so the tests need not tell them apart. The mark is not renewed, so a second save
    // still uses the first one.
    bool save(VQTagKey key, const std::string& value) try {
        const auto file = VQTagFile::createForSaving(mark);
        file->setTagValue(value, key);
        const bool isSaved = file->save();
        error = file->error();
        return isSaved;
    } catch (const FileError& refusal) {
        error = QString::fromUtf8(refusal.what());
        return false;
    }
    // Opens the file anew, so the value comes from the disk and not from the object that saved it.
    std::string read(VQTagKey key) const { return VQTagFile::createWithPath(path)->getTagValue(key); }

    // The order matters: path copies the sample into folder under name, and the constructor reads
    // it from there.
    TempFolder folder;
    const QString name = u"song."_s + QLatin1StringView(GetParam());
    const std::string path = TestMedia::copyTo(folder.path(name)).toStdString();
    FileMark mark;
    QString error;
};

} // namespace

TEST_P(SavingAgain, KeepsWhatOthersHaveWritten) {
    // In place, and as a new file under the old name.
    for (const bool isNewFile : {false, true}) {
        const std::string other = folder.path(u"other."_s + QLatin1StringView(GetParam())).toStdString();
        std::filesystem::copy_file(path, other);
        auto file = VQTagFile::createWithPath(isNewFile ? other : path, VQTagFile::ForWriting);
        file->setTagValue(isNewFile ? "Theirs" : "Somebody", VQTagKey_Artist);
        ASSERT_TRUE(file->save());
        // The other has to be done with the file first, as saving is refused while somebody writes
        // it.
        file.reset();
        if (isNewFile) std::filesystem::rename(other, path);
        EXPECT_TRUE(save(VQTagKey_Title, "Mine")) << error.toStdString();
        EXPECT_EQ(read(VQTagKey_Artist), isNewFile ? "Theirs" : "Somebody");
        EXPECT_EQ(read(VQTagKey_Title), "Mine");
        // Left over only from the first round, where the copy was not used. copy_file() would fail
        // if it were still there in the second.
        std::filesystem::remove(other);
    }
}

// On some disks the songs have other numbers then, too.
TEST_P(SavingAgain, FindsTheSongOnADiskThatHasComeBack) {
    // Changing the mark stands in for a disk that was taken out: the file itself is the same, but
    // device and number no longer fit.
    ++mark.stamp.device;
    ++mark.stamp.number;
    EXPECT_TRUE(save(VQTagKey_Title, "Mine")) << error.toStdString();
}

// The copy equals the song in every byte, but it was born before the song was read. So it cannot
// be a new version that somebody has saved since, as in KeepsWhatOthersHaveWritten.
TEST_P(SavingAgain, LeavesAnotherSongAloneThatIsAsLong) {
    if (mark.stamp.madeAt == 0) GTEST_SKIP() << "no births here";
    // Disks take the times of files from a coarse clock. Without the pauses, birth and reading
    // could fall into the same tick.
    const auto letTheClockMove = [] { std::this_thread::sleep_for(std::chrono::milliseconds(50)); };
    const std::string other = folder.path(u"other"_s).toStdString();
    letTheClockMove();
    std::filesystem::copy_file(path, other);
    letTheClockMove();
    mark = VQTagFile::createWithPath(path)->mark();
    std::filesystem::rename(other, path);
    EXPECT_FALSE(save(VQTagKey_Title, "Mine"));
    EXPECT_EQ(error, u"Another song has taken the place of the file. Please load it again."_s);
}

TEST(FileMark, BelievesNoNumberWithoutATimeOfBirth) {
    const auto markOf = [](std::int64_t madeAt, std::int64_t size) {
        FileMark mark{"song", {}, 50, size};
        mark.stamp.number = 7;
        mark.stamp.madeAt = madeAt;
        mark.stamp.size = size;
        return mark;
    };
    // The number is 7 in both marks. With a time of birth this proves the same file, even if it
    // grew from 100 to 200 bytes; without one, another length makes it another song.
    for (const std::int64_t madeAt : {0, 10}) { // with one a song may have been encoded anew
        EXPECT_TRUE(markOf(madeAt, 100).isOfSameSong(markOf(madeAt, 100)));
        EXPECT_EQ(markOf(madeAt, 100).isOfSameSong(markOf(madeAt, 200)), madeAt > 0);
        EXPECT_EQ(markOf(madeAt, 100).isOfSameFile(markOf(madeAt, 200).stamp), madeAt > 0);
    }
}

TEST(FileMark, ASongThatNobodyHasWrittenIsNoOtherOne) {
    constexpr std::int64_t second = 1'000'000'000;
    FileMark mark{"song", {}, 10 * second + 1, 100}, now = mark;
    now.stamp.number = 7; // as on a disk that comes back
    EXPECT_TRUE(mark.isOfSameSong(now));
    now.stamp.writtenAt = 5 * second;
    EXPECT_FALSE(mark.isOfSameSong(now));
    // One nanosecond before the 10 s + 1 ns of the mark, which is what remains if the fraction is
    // dropped. The 5 seconds above cannot be explained that way.
    now.stamp.writtenAt = 10 * second; // the disk keeps whole seconds
    EXPECT_TRUE(mark.isOfSameSong(now));
}

TEST_P(SavingAgain, LeavesTheSongToWhoeverWritesIt) {
    const QByteArray before = folder.read(name);
    const std::string otherName = folder.path(u"other"_s).toStdString();
    for (const bool hasTwoNames : {false, true}) {
        if (hasTwoNames) std::filesystem::create_hard_link(path, otherName);
        // Stays open until the end of the round. Opened for reading and writing, it leaves the
        // content alone, so the comparison below sees only what the save did.
        const std::fstream writer(path, std::ios::in | std::ios::out | std::ios::binary);
        EXPECT_FALSE(save(VQTagKey_Title, "Mine"));
        EXPECT_EQ(error, u"Another program is using the file."_s);
        EXPECT_EQ(folder.read(name), before);
    }
}

TEST_P(SavingAgain, WhoeverPlaysTheSongHearsItToTheEnd) {
    const QByteArray played = folder.read(name);
    QFile player(QString::fromStdString(path));
    ASSERT_TRUE(player.open(QFile::ReadOnly));
    EXPECT_TRUE(save(VQTagKey_Title, "Short")) << error.toStdString();
    // Opened before the save and read after it: the player would get a mixture if the save wrote
    // over the bytes of the open file.
    EXPECT_EQ(player.readAll(), played);
    EXPECT_EQ(read(VQTagKey_Title), "Short");
}

TEST_P(SavingAgain, WaitsWhileAnotherSavesTheSameFile) {
    constexpr int times = 15;
    constexpr VQTagKey keys[] = {VQTagKey_Title, VQTagKey_Artist};
    // Grows by 700 letters each time, up to 9801, so the tags need more room again and again while
    // the other thread saves.
    const auto value = [](int time) { return std::string(std::size_t(time) * 700 + 1, 'v'); };
    std::atomic<int> saved = 0;
    std::vector<std::thread> savers;
    for (const VQTagKey key : keys)
        savers.emplace_back([&, key] {
            for (int time = 0; time < times; ++time) {
                // Does without save() of the fixture, as both threads would then write to error.
                // Both use the same mark, which is out of date after the first save.
                const auto file = VQTagFile::createForSaving(mark);
                file->setTagValue(value(time), key);
                saved += file->save();
            }
        });
    for (std::thread& saver : savers) saver.join();
    EXPECT_EQ(saved, 2 * times);
    // Each thread changes one key. If one had saved tags read before the other's last save, an
    // older value would be back here.
    for (const VQTagKey key : keys) EXPECT_EQ(read(key), value(times - 1));
}

TEST_P(SavingAgain, WritesIntoNoOtherFile) {
    const QByteArray secret = "export PATH\n", song = folder.read(name);
    const std::string profile = folder.write(u"profile"_s, secret).toStdString();
    std::filesystem::remove(path);
    EXPECT_FALSE(save(VQTagKey_Title, "New"));
    EXPECT_EQ(error, u"The file is gone."_s);

    std::filesystem::create_symlink(profile, path);
    EXPECT_FALSE(save(VQTagKey_Title, "New"));
    EXPECT_EQ(error, u"A link has taken the place of the file."_s);
    // Replaces the link itself, so the text file now lies where the song was.
    std::filesystem::rename(profile, path);
    EXPECT_FALSE(save(VQTagKey_Title, "New"));
    // This is the file the link led to, so it also shows that nothing was written through the
    // link.
    EXPECT_EQ(folder.read(name), secret);

    const QByteArray another = TempFolder::readFile(TestMedia::path(u"surround.flac"_s));
    // A real song of the same format for flac, otherwise the old song without its last 500 bytes.
    // Which message appears is left open.
    folder.write(name, name.endsWith(u"flac"_s) ? another : song.chopped(500));
    EXPECT_FALSE(save(VQTagKey_Title, "New"));
    EXPECT_FALSE(error.isEmpty());
}

// Each value becomes the ending of the file's name, as in song.mp3, and runs all TEST_P cases
// once.
INSTANTIATE_TEST_SUITE_P(, SavingAgain, testing::Values("mp3", "m4a", "flac", "wav", "aiff"));
