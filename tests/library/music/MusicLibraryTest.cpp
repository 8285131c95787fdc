/*
 * Runs the library against list files and an SQLite database in a folder of its own. Songs get in
 * through know, takeOver or send, known and search read them back, and reopen makes the library
 * start again from what is on disk. The tests cover two things that change behind its back: lists
 * and songs that others edit, move or renumber, and a database that is damaged, older, newer or
 * shared with other processes. Several steps depend on order, such as closing one connection
 * before the library opens the same file.
 */
#include "music/MusicLibrary.h"

#include <gmock/gmock.h>
#include <sys/inotify.h>
#include <sys/wait.h>
#include <unistd.h>

#include <array>
#include <filesystem>
#include <fstream>
#include <thread>

#include "TestLibrary.h"
#include "files/Sqlite.h"
#include "platform/NotificationCentre.h"

using namespace lorimel;

namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

// Keeps the order of the playlists, so that the tests check the sorting as well.
QStringList names(const std::vector<MusicPlaylist>& playlists) {
    QStringList names;
    for (const MusicPlaylist& playlist : playlists) names += playlist.name;
    return names;
}

} // namespace

TEST(MusicLibrary, FindsThePlaylistsThatAreNotLeftInAlbums) {
    const TestLibrary library;
    for (const QString& list : {u"road.m3u"_s, u"Beach.M3U8"_s, u"Lists/zoo.pls"_s, u"Lists/Old/apes.xspf"_s,
                                u"Artist/Album/album.m3u"_s, u".Trash/gone.m3u"_s, u"notes.txt"_s})
        library.folder.write(u"Music/"_s + list);
    library.folder.write(u"Music/song.mp3"_s);
    // With a song beside it, album.m3u counts as part of an album and is not shown. The music
    // folder itself is exempt: road and Beach lie next to a song too.
    library.folder.write(u"Music/Artist/Album/song.mp3"_s);
    // The link leads back to the top. Following it would go round in circles or find the same
    // lists again.
    std::filesystem::create_directory_symlink(library.path(u"Music"_s), library.path(u"Music/Lists/back"_s));

    // The two fixed lists come first, then the files sorted without regard to case. The list in
    // the hidden folder is missing.
    EXPECT_EQ(names(library->playlists()),
              QStringList({u"Library"_s, u"Music"_s, u"apes"_s, u"Beach"_s, u"road"_s, u"zoo"_s}));
    EXPECT_TRUE(library.playlist(u"road"_s).isPlain());
    EXPECT_TRUE(library.playlist(u"zoo"_s).smart);
    EXPECT_EQ(library.playlist(u"apes"_s).folderName, u"Old"_s);

    // What others make and remove meanwhile is seen at once.
    library.folder.write(u"Music/Lists/new.m3u"_s);
    QFile::remove(library.folder.path(u"Music/road.m3u"_s));
    // The new song turns the folder Old into an album, so its list apes disappears although nobody
    // touched it.
    library.folder.write(u"Music/Lists/Old/song.ogg"_s);
    EXPECT_EQ(names(library->playlists()).sliced(2), QStringList({u"Beach"_s, u"new"_s, u"zoo"_s}));
}

TEST(MusicLibrary, KeepsWhatItIsGiven) {
    TestLibrary library;
    // Names that are easily spoiled in a list: a line that starts with "#" is a remark, and the
    // blank at the start of the other file's name must survive.
    const std::string song = library.song(u"Music/A/#1.mp3"_s, {{u"title"_s, u"One"_s},
                                                                {u"artist"_s, u"Band"_s},
                                                                {u"genre"_s, u"Rock; Pop"_s},
                                                                {u"rating"_s, u"4"_s}}),
                      other = library.song(u"elsewhere/ b.flac"_s);
    ASSERT_TRUE(library->createPlaylist(u"Road \"Trip\""_s));
    ASSERT_TRUE(library->createPlaylist(u"Road \"Trip\""_s)) << "is there already";
    const MusicPlaylist playlist = library.playlist(u"Road \"Trip\""_s);
    EXPECT_THAT(send({song, other, library.path(u"none.mp3"_s)}, playlist.name).joined, SizeIs(2));
    // A song below the music folder is written relative to it, another one with its full path.
    // Without a title there is no line of information above the path.
    EXPECT_EQ(library.folder.read(u"Music/Road \"Trip\".m3u8"_s),
              "#EXTM3U\n#EXTINF:-1,Band - One\nA/#1.mp3\n" + QByteArray::fromStdString(other) + '\n');

    QImage cover(200, 100, QImage::Format_RGB32);
    cover.fill(Qt::red);
    library.know(song, {{u"playedCount"_s, 7},
                        {u"loved"_s, 1},
                        {u"cover"_s, library->keepCover(Picture(cover).packed().file())}});
    library.reopen();

    EXPECT_THAT(library->files(playlist), ElementsAre(song, other));
    const QVariantMap values = library.known(song);
    EXPECT_EQ(values[u"name"_s], u"One"_s);
    // Of several genres the first is kept, and 4 stars become 80, which is 20 for each star.
    EXPECT_EQ(values[u"genre"_s], u"Rock"_s);
    EXPECT_EQ(values[u"rating"_s].toInt(), 80);
    EXPECT_EQ(values[u"playedCount"_s].toInt(), 7);
    EXPECT_EQ(library->cover(library->trackOf(song)).size(), cover.size());
    // Cover 0 stands for none and takes the picture away from the track.
    library.know(song, {{u"cover"_s, 0}});
    EXPECT_TRUE(library->cover(library->trackOf(song)).isNull());

    std::filesystem::remove(playlist.path);
    EXPECT_THAT(library->files(playlist), IsEmpty());
    // Adding does not bring back a list that was removed. It fails, and the caller has to create
    // the list.
    EXPECT_FALSE(library->add(read({song}), playlist));
    EXPECT_THAT(library.known("/gone.mp3"), IsEmpty());
}

TEST(MusicLibrary, AddsToWhatOthersHaveWritten) {
    const TestLibrary library;
    const std::string first = library.song(u"Music/1.mp3"_s), second = library.song(u"Music/2.mp3"_s);
    // A byte order mark, Windows line ends, remarks of other programs, a path and an address, and
    // no line end after the last entry.
    const QByteArray foreign =
        "\xEF\xBB\xBF#EXTM3U\r\n#PLAYLIST:Mine\r\n#EXTVLCOPT:x\r\nC:\\lost.mp3\r\nhttp://a/b";
    library.folder.write(u"Music/mine.m3u"_s, foreign);
    const MusicPlaylist playlist = library.playlist(u"mine"_s);
    // Of the two entries one counts as a song.
    EXPECT_EQ(library->count(playlist), 1);
    EXPECT_TRUE(library->add(read({first}), playlist));
    // The 3 bytes of the mark are dropped and the rest is kept as it was. The last line first gets
    // its missing end, or the new song would be glued to the address.
    EXPECT_EQ(library.folder.read(u"Music/mine.m3u"_s), foreign.sliced(3) + "\n1.mp3\n");

    // The list is replaced after the library has dealt with it. Adding must start from the new
    // content and not from what was read earlier.
    library.folder.write(u"Music/mine.m3u"_s, "#new\n");
    EXPECT_TRUE(library->add(read({second}), playlist));
    EXPECT_EQ(library.folder.read(u"Music/mine.m3u"_s), "#new\n2.mp3\n");
}

// Right behind the moment in which the list was read.
TEST(MusicLibrary, AddsToWhatOthersWriteMeanwhile) {
    const TestLibrary library;
    const std::string song = library.song(u"Music/1.mp3"_s);
    // About 2.7 million bytes of remarks, so that handling the list takes long enough for the
    // other writer to get in between.
    const QByteArray before = "#EXTM3U\n" + QByteArray("# remark\n").repeated(300'000);
    const QByteArray list = library.folder.write(u"Music/mine.m3u"_s, before).toUtf8();
    std::this_thread::sleep_for(std::chrono::milliseconds(60)); // else it is read twice
    const MusicPlaylist playlist = library.playlist(u"mine"_s);
    // This first reading has to happen before the watch exists, or it would set off the other
    // writer too early.
    EXPECT_THAT(library->files(playlist), IsEmpty());

    const int watch = inotify_init1(IN_CLOEXEC);
    // Reports when somebody closes the list after opening it just for reading, which is the moment
    // the library has finished reading it.
    inotify_add_watch(watch, list.constData(), IN_CLOSE_NOWRITE);
    std::thread other([&] {
        // Waits here until that event arrives, then appends a line as another program would.
        std::array<char, 4'096> event;
        if (read(watch, event.data(), event.size()) > 0)
            std::ofstream(list.toStdString(), std::ios::app) << "2.mp3\n";
    });
    EXPECT_TRUE(library->add(read({song}), playlist));
    other.join();
    close(watch);
    // Both lines are there, the foreign one first. Had the library written back what it had read,
    // 2.mp3 would be lost.
    EXPECT_EQ(library.folder.read(u"Music/mine.m3u"_s).sliced(before.size()), "2.mp3\n1.mp3\n");
}

TEST(MusicLibrary, NamesSongsInAListAsTheyAreCalledNow) {
    const TestLibrary library;
    const auto song = [&](const QString& name, const QString& title) {
        return library.song(u"Music/"_s + name, {{u"title"_s, title}, {u"artist"_s, u"Band"_s}});
    };
    const std::string first = song(u"1.mp3"_s, u"One"_s), second = song(u"2.mp3"_s, u"Two"_s),
                      third = song(u"3.mp3"_s, u"Three"_s);
    // The library has to know both files before one is renamed and the other gets a new title.
    send({first, second}, u"mine"_s);
    std::filesystem::rename(second, library.path(u"Music/Two.mp3"_s));
    song(u"1.mp3"_s, u"First"_s);
    const std::vector<std::string> songs{first, library.path(u"Music/Two.mp3"_s), third};

    // The first list has its entries corrected in place, keeping the length 61, the foreign remark
    // and the lost song, and gets the third song at its end. The second holds all three songs
    // already, so just the new name goes in, with quotes and line ends as they were.
    for (const auto& [before, after] :
         {std::pair("#EXTM3U\r\n#EXTINF:61,Band - One\r\n#EXTVLCOPT:x\r\n1.mp3\r\n2.mp3\r\nlost.mp3",
                    "#EXTM3U\r\n#EXTINF:61,Band - First\r\n#EXTVLCOPT:x\r\n1.mp3\r\nTwo.mp3\r\nlost.mp3\n"
                    "#EXTINF:-1,Band - Three\n3.mp3\n"),
          {"\"2.mp3\"\r3.mp3\r1.mp3\r", "\"Two.mp3\"\r3.mp3\r1.mp3\r"}}) {
        library.folder.write(u"Music/mine.m3u8"_s, before);
        EXPECT_TRUE(library->add(read(songs), library.playlist(u"mine"_s)));
        EXPECT_EQ(library.folder.read(u"Music/mine.m3u8"_s), after);
    }
}

TEST(MusicLibrary, KnowsARenumberedAlbum) {
    const TestLibrary library;
    std::vector<std::string> songs;
    for (const QString& title : {u"Alpha"_s, u"Bravo"_s, u"Charlie"_s})
        songs.push_back(library.song(u"Music/0%1.mp3"_s.arg(songs.size() + 1), {{u"title"_s, title}}));
    send(songs, u"mine"_s);
    songs.push_back(library.path(u"Music/04.mp3"_s));
    // From the last to the first, because renaming replaces a file that has the new name. The
    // other way round, 01 would overwrite 02.
    for (int number = 3; number > 0; --number) std::filesystem::rename(songs[number - 1], songs[number]);
    // Nothing is left at 01.mp3. The paths 02 to 04 now hold Alpha, Bravo and Charlie.
    songs.erase(songs.begin());

    const auto titles = [&] {
        QString all;
        for (const std::string& song : songs) all += library.known(song)[u"name"_s].toString();
        return all;
    };
    // The database still has Bravo under the path 02.mp3, where Alpha lies now. The songs must be
    // recognised by their files even before anything is exported.
    EXPECT_EQ(titles(), u"AlphaBravoCharlie"_s);
    // One alone shows where the others were.
    for (const std::vector<std::string>& exported : {{songs[2]}, songs}) {
        EXPECT_EQ(send(exported, u"mine"_s).joined.size(), exported.size());
        EXPECT_EQ(library->files(library.playlist(u"mine"_s)), songs);
        EXPECT_EQ(titles(), u"AlphaBravoCharlie"_s);
    }
}

TEST(MusicLibrary, TakesOnlyNamesThatFilesCanHave) {
    const TestLibrary library;
    // Slashes and line breaks become "-" and blanks at the ends go, while a backslash is an
    // ordinary character here and stays.
    EXPECT_EQ(MusicLibrary::possibleName(u" AC/DC\n \\ "_s), u"AC-DC- \\"_s);
    // A dot at the start would make the file hidden.
    EXPECT_EQ(MusicLibrary::possibleName(u"..x"_s), u"-.x"_s);
    // This sign takes 2 units in a QString and 4 bytes in UTF-8. 60 of them are 240 bytes, which
    // leaves room for an ending within the 255 that Linux file systems commonly allow, and none is
    // cut in half.
    EXPECT_EQ(MusicLibrary::possibleName(u"\U0001F3B5"_s.repeated(100)).size(), 2 * 60);
    // Creating refuses such names instead of mending them, so possibleName has to be applied
    // beforehand.
    for (const QString& name : {u""_s, u"../x"_s, u"a/b"_s}) EXPECT_FALSE(library->createPlaylist(name));
}

TEST(MusicLibrary, KnowsASongByItsFileOrItsNames) {
    const TestLibrary library;
    const QVariantMap tags{{u"title"_s, u"Title"_s}, {u"artist"_s, u"Artist"_s}, {u"album"_s, u"Album"_s}};
    const std::string song = library.song(u"a.mp3"_s, tags);
    library.know(song, {{u"rating"_s, 60}});
    // The rating is given to the library and not written in the file, so it shows whether the
    // track was found again.
    const auto isKnown = [&] { return library.known(song)[u"rating"_s].toInt() == 60; };

    // The same file, whatever stands in it, and another one.
    Song edited = Song::read(song);
    edited.set("title", u"Other"_s);
    ASSERT_TRUE(edited.save());
    EXPECT_TRUE(isKnown());
    EXPECT_EQ(library.known(song)[u"name"_s], u"Title"_s) << "it was neither exported nor reloaded";
    // Now another file lies at the path, but title, artist and album agree with those of the
    // track, and that is enough.
    library.song(u"a.mp3"_s, tags);
    EXPECT_TRUE(isKnown());
    for (const QString& name : tags.keys()) {
        QVariantMap others = tags;
        others[name] = u"Other"_s;
        // One differing name of the three is enough to make the new file another song.
        library.song(u"a.mp3"_s, others);
        EXPECT_FALSE(isKnown()) << name.toStdString();
    }
    // Taking in the new song must not hand it the rating of the one that lay at this path before.
    library.know(song);
    EXPECT_FALSE(isKnown());
}

TEST(MusicLibrary, ATrackNeverHasTheCoverOfWhatLiesInItsPlaceNow) {
    const TestLibrary library;
    const std::string song = library.song(u"a.mp3"_s, {{u"title"_s, u"Old"_s}});
    library.know(song);
    // Fetched before the file is replaced, so the track still describes the old song, which had no
    // picture.
    const Track track = library->trackOf(song);
    QImage cover(100, 100, QImage::Format_RGB32);
    cover.fill(Qt::red);
    library.song(u"a.mp3"_s, {{u"title"_s, u"New"_s}, {u"image"_s, cover}});
    EXPECT_TRUE(library->cover(track).isNull());
}

TEST(MusicLibrary, SearchesItsSongs) {
    const TestLibrary library;
    // These paths need no files: the library takes the values as they are given.
    library.know("/1", {{u"name"_s, u" Über Nacht"_s}});
    library.know("/2", {{u"name"_s, u"über nacht"_s}, {u"mediaKind"_s, quint32(MediaKindMusicVideo)}});
    library.know("/3", {{u"album"_s, u"Über Nacht"_s}});
    using enum TrackDatabase::SearchIn;
    // Case and blanks at the ends do not matter, for letters such as "Ü" as well. The results are
    // the numbers of the tracks, in the order in which they were added.
    EXPECT_THAT(library->search(Name, u"ÜBER NACHT"_s), ElementsAre(1, 2));
    EXPECT_THAT(library->search(Album, u"über nacht"_s), ElementsAre(3));
    // The whole name has to match, a part of it finds nothing.
    EXPECT_THAT(library->search(Name, u"Über"_s), IsEmpty());
    // A blank search must not find all the tracks that have no artist.
    EXPECT_THAT(library->search(Artist, u" "_s), IsEmpty());
    // The music video is left out of Music but counted in Library.
    EXPECT_EQ(library->count(library.playlist(u"Music"_s)), 2);
    EXPECT_EQ(library->count(library.playlist(u"Library"_s)), 3);
}

TEST(MusicLibrary, PutsADamagedDatabaseAsideAndBeginsAnew) {
    TestLibrary library;
    const std::string song = library.song(u"Music/a.mp3"_s, {{u"title"_s, u"A"_s}});
    library.know(song);

    int messages = 0;
    const auto token = NotificationCentre::add(QString::fromLatin1(kMusicLibraryDamaged), nullptr,
                                               [&](const auto&) { ++messages; });
    const QByteArray damaged = "This is no database.";
    library.folder.write(u"data/music.sqlite"_s, damaged);
    library.reopen();
    EXPECT_THAT(library.known(song), IsEmpty());
    library.know(song);
    EXPECT_EQ(library.known(song)[u"name"_s], u"A"_s);
    // The library was used several times since, but the damage is announced once.
    EXPECT_EQ(messages, 1);
    EXPECT_EQ(library.folder.read(u"data/music.sqlite.damaged"_s), damaged);
    // The observer refers to the local counter and must be gone before the test ends.
    NotificationCentre::remove(token);
}

TEST(MusicLibrary, LeavesADatabaseAloneThatAnotherProcessHasMendedAlready) {
    const TestLibrary library;
    // Makes this library open its database, so that it holds on to that file through what follows.
    library.know("/a.mp3");
    constexpr int size = 100'000;
    library.folder.write(u"data/music.sqlite"_s, QByteArray(size, 'x'));
    // The open file moves away with its damaged content, and the path becomes free for the new
    // database that the other library makes.
    std::filesystem::rename(library.database(), library.path(u"data/aside"_s));
    MusicLibrary other(library.path(u"Music"_s), library.database());
    const MusicPlaylist everything = library.playlist(u"Library"_s);
    EXPECT_TRUE(other.takeOver("/b.mp3", {}));
    // Meeting the damage, the first library has to notice that a different file lies at the path
    // now and change over to it, instead of putting the good one aside.
    EXPECT_THAT(library->files(everything), ElementsAre("/b.mp3"));
    EXPECT_TRUE(other.takeOver("/c.mp3", {}));
    // Further songs show up too, so both really work on the same file from here on.
    EXPECT_THAT(library->files(everything), ElementsAre("/b.mp3", "/c.mp3"));
    EXPECT_FALSE(QFile::exists(QString::fromStdString(library.database()) + u".damaged"_s));
}

// As each version of the program has made it.
TEST(MusicLibrary, TakesOverTheDatabaseOfEachVersion) {
    // The columns shared by both versions. The text starts inside a CREATE TABLE that first and
    // second have opened and goes on with indexes and covers. It describes databases that exist
    // already, so it must not follow later changes to the library's tables.
    const std::string values = R"(
name TEXT, nameKey TEXT, album TEXT, albumKey TEXT, artist TEXT, artistKey TEXT, albumArtist TEXT,
comment TEXT, composer TEXT, genre TEXT, grouping TEXT, lyrics TEXT, category TEXT,
objectDescription TEXT, longDescription TEXT, sortName TEXT, sortAlbum TEXT, sortArtist TEXT,
sortAlbumArtist TEXT, sortComposer TEXT, work TEXT, movement TEXT, movementNumber INTEGER,
movementCount INTEGER, bpm INTEGER, discNumber INTEGER, discCount INTEGER, trackNumber INTEGER,
trackCount INTEGER, year INTEGER, compilation INTEGER, mediaKind INTEGER, rating INTEGER,
loved INTEGER, disliked INTEGER, playedCount INTEGER
);
CREATE INDEX nameKeys ON tracks(nameKey);
CREATE INDEX albumKeys ON tracks(albumKey);
CREATE INDEX artistKeys ON tracks(artistKey);
CREATE INDEX kinds ON tracks(mediaKind);
CREATE INDEX usedCovers ON tracks(cover);
CREATE TABLE covers(id INTEGER PRIMARY KEY, digest BLOB NOT NULL UNIQUE, image BLOB NOT NULL);
)",
                      first = R"(
CREATE TABLE lists(path BLOB PRIMARY KEY, state BLOB NOT NULL);
CREATE TABLE tracks(id INTEGER PRIMARY KEY AUTOINCREMENT, path BLOB NOT NULL UNIQUE, cover INTEGER,
)" + values,
                      later = first + R"(
ALTER TABLE tracks ADD COLUMN duration INTEGER;
ALTER TABLE tracks ADD COLUMN fileSize INTEGER;
ALTER TABLE tracks ADD COLUMN fileMade INTEGER;
ALTER TABLE tracks ADD COLUMN fileNumber INTEGER;
ALTER TABLE tracks ADD COLUMN fileChanged INTEGER;
CREATE INDEX files ON tracks(fileNumber);
CREATE TABLE formerPaths(path BLOB PRIMARY KEY, track INTEGER NOT NULL);
)",
                      second = R"(
CREATE TABLE tracks(id INTEGER PRIMARY KEY, path BLOB UNIQUE, cover INTEGER,
fileNumber INTEGER, fileMade INTEGER,
)" + values + "CREATE INDEX files ON tracks(fileNumber);";
    const struct {
        const char* what;
        int version;
        std::string tables;
        // In the first version a path may not be NULL, so such a song has a made-up one. The
        // second version allows NULL.
        const char* noPath; // of a song whose path belongs to another one
    } cases[] = {
        {"first", 1, first, nullptr},
        {"later", 1, later, "x'610031'"},
        {"second", 2, second, "NULL"},
        {"second, as the third will find it", 1, second, "NULL"},
    };
    TestLibrary library;
    const std::string song = library.song(u"a.mp3"_s, {{u"title"_s, u"A"_s}}),
                      moved = library.song(u"b.mp3"_s);
    // Number and time of the file are what is left to recognise a song whose path is not in the
    // database.
    const FileStamp file = FileStamp::of(moved);
    // SQLite creates a missing file but not the folder around it.
    library.folder.makeFolder(u"data"_s);
    for (const auto& [what, version, tables, noPath] : cases) {
        SCOPED_TRACE(what);
        QFile::remove(QString::fromStdString(library.database()));
        {
            // The block closes this connection before the library opens the file.
            Sqlite old(library.database());
            old.runAll(tables + "PRAGMA user_version = " + std::to_string(version));
            // No row in covers has the number 5. The test just wants the number itself to be taken
            // over.
            old.run("INSERT INTO tracks(path, name, nameKey, rating, cover) VALUES(?, 'A', 'a', 60, 5)",
                    {QByteArray::fromStdString(song)});
            if (noPath)
                old.run("INSERT INTO tracks(path, fileNumber, fileMade, rating) VALUES(" +
                            std::string(noPath) + ", ?, ?, 80)",
                        {qint64(file.number), qint64(file.madeAt)});
        }
        library.reopen();
        EXPECT_EQ(library.known(song)[u"rating"_s], 60);
        EXPECT_EQ(library.known(song)[u"cover"_s], 5);
        // Found by number and time of its file where the tables have those columns. The oldest
        // tables lack them, so there the song is unknown and the rating is 0.
        EXPECT_EQ(library.known(moved)[u"rating"_s].toInt(), noPath ? 80 : 0);
        EXPECT_THAT(library->search(TrackDatabase::SearchIn::Name, u"A"_s), ElementsAre(1));
        // The song without a proper path is kept in the database but must not be listed before its
        // file has been found.
        EXPECT_THAT(library->files(library.playlist(u"Library"_s)), ElementsAre(song));
        library.know(moved);
    }
}

TEST(MusicLibrary, LeavesANewerDatabaseAlone) {
    TestLibrary library;
    EXPECT_TRUE(library->isUsable());
    // The temporary connection closes at the end of this statement, before the library opens the
    // file again.
    Sqlite(library.database()).runAll("PRAGMA user_version = 99");
    library.reopen();
    EXPECT_FALSE(library->isUsable());
    EXPECT_FALSE(library->takeOver("/a.mp3", {}));
    // A higher version is not damage: the library refuses to work with the file and leaves it
    // where it is.
    EXPECT_FALSE(QFile::exists(QString::fromStdString(library.database()) + u".damaged"_s));
}

TEST(MusicLibrary, IsSharedByProcesses) {
    TestLibrary library;
    constexpr int processes = 3, songs = 15;
    std::vector<pid_t> children;
    for (int child = 0; child < processes; ++child) {
        children.push_back(fork());
        if (children.back() != 0) continue;
        // An SQLite connection must not be carried over a fork, so each child opens its own.
        library.reopen();
        bool isGood = true;
        for (int song = 0; song < songs; ++song)
            isGood &= library->takeOver("/" + std::to_string(child) + "/" + std::to_string(song), {});
        // Ends the child at once. Returning would destroy the library object it shares by copy
        // with the parent and go on with the remaining tests.
        _exit(isGood ? 0 : 1);
    }
    for (const pid_t child : children) {
        // Starts as a failure, so that a waitpid that does not fill it in is not taken for
        // success.
        int status = -1;
        waitpid(child, &status, 0);
        EXPECT_EQ(status, 0);
    }
    // The paths contain the number of the child, so none coincide: 3 * 15 gives 45 tracks if no
    // process has lost or overwritten another's.
    EXPECT_EQ(library->count(library.playlist(u"Library"_s)), processes * songs);
}
