/*
 * Checks a single record through its life: loading from a file, reading values by key, checking
 * and normalizing what is typed, tracking edits, and taking over what a save wrote. Records are
 * made from freshly tagged copies of test media, edited through setValueForKey() or
 * setValueAndCheck(), and read back as text, where a refused value shows as the old one. The
 * modified state compares the current values with those of the file, so reverting, or typing the
 * old value again, clears it. The last test works with Song copies, which can be saved while the
 * record itself goes on changing.
 */
#include <gtest/gtest.h>

#include <QFile>
#include <thread>

#include "TaggedFile.h"
#include "support/UserLanguage.h"
#include "tags/VQTagLibArtworkRecord.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

TEST(VQTagLibRecord, LoadsValuesAndFacts) {
    const TempFolder folder;
    const std::string path =
        TaggedFile::make(folder.path(u"Old Folder/Song.MP3"_s), {{VQTagKey_Title, "Ночь"},
                                                                 {VQTagKey_Year, "2003"},
                                                                 {VQTagKey_Track, "3/12"},
                                                                 {VQTagKey_Disc, "5"},
                                                                 {VQTagKey_MovementNumber, "0/4"},
                                                                 {VQTagKey_IsCompilation, "1"},
                                                                 {VQTagKey_Advisory, "1"},
                                                                 {VQTagKey_Rating, "3"}});
    const VQTagLibRecordPtr record = makeRecord(path);
    EXPECT_EQ(record->loadError(), VQTagLibRecord::NoError);
    EXPECT_FALSE(record->isModified());

    // Numbers with a total are split at the slash: "3/12" gives track 3 of 12, "5" leaves the
    // total empty, and "0/4" leaves the number empty but keeps the total. The flag is shown as "Y"
    // and the advisory as a letter. The extension comes out in lower case although the file is
    // named "Song.MP3".
    const std::pair<const char*, const char*> expected[] = {
        {"title", "Ночь"},         {"artist", ""},         {"year", "2003"},   {"trackNumber", "3"},
        {"tracksTotal", "12"},     {"discNumber", "5"},    {"discsTotal", ""}, {"movementNumber", ""},
        {"movementsTotal", "4"},   {"isCompilation", "Y"}, {"isPodcast", ""},  {"tunesAdvisory", "E"},
        {"rating", "3"},           {"filename", "Song"},   {"pathext", "mp3"}, {"folder", "Old Folder"},
        {"tagFormat", "ID3v2.4.0"}};
    for (const auto& [key, text] : expected)
        EXPECT_EQ(record->textForKey(QString::fromUtf8(key)), QString::fromUtf8(text)) << key;

    EXPECT_EQ(record->valueForKey(u"path"_s).toString().toStdString(), path);
    EXPECT_EQ(record->valueForKey(u"size"_s).toLongLong(),
              QFileInfo(folder.path(u"Old Folder/Song.MP3"_s)).size());
    EXPECT_EQ(record->valueForKey(u"ratingSortValue"_s).toInt(), 3);
    EXPECT_FALSE(record->textForKey(u"dateModifiedStr"_s).isEmpty());
    // An unknown key and an empty one both give an invalid value, not an empty text.
    EXPECT_FALSE(record->valueForKey(u"nonsense"_s).isValid());
    EXPECT_FALSE(record->valueForKey({}).isValid());
}

TEST(VQTagLibRecord, TellsWhyAFileCannotBeLoaded) {
    const TempFolder folder;
    // Each file fails in its own way: it is missing, begins like a PNG picture, has no bytes, or
    // holds nothing but a 128-byte ID3v1 tag without any audio. The error code is the same for the
    // last three kinds, so only the texts tell them apart.
    const struct {
        QString path;
        VQTagLibRecord::LoadError error;
        QString text, message;
    } cases[] = {
        {folder.path(u"missing/Song.mp3"_s), VQTagLibRecord::FileMissing, u"File does not exist"_s,
         u"The media file does not exist"_s},
        {folder.write(u"picture/Song.mp3"_s, "\x89PNG\r\n\x1a\n"), VQTagLibRecord::InvalidTags,
         u"Invalid tags"_s, u"The media file contains invalid tags."_s},
        {folder.write(u"empty/Song.mp3"_s), VQTagLibRecord::InvalidTags, u"Empty file"_s,
         u"The media file is empty."_s},
        {folder.write(u"empty/Song.m4a"_s), VQTagLibRecord::InvalidTags, u"Empty file"_s,
         u"The media file is empty."_s},
        {folder.write(u"silent/Song.mp3"_s, QByteArray("TAGTitle").leftJustified(128, '\0')),
         VQTagLibRecord::InvalidTags, u"No sound"_s, u"The media file holds no sound."_s},
    };
    for (const auto& test : cases) {
        const VQTagLibRecordPtr record = makeRecord(test.path.toStdString());
        EXPECT_EQ(record->loadError(), test.error);
        // The short reason stands in place of the comment and the tag format, while isEditable()
        // gives the longer sentence. The file name is still known, since it comes from the path.
        EXPECT_EQ(record->textForKey(u"comment"_s), test.text);
        EXPECT_EQ(record->textForKey(u"tagFormat"_s), test.text);
        EXPECT_EQ(record->textForKey(u"filename"_s), u"Song"_s);
        EXPECT_TRUE(record->valueForKey(u"tagFormatList"_s).toStringList().isEmpty());
        EXPECT_TRUE(record->isReadOnly());
        EXPECT_FALSE(record->isModified());
        QString message;
        EXPECT_FALSE(record->isEditable(u"title"_s, &message));
        EXPECT_EQ(message, test.message);
    }
}

TEST(VQTagLibRecord, OfAFileThatIsGoneTheTextsStay) {
    const TempFolder folder;
    const VQTagLibRecordPtr record = TaggedFile::record(folder, {{VQTagKey_Title, "Old"}});
    record->setValueForKey(u"Mine"_s, u"artist"_s);
    QFile::remove(QString::fromStdString(record->path()));
    // Loading again into the same record sets the error but keeps both the title read earlier and
    // the artist that was never saved.
    loadWithPath(record, record->path(), 0);
    EXPECT_EQ(record->loadError(), VQTagLibRecord::FileMissing);
    EXPECT_EQ(record->textForKey(u"title"_s), u"Old"_s);
    EXPECT_EQ(record->textForKey(u"artist"_s), u"Mine"_s);
}

TEST(VQTagLibRecord, ReadsTheSoundWhenAskedTo) {
    const TempFolder folder;
    const VQTagLibRecordPtr record = TaggedFile::record(folder, {}, "Song.flac");
    // Making a record does not read the sound. Until that is asked for, the duration is an invalid
    // value.
    EXPECT_FALSE(record->hasAudioProperties());
    EXPECT_FALSE(record->valueForKey(u"duration"_s).isValid());

    loadAudioProperties(record);
    EXPECT_TRUE(record->hasAudioProperties());
    EXPECT_EQ(record->textForKey(u"duration"_s), u"0:00:01"_s);
    EXPECT_EQ(record->valueForKey(u"durationSortValue"_s).toInt(), 1000);
    EXPECT_EQ(record->textForKey(u"channels"_s), u"Stereo"_s);
    // The channel count weighs more than the letter of the mode: 2 * 256 + 83 is 595, so records
    // sort by count first and by mode within the same count.
    EXPECT_EQ(record->valueForKey(u"channelsSortValue"_s).toInt(), 2 * 256 + 'S');
    EXPECT_EQ(record->textForKey(u"frequency"_s), u"44100"_s);

    // Here the sound was asked for but could not be read, which shows as "-" and not as an invalid
    // value.
    const VQTagLibRecordPtr missing = makeRecord("/nowhere/Song.mp3", Song::WithSound);
    EXPECT_EQ(missing->textForKey(u"duration"_s), u"-"_s);
}

TEST(VQTagLibRecord, StoresValuesInTheirNormalForm) {
    const TempFolder folder;
    const VQTagLibRecordPtr record =
        TaggedFile::record(folder, {{VQTagKey_Rating, "2"}, {VQTagKey_Year, "1999"}});
    // The rows run in order on one record, so a refused value leaves what an earlier row stored;
    // moving or removing a row can change what later ones expect. The year accepts 1500 but
    // neither 1499 nor 2101. For isPodcast even "0" counts as set, and only the empty text clears
    // it, while "0" does clear tunesAdvisory. In a file name "/" and ":" each become a space, so
    // "AC/DC: Live" gets two spaces before "Live".
    const std::tuple<const char*, const char*, const char*> cases[] = {
        {"rating", "04", "4"},
        {"rating", "0", "4"}, // refused: the old value stays
        {"rating", "9", "4"},
        {"rating", "", ""},
        {"year", "1499", "1999"},
        {"year", "1500", "1500"},
        {"year", "2101", "1500"},
        {"movementsTotal", "4", "4"},
        {"movementsTotal", "abc", "4"},
        {"tempo", "120.50", "120.5"},
        {"tempo", "9", "120.5"},
        {"tempo", "250", "250"},
        {"releaseDate", "2019/3/7", "2019-03-07"},
        {"releaseDate", "soon", "2019-03-07"},
        {"releaseDate", "2009-14-03", "2019-03-07"}, // day and month exchanged
        {"releaseDate", "2009-02-30", "2019-03-07"},
        {"isPodcast", "0", "Y"},
        {"isPodcast", "", ""},
        {"tunesAdvisory", " 1 ", "E"},
        {"tunesAdvisory", "4", "C"},
        {"tunesAdvisory", "explicit", "E"},
        {"tunesAdvisory", "0", ""},
        {"filename", "AC/DC: Live", "AC DC  Live"},
        {"filename", "  ", "AC DC  Live"},
        {"tagFormat", "id3V2.3.0", "ID3v2.3.0"},
        {"tagFormat", "Vorbis", "ID3v2.3.0"},
        {"title", " as typed ", " as typed "},
        {"duration", "1", ""}, // read-only
    };
    for (const auto& [key, typed, stored] : cases) {
        record->setValueForKey(QString::fromUtf8(typed), QString::fromUtf8(key));
        EXPECT_EQ(record->textForKey(QString::fromUtf8(key)), QString::fromUtf8(stored))
            << key << ' ' << typed;
    }
}

TEST(VQTagLibRecord, ReadsNumbersAsTheUserWritesThem) {
    const TempFolder folder;
    const VQTagLibRecordPtr record = TaggedFile::record(folder);
    const auto stored = [&](const QString& key, const QString& typed) {
        record->setValueForKey(typed, key);
        return record->textForKey(key);
    };
    {
        // Lives only in this block, so that the English rules have ended before the German ones
        // begin. In English the comma groups digits.
        const UserLanguage english(QLocale::English);
        EXPECT_EQ(stored(u"playCounter"_s, u"1,500"_s), u"1500"_s);
    }
    const UserLanguage german(QLocale::German);
    // In German the comma marks decimals and the point groups digits, so "2.500" is 2500. A point
    // that cannot be grouping is still read as a decimal one: "99.5" has a single digit after it
    // and stays 99.5.
    EXPECT_EQ(stored(u"tempo"_s, u"120,5"_s), u"120.5"_s);
    EXPECT_EQ(stored(u"tempo"_s, u"99.5"_s), u"99.5"_s);
    EXPECT_EQ(stored(u"playCounter"_s, u"2.500"_s), u"2500"_s);
}

TEST(VQTagLibRecord, ExplainsWhatItRefuses) {
    const TempFolder folder;
    const VQTagLibRecordPtr record = TaggedFile::record(folder);
    // Blank and unusable names get different reasons: " " is empty, while "/:" has characters but
    // none that may stay. The artwork type is refused because this record has no artwork yet.
    const std::tuple<const char*, const char*, const char*> cases[] = {
        {"rating", "9", "Number is required between 1 and 5 for Rating."},
        {"year", "abc", "Number is required for Year."},
        {"trackNumber", "40000", "Number is required between 1 and 32767 for Track #."},
        {"releaseDate", "2003",
         "Date is required for Release Date.\nAllowed formats:\nYYYY-MM-DD\nYYYY-MM-DDTHH:MM::SS"},
        {"filename", " ", "File Name cannot be empty."},
        {"filename", "/:", "File Name contains invalid characters only."},
        {"tagFormat", "", "Tag Format cannot be empty"},
        {"tagFormat", "Vorbis", "The format is not supported by this file"},
        {"imageType", "Front Cover", "Please set the Artwork to edit Artwork Type"},
        {"image", "a text", "Image is required for Artwork."},
    };
    for (const auto& [key, typed, reason] : cases) {
        QVariant value = QString::fromUtf8(typed);
        QString error;
        EXPECT_FALSE(validateValue(record, value, QString::fromUtf8(key), &error)) << key;
        EXPECT_EQ(error, QString::fromUtf8(reason));
    }
    // validateValue() corrects the value in place, so the caller must go on with the changed
    // variable. The error text may be left out.
    QVariant name = u"a/b"_s;
    EXPECT_TRUE(validateValue(record, name, u"filename"_s));
    EXPECT_EQ(name.toString(), u"a b"_s);
}

TEST(VQTagLibRecord, TellsWhichCellsCanBeEdited) {
    const TempFolder folder;
    const VQTagLibRecordPtr mp3 = TaggedFile::record(folder);
    QString message;
    EXPECT_TRUE(mp3->isEditable(u"title"_s, &message));
    EXPECT_TRUE(mp3->isEditable(u"tagFormat"_s, &message));
    EXPECT_EQ(message, QString());
    // Without a column the answer is no, but there is no message to show.
    EXPECT_FALSE(mp3->isEditable(QString(), &message));
    EXPECT_EQ(message, QString());
    EXPECT_FALSE(mp3->isEditable(u"duration"_s, &message));
    // The record leaves {{TITLE}} in the text as it is; it does not put in the name of the column.
    EXPECT_EQ(message, u"Column '{{TITLE}}' is read-only."_s);
    EXPECT_FALSE(mp3->isEditable(u"imageType"_s, &message));
    EXPECT_EQ(message, u"Please set the Artwork to edit {{TITLE}}."_s);

    // Artwork that is set but not yet saved is enough to make its type editable.
    mp3->setValueForKey(TaggedFile::picture(Qt::red), u"image"_s);
    EXPECT_TRUE(mp3->isEditable(u"imageType"_s));
}

TEST(VQTagLibRecord, TracksChangesAndRevertsThem) {
    const TempFolder folder;
    const VQTagLibRecordPtr record = TaggedFile::record(
        folder, {{VQTagKey_Artist, "Björk"}, {VQTagKey_Comment, "old"}, {VQTagKey_Year, "1200"}});
    // Returns whether the value changed. A difference in case alone is a change, and typing the
    // original text again is one too, although it ends with an unmodified record.
    EXPECT_TRUE(record->setValueAndCheck(u"BJÖRK"_s, u"artist"_s));
    EXPECT_TRUE(record->isModified(u"artist"_s));
    EXPECT_TRUE(record->isModified());
    EXPECT_TRUE(record->setValueAndCheck(u"Björk"_s, u"artist"_s));
    EXPECT_FALSE(record->isModified());

    // There were no lyrics, so clearing them changes nothing and gives false, just as the refused
    // rating below does.
    EXPECT_FALSE(record->setValueAndCheck({}, u"lyrics"_s));
    EXPECT_TRUE(record->setValueAndCheck({}, u"comment"_s));
    EXPECT_FALSE(record->setValueAndCheck(u"9"_s, u"rating"_s));
    EXPECT_TRUE(record->setValueAndCheck(u"2000"_s, u"year"_s));
    // The keys do not come in the order of editing: the comment was changed first but is listed
    // after the year.
    EXPECT_EQ(modifiedKeys(record), (QStringList{u"year"_s, u"comment"_s}));

    revertValueForKey(record, u"comment"_s);
    EXPECT_EQ(record->textForKey(u"comment"_s), u"old"_s);
    // Nobody could type this year, but it was there.
    revertAllValues(record);
    EXPECT_EQ(record->textForKey(u"year"_s), u"1200"_s);
    EXPECT_FALSE(record->isModified());
}

TEST(VQTagLibRecord, HoldsNewArtworkUntilItIsReverted) {
    const TempFolder folder;
    const VQTagLibRecordPtr record = TaggedFile::record(folder);
    EXPECT_EQ(record->valueForKey(u"imageSortValue"_s).toInt(), 2);

    EXPECT_FALSE(record->setValueAndCheck({}, u"image"_s));
    EXPECT_TRUE(record->setValueAndCheck(TaggedFile::picture(Qt::red), u"image"_s));
    EXPECT_EQ(record->image().pixelColor(0, 0), QColor(Qt::red));
    // Width and height are each padded to four characters, so that sizes line up and also sort
    // properly as text.
    EXPECT_EQ(record->textForKey(u"imageSize"_s), u"   8 x    4"_s);
    // Another spelling of a known type is accepted and stored under its usual name.
    record->setValueForKey(u"cover (back)"_s, u"imageType"_s);
    EXPECT_EQ(record->textForKey(u"imageType"_s), u"Back Cover"_s);
    EXPECT_TRUE(modifiedKeys(record).contains(u"image"_s));

    revertAllValues(record);
    EXPECT_FALSE(record->isModified());
    EXPECT_TRUE(record->image().isNull());
}

TEST(VQTagLibRecord, TakesTheWorkOfAJobBelowLaterEdits) {
    const TempFolder folder;
    const VQTagLibRecordPtr record = TaggedFile::record(folder, {{VQTagKey_Artist, "Bea"}});
    // The job works on copies: "before" is what it started from, "after" is what it wrote to the
    // file. The record is edited in the meantime and knows nothing of the save until take() gets
    // both.
    const Song before = record->song();
    Song after = before;
    after.set("title", u"Found"_s);
    after.set("artist", u"Found"_s);
    ASSERT_TRUE(after.save());
    record->setValueForKey(u"Typed"_s, u"artist"_s);
    // The job saved two fields, but take() counts one. The title appears as "Found", while the
    // later "Typed" stays on top of the artist from the file and remains the only modified key.
    EXPECT_EQ(record->take({before, after}).count(), 1);
    EXPECT_EQ(record->textForKey(u"title"_s) + record->textForKey(u"artist"_s), u"FoundTyped"_s);
    EXPECT_EQ(modifiedKeys(record), QStringList{u"artist"_s});

    // An edit that was taken back while it was saved: the file does not know.
    const Song typed = record->song();
    Song saved = typed;
    ASSERT_TRUE(saved.save());
    // Reverting goes back to "Found", the artist taken over from the first job, while the file
    // already holds "Typed".
    revertAllValues(record);
    record->take({typed, saved});
    EXPECT_EQ(record->textForKey(u"artist"_s), u"Found"_s);
    // Now the file says "Typed" and the record "Found". The record must count as modified, or the
    // difference would go unnoticed and the reverted text would never be written.
    EXPECT_TRUE(record->isModified());
}
