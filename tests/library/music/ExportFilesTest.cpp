/*
 * Exports song files into playlists and compares the outcome with what the library then holds:
 * songs joined and not found, the message for the user, the list and the stored tags. Where
 * messages, stops or limits matter, a test calls the export function itself with a Recorder and
 * songs from read; elsewhere send does this, into "Road Trip" unless told another name. Failures
 * are brought about on the real file system, through size limits, file modes and killed processes,
 * so the order in which a test sets them up and opens the library matters.
 */
#include "music/ExportFiles.h"

#include <gmock/gmock.h>
#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include <filesystem>
#include <future>
#include <random>
#include <thread>

#include "TestLibrary.h"
#include "files/Sqlite.h"
#include "jobs/ProcessInterface.h"
#include "music/MusicPlaylists.h"
#include "support/OrdinaryPermissions.h"
#include "support/SizeLimit.h"

using namespace lorimel;

namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

// A process that can stop itself: as soon as a message begins with stopAt, isStopRequested answers
// true, so a test can end an export at a chosen step without timing. The flag stays set
// afterwards, so a second export needs a new Recorder.
class Recorder : public VQProcessInterfaceStd {
  public:
    bool isStopRequested() override { return isStopped; }
    void setMessage(std::string_view text, int) override {
        messages.emplace_back(text);
        // Each text starts with the empty one, so without the check for empty a Recorder with no
        // stopAt would stop at its first message.
        if (!stopAt.empty() && text.starts_with(stopAt)) isStopped = true;
    }
    void setProgress(double fraction) override { progress = fraction; }

    std::string stopAt;
    // Atomic because StopsAtAnyStep sets it in the main thread while an export asks for it in
    // another one.
    std::atomic<bool> isStopped = false;
    std::vector<std::string> messages;
    double progress = 0;
};

} // namespace

TEST(ExportFiles, PutsSongsAndTheirTagsIntoTheLibraryOnce) {
    TestLibrary library;
    std::vector<std::string> songs;
    QImage cover(100, 100, QImage::Format_RGB32);
    cover.fill(Qt::blue);
    for (const QString& name : {u"1"_s, u"2"_s, u"3"_s})
        songs.push_back(library.song(
            name + u".mp3"_s,
            {{u"title"_s, name}, {u"album"_s, u"Album"_s}, {u"genre"_s, u"Rock"_s}, {u"image"_s, cover}}));
    MusicExport result = send(songs);
    EXPECT_THAT(result.joined, SizeIs(3));
    EXPECT_THAT(result.notFound, IsEmpty());
    EXPECT_EQ(result.message, QString());
    EXPECT_EQ(result.playlistName, u"Road Trip"_s);

    library.reopen();
    const MusicPlaylist playlist = library.playlist(u"Road Trip"_s);
    EXPECT_EQ(library->files(playlist), songs);
    for (const std::string& song : songs) {
        const QVariantMap values = library.known(song);
        EXPECT_EQ(values[u"album"_s], u"Album"_s);
        EXPECT_EQ(values[u"genre"_s], u"Rock"_s);
        EXPECT_EQ(library->cover(library->trackOf(song)).size(), cover.size());
    }

    // The same path gets other tags and no picture. The second export has to replace title and
    // genre and drop the cover, yet must not add the songs to the list again.
    library.song(u"2.mp3"_s, {{u"title"_s, u"Two"_s}, {u"genre"_s, u"Pop"_s}});
    result = send(songs);
    EXPECT_THAT(result.joined, SizeIs(3));
    EXPECT_EQ(library->files(playlist), songs);
    EXPECT_EQ(library.known(songs[1])[u"name"_s], u"Two"_s);
    EXPECT_EQ(library.known(songs[1])[u"genre"_s], u"Pop"_s);
    EXPECT_TRUE(library->cover(library->trackOf(songs[1])).isNull());
}

TEST(ExportFiles, EachNewCoverOfASongIsKept) {
    const TestLibrary library;
    // Path and title stay the same in each round, so the side of the picture is what tells the new
    // cover from the one before.
    for (const int side : {100, 90, 80}) {
        QImage cover(side, side, QImage::Format_RGB32);
        cover.fill(Qt::blue);
        const std::string song = library.song(u"a.mp3"_s, {{u"title"_s, u"A"_s}, {u"image"_s, cover}});
        send({song});
        EXPECT_EQ(library->cover(library->trackOf(song)).size(), cover.size());
    }
}

TEST(ExportFiles, TellsWhatTheLibraryDoesNotTake) {
    const TestLibrary library;
    const std::string song = library.song(u"a.mp3"_s), empty = library.path(u"b.flac"_s);
    library.folder.write(u"b.flac"_s);
    // The song is given twice but joined and listed once. The second file has the name of a song
    // and no content, and so is not taken.
    MusicExport result = send({song, empty, song});
    EXPECT_THAT(result.joined, SizeIs(1));
    EXPECT_THAT(result.notFound, ElementsAre(empty));
    EXPECT_EQ(result.message, u"Music did not accept 1 FLAC file."_s);
    EXPECT_EQ(library->count(library.playlist(u"Road Trip"_s)), 1);
    // A control character in the file name does not keep a song out, unlike the line break below.
    EXPECT_THAT(send({library.song(u"Don\u0092t.mp3"_s, {{u"title"_s, u"Don't"_s}})}).joined, SizeIs(1));

    // A list holds one path per line, so this name would fall apart into two entries. The message
    // shows the break as a blank to stay on one line itself.
    result = send({library.song(u"one\ntwo.mp3"_s, {{u"title"_s, u"Two"_s}})});
    EXPECT_EQ(result.message,
              u"Music did not accept 1 MP3 file. Playlists cannot hold the line break in the name of "
              "one two.mp3."_s);

    // None of these files exists. They are counted together, and "fla" appears under the name
    // FLAC.
    result = send({library.path(u"1.fla"_s), library.path(u"2.ogg"_s), library.path(u"3.wma"_s)});
    EXPECT_EQ(result.message, u"Music did not accept 3 FLAC, OGG and WMA files."_s);
    EXPECT_EQ(send({}).message, u"Could not export files to Music, could not find source files."_s);
}

TEST(ExportFiles, KeepsWhatTheLibraryKnowsOfASongThatCannotBeReadAnyMore) {
    const TestLibrary library;
    const std::string song = library.song(u"a.mp3"_s, {{u"title"_s, u"A"_s}});
    send({song});
    // Cut to 5 bytes, the file still lies at its path but has lost its tags. Exporting it again
    // must not replace the stored name with nothing.
    std::filesystem::resize_file(song, 5);
    send({song});
    EXPECT_EQ(library.known(song)[u"name"_s], u"A"_s);
}

TEST(ExportFiles, BlamesNoSongWhenTheDiskIsFull) {
    const TestLibrary library;
    const std::vector<std::string> songs{library.song(u"a.mp3"_s), library.song(u"b.flac"_s)};
    // The old list and the database are there before the limit applies, so what fails below is
    // writing to the lists.
    ASSERT_TRUE(library->createPlaylist(u"Old"_s));
    ASSERT_TRUE(library->isUsable());
    Recorder process;
    MusicExport toNew, toOld;
    {
        // A new list begins with "#EXTM3U\n", which is 8 bytes and already more than the 5 allowed
        // here. The limit ends with this block, before the results are checked.
        const SizeLimit full(5);
        toNew = VQScriptingBridgeiTunesExportFilesToPlaylist(process, u"New"_s, read(songs));
        toOld = VQScriptingBridgeiTunesExportFilesToPlaylist(process, u"Old"_s, read(songs));
    }
    EXPECT_EQ(toNew.message, u"Could not export files to Music, could not create playlist."_s);
    EXPECT_EQ(toOld.message,
              u"2 files could not be added to the playlist “Old”. The file is too large for the disk."_s);
    EXPECT_THAT(toOld.joined, IsEmpty());
    EXPECT_EQ(library.playlist(u"New"_s).path, "") << "nothing is left behind";
}

// The database then takes back songs that it had accepted before, and has room for the next ones.
TEST(ExportFiles, TellsWhenNotAllIsStored) {
    const TestLibrary library;
    constexpr int count = 30, size = 500; // more than the database keeps in memory
    std::vector<std::string> songs;
    std::uintmax_t all = 0;
    std::minstd_rand noise;
    for (int number = 0; number < count; ++number) {
        // Four bytes per pixel leave no gaps between the rows, so 500 * 500 values fill the
        // picture as one run.
        QImage cover(size, size, QImage::Format_RGB32);
        auto* pixels = reinterpret_cast<QRgb*>(cover.bits());
        // Noise can hardly be packed smaller, which keeps the covers large. Without std::ref the
        // algorithm would use a copy of the generator, and all 30 covers would be the same
        // picture.
        std::generate_n(pixels, size * size, std::ref(noise));
        songs.push_back(library.song(u"%1.mp3"_s.arg(number), {{u"image"_s, cover}}));
        all += std::uintmax_t(Song::read(songs.back()).picture().packed().file().size());
    }
    ASSERT_TRUE(library->isUsable());
    MusicExport result;
    {
        // Room for about 20 of the 30 covers, so that storing begins well and fails on the way.
        const SizeLimit full(all * 2 / 3);
        result = send(songs);
    }
    EXPECT_EQ(result.message, u"The tags could not be stored in Music."_s);
    // The same library has to work again once there is room, with nothing left over from the
    // failure.
    EXPECT_EQ(send(songs).message, QString());
}

TEST(ExportFiles, TellsWhatIsWriteProtected) {
    // Root may write whatever the file mode says, and the failures below would not occur. Being
    // declared first, this object also outlives the library.
    const OrdinaryPermissions permissions;
    const TestLibrary library;
    const std::string first = library.song(u"a.mp3"_s),
                      second = library.song(u"b.mp3"_s, {{u"title"_s, u"B"_s}});
    EXPECT_EQ(send({first}, u"Rock"_s).message, QString());
    const std::string list = library.playlist(u"Rock"_s).path;
    std::filesystem::permissions(list, std::filesystem::perms::owner_read);
    // The first song is in the list already and needs no writing, so just the second one is
    // reported.
    MusicExport result = send({first, second}, u"Rock"_s);
    EXPECT_EQ(result.message,
              u"1 file could not be added to the playlist “Rock”. You are not permitted to "
              "change the file."_s);
    EXPECT_THAT(result.joined, SizeIs(1));
    EXPECT_THAT(result.notFound, ElementsAre(second));

    std::filesystem::permissions(library.database(), std::filesystem::perms::owner_read);
    // A file that is already open keeps its access when the mode changes. A new library has to
    // open the database to meet the protection.
    MusicLibrary::replaceShared(std::make_unique<MusicLibrary>(library.path(u"Music"_s), library.database()));
    Recorder process;
    result = VQScriptingBridgeiTunesExportFilesToPlaylist(process, u"Pop"_s, read({second}));
    EXPECT_EQ(result.message,
              u"Could not export files to Music, could not connect to Music. You are not "
              "permitted to change the file “"_s +
                  QString::fromStdString(library.database()) + u"”."_s);
    EXPECT_EQ(library.playlist(u"Pop"_s).path, "");
}

TEST(ExportFiles, NeverUsesAPlaylistThatTakesNoSongs) {
    const TestLibrary library;
    library.folder.write(u"Music/Mix.pls"_s);
    // The list "Mix" cannot take songs, and names are compared without regard to case, so "mix" is
    // taken and the export moves on to "mix 2".
    EXPECT_EQ(send({library.song(u"a.mp3"_s)}, u"mix"_s).playlistName, u"mix 2"_s);
    EXPECT_EQ(send({library.song(u"b.mp3"_s)}, u"AC/DC"_s).playlistName, u"AC-DC"_s);
    EXPECT_EQ(library.folder.read(u"Music/Mix.pls"_s), "");

    Recorder process;
    EXPECT_EQ(VQScriptingBridgeiTunesExportFilesToPlaylist(process, u" "_s, {}).message,
              u"Could not export files to Music, empty playlist name."_s);
}

TEST(ExportFiles, StopsAtAnyStep) {
    const TestLibrary library;
    const std::vector<std::string> songs{library.song(u"a.mp3"_s), library.song(u"b.mp3"_s)};
    for (const char* step : {"Searching", "Exporting", "Transferring"}) {
        Recorder process;
        process.stopAt = step;
        const MusicExport result = VQScriptingBridgeiTunesExportFilesToPlaylist(process, u"x"_s, read(songs));
        EXPECT_TRUE(result.stoppedByUser);
        EXPECT_EQ(result.message, u"The process has been stopped by the user."_s);
    }

    // This thread keeps the lock to the end of the test, so the export below cannot get past
    // waiting for it. If waiting ignored the stop, get would never return.
    const std::lock_guard otherJob(VQScriptingBridgeiTunesMutex());
    EXPECT_TRUE(VQScriptingBridgeiTunesIsBusy());
    Recorder waiting;
    auto result = std::async(std::launch::async, [&] {
        return VQScriptingBridgeiTunesExportFilesToPlaylist(waiting, u"y"_s, read(songs));
    });
    waiting.isStopped = true;
    EXPECT_TRUE(result.get().stoppedByUser);
    EXPECT_EQ(library.playlist(u"y"_s).path, "");
}

TEST(ExportFiles, LeavesNothingDamagedWhenItIsKilled) {
    TestLibrary library;
    std::vector<std::string> songs;
    for (int number = 0; number < 30; ++number)
        songs.push_back(library.song(u"%1.mp3"_s.arg(number), {{u"title"_s, u"Song"_s}}));
    const auto isAnyStored = [] { return !VQScriptingBridgeiTunesSrcLibUserPlaylistNames().isEmpty(); };
    // Ten rounds with 0 to 270 milliseconds, and more on a slow machine, until some child has
    // lived long enough to store a list.
    for (int moment = 0; moment < 300 || !isAnyStored(); moment += 30) {
        const pid_t child = fork();
        if (child == 0) {
            // The child never leaves this loop and so cannot run on into the rest of the test.
            // Each child starts again with list "0" and meets what those before it left.
            for (int round = 0;; ++round) send(songs, u"%1"_s.arg(round));
        }
        std::this_thread::sleep_for(std::chrono::milliseconds(moment));
        kill(child, SIGKILL);
        // The child must be gone before the library is opened again, or it might still be writing
        // during the checks.
        waitpid(child, nullptr, 0);

        library.reopen();
        EXPECT_TRUE(library->isUsable());
        Sqlite database(library.database());
        Sqlite::Rows check = database.rows("PRAGMA integrity_check");
        ASSERT_TRUE(check.next());
        EXPECT_EQ(check.bytes(0), "ok");
        for (const QString& name : VQScriptingBridgeiTunesSrcLibUserPlaylistNames()) {
            const std::size_t count = library->files(library.playlist(name)).size();
            // A list may have been created without its songs yet, but a part of the 30 would mean
            // that adding was cut in half.
            EXPECT_TRUE(count == 0 || count == songs.size()) << count;
        }
    }
    // A database taken for damaged is put aside under this name, so the file would betray a
    // needless new beginning.
    EXPECT_FALSE(QFile::exists(QString::fromStdString(library.database()) + u".damaged"_s));
}
