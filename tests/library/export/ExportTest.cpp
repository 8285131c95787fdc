/*
 * Tests the export of songs as CSV, text and playlists, from single fields up to whole files. The
 * fixture copies a test sound for each song, builds an ExportContext around them and compares the
 * bytes that VQExportJobRun leaves in the folder. Playlists are also read back, since they must
 * lead to the same files again. The failure tests first put down an old file and expect to find it
 * untouched.
 */
#include <gtest/gtest.h>

#include <QDir>
#include <QFile>

#include "agreed/Playlists.h"
#include "export/ExportJobs.h"
#include "support/OrdinaryPermissions.h"
#include "support/SizeLimit.h"
#include "support/TempFolder.h"
#include "support/TestMedia.h"
#include "worklist/PlaylistPaths.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

namespace {

struct Export : testing::Test {
    TempFolder folder;
    VQProcessInterfaceStd process;

    // The name may contain folders, which are made first. Title and artist are always set, so an
    // empty argument clears what the test sound brought along.
    Song song(const QString& name, const QString& title = {}, const QString& artist = {}) {
        const QString path = folder.path(name);
        QDir().mkpath(QFileInfo(path).path());
        Song made = Song::read(TestMedia::copyTo(path).toStdString());
        made.set("title", title);
        made.set("artist", artist);
        return made;
    }
    static ExportContext::Column column(const QString& title, Field field) {
        return {title, [field](const Song& song) { return song.text(field); }};
    }
    ExportContext context(ExportContext::Type type, const QList<Song>& songs, const QString& name) {
        ExportContext made(type);
        made.songs = songs;
        made.columns = {column(u"Title"_s, "title"), column(u"Artist"_s, "artist"),
                        column(u"Comment"_s, "comment")};
        made.saveHeaders = true;
        made.resultPath = folder.path(name).toStdString();
        return made;
    }
    // A file that cannot be opened gives the same empty result as an empty one.
    QByteArray content(const QString& name) {
        QFile file(folder.path(name));
        return file.open(QFile::ReadOnly) ? file.readAll() : QByteArray();
    }
};

// Asks to stop from the very start, so the job ends without a result.
struct Stopped : VQProcessInterfaceStd {
    bool isStopRequested() override { return true; }
};

} // namespace

TEST(ExportContext, TellsWhatAnExportIsAbout) {
    ExportContext context(ExportContext::Playlist);
    EXPECT_EQ(context.allowedExtensions.first(), u"m3u"_s);
    EXPECT_TRUE(context.allowedExtensions.contains(u"xspf"_s));
    // One song and then three, as the title has a singular and a plural.
    context.songs.resize(1);
    EXPECT_EQ(context.progressTitle(), u"Exporting 1 file to playlist"_s);
    context = ExportContext(ExportContext::CSV);
    context.songs.resize(3);
    EXPECT_EQ(context.progressTitle(), u"Exporting 3 files to CSV file"_s);
}

// Both forms keep only the first line that is not blank and trim it. A tab inside stays in CSV but
// becomes a space in text, where tabs separate the columns. Quotes and slashes make CSV put the
// field in quotes, with inner quotes doubled. No-break spaces and control characters pass through.
TEST(VQExportField, LeavesOneLineThatOthersReadAsOneField) {
    const struct {
        const char *value, *csv, *text;
    } cases[] = {
        {"", "", ""},
        {" \t ", "", ""},
        {" a\tb ", "a\tb", "a b"},
        {"one\r\ntwo", "one", "one"},
        {"\n one \rtwo", "one", "one"},
        {"Say \"Hi\"", "\"Say \"\"Hi\"\"\"", "Say \"Hi\""},
        {"2020/01/15", "\"2020/01/15\"", "2020/01/15"},
        {"a; b & c", "a; b & c", "a; b & c"},
        {"Don\xC2\x92t \x07.", "Don\xC2\x92t \x07.", "Don\xC2\x92t \x07."},
        {"\xC2\xA0Ärzte\xC2\xA0", "\xC2\xA0Ärzte\xC2\xA0", "\xC2\xA0Ärzte\xC2\xA0"},
    };
    for (const auto& [value, csv, text] : cases) {
        // The row already holds something, which shows that the field is appended and that the
        // trimming does not touch what stood before it.
        std::string row = "-";
        VQExportFieldCSV(row, value);
        EXPECT_EQ(row, std::string("-") + csv);
        row = "\t";
        VQExportFieldText(row, value);
        EXPECT_EQ(row, std::string("\t") + text);
    }
}

TEST_F(Export, WritesRowsOfFields) {
    Song other = song(u"b.mp3"_s, u" a\tb "_s);
    other.set("comment", u"one\ntwo"_s);
    const QList<Song> songs{song(u"a.mp3"_s, u"Say \"Hi\""_s, u"AC/DC"_s), other};
    EXPECT_EQ(VQExportJobRun(process, context(ExportContext::CSV, songs, u"x.csv"_s)).result, 2);
    // The second song has no artist, which leaves two commas in a row, and only the first line of
    // its comment is written.
    EXPECT_EQ(content(u"x.csv"_s), "Title,Artist,Comment\n\"Say \"\"Hi\"\"\",\"AC/DC\",\na\tb,,one\n");

    ExportContext text = context(ExportContext::Text, songs, u"x.txt"_s);
    text.saveHeaders = false;
    text.columns = {column({}, "comment"), column({}, "title")};
    EXPECT_EQ(VQExportJobRun(process, text).result, 2);
    // The first song has no comment, but its tab is still written, so the title stays in the
    // second column.
    EXPECT_EQ(content(u"x.txt"_s), "\tSay \"Hi\"\none\ta b\n");
}

TEST_F(Export, KeepsTheOrderOfManyRows) {
    const Song first = song(u"a.mp3"_s);
    QList<Song> songs;
    QByteArray expected = "Title,Artist,Comment\n";
    // Each row carries its own number, so a row that is lost, doubled or out of order changes the
    // file.
    for (int i = 0; i < 5'432; ++i) {
        songs.append(first);
        songs.last().set("title", QString::number(i));
        expected += QByteArray::number(i) + ",,\n";
    }
    EXPECT_EQ(VQExportJobRun(process, context(ExportContext::CSV, songs, u"x.csv"_s)).result, 5'432);
    EXPECT_EQ(content(u"x.csv"_s), expected);
}

TEST_F(Export, LeavesTheOldFileWhenItCannotWriteAll) {
    const QList<Song> songs{song(u"a.mp3"_s, u"Title"_s)};
    for (const auto type : {ExportContext::Playlist, ExportContext::CSV}) {
        QFile old(folder.path(u"old"_s));
        ASSERT_TRUE(old.open(QFile::WriteOnly) && old.write("old") == 3);
        old.close();
        // Taken with the old file in place. Comparing the whole list later also finds a temporary
        // file that an export left behind.
        const QStringList before = QDir(folder.path()).entryList(QDir::Files);
        Stopped stopped;
        EXPECT_EQ(VQExportJobRun(stopped, context(type, songs, u"old"_s)).result, 0);
        EXPECT_EQ(VQExportJobRun(process, context(type, songs, u"missing/new"_s)).error,
                  u"The file is gone."_s);
        // The folder can still be written, so replacing the file by renaming would succeed. The
        // export has to respect the permissions of the old file itself.
        old.setPermissions(QFile::ReadOwner);
        const OrdinaryPermissions permissions;
        EXPECT_EQ(VQExportJobRun(process, context(type, songs, u"old"_s)).error,
                  u"You are not permitted to change the file."_s);
        EXPECT_EQ(content(u"old"_s), "old");
        EXPECT_EQ(QDir(folder.path()).entryList(QDir::Files), before);
        // The next pass opens the same name for writing, which a read-only file could refuse.
        old.remove();
    }
}

TEST_F(Export, LeavesTheOldFileOnAFullDisk) {
    const QList<Song> songs{song(u"a.mp3"_s, QString(200, u'a'))};
    for (const auto type : {ExportContext::Playlist, ExportContext::CSV}) {
        QFile old(folder.path(u"old"_s));
        ASSERT_TRUE(old.open(QFile::WriteOnly) && old.write("old") == 3);
        old.close();
        // Set only after the song is copied and the old file written, so that the export alone
        // runs into it. The title of 200 letters is longer than the limit by itself.
        const SizeLimit limit(100);
        const ExportContext failed = VQExportJobRun(process, context(type, songs, u"old"_s));
        EXPECT_EQ(failed.result, 0);
        EXPECT_EQ(failed.error, u"The file is too large for the disk."_s);
        EXPECT_EQ(content(u"old"_s), "old");
    }
}

TEST_F(Export, LeavesOutWhatAPlaylistOfLinesCannotName) {
    const QList<Song> songs{song(u"a.mp3"_s), song(u"one\ntwo.mp3"_s)};
    // The formats m3u and pls give each path one line, so a name with a line break cannot be
    // written there. As XML, xspf can hold it.
    for (const auto& [name, count] : {std::pair("x.m3u", 1), {"x.pls", 1}, {"x.xspf", 2}}) {
        ExportContext playlist = context(ExportContext::Playlist, songs, QString::fromLatin1(name));
        playlist.playlistFormat = VQPlaylistFormatOfPath(name);
        const ExportContext done = VQExportJobRun(process, playlist);
        EXPECT_EQ(done.result, count) << name;
        // The name is reported with a space for the line break, so that it fits on one line.
        EXPECT_EQ(done.leftOut, count == 1 ? QStringList{u"one two.mp3"_s} : QStringList()) << name;
        EXPECT_EQ(VQPlaylistReadFile(process, playlist.resultPath)->entries.size(), std::size_t(count))
            << name;
    }
}

TEST_F(Export, WritesPlaylistsThatOpenAgain) {
    // Written as they are, the line breaks in title and artist would add lines of their own, one
    // of them looking like a header. The file name starts with the sign that begins a comment in
    // m3u, and %0A must not turn into a line break on reading.
    Song named = song(u"Music/#1 Hit.mp3"_s, u"A\nB%0AC"_s, u"Artist\r\n#EXTM3U"_s);
    named.set("trackNumber", u"3"_s);
    // The playlist lies in Music. Music2 begins with the same letters but is not inside it, so a
    // relative path must compare whole folder names.
    const QList<Song> songs{named, song(u"Music/sub/x.mp3"_s), song(u"Music2/y.mp3"_s)};
    const std::vector<std::string> expected{songs[0].path(), songs[1].path(), songs[2].path()};
    for (const char* extension : {"m3u", "pls", "wpl", "xspf", "asx"})
        for (const bool isRelative : {true, false}) {
            const QString name = u"Music/mix."_s + QString::fromLatin1(extension);
            ExportContext playlist = context(ExportContext::Playlist, songs, name);
            playlist.playlistFormat = VQPlaylistFormatOfPath("x." + std::string(extension));
            playlist.useRelativePaths = isRelative;
            playlist.saveDurations = true;
            EXPECT_EQ(VQExportJobRun(process, playlist).result, 3);
            // A relative path from Music starts at sub, so the folder's own name appears before it
            // only in absolute ones.
            EXPECT_EQ(content(name).contains("Music/sub"), !isRelative) << extension;
            auto read = VQPlaylistReadFile(process, playlist.resultPath);
            ASSERT_TRUE(read && VQPlaylistResolve(process, *read, playlist.resultPath)) << extension;
            EXPECT_EQ(VQPlaylistLocations(*read), expected) << extension;
        }
    // This file is from the last m3u pass, the one with absolute paths.
    EXPECT_TRUE(content(u"Music/mix.m3u"_s).contains("#EXTINF: 1,"));
}
