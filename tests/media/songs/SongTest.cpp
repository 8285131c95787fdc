/*
 * Runs a Song through its life on real files: read, edited, copied, saved, renamed and read again.
 * A Song holds what the file said plus the edits on top, and most tests ask which edits remain
 * after a success or a failure. Others change the file, its folder or its name behind the song's
 * back. Results are checked through inFile or the raw bytes, not just through the Song that wrote
 * them.
 */
#include "songs/Song.h"

#include <fcntl.h>
#include <gtest/gtest.h>

#include <QBuffer>
#include <atomic>
#include <chrono>
#include <filesystem>
#include <fstream>
#include <optional>
#include <thread>

#include "songs/TagMemory.h"
#include "support/TempFolder.h"
#include "support/TestMedia.h"
#include "tags/RawID3v2.h"
#include "tags/VQTagFile.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

namespace {

QImage picture(Qt::GlobalColor colour) {
    QImage image(8, 8, QImage::Format_RGB32);
    image.fill(colour);
    return image;
}

} // namespace

class SongTest : public testing::Test {
  protected:
    const TempFolder folder{};
    // Has to stand below folder: members are initialised in the order of their declaration, and
    // this one needs the folder. Every test gets a fixture, and so a copy, of its own.
    const std::string path = TestMedia::copyTo(folder.path(u"Song.mp3"_s)).toStdString();
    // Opens the file anew at each call, so it sees what is on the disk now. The file must exist,
    // as the result of opening is not checked.
    std::string inFile(VQTagKey key) const { return VQTagFile::createWithPath(path)->getTagValue(key); }
};

TEST_F(SongTest, FieldsKeepTheirOrderAndNames) {
    const QStringList names = {u"image"_s, u"title"_s, u"duration"_s, u"tagFormat"_s};
    // The result follows the order of the fields, not that of the names given, and "duration" is
    // left out without an error.
    EXPECT_EQ(Fields::named(names).names(), (QStringList{u"title"_s, u"tagFormat"_s, u"image"_s}));
    EXPECT_EQ(Fields::all().count(), Field::count);
    EXPECT_EQ((Fields::all() & Fields{"title", "image"}).count(), 2);
}

TEST_F(SongTest, ACopyIsIndependent) {
    Song song = Song::read(path);
    song.set("title", u"One"_s);
    Song copy = song;
    EXPECT_TRUE(copy.set("artist", u"Bea"_s));
    EXPECT_TRUE(copy.setPicture(picture(Qt::red)));
    EXPECT_EQ(song.edited(), Fields{"title"});
    // Setting a picture also sets its format and type, so one call touches three fields.
    EXPECT_EQ(copy.differences(song), (Fields{"artist", "image", "imageFormat", "imageType"}));
    // Taking back the image takes its format and type along, though they are not named. The title
    // stays "One" in both, so no difference remains.
    copy.revert({"artist", "image"});
    EXPECT_EQ(copy.differences(song), Fields());
    // The file has no title, so an empty one equals it and the edit vanishes.
    copy.set("title", {});
    EXPECT_FALSE(copy.isEdited()) << "what equals the file is no edit";
}

TEST_F(SongTest, ASaveWaitsUntilItsCoverFitsIntoMemory) {
    Song song = Song::read(path);
    QByteArray cover;
    QBuffer file(&cover);
    ASSERT_TRUE(file.open(QBuffer::WriteOnly) && picture(Qt::red).save(&file, "PNG"));
    // ofFile keeps the extra bytes, which make the cover larger than 100,000 bytes, however small
    // the PNG is.
    song.setPicture(Picture::ofFile(cover + QByteArray(100'000, 'x')));
    // Leaves 50,000 bytes free, too few for the cover, until reset() gives the rest back.
    std::optional<TagMemory> others(TagMemory::most - 50'000);
    std::atomic<bool> isSaved = false;
    // The save blocks, so it needs a thread of its own; otherwise reset() would never be reached.
    std::thread saving([&] { isSaved = song.save(); });
    std::this_thread::sleep_for(std::chrono::milliseconds(50));
    EXPECT_FALSE(isSaved);
    others.reset();
    saving.join();
    EXPECT_TRUE(isSaved);
    // More than there is at all must be granted when nobody else holds any, or the thread would
    // wait forever.
    const TagMemory largerThanAll(2 * TagMemory::most);
}

// Whoever may write in a folder can put a link into a path at any moment.
TEST_F(SongTest, StaysWhereItWasFoundWhateverItsPathLeadsToLater) {
    for (const QString& name : {u"shared"_s, u"private"_s})
        TestMedia::copyTo(folder.makeFolder(name) + "/Song.mp3"_L1);
    const QByteArray untouched = folder.read(u"private/Song.mp3"_s);
    const std::string way = folder.path(u"way"_s).toStdString();
    std::filesystem::create_symlink("shared", way);
    Song song = Song::read(way + "/Song.mp3");
    song.set("title", u"New"_s);
    song.set("filename", u"New"_s);
    std::filesystem::remove(way);
    // The same path now leads to the other folder, while the edits are still pending. Save and
    // rename must keep to the folder in which the song was found, yet path() goes on showing the
    // way the user came.
    std::filesystem::create_symlink("private", way);
    EXPECT_TRUE(song.save() && song.rename());
    EXPECT_EQ(song.text("title"), u"New"_s);
    EXPECT_EQ(song.path(), way + "/New.mp3");
    EXPECT_TRUE(QFile::exists(folder.path(u"shared/New.mp3"_s)));
    EXPECT_EQ(folder.read(u"private/Song.mp3"_s), untouched);

    // Now the real folder moves away and a link takes its name. The copy gives the wrong folder a
    // file of the expected name, so a rename that merely followed the path would find something to
    // rename there.
    std::filesystem::rename(folder.path(u"shared"_s).toStdString(), folder.path(u"away"_s).toStdString());
    std::filesystem::create_symlink("private", folder.path(u"shared"_s).toStdString());
    std::filesystem::copy(folder.path(u"away/New.mp3"_s).toStdString(),
                          folder.path(u"private/New.mp3"_s).toStdString());
    song.set("filename", u"Newer"_s);
    EXPECT_FALSE(song.rename());
    EXPECT_TRUE(QFile::exists(folder.path(u"private/New.mp3"_s)));
}

// Somebody has exchanged the names of two songs.
TEST_F(SongTest, ANewNameGoesToNoOtherSong) {
    Song song = Song::read(path);
    // Without a time of birth from the file system, the two files of this test cannot be told
    // apart.
    if (song.stamp().madeAt == 0) GTEST_SKIP() << "no births here";
    const auto letTheClockMove = [] { std::this_thread::sleep_for(std::chrono::milliseconds(50)); };
    const std::string other = folder.path(u"Other.mp3"_s).toStdString();
    // A pause before and after the copy gives the files clearly different times of birth, even
    // where the clock of the file system is coarse.
    letTheClockMove();
    std::filesystem::copy_file(path, other);
    letTheClockMove();
    song.readAgain(path);
    song.set("filename", u"New"_s);
    // Exchanges both names in one step. The files have the same bytes, so comparing their contents
    // would notice nothing.
    ASSERT_EQ(renameat2(AT_FDCWD, path.c_str(), AT_FDCWD, other.c_str(), RENAME_EXCHANGE), 0);
    EXPECT_FALSE(song.rename());
    EXPECT_EQ(song.error(), u"Another song has taken the place of the file. Please load it again."_s);
    EXPECT_EQ(song.edited(), Fields{"filename"});
    // With the names back in place the same call succeeds, as the refused rename has kept its
    // edit.
    ASSERT_EQ(renameat2(AT_FDCWD, path.c_str(), AT_FDCWD, other.c_str(), RENAME_EXCHANGE), 0);
    EXPECT_TRUE(song.rename());
}

TEST_F(SongTest, SavingWritesTheEditsAloneUnlessEverythingIsAskedFor) {
    // Three views of the file from before any edit; second and renamed are out of date as soon as
    // first is saved.
    Song first = Song::read(path), second = first, renamed = first;
    first.set("title", u"First"_s);
    first.set("trackNumber", u"3"_s);
    ASSERT_TRUE(first.save());
    EXPECT_FALSE(first.isEdited());
    second.set("artist", u"Second"_s);
    second.set("tracksTotal", u"12"_s);
    Song third = second;
    ASSERT_TRUE(second.save());
    // Track number and total share one value in the file. second changes just the total, so the 3
    // that first wrote in the meantime must survive: "3/12". The title stays too, and second shows
    // it after saving.
    EXPECT_EQ(inFile(VQTagKey_Title) + inFile(VQTagKey_Artist) + inFile(VQTagKey_Track), "FirstSecond3/12");
    EXPECT_EQ(second.text("title"), u"First"_s);

    // third is as old as second was, but writes everything it shows: its empty title replaces
    // "First", and its missing track number turns "3/12" into "0/12".
    ASSERT_TRUE(third.save(0, Song::Write::AllShown));
    EXPECT_EQ(inFile(VQTagKey_Title) + inFile(VQTagKey_Track), "0/12");

    // Never to a hidden file, and with one extension.
    renamed.set("filename", u"\n...Renamed\nfor good.MP3"_s);
    // Leading dots and line breaks go, the inner break becomes a space, and the extension is cut
    // off so that it isn't there twice after a rename.
    EXPECT_EQ(renamed.text("filename"), u"Renamed for good"_s);
    ASSERT_TRUE(renamed.save(0, Song::Write::AllShown));
    // This song never saw an artist, so writing all it shows has removed "Second".
    EXPECT_EQ(inFile(VQTagKey_Artist), renamed.text("artist").toStdString());
    EXPECT_EQ(inFile(VQTagKey_Artist), "");
    // Saving writes tags and does not rename, so the new name is still waiting.
    EXPECT_EQ(renamed.edited(), Fields{"filename"});
}

TEST_F(SongTest, SavingEverythingEncodesTextsAnewOnce) {
    // Puts a tag in front of the sound whose title is passed as Latin-1 although its letters don't
    // exist there, as old programs often left it.
    const QByteArray sound = folder.read(u"Song.mp3"_s),
                     old = RawID3v2::tag(3, {{"TIT2", RawID3v2::latin1({"Ночь"})}}, 100) + sound;
    folder.write(u"Song.mp3"_s, old);
    Song song = Song::read(path);
    // Without edits a plain save must not touch a single byte, not even to repair the encoding.
    ASSERT_TRUE(song.save());
    EXPECT_EQ(folder.read(u"Song.mp3"_s), old);
    for (int time = 0; time < 2; ++time) {
        const FileStamp before = song.stamp();
        ASSERT_TRUE(song.save(0, Song::Write::AllShown));
        EXPECT_EQ(RawID3v2::content(folder.read(u"Song.mp3"_s), "TIT2"), RawID3v2::text({u"Ночь"_s}));
        // The first round rewrites the title, so the stamp changes. The second finds it in the
        // right form already and must leave the file alone.
        EXPECT_EQ(song.stamp() == before, time > 0);
    }
}

TEST_F(SongTest, WhatCannotBeSavedKeepsItsEdits) {
    Song song = Song::read(path);
    song.set("title", u"Edited"_s);
    QFile::remove(folder.path(u"Song.mp3"_s));
    EXPECT_FALSE(song.save());
    EXPECT_TRUE(song.hasWriteError());
    EXPECT_FALSE(song.error().isEmpty());
    EXPECT_EQ(song.edited(), Fields{"title"});
}

// He pauses in the middle of his work.
TEST_F(SongTest, ASaveWaitsForWhoeverWritesTheSong) {
    // One pause is short enough for the save to wait, the other longer than its patience. The 3
    // seconds in the check below merely separate the two cases.
    for (const auto pause : {std::chrono::milliseconds(700), std::chrono::milliseconds(4000)}) {
        Song song = Song::read(path);
        song.set("title", QString::number(pause.count()));
        const QByteArray before = folder.read(u"Song.mp3"_s);
        std::fstream writer(path, std::ios::in | std::ios::out | std::ios::binary);
        // Writes the first byte over itself, so the contents stay the same while the file is open
        // for writing. Without the flush nothing would have reached the file yet.
        writer << before.first(1).toStdString() << std::flush;
        std::thread other([&] {
            std::this_thread::sleep_for(pause);
            writer.seekp(before.size() / 2);
            writer << "his last words" << std::flush;
            writer.close();
        });
        const bool isSaved = song.save();
        other.join();
        // Holds in both cases: a save that had prepared its version before the other program was
        // done would wipe these words out.
        EXPECT_TRUE(folder.read(u"Song.mp3"_s).contains("his last words"));
        EXPECT_EQ(isSaved, pause < std::chrono::seconds(3)) << song.error().toStdString();
        EXPECT_EQ(song.isEdited(), !isSaved);
        EXPECT_EQ(song.error(), isSaved ? QString() : u"Another program is using the file."_s);
        // After giving up, the file must not have the new title, and the song must still show it
        // as an edit.
        EXPECT_EQ(inFile(VQTagKey_Title) == song.text("title").toStdString(), isSaved);
    }
}

TEST_F(SongTest, APictureIsSavedAsItCameUnlessAnotherFormatWasChosen) {
    // The text behind the end of the PNG is ignored when decoding and lost when encoding, so
    // finding it again proves that the very bytes were stored.
    const QByteArray png = VQNSImageRepresentation(picture(Qt::red), BitmapPNG) + "only in this file",
                     gif = TempFolder::readFile(TestMedia::path(u"picture.gif"_s));
    for (const char* extension : {"mp3", "m4a", "flac", "wav", "aiff"}) {
        const QString copy = TestMedia::copyTo(folder.path(u"Cover."_s + QLatin1StringView(extension)));
        Song song = Song::read(copy.toStdString());
        song.setPicture(Picture::read(png));
        EXPECT_EQ(song.text("imageFormat"), u"PNG"_s);
        ASSERT_TRUE(song.save()) << extension;
        EXPECT_EQ(song.picture().file(), png) << extension;

        Song other = song;
        song.setPicture(Picture::read(VQNSImageRepresentation(picture(Qt::blue), BitmapJPEG)));
        song.revert({"image"});
        // The JPEG had changed the format as well. Reverting the image alone must bring back PNG,
        // or an edit would be left that nobody made.
        EXPECT_FALSE(song.isEdited()) << "the format came with the picture";
        song.setPicture(Picture::read(gif));
        // A format chosen by hand wins over the one the picture came in, so the GIF has to be
        // converted.
        song.set("imageFormat", u"BMP"_s);
        // Adopting the image takes the chosen format along, and thus other also ends up with BMP.
        other.adopt("image", song);
        for (Song* saved : {&song, &other}) {
            ASSERT_TRUE(saved->save()) << extension;
            EXPECT_EQ(saved->picture().mimeType(), "image/bmp") << extension;
        }
    }
}
