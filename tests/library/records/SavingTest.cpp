/*
 * Saves records to real media files in temporary folders and checks both what the record shows
 * afterwards and what is on the disk. A typical test makes a file, opens a record on it, sets
 * values by key, saves, and reads the file again through VQTagFile, TagLib or its plain bytes, so
 * a record that merely remembers its edits does not pass. Tests about permissions change the mode
 * of the file and make the affected call in asOrdinaryUser, since root gets past the mode. The
 * last ones follow the file name instead of the tags.
 */
#include <attachedpictureframe.h>
#include <gtest/gtest.h>
#include <id3v2tag.h>
#include <mpegfile.h>
#include <sys/stat.h>
#include <textidentificationframe.h>

#include "OrdinaryUser.h"
#include "TaggedFile.h"
#include "files/FileRename.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

namespace {

QByteArray bytes(const std::string& path) {
    return TempFolder::readFile(QString::fromStdString(path));
}

// Opens the file anew, so the answer comes from the disk and not from a record.
std::string tagValue(const std::string& path, VQTagKey key) {
    return VQTagFile::createWithPath(path)->getTagValue(key);
}

void addPicture(TagLib::ID3v2::Tag& tag, const QByteArray& data) {
    auto* picture = new TagLib::ID3v2::AttachedPictureFrame;
    picture->setMimeType("image/png");
    picture->setDescription("front");
    picture->setPicture(TagLib::ByteVector(data.constData(), unsigned(data.size())));
    // The tag owns the frame from here on and deletes it, which is why nobody else does.
    tag.addFrame(picture);
}

// Everything in the tag but the title.
std::string otherFrames(const std::string& path) {
    TagLib::MPEG::File file(path.c_str(), false);
    std::string frames;
    for (const TagLib::ID3v2::Frame* frame : file.ID3v2Tag()->frameList()) {
        // The rendered frame includes its header, so a changed text encoding or order shows as
        // well as a changed text.
        const TagLib::ByteVector content = frame->render();
        if (frame->frameID() != "TIT2") frames.append(content.data(), content.size());
    }
    return frames;
}

} // namespace

TEST(Saving, ChangesNothingButWhatTheUserChanged) {
    const TempFolder folder;
    const std::string path = TestMedia::copyTo(folder.path(u"Song.mp3"_s)).toStdString();
    {
        using namespace TagLib;
        // The inner block closes this file before a record opens the same path.
        MPEG::File file(path.c_str(), false);
        const auto add = [&](const char* id, const char* text) {
            auto* frame = new ID3v2::TextIdentificationFrame(id, String::Latin1);
            frame->setText(text);
            file.ID3v2Tag(true)->addFrame(frame);
        };
        add("TIT2", "Old");
        // These values do not fit plain number fields: a full date, a track with a letter, and a
        // disc beyond common ranges. Saving the title must bring them through unchanged.
        add("TDRC", "2003-05-12");
        add("TRCK", "A1");
        add("TPOS", "40000/50000");
        file.ID3v2Tag()->addFrame(
            new ID3v2::UserTextIdentificationFrame("Mine", StringList("1").append("2"), String::Latin1));
        addPicture(*file.ID3v2Tag(), TempFolder::readFile(TestMedia::path(u"picture.png"_s)));
        ASSERT_TRUE(file.save(MPEG::File::ID3v2));
    }
    const std::string before = otherFrames(path);

    const VQTagLibRecordPtr record = makeRecord(path);
    // The field shows the year alone while the frame holds the whole date; the comparison below
    // proves that the shorter text is not written back.
    EXPECT_EQ(record->textForKey(u"year"_s), u"2003"_s);
    record->setValueForKey(u"New"_s, u"title"_s);
    EXPECT_TRUE(saveModified(record));
    EXPECT_FALSE(record->isModified());
    EXPECT_EQ(tagValue(path, VQTagKey_Title), "New");
    EXPECT_EQ(otherFrames(path), before);

    // A half that nobody could type stays beside the new one.
    record->setValueForKey(u"3"_s, u"discsTotal"_s);
    EXPECT_TRUE(saveRecord(record));
    // Only the total was set, so 50000 gives way to 3 and 40000 stays.
    EXPECT_EQ(tagValue(path, VQTagKey_Disc), "40000/3");
}

TEST(Saving, KeepsWhatAnotherProgramHasWrittenSinceTheFileWasOpened) {
    const TempFolder folder;
    for (const char* name : {"Song.mp3", "Song.flac", "Song.m4a", "Song.wav", "Song.aiff"}) {
        const VQTagLibRecordPtr record =
            TaggedFile::record(folder, {{VQTagKey_Title, "Old"}, {VQTagKey_Track, "1/2"}}, name);
        // Both records have read the file before either saves, so the first one holds outdated
        // values from here on.
        const VQTagLibRecordPtr other = makeRecord(record->path());
        other->setValueForKey(u"Other"_s, u"title"_s);
        other->setValueForKey(u"5"_s, u"playCounter"_s);
        other->setValueForKey(u"12"_s, u"tracksTotal"_s);
        ASSERT_TRUE(saveModified(other));
        record->setValueForKey(u"Mine"_s, u"artist"_s);
        record->setValueForKey(u"7"_s, u"trackNumber"_s);
        // The track began as 1/2 and the other record made the total 12. This one still knows 2
        // but changed only the number, so the result is 7/12 and not 7/2.
        ASSERT_TRUE(saveModified(record));
        EXPECT_EQ(tagValue(record->path(), VQTagKey_Title), "Other") << name;
        EXPECT_EQ(tagValue(record->path(), VQTagKey_PlayCounter), "5") << name;
        EXPECT_EQ(tagValue(record->path(), VQTagKey_Artist), "Mine") << name;
        EXPECT_EQ(tagValue(record->path(), VQTagKey_Track), "7/12") << name;
    }
}

TEST(Saving, ReadsTheSoundAgain) {
    const TempFolder folder;
    const VQTagLibRecordPtr record = TaggedFile::record(folder, {}, "Song.flac");
    // Puts the stereo sound into the record first, so that there is an old value for saving to
    // replace.
    loadAudioProperties(record);
    EXPECT_EQ(record->valueForKey(u"channels"_s).toString(), u"Stereo"_s);
    // Other content under the same path, as if another program had written it after loading.
    folder.write(u"Song.flac"_s, TempFolder::readFile(TestMedia::path(u"surround.flac"_s)));
    EXPECT_TRUE(saveRecord(record));
    EXPECT_NE(record->valueForKey(u"channels"_s).toString(), u"Stereo"_s);
}

TEST(Saving, LeavesAnUnmodifiedFileAlone) {
    const TempFolder folder;
    const VQTagLibRecordPtr record = TaggedFile::record(folder);
    QFile::remove(folder.path(u"Song.mp3"_s));
    // Without changes there is nothing to save, so the missing file does not matter here.
    // saveRecord goes to the file regardless, fails, and leaves a write error on the record.
    EXPECT_TRUE(saveModified(record));
    EXPECT_FALSE(saveRecord(record));
    EXPECT_TRUE(record->hasWriteError());
}

TEST(Saving, WritesArtworkAndWhatDescribesIt) {
    const TempFolder folder;
    const VQTagLibRecordPtr record = TaggedFile::record(folder);
    record->setValueForKey(TaggedFile::picture(Qt::red), u"image"_s);
    record->setValueForKey(u"PNG"_s, u"imageFormat"_s);
    ASSERT_TRUE(saveRecord(record));
    // PNG keeps colours exactly, so the pixel can be compared as it is.
    EXPECT_EQ(record->image().pixelColor(0, 0), QColor(Qt::red));
    EXPECT_EQ(record->textForKey(u"imageFormat"_s), u"PNG"_s);

    // Only the description changes now; the picture itself must survive the rewrite.
    record->setValueForKey(u"Sleeve"_s, u"imageTitle"_s);
    ASSERT_TRUE(saveRecord(record));
    EXPECT_EQ(record->textForKey(u"imageTitle"_s), u"Sleeve"_s);
    EXPECT_TRUE(record->hasImage());

    // From a screen with small pixels.
    QImage transparent = TaggedFile::picture(Qt::red, 40, 40).convertToFormat(QImage::Format_ARGB32);
    // With a ratio of 2 the 40 by 40 pixels count as 20 by 20 when drawn. Code that mixes up the
    // two sizes would leave the far corner at 38, 38 without the red.
    transparent.setDevicePixelRatio(2);
    record->setValueForKey(transparent, u"image"_s);
    record->setValueForKey(u"JPEG"_s, u"imageFormat"_s);
    ASSERT_TRUE(saveRecord(record));
    // JPEG changes colours slightly, so limits take the place of an exact red.
    EXPECT_GT(record->image().pixelColor(38, 38).red(), 200);
    EXPECT_LT(record->image().pixelColor(38, 38).green(), 50);

    // An empty value removes the picture from the file.
    record->setValueForKey({}, u"image"_s);
    ASSERT_TRUE(saveRecord(record));
    EXPECT_FALSE(VQTagFile::createWithPath(record->path())->hasimg());
}

TEST(Saving, LeavesDamagedArtworkAlone) {
    const TempFolder folder;
    const QByteArray png = TempFolder::readFile(TestMedia::path(u"picture.png"_s)),
                     jpeg = TempFolder::readFile(TestMedia::path(u"picture.jpg"_s));
    // Both pictures are cut off, the PNG after 70 bytes and the JPEG before its first FF DA, so
    // they begin properly but cannot be decoded.
    for (const QByteArray& start : {png.left(70), jpeg.left(jpeg.indexOf("\xFF\xDA"))}) {
        const std::string path = TestMedia::copyTo(folder.path(u"Song.mp3"_s)).toStdString();
        {
            TagLib::MPEG::File file(path.c_str(), false);
            addPicture(*file.ID3v2Tag(true), start);
            ASSERT_TRUE(file.save(TagLib::MPEG::File::ID3v2));
        }
        const VQTagLibRecordPtr record = makeRecord(path);
        // The record must tell a picture that is there but unreadable from no picture at all.
        // Otherwise writing back the empty image would delete it.
        ASSERT_TRUE(record->hasImage());
        ASSERT_TRUE(record->image().isNull());
        record->setValueForKey(u"Sleeve"_s, u"imageTitle"_s);
        // Whether saving succeeds is left open; what counts is that the picture is still in the
        // file.
        saveRecord(record);
        EXPECT_TRUE(VQTagFile::createWithPath(path)->hasimg());
        // The next turn copies to the same path and needs it free.
        QFile::remove(folder.path(u"Song.mp3"_s));
    }
}

TEST(Saving, GivesMP4OneDate) {
    const TempFolder folder;
    const auto saved = [&](const QString& key, const QString& value) {
        // Starts each case from a fresh file with only the release date 2001-02-03.
        QFile::remove(folder.path(u"Song.m4a"_s));
        const VQTagLibRecordPtr record =
            TaggedFile::record(folder, {{VQTagKey_ReleaseDate, "2001-02-03"}}, "Song.m4a");
        record->setValueForKey(value, key);
        EXPECT_TRUE(saveRecord(record));
        // Year and release date joined by a space, so a missing date leaves the space at the end.
        return tagValue(record->path(), VQTagKey_Year) + ' ' + tagValue(record->path(), VQTagKey_ReleaseDate);
    };
    // An edit elsewhere leaves the date whole, and the year is read from it.
    EXPECT_EQ(saved(u"title"_s, u"New"_s), "2001 2001-02-03");
    // The new year contradicts the old date of 2001, so the date goes. In the next case a full
    // date brings its own year along.
    EXPECT_EQ(saved(u"year"_s, u"2003"_s), "2003 ");
    EXPECT_EQ(saved(u"releaseDate"_s, u"2004-05-06"_s), "2004 2004-05-06");
}

TEST(Saving, NeverWritesWhatWasNotLoaded) {
    const TempFolder folder;
    const std::string path = TaggedFile::make(folder.path(u"Song.mp3"_s), {{VQTagKey_Comment, "kept"}});
    const QByteArray before = bytes(path);
    // With no rights at all the file cannot even be read. The thread is joined inside
    // asOrdinaryUser, so record is filled when the next line looks at it.
    chmod(path.c_str(), 0);
    VQTagLibRecordPtr record;
    asOrdinaryUser([&] { record = makeRecord(path); });
    EXPECT_EQ(record->loadError(), VQTagLibRecord::NoPermission);
    // The field shows the reason instead of a comment, and that text must never reach the file.
    EXPECT_EQ(record->textForKey(u"comment"_s), u"No permission"_s);

    chmod(path.c_str(), 0644);
    // The file could be written again by now, but the record still has not read its tags, so
    // saving must refuse rather than replace "kept".
    EXPECT_FALSE(saveRecord(record));
    EXPECT_TRUE(record->hasWriteError());
    EXPECT_EQ(bytes(path), before);

    // Loading again brings the real values and clears the error.
    loadWithPath(record, path, 0);
    EXPECT_EQ(record->textForKey(u"comment"_s), u"kept"_s);
    EXPECT_FALSE(record->hasWriteError());
}

TEST(Saving, TellsThatAFileCannotBeWritten) {
    const TempFolder folder;
    const VQTagLibRecordPtr record = TaggedFile::record(folder);
    record->setValueForKey(u"New"_s, u"title"_s);
    chmod(record->path().c_str(), 0444);
    asOrdinaryUser([&] { EXPECT_FALSE(saveRecord(record)); });
    EXPECT_TRUE(record->hasWriteError());
    // The edit outlives the failed attempt, so it can be saved later; reverting it also takes the
    // error away.
    EXPECT_EQ(record->textForKey(u"title"_s), u"New"_s);
    revertAllValues(record);
    EXPECT_FALSE(record->hasWriteError());

    QString message;
    asOrdinaryUser([&] {
        // Loaded as an ordinary user, the record learns that the file is read-only and can say so
        // before anything is typed.
        loadWithPath(record, record->path(), 0);
        EXPECT_FALSE(record->isEditable(u"title"_s, &message));
    });
    EXPECT_EQ(message, u"Could not open media file for writing.\nThe file is read-only."_s);
}

TEST(Saving, RemovesAllTags) {
    const TempFolder folder;
    const VQTagLibRecordPtr record = TaggedFile::record(folder, {{VQTagKey_Title, "Old"}});
    record->setValueForKey(u"New"_s, u"artist"_s);
    // Takes away the title in the file and the unsaved artist too, so nothing is left to save
    // afterwards.
    EXPECT_TRUE(stripTags(record));
    EXPECT_EQ(record->textForKey(u"title"_s) + record->textForKey(u"artist"_s), QString());
    EXPECT_FALSE(record->isModified());
}

TEST(Saving, RenamesWithoutTouchingTheContent) {
    const TempFolder folder;
    // The odd name tests two things at once: a backslash is part of the name here, and the
    // extension comes out in small letters after renaming.
    const VQTagLibRecordPtr record = TaggedFile::record(folder, {{VQTagKey_Title, "Old"}}, "AC\\DC.MP3");
    const QByteArray before = bytes(record->path());
    record->setValueForKey(u"Song2"_s, u"filename"_s);
    EXPECT_TRUE(saveRecord(record));
    EXPECT_EQ(record->path(), folder.path(u"Song2.mp3"_s).toStdString());
    // A change of the name alone must not rewrite the tags, so the bytes are equal.
    EXPECT_EQ(bytes(record->path()), before);
    EXPECT_FALSE(record->isModified());
}

TEST(Saving, NeverRenamesOverAnotherFile) {
    const TempFolder folder;
    folder.write(u"Song.mp3"_s, "other");
    folder.write(u"Song 2.mp3"_s, "third");
    // Differs from "Song.mp3" only in case, so that name is another file's. "Song" and "Song 2"
    // are both taken, which makes 3 the first free number.
    const VQTagLibRecordPtr record = TaggedFile::record(folder, {}, "song.mp3");
    const QByteArray before = bytes(record->path());
    record->setValueForKey(u"Song"_s, u"filename"_s);
    EXPECT_TRUE(saveRecord(record));
    EXPECT_EQ(record->path(), folder.path(u"Song 3.mp3"_s).toStdString());
    EXPECT_EQ(bytes(record->path()), before);
    EXPECT_EQ(folder.read(u"Song.mp3"_s), "other");
    EXPECT_EQ(folder.read(u"Song 2.mp3"_s), "third");

    // Nor over a second name of the same file: the system would call it done and leave both.
    const std::string second = folder.path(u"Second.mp3"_s).toStdString();
    // A hard link: source and target now have the same inode, so the name counts as taken although
    // no foreign file is behind it.
    ASSERT_EQ(link(record->path().c_str(), second.c_str()), 0);
    EXPECT_EQ(renameFileWithName(record->path(), u"Second"_s), folder.path(u"Second 2.mp3"_s).toStdString());
    EXPECT_TRUE(QFile::exists(QString::fromStdString(second)));
}

TEST(Saving, KeepsTheTypedNameWhenRenamingFails) {
    const TempFolder folder;
    const VQTagLibRecordPtr record = TaggedFile::record(folder);
    record->setValueForKey(u"New"_s, u"title"_s);
    record->setValueForKey(u"\n"_s + QChar(0) + u"\n"_s, u"filename"_s);
    // Read back before saving, to compare with what the field showed rather than with what was
    // passed in.
    const QString typed = record->textForKey(u"filename"_s);
    EXPECT_FALSE(saveRecord(record));
    EXPECT_TRUE(record->hasRenameError());
    // The tags are written although the name fails, so the title no longer counts as modified and
    // only the name waits.
    EXPECT_EQ(modifiedKeys(record), QStringList{u"filename"_s});
    EXPECT_EQ(record->textForKey(u"filename"_s), typed);
    EXPECT_EQ(tagValue(record->path(), VQTagKey_Title), "New");
}

TEST(FileRename, CutsLongNamesBetweenCharacters) {
    const TempFolder folder;
    // Spaces at the ends stay, line breaks there go, and a line break inside becomes one space.
    // The note takes four bytes in UTF-8 and two units in a QString, so a cut in the wrong place
    // would leave half a character.
    const std::pair<QString, QString> cases[] = {
        {QString(300, u'a'), QString(228, u'a')},
        {u" padded "_s, u" padded "_s},
        {u"\nline\n"_s, u"line"_s},
        {u"two\r\nlines"_s, u"two lines"_s},
        {QString(u"🎵"_s).repeated(100), QString(u"🎵"_s).repeated(58)},
    };
    for (const auto& [typed, stored] : cases) {
        // Made anew for each case, because the renaming before took the name away.
        const std::string path = folder.write(u"x.MP3"_s).toStdString();
        EXPECT_EQ(renameFileWithName(path, typed), folder.path(stored + u".mp3"_s).toStdString());
    }
}
