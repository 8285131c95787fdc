/*
 * Runs the jobs that open, read, reload, save and rename songs, on real files in a temporary
 * folder made for each test. A TestJob stands in for the user: it keeps the messages, notes the
 * folders it is asked about, and grants or refuses access. The functions syncfs, renameat2 and
 * unlinkat are replaced, so that a test can see the order of the steps on the disk or let the disk
 * fail. Jobs return new lists with counts, and the list passed in remains as the state before. The
 * flags and events are shared by all tests, so they must be reset or cleared around each use.
 */
#include "records/SongJobs.h"

#include <gtest/gtest.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <atomic>
#include <cerrno>
#include <cstdio>
#include <mutex>
#include <stdexcept>

#include "TaggedFile.h"
#include "jobs/Job.h"
#include "records/OtherTables.h"
#include "support/EventLoop.h"
#include "support/OrdinaryPermissions.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

namespace {

// Before the first job starts a thread.
const OrdinaryPermissions permissions;

// Refuses access unless isGranted is set, but notes the folder either way, so tests can count the
// questions.
struct TestJob : VQProcessInterfaceStd {
    bool isStopRequested() override { return isStopped; }
    void setMessage(std::string_view text, int kind) override {
        const std::lock_guard lock(mutex);
        // Other kinds are dropped, so the list holds just the main line of the progress.
        if (kind == Message_Main) messages.append(QString::fromUtf8(text));
    }
    bool ask(const JobQuestion& question) override {
        askedFor.push_back(question.folder);
        // Opens the folder before answering yes, because the job tries again on the strength of
        // that answer.
        if (isGranted) chmod(question.folder.c_str(), 0755);
        return isGranted;
    }

    std::atomic<bool> isStopped = false;
    bool isGranted = false;
    std::vector<std::string> askedFor;
    std::mutex mutex;
    QStringList messages;
};

// What the program does to the disk, in this order.
std::mutex mutex;
auto& events = *new std::vector<std::string>; // songs still come to the disk when the program ends
std::atomic<bool> isDiskBroken = false;
std::atomic<bool> isAnswerLost = false; // of a network disk that knows links, but no flags

void addEvent(const char* event) {
    const std::lock_guard lock(mutex);
    events.push_back(event);
}

QStringList fileNames(const QList<Song>& songs) {
    QStringList names;
    for (const Song& song : songs) names.append(song.text("filename"));
    return names;
}

} // namespace

// The program calls these instead of those of the system.
extern "C" {

// A definition in the program takes precedence over the one in the C library, as long as name and
// signature match. Nothing is really synced here; the tests need only the order and the answer.
int syncfs(int) noexcept {
    addEvent("brought to the disk");
    return isDiskBroken ? -1 : 0;
}

int renameat2(int from, const char* name, int to, const char* newName, unsigned flags) noexcept {
    // An exchange swaps a freshly written file with the old one, while a plain move gives a new
    // name. The flag tells them apart in the list of events.
    addEvent(flags & RENAME_EXCHANGE ? "written anew" : "renamed");
    // EINVAL is what a file system answers that does not know the flags. It matters only for the
    // lost answer; if the real call below runs and fails, it sets its own errno.
    errno = EINVAL;
    return isAnswerLost ? -1 : int(syscall(SYS_renameat2, from, name, to, newName, flags));
}

int unlinkat(int folder, const char* name, int flags) noexcept {
    // Goes straight to the kernel, since calling unlinkat by name would end up in this function
    // again. The file is really removed before the error is reported: the work is done and just
    // the answer is lost.
    const int result = int(syscall(SYS_unlinkat, folder, name, flags));
    if (!isAnswerLost) return result;
    errno = EIO;
    return -1;
}
}

class SongJobs : public testing::Test {
  protected:
    // Without a name this is the folder itself, which several tests open as a whole.
    std::string path(const QString& name = {}) const { return folder.path(name).toStdString(); }
    std::string make(const QString& name, TaggedFile::Tags tags = {}) const {
        return TaggedFile::make(folder.path(name), tags);
    }
    // Creates the files first, so a test gets songs that exist on the disk and have no edits.
    QList<Song> read(const QStringList& names) const {
        QList<Song> songs;
        for (const QString& name : names) songs.append(Song::read(make(name)));
        return songs;
    }

    const TempFolder folder{};
    TestJob job;
};

TEST_F(SongJobs, ASongKeepsANameWhenTheDiskDoesNotAnswer) {
    QList<Song> songs = read({u"old.mp3"_s});
    songs[0].set("filename", u"new"_s);
    TestJob job;
    // Set just around the save, so that later tests and the removal of the folder get true answers
    // again.
    isAnswerLost = true;
    const SavedSongs saved = saveSongs(job, songs);
    isAnswerLost = false;
    // With flags refused and the removal of the old name reported as failed, the song still has
    // its new name, and that must not count as a failure.
    EXPECT_EQ(saved.renameFailed, 0);
    EXPECT_TRUE(QFile::exists(folder.path(u"new.mp3"_s)));
}

TEST_F(SongJobs, RenameSongsThatAreOnTheDisk) {
    QList<Song> songs = read({u"1.mp3"_s});
    // So much text is expected to make the save write a whole new file and exchange it, which the
    // first event below confirms.
    songs[0].set("lyrics", QString(100'000, u'x'));
    songs[0].set("filename", u"2"_s);
    // Earlier tests have left their events in the shared list.
    events.clear();
    EXPECT_EQ(saveSongs(job, songs).saved, 1);
    // The content must be on the disk before the name changes; otherwise a crash could leave the
    // new name on a file whose content is lost.
    EXPECT_EQ(events, (std::vector<std::string>{"written anew", "brought to the disk", "renamed"}));
}

// The disk says so when all are written.
TEST_F(SongJobs, BringBackTheEditsThatTheDiskHasNotTaken) {
    QList<Song> songs = read({u"1.mp3"_s, u"2.mp3"_s, u"3.mp3"_s});
    songs[0].set("title", u"New"_s);
    songs[1].set("filename", u"new"_s);
    songs[2].set("title", u"New"_s);
    songs[2].set("filename", u"newer"_s); // it got its name when it was on the disk
    // Only the first song is lost. The second changed just its name, and the third was brought to
    // the disk before it was renamed, so two remain saved.
    const auto expectBroughtBack = [&](const SavedSongs& saved) {
        EXPECT_EQ(std::tuple(saved.saved, saved.failed), std::tuple(2, 1));
        EXPECT_EQ(saved.songs[0].edited(), songs[0].edited());
        EXPECT_EQ(saved.failures, QStringList{u"1.mp3: The disk does not take the file."_s});
    };
    SavedSongs saved = saveSongs(job, songs);
    // The disk still works, so at first all three count; the failure comes with the later call and
    // turns 3 and 0 into 2 and 1.
    EXPECT_EQ(saved.saved, 3);
    isDiskBroken = true;
    // Needs the songs from before the save, since the saved ones no longer hold the edits that
    // have to come back.
    bringToDisk(saved, songs);
    expectBroughtBack(saved);

    // Now the disk fails during the save itself, and this song has both a title and a name to
    // lose.
    songs[0].set("filename", u"other"_s);
    // Read again under their new names, these two have no edits left; they still count as saved,
    // which keeps the expected 2 and 1.
    songs[1] = Song::read(path(u"new.mp3"_s));
    songs[2] = Song::read(path(u"newer.mp3"_s));
    saved = saveSongs(job, songs);
    isDiskBroken = false;
    expectBroughtBack(saved);
    EXPECT_TRUE(QFile::exists(folder.path(u"1.mp3"_s))) << "no new name for what may be lost";
}

// The time of a file stands still once the system has write-protected its disk.
TEST_F(SongJobs, BringBackEditsOfAFileWithTheSameTime) {
    const std::string file = make(u"1.mp3"_s);
    QList<Song> before = {Song::read(file)};
    before[0].set("title", u"New"_s);
    // Put together by hand as if the title had been saved, although the file was never touched and
    // so has the same time in both lists.
    SavedSongs saved{.songs = {Song::read(file)}, .saved = 1};
    // Names the disk that is still to be synced; the failure is tied to the songs through the
    // device.
    saved.disks.add(FilePlace(file), before[0].stamp().device);
    isDiskBroken = true;
    bringToDisk(saved, before);
    isDiskBroken = false;
    // Equal times do not prove that the edits arrived, so a failed sync must bring them back all
    // the same.
    EXPECT_TRUE(saved.songs[0].isEdited());
}

TEST_F(SongJobs, OpenFoldersOnce) {
    for (const char* name : {"10.mp3", "9.flac", "Sub/b.m4a"}) make(QString::fromUtf8(name));
    // The extension decides, so a file with the wrong content is opened as a song too.
    folder.write(u"broken.mp3"_s, "\x89PNG\r\n\x1a\n");
    folder.write(u"song.ogg"_s, "OggS");
    folder.write(u"notes.txt"_s, "no song");

    OpenedSongs opened = openSongs(job, {path()});
    // Numbers are sorted by value, so 9 comes before 10, and the subfolder follows the files
    // beside it.
    EXPECT_EQ(fileNames(opened.songs), (QStringList{u"9"_s, u"10"_s, u"broken"_s, u"b"_s}));
    // Just the ogg file counts; the text file is passed over without being mentioned.
    EXPECT_EQ(opened.unsupported, 1);
    EXPECT_EQ(opened.supportedExtensions, (QSet<QString>{u"mp3"_s, u"flac"_s, u"m4a"_s}));
    EXPECT_EQ(opened.unsupportedExtensions, QSet<QString>{u"ogg"_s});
    EXPECT_EQ(job.messages, (QStringList{u"Opening 4 files..."_s, u"Opening 3 files..."_s,
                                         u"Opening 2 files..."_s, u"Opening 1 file..."_s}));

    // What is there already does not count against the limit.
    make(u"Sub/c.mp3"_s);
    make(u"Sub/d.mp3"_s);
    const QList<Song> present = opened.songs;
    // Four songs are there and 5 is the most, so there is room for c, while d is counted in
    // beyondMost. The four known files are ignored and not opened twice.
    opened = openSongs(job, {path()}, present, 5);
    EXPECT_EQ(fileNames(opened.songs), QStringList{u"c"_s});
    EXPECT_EQ(opened.ignored, 4);
    EXPECT_EQ(opened.beyondMost, 1);
}

TEST_F(SongJobs, KeepTheOrderOfOnePlaylist) {
    for (const char* name : {"a.mp3", "b.mp3", "c.mp3"}) make(QString::fromUtf8(name));
    const std::string first = folder.write(u"first.m3u"_s, "c.mp3\na.mp3\nmissing.mp3\n").toStdString();
    const std::string second = folder.write(u"second.m3u"_s, "b.mp3\na.mp3\n").toStdString();
    // One playlist sets the order, and an entry without a file is left out.
    EXPECT_EQ(fileNames(openSongs(job, {first}).songs), (QStringList{u"c"_s, u"a"_s}));
    // Two playlists have no common order, so the songs are sorted, and a, which is in both, comes
    // once. The second is given as a file address and must be understood as well.
    EXPECT_EQ(fileNames(openSongs(job, {first, "file://" + second}).songs),
              (QStringList{u"a"_s, u"b"_s, u"c"_s}));
    EXPECT_EQ(
        fileNames(openSongs(job, {path(u"c.mp3"_s), path(u"a.mp3"_s)}, {}, 0, {.keepsOrder = true}).songs),
        (QStringList{u"c"_s, u"a"_s}));
}

TEST_F(SongJobs, NameWhatIsMissing) {
    make(u"album.mp3"_s);
    const std::string list = folder.write(u"list.m3u"_s, "album.mp3\ngone.mp3\ngone too.mp3\n").toStdString();
    const std::string sheet =
        folder.write(u"album.cue"_s, "FILE \"album.mp3\" MP3\nTRACK 01 AUDIO\nINDEX 01 00:00:00\n")
            .toStdString();
    const std::string unused =
        folder.write(u"other.cue"_s, "FILE \"other.mp3\" MP3\nTRACK 01 AUDIO\nINDEX 01 00:00:00\n")
            .toStdString();
    // What the user named, or a playlist names, is reported when it is gone. A sheet is reported
    // itself when its sound file is missing. Opening the whole folder reports nothing, although
    // the same list and the unused sheet lie in it.
    const struct {
        std::vector<std::string> items;
        int songs;
        QStringList missing;
    } cases[] = {
        {{list}, 1, {u"gone.mp3"_s, u"gone too.mp3"_s}},
        {{sheet}, 1, {}},
        {{path()}, 1, {}},
        {{unused}, 0, {u"other.cue"_s}},
        {{path(u"gone.mp3"_s), sheet}, 1, {u"gone.mp3"_s}},
    };
    for (const auto& [items, songs, missing] : cases) {
        const OpenedSongs opened = openSongs(job, items);
        EXPECT_EQ(opened.songs.size(), songs) << items.front();
        EXPECT_EQ(opened.missing, missing) << items.front();
        EXPECT_EQ(opened.unsupported, 0) << items.front();
    }
}

TEST_F(SongJobs, OpenTheRestWhenAFolderCannotBeRead) {
    for (const char* name : {"a/a.mp3", "b/b.mp3"}) make(QString::fromUtf8(name));
    const std::string closed = path(u"a"_s);
    chmod(closed.c_str(), 0);
    const OpenedSongs opened = openSongs(job, {closed, path(u"b"_s)});
    // Opened again before any check, so the folder can be cleaned up even when one fails.
    chmod(closed.c_str(), 0755);
    EXPECT_EQ(fileNames(opened.songs), QStringList{u"b"_s});
    // One question for the closed folder; after the refusal the job goes on with the other one.
    EXPECT_EQ(job.askedFor, std::vector{closed});
    EXPECT_TRUE(opened.stats.accessRefused);
}

TEST_F(SongJobs, ReloadFromTheFiles) {
    const QString name = u"Bea - Night  Train.mp3"_s;
    Song song = Song::read(make(name, {{VQTagKey_Title, "Old"}}));
    song.set("artist", u"Edited"_s);
    make(u"other/new.mp3"_s, {{VQTagKey_Title, " New  one "}});
    // Puts a different file under the old path, so the reload must take its values from there and
    // not from the song it was given.
    QFile::remove(folder.path(name));
    QFile::rename(folder.path(u"other/new.mp3"_s), folder.path(name));

    const auto reload = [&](int preparation) {
        const ReadSongs read = reloadSongs(job, {song}, {.preparation = preparation});
        EXPECT_EQ(read.count, 1);
        // The fields filled during preparation and the number in the statistics have to agree.
        EXPECT_EQ(read.filled.count(), int(read.stats.tagsUpdated));
        song = read.songs.first();
        return read.filled;
    };
    // Without preparation the edit of the artist is gone and the title comes with its spaces
    // exactly as in the file.
    EXPECT_EQ(reload(0), Fields());
    EXPECT_EQ(song.text("title"), u" New  one "_s);
    EXPECT_FALSE(song.isEdited());

    // The cleaned title counts as filled in, but the file itself keeps its spaces, as the next
    // reload shows.
    EXPECT_EQ(reload(ReadOptions::RemoveExtraSpaces), Fields{"title"});
    EXPECT_EQ(song.text("title"), u"New one"_s);
    // The artist is missing in the file and comes from the name, "Bea". The title exists, so it
    // stays " New  one " and is not replaced by "Night  Train".
    EXPECT_TRUE(reload(ReadOptions::FillFromPath).contains("artist"));
    EXPECT_EQ(song.text("artist") + song.text("title"), u"Bea New  one "_s); // only what is missing
}

TEST_F(SongJobs, ReloadTheSoundThatWasRead) {
    const QList<Song> songs = read({u"a.flac"_s, u"b.flac"_s});
    // Reads the sound of a.flac alone; b.flac stays unheard on purpose.
    const ReadSongs heard = readSounds(job, songs.first(1));
    for (const QString& name : {u"a.flac"_s, u"b.flac"_s})
        folder.write(name, TempFolder::readFile(TestMedia::path(u"surround.flac"_s)));
    // Both files have new content by now. The sound is read again for the song that had one, while
    // the other is not made to wait for something nobody asked for.
    const QList<Song> reloaded = reloadSongs(job, heard.songs + songs.last(1)).songs;
    EXPECT_NE(reloaded[0].textOf(u"channels"_s), heard.songs[0].textOf(u"channels"_s));
    EXPECT_FALSE(reloaded[1].hasSound());
}

TEST_F(SongJobs, ReloadAsksForEachFolderThatIsClosed) {
    QList<Song> songs = read({u"a/a.mp3"_s, u"b/b.mp3"_s});
    const std::vector closed{path(u"a"_s), path(u"b"_s)};
    for (const std::string& folder : closed) chmod(folder.c_str(), 0);
    songs = reloadSongs(job, songs).songs; // now the user learns of it
    // The songs did not know yet that their folders are closed, so the first reload asks nothing
    // and merely notes the error. The second finds it and asks once for each folder.
    EXPECT_EQ(job.askedFor, std::vector<std::string>());
    job.isGranted = true;
    songs = reloadSongs(job, songs).songs;
    EXPECT_EQ(job.askedFor, closed);
    for (const Song& song : songs) EXPECT_EQ(song.readError(), Song::ReadError::None);
}

TEST_F(SongJobs, HearNothingOfASongWhenStoppedOnTheWay) {
    struct : TestJob {
        bool isStopRequested() override { return ++asked > 1; } // the first time it may begin
        std::atomic<int> asked = 0;
    } stopping;
    const QList<Song> songs = read({u"a.mp3"_s});
    // The job is stopped after it has begun to read, and a sound read in part must not look like a
    // complete one.
    EXPECT_FALSE(readSounds(stopping, songs).songs[0].hasSound());
    // The same song without a stop, to show that the file does have a sound.
    EXPECT_TRUE(readSounds(job, songs).songs[0].hasSound());
}

TEST_F(SongJobs, CountWhatWasSaved) {
    QList<Song> songs = read({u"a.mp3"_s, u"b.mp3"_s, u"c.mp3"_s, u"d.mp3"_s});
    for (Song& song : songs) song.set("title", u"New"_s);
    // Stands in for the real saving: b reports a failure, c loses its edits and then throws, a and
    // d are saved.
    const auto save = [](Song& song) {
        if (song.text("filename") == "b"_L1) return false;
        if (song.text("filename") == "c"_L1) {
            song.revert(Fields::all()); // half done
            throw std::runtime_error("disk on fire");
        }
        return song.save();
    };
    const SavedSongs saved = saveSongs(job, songs, save);
    EXPECT_EQ(std::tuple(saved.saved, saved.failed, saved.renameFailed), std::tuple(2, 2, 0));
    // The text of the exception reaches the user behind the file name, and it does not end the job
    // for the songs that follow.
    EXPECT_EQ(saved.failures.last(), u"c.mp3: disk on fire"_s);
    EXPECT_EQ(job.messages.first(), u"Saving 4 files"_s);
    for (const Song& song : saved.songs)
        EXPECT_EQ(song.isEdited(), "bc"_L1.contains(song.text("filename"))) << "no edit is lost";

    job.isStopped = true;
    // The songs passed in were not changed by the first save, so all four still have edits and are
    // counted as not saved.
    const SavedSongs stopped = saveSongs(job, songs, save);
    EXPECT_EQ(std::tuple(stopped.saved, stopped.failed, stopped.notSaved), std::tuple(0, 0, 4));
    EXPECT_TRUE(stopped.songs.first().isEdited());
}

TEST_F(SongJobs, CountWhatWasWrittenBeforeTheStop) {
    QList<Song> songs = read({u"a.mp3"_s, u"b.mp3"_s, u"c.mp3"_s});
    for (Song& song : songs) song.set("filename", "new "_L1 + song.text("filename"));
    for (qsizetype i = 0; i < 2; ++i) songs[i].set("title", u"New"_s);
    struct : TestJob {
        // The message comes between writing and renaming, so the stop falls exactly after the tags
        // are on the disk.
        void setMessage(std::string_view text, int) override { isStopped = text == "Renaming files"; }
    } stopped;
    const SavedSongs saved = saveSongs(stopped, songs);
    // The titles of a and b are written, so these two count as saved although their names are
    // still waiting. c wanted only a name and got nothing.
    EXPECT_EQ(std::tuple(saved.saved, saved.failed, saved.notSaved), std::tuple(2, 0, 1));
    for (const Song& song : saved.songs) EXPECT_EQ(song.edited(), Fields{"filename"});
}

TEST_F(SongJobs, RenameNothingThatCouldNotBeWritten) {
    QList<Song> songs = read({u"a.mp3"_s});
    songs[0].set("title", u"New"_s);
    songs[0].set("filename", u"b"_s);
    const SavedSongs saved = saveSongs(job, songs, [](Song&) { return false; });
    // The new name would suggest that the song was saved, so the file keeps the old one and both
    // edits remain.
    EXPECT_EQ(saved.songs[0].path(), path(u"a.mp3"_s));
    EXPECT_EQ(saved.songs[0].edited(), (Fields{"title", "filename"}));
}

TEST_F(SongJobs, CountTheNamesThatGotANumber) {
    QList<Song> songs = read({u"a.mp3"_s, u"b.mp3"_s, u"c.mp3"_s});
    songs[0].set("filename", u"b"_s);
    songs[1].set("filename", u"a"_s);
    songs[2].set("filename", u"a"_s);
    // a and b swap names without a number. c also wants "a", which is taken by then, and is the
    // one that gets a number.
    EXPECT_EQ(saveSongs(job, songs).numbered, 1) << "two only exchange theirs";
}

TEST_F(SongJobs, RenameAgainAfterAccessWasGranted) {
    QList<Song> songs = read({u"a/a.mp3"_s, u"a/b.mp3"_s, u"b/c.mp3"_s, u"open/d.mp3"_s});
    for (Song& song : songs) song.set("filename", "new "_L1 + song.text("filename"));
    const std::string a = path(u"a"_s), b = path(u"b"_s);
    // The folders can still be read, but no name in them can be changed, so only the song in the
    // open folder succeeds.
    for (const std::string& closed : {a, b}) chmod(closed.c_str(), 0555);
    SavedSongs saved = saveSongs(job, songs);
    EXPECT_EQ(std::tuple(saved.saved, saved.failed, saved.renameFailed), std::tuple(1, 0, 3));
    EXPECT_TRUE(saved.songs.first().hasRenameError());
    job.isGranted = true;
    // Goes on with the songs of the first attempt, which carry the rename errors. The song already
    // renamed has no edits left and counts as saved, which makes four.
    saved = saveSongs(job, saved.songs);
    EXPECT_EQ(std::tuple(saved.saved, saved.failed, saved.renameFailed), std::tuple(4, 0, 0));
    // The first save asked for a, was refused and did not go on to b; the second asked for both.
    EXPECT_EQ(job.askedFor, (std::vector{a, a, b})) << "up to a refusal, and once for all files there";
    EXPECT_EQ(fileNames(saved.songs), (QStringList{u"new a"_s, u"new b"_s, u"new c"_s, u"new d"_s}));
}

TEST_F(SongJobs, SayWhyAFileKeepsItsName) {
    QList<Song> songs = read({u"gone.mp3"_s, u"closed/a.mp3"_s});
    for (Song& song : songs) song.set("filename", u"New"_s);
    QFile::remove(folder.path(u"gone.mp3"_s));
    chmod(path(u"closed"_s).c_str(), 0555);
    const SavedSongs saved = saveSongs(job, songs);
    // Restored before the checks, so that the folder can be removed afterwards.
    chmod(path(u"closed"_s).c_str(), 0755);
    EXPECT_EQ(std::tuple(saved.saved, saved.failed, saved.renameFailed), std::tuple(0, 0, 2));
    // Each file has its own reason, and the old name stands in front, since that is the name the
    // user can still find.
    EXPECT_EQ(saved.failures, (QStringList{u"gone.mp3: The file is gone."_s,
                                           u"a.mp3: You are not permitted to change the file."_s}));
    for (const Song& song : saved.songs) EXPECT_EQ(song.edited(), Fields{"filename"});
}

TEST_F(SongJobs, GiveFilesExactlyTheNamesThatOthersLeave) {
    const std::tuple<const char*, const char*, const char*> cases[] = {
        {"a,b", "b,a", "b,a"},                   // exchanged
        {"a,b,c,d", "b,c,d,e", "b,c,d,e"},       // shifted by one
        {"a,b,c,d,e", "b,c,a,e,d", "b,c,a,e,d"}, // in two circles
        {"a,b", "c,c", "c,c 2"},                 // what is taken gets a number
    };
    const auto split = [](const char* names) { return QString::fromUtf8(names).split(u','); };
    for (const auto& [before, wanted, after] : cases) {
        const TempFolder names;
        QList<Song> songs;
        for (const QString& name : split(before)) {
            // The title holds the first name of the file, so later it tells which file has arrived
            // under which name.
            const std::string song =
                TaggedFile::make(names.path(name + ".mp3"_L1), {{VQTagKey_Title, name.toStdString()}});
            songs.append(Song::read(song));
            songs.last().set("filename", split(wanted)[songs.size() - 1]);
        }
        const SavedSongs saved = saveSongs(job, songs);
        EXPECT_EQ(saved.saved, songs.size());
        EXPECT_EQ(fileNames(saved.songs), split(after));
        // Reads the titles from the disk: the right names alone would not show that two files had
        // been mixed up or one written over another.
        for (qsizetype i = 0; i < songs.size(); ++i)
            EXPECT_EQ(Song::read(saved.songs[i].path()).text("title"), split(before)[i]) << after;
    }
}

// A disk may answer when the songs of another one were saved again.
TEST_F(SongJobs, ThatLeftASongAsItWasChangeNoLaterOne) {
    const VQTagLibRecordPtr record = makeRecord(make(u"Song.mp3"_s));
    const QList<Song> then{record->song()};
    record->setValueForKey(u"New name"_s, u"filename"_s);
    const QList<Song> edited{record->song()};
    takeSongs({record}, edited, saveSongs(job, edited).songs);
    // A late result whose songs are the same before and after. It saved nothing, so it must not
    // put the old name back over the one the record has since received.
    takeSongs({record}, then, then);
    EXPECT_EQ(record->path(), path(u"New name.mp3"_s));
    EXPECT_FALSE(record->isModified());
}

TEST_F(SongJobs, OneFileInTwoTablesGetsTheEditsOfBoth) {
    VQTagLibRecordArrayController first, second;
    const std::string song = make(u"Song.mp3"_s);
    // Each table gets a record of its own, so they share nothing but the file.
    for (auto* table : {&first, &second}) table->addObjects({makeRecord(song)});
    const VQTagLibRecordPtr here = first.objectAtIndexSafe(0), there = second.objectAtIndexSafe(0);
    here->setValueForKey(u"Here"_s, u"title"_s);
    here->setValueForKey(u"New name"_s, u"filename"_s);
    there->setValueForKey(u"There"_s, u"artist"_s);
    const auto save = [&](VQTagLibRecordArrayController& table) {
        const QList<Song> before = songsOf(table.unarrangedObjects());
        const SavedSongs saved = saveSongs(job, before);
        EXPECT_EQ(saved.saved, 1);
        takeSongs(table.unarrangedObjects(), before, saved.songs);
        showSavedInOtherTables(table, before, saved.songs);
        // Events are run before and after the wait, so that work they start and results that come
        // back as events are both done before the checks.
        runPendingEvents();
        waitForWorkers();
        runPendingEvents();
    };
    save(first);
    EXPECT_EQ(there->textForKey(u"title"_s), u"Here"_s);
    // The saved title arrives in the other table, but its own unsaved artist stays an edit.
    EXPECT_EQ(modifiedKeys(there), QStringList{u"artist"_s});
    // The file has a new name since the first save, so this one works only if the second table has
    // learnt of it.
    save(second);
    EXPECT_EQ(here->textForKey(u"title"_s) + here->textForKey(u"artist"_s), u"HereThere"_s);
    EXPECT_FALSE(here->isModified() || there->isModified());
    EXPECT_EQ(here->path(), path(u"New name.mp3"_s));
}
