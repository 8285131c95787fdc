/*
 * Checks commands that fill a whole selection: numbering tracks, composing file names from tags,
 * loading tags from the path and spreading one cell. The third of the four songs refuses to be
 * written, so the expected columns show its cell as it was and the reports count it as failed.
 * Columns are compared as one text with the rows joined by bars.
 */
#include <gtest/gtest.h>

#include "commands/Cells.h"
#include "support/TableAlone.h"

using namespace lorimel;

namespace {

// Four songs; the file of the third one may not be written.
class Spreading : public testing::Test {
  protected:
    Spreading() {
        const std::string path = test.record(2)->path();
        QFile::setPermissions(QString::fromStdString(path), QFile::ReadOwner);
        // The record was read while the file could still be written, so it is loaded again to
        // learn of the new permissions.
        loadWithPath(test.record(2), path, 0);
    }
    Cells select(const char* identifier) {
        // Takes the column in all four rows. A column that is not shown has no place, so it has to
        // be shown before.
        test.select(0, 3, identifier);
        return test.cells();
    }
    QString column(const char* identifier) const { return test.texts(identifier).join(u'|'); }

    TableAlone test{4};
};

} // namespace

TEST_F(Spreading, TrackNumbersCountTheSongsThatCannotTakeThem) {
    test.columns.show(columnsNamed({u"trackNumber"_s}));
    // The third song uses up number 3 without taking it, so the fourth gets 4 and not 3.
    numberTracks(test, select("trackNumber"), {.start = 1});
    EXPECT_EQ(column("trackNumber"), u"1|2||4"_s);
    EXPECT_EQ(test.reports.last(), told(aboutChangedTags(u"Assign Track Numbers"_s, {3, 0, 1}, false)));
    EXPECT_EQ(test.placeOf("tracksTotal"), -1);

    numberTracks(test, select("trackNumber"), {.start = 1, .total = 12, .isShuffled = true});
    EXPECT_EQ(column("tracksTotal"), u"12|12||12"_s);
    EXPECT_EQ(test.placeOf("tracksTotal"), test.placeOf("trackNumber") + 1) << "a new value is to be seen";
    // Shuffling leaves open which number the third song used up. The other three must have
    // different ones from 1 to 4, since removing a number twice fails.
    QSet<QString> numbers{u"1"_s, u"2"_s, u"3"_s, u"4"_s};
    for (const int row : {0, 1, 3}) EXPECT_TRUE(numbers.remove(test.text(row, "trackNumber"))) << row;
}

TEST_F(Spreading, FileNamesAndPathsGiveEachSongItsOwn) {
    test.columns.show(columnsNamed({u"filename"_s}));
    // Without any part there is no name to give, yet the song that cannot be written is still
    // reported.
    composeFileNames(test, select("filename"), 0);
    EXPECT_EQ(test.reports.last(), told(aboutChangedTags(u"Edit"_s, {0, 0, 1}, false)));
    constexpr int title = 4, underscores = 0x2000;
    // The flags add up to 0x2004: the title, with underscores for its spaces, so "Song 1" becomes
    // "Song_1".
    composeFileNames(test, select("filename"), title | underscores);
    EXPECT_EQ(column("filename"), u"Song_1|Song_2|song0003|Song_4"_s);
    EXPECT_EQ(test.reports.last(), told(aboutChangedTags(u"Edit"_s, {3, 3, 1}, false)));

    // The new names are not saved yet, so the path still says song0001 and not Song_1.
    loadPathPart(test, select("album"), u"file0"_s);
    EXPECT_EQ(column("album").toLower(), u"song0001|song0002||song0004"_s) << "of the path that it has now";
    loadPathPart(test, select("album"), u"file18"_s); // no name has so many parts
    EXPECT_EQ(test.reports.last(), told(aboutChangedTags(u"Load Tags"_s, {0, 0, 1}, false)));
}

// A number at the start of the old name is kept as the track, with two digits, unless it belongs
// to the artist or title: "1 song" gives "01 - Help!", but "10 Years After - Foo" gets no track. A
// missing artist goes together with its dash, and without a title the name is empty.
TEST_F(Spreading, ANewFileNameIsMadeOfTheTagsThatThereAre) {
    constexpr unsigned trackArtistAndTitle = 0x1007;
    const struct {
        const char *oldName, *artist, *title, *newName;
    } songs[] = {
        {"Clocks - Coldplay", "", "Clocks", "Clocks"},
        {"Clocks", "Coldplay", "", ""},
        // The album keeps its order.
        {"07_help", "", "Help!", "07 - Help!"},
        {"1 song", "", "Help!", "01 - Help!"},
        {"1 - Symphony No. 1", "Brahms", "Symphony No. 1", "01 - Brahms - Symphony No. 1"},
        {"03 - 7 Rings", "Ariana Grande", "7 Rings", "03 - Ariana Grande - 7 Rings"},
        {"10 Years After - Foo", "10 Years After", "Foo", "10 Years After - Foo"},
        {"99 Luftballons", "Nena", "99 Luftballons", "Nena - 99 Luftballons"},
    };
    for (const auto& song : songs) {
        const VQTagLibRecordPtr record = test.add(QString::fromUtf8(song.oldName) + u".mp3"_s);
        record->setValueForKey(QString::fromUtf8(song.artist), u"artist"_s);
        record->setValueForKey(QString::fromUtf8(song.title), u"title"_s);
        EXPECT_EQ(fileNameOf(record->song(), trackArtistAndTitle), QString::fromUtf8(song.newName));
    }
}

TEST_F(Spreading, AFormatReachesOnlyTheFilesThatCanHaveIt) {
    const VQTagLibRecordPtr flac = test.add(u"song.flac"_s);
    test.columns.show(columnsNamed({u"tagFormat"_s}));
    // The added file is the fifth row, so the range reaches from 0 to 4.
    test.select(0, 4, "tagFormat");
    const QString before = test.text(4, "tagFormat");
    // Spreading copies what the first record holds, so that one must have the new format before.
    ASSERT_TRUE(setCell(test, test.record(0), "tagFormat", u"ID3v2.4.0"_s));
    spreadCell(test, test.record(0), test.cells());
    EXPECT_EQ(test.text(3, "tagFormat"), u"ID3v2.4.0"_s);
    EXPECT_EQ(test.text(4, "tagFormat"), before);
    // Having the old format is not enough: the song must not count as edited either.
    EXPECT_FALSE(flac->isModified());
}
