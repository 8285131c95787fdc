/*
 * Takes a table through exporting to Music, loading a playlist from it and saving songs that the
 * library knows. The fixture holds a test library and a table with three songs, and it answers the
 * alerts itself through its Alerts base. A test starts a command with run(), waits with expect()
 * for the question, and only then calls answer(), which lets the command go on.
 */
#include "commands/Music.h"

#include <gtest/gtest.h>

#include <QComboBox>
#include <QDesktopServices>
#include <QFile>
#include <QUrl>

#include "commands/CommandTable.h"
#include "commands/ExportSteps.h"
#include "music/TestLibrary.h"
#include "support/TestTable.h"

using namespace lorimel;

namespace {

class MusicTable : public testing::Test, public Alerts {
  protected:
    // The opener set by a test refers to that test's local variables, which are gone by now, so it
    // must not outlive the test.
    ~MusicTable() override { setFilesOpener({}); }

    void run(const char* name) const {
        Table& table = test.table->table();
        const Command& command = *findCommand(QString::fromLatin1(name));
        ASSERT_TRUE(isPossible(table, command));
        // The qualified name is needed because the member run() hides the function of the
        // namespace.
        lorimel::run(table, command);
    }
    static void expect(const QString& text) {
        ASSERT_TRUE(waitUntil([&] { return alertText().contains(text); })) << alertText().toStdString();
    }

    // Members are built in this order and destroyed in reverse, so the library is there for as
    // long as the table.
    TestLibrary library;
    TestTable test{3};
};

} // namespace

TEST_F(MusicTable, IsExportedWithItsEditsAndNamesWhatWasRefused) {
    const std::string flac = library.song(u"x.flac"_s);
    addRecords(test.table->table(), {makeRecord(flac)});
    // The file is emptied only after its record was made, so the row is in the table, yet the song
    // is refused: 4 files are offered and 3 arrive.
    ASSERT_TRUE(QFile::resize(QString::fromStdString(flac), 0));
    toggleExportSelectionOnly();
    run("exportTagsTunesPlaylist");
    expect(u"Export to Music\nDo you want to save the changes before exporting to Music?"_s);
    answer(u"Continue"_s);
    expect(u"Please specify Music playlist to export 4 files:"_s);
    alert()->findChild<QComboBox*>()->setCurrentText(u"Road Trip"_s);
    answer(u"Continue"_s);
    MusicExport expected;
    expected.playlistName = u"Road Trip"_s;
    expected.message = u"Music did not accept 1 FLAC file."_s;
    // The keys are no real paths. The text needs only their number, 3.
    for (const char* song : {"1", "2", "3"}) expected.joined[song] = {};
    expect(aboutMusicExport(expected).message);
    EXPECT_EQ(test.reports.last(), told(aboutMusicExport(expected)));

    std::vector<std::string> problems;
    setFilesOpener([&](const std::vector<std::string>& files) { problems = files; });
    answer(u"Open Problem Files..."_s);
    EXPECT_EQ(problems, std::vector{flac});
    const std::vector<std::string> tracks = library->files(library.playlist(u"Road Trip"_s));
    // An ASSERT, since tracks[1] below would otherwise read past the end of a shorter list.
    ASSERT_EQ(tracks.size(), 3);
    EXPECT_EQ(library.known(tracks[1])[u"name"_s], u"Song 2"_s);

    // Nothing is edited any more, so there is one question less.
    run("exportTagsTunesPlaylist");
    expect(u"Please specify"_s);
    EXPECT_EQ(alert()->findChild<QComboBox*>()->currentText(), u"Road Trip"_s);
    answer(u"Cancel"_s);
}

TEST_F(MusicTable, TakesTheSongsOfAPlaylist) {
    library.song(u"Music/new.mp3"_s, {{u"title"_s, u"New"_s}});
    library.folder.write(u"Music/list.m3u"_s, "new.mp3\n");
    run("loadFromMusic");
    expect(u"Select the Music playlist"_s);
    answer(u"Continue"_s);
    // The song joins the three that were there, so it is found in row 3, counted from 0.
    ASSERT_TRUE(waitUntil([&] { return test.view()->numberOfRows() == 4; }));
    EXPECT_EQ(test.text(3, "title"), u"New"_s);
}

TEST_F(MusicTable, SavedSongsStayTheSameTracks) {
    const VQTagLibRecordPtr record = test.table->table().records.objectAtIndexSafe(0);
    const std::string path = record->path();
    const FileStamp old = FileStamp::of(path);
    ASSERT_TRUE(library->takeOver(path, record->song()));
    const Track track = library->trackOf(path);
    // A title of 5,000 characters makes saving replace the file. The check with FileStamp below
    // makes sure of that, since a file changed in place would prove nothing about keeping the
    // track.
    record->setValueForKey(QString(5'000, u'a'), u"title"_s);
    run("save");
    ASSERT_TRUE(waitUntil([&] { return !record->song().isEdited(); }));
    ASSERT_FALSE(FileStamp::of(path).isOfSameFile(old));
    EXPECT_EQ(library->trackOf(path), track);
}
