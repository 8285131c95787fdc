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
#include "jobs/ProcessInterface.h"
#include "music/SongTags.h"
#include "platform/NotificationCentre.h"

using namespace lorimel;

namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::Optional;
using testing::SizeIs;

VQProcessInterfaceStd nobody;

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
    library.folder.write(u"Music/Artist/Album/song.mp3"_s);
    std::filesystem::create_directory_symlink(library.path(u"Music"_s), library.path(u"Music/Lists/back"_s));

    EXPECT_EQ(names(library->playlists()),
              QStringList({u"Library"_s, u"Music"_s, u"apes"_s, u"Beach"_s, u"road"_s, u"zoo"_s}));
    EXPECT_TRUE(library.playlist(u"road"_s).isPlain());
    EXPECT_TRUE(library.playlist(u"zoo"_s).smart);
    EXPECT_EQ(library.playlist(u"apes"_s).folderName, u"Old"_s);

    // What others make and remove meanwhile is seen at once.
    library.folder.write(u"Music/Lists/new.m3u"_s);
    QFile::remove(library.folder.path(u"Music/road.m3u"_s));
    library.folder.write(u"Music/Lists/Old/song.ogg"_s);
    EXPECT_EQ(names(library->playlists()).sliced(2), QStringList({u"Beach"_s, u"new"_s, u"zoo"_s}));
}

TEST(MusicLibrary, KeepsWhatItIsGiven) {
    TestLibrary library;
    const std::string song = library.song(u"Music/A/#1.mp3"_s, {{u"title"_s, u"One"_s},
                                                                {u"artist"_s, u"Band"_s},
                                                                {u"genre"_s, u"Rock; Pop"_s},
                                                                {u"rating"_s, u"4"_s}}),
                      other = library.song(u"elsewhere/ b.flac"_s);
    ASSERT_TRUE(library->createPlaylist(u"Road \"Trip\""_s));
    ASSERT_TRUE(library->createPlaylist(u"Road \"Trip\""_s)) << "is there already";
    const MusicPlaylist playlist = library.playlist(u"Road \"Trip\""_s);
    EXPECT_THAT(library->add(nobody, {song, other, library.path(u"none.mp3"_s)}, playlist),
                Optional(ElementsAre(song, other)));
    EXPECT_EQ(library.folder.read(u"Music/Road \"Trip\".m3u8"_s),
              "#EXTM3U\n#EXTINF:-1,Band - One\nA/#1.mp3\n" + QByteArray::fromStdString(other) + '\n');

    library->change(song, {{u"playedCount"_s, 7}, {u"loved"_s, 1}});
    QImage cover(200, 100, QImage::Format_RGB32);
    cover.fill(Qt::red);
    EXPECT_TRUE(library->setCover(song, Picture(cover).packed().file()));
    library.reopen();

    EXPECT_THAT(library->tracks(playlist), ElementsAre(song, other));
    const QVariantMap values = library->properties(song);
    EXPECT_EQ(values[u"name"_s], u"One"_s);
    EXPECT_EQ(values[u"genre"_s], u"Rock"_s);
    EXPECT_EQ(values[u"rating"_s].toInt(), 80);
    EXPECT_EQ(values[u"playedCount"_s].toInt(), 7);
    EXPECT_NE(values[u"id"_s], library->properties(other)[u"id"_s]);
    EXPECT_EQ(library->cover(song).size(), cover.size());
    library->setCover(song, {});
    EXPECT_TRUE(library->cover(song).isNull());

    std::filesystem::remove(playlist.path);
    EXPECT_THAT(library->tracks(playlist), IsEmpty());
    EXPECT_EQ(library->add(nobody, {song}, playlist), std::nullopt);
    EXPECT_THAT(library->properties("/gone.mp3"), IsEmpty());
}

TEST(MusicLibrary, AddsToWhatOthersHaveWritten) {
    const TestLibrary library;
    const std::string first = library.song(u"Music/1.mp3"_s), second = library.song(u"Music/2.mp3"_s);
    const QByteArray foreign =
        "\xEF\xBB\xBF#EXTM3U\r\n#PLAYLIST:Mine\r\n#EXTVLCOPT:x\r\nC:\\lost.mp3\r\nhttp://a/b";
    library.folder.write(u"Music/mine.m3u"_s, foreign);
    const MusicPlaylist playlist = library.playlist(u"mine"_s);
    EXPECT_EQ(library->count(playlist), 1);
    EXPECT_THAT(library->add(nobody, {first}, playlist), Optional(SizeIs(1)));
    EXPECT_EQ(library.folder.read(u"Music/mine.m3u"_s), foreign.sliced(3) + "\n1.mp3\n");

    library.folder.write(u"Music/mine.m3u"_s, "#new\n");
    EXPECT_THAT(library->add(nobody, {second}, playlist), Optional(SizeIs(1)));
    EXPECT_EQ(library.folder.read(u"Music/mine.m3u"_s), "#new\n2.mp3\n");
}

// Right behind the moment in which the list was read.
TEST(MusicLibrary, AddsToWhatOthersWriteMeanwhile) {
    const TestLibrary library;
    const std::string song = library.song(u"Music/1.mp3"_s);
    const QByteArray before = "#EXTM3U\n" + QByteArray("# remark\n").repeated(300'000);
    const QByteArray list = library.folder.write(u"Music/mine.m3u"_s, before).toUtf8();
    std::this_thread::sleep_for(std::chrono::milliseconds(60)); // else it is read twice
    const MusicPlaylist playlist = library.playlist(u"mine"_s);
    EXPECT_THAT(library->tracks(playlist), IsEmpty());

    const int watch = inotify_init1(IN_CLOEXEC);
    inotify_add_watch(watch, list.constData(), IN_CLOSE_NOWRITE);
    std::thread other([&] {
        std::array<char, 4'096> event;
        if (read(watch, event.data(), event.size()) > 0)
            std::ofstream(list.toStdString(), std::ios::app) << "2.mp3\n";
    });
    EXPECT_THAT(library->add(nobody, {song}, playlist), Optional(SizeIs(1)));
    other.join();
    close(watch);
    EXPECT_EQ(library.folder.read(u"Music/mine.m3u"_s).sliced(before.size()), "2.mp3\n1.mp3\n");
}

TEST(MusicLibrary, NamesTheSongsOfAListAsTheyAreCalledNow) {
    const TestLibrary library;
    const auto song = [&](const QString& name, const QString& title) {
        return library.song(u"Music/"_s + name, {{u"title"_s, title}, {u"artist"_s, u"Band"_s}});
    };
    const std::string first = song(u"1.mp3"_s, u"One"_s), second = song(u"2.mp3"_s, u"Two"_s);
    ASSERT_TRUE(library->createPlaylist(u"mine"_s));
    const MusicPlaylist playlist = library.playlist(u"mine"_s);
    ASSERT_TRUE(library->add(nobody, {first, second}, playlist));
    library.folder.write(u"Music/mine.m3u8"_s,
                         "#EXTM3U\r\n#EXTINF:61,Band - One\r\n#EXTVLCOPT:x\r\n1.mp3\r\n2.mp3\r\nlost.mp3");

    song(u"1.mp3"_s, u"First"_s);
    std::filesystem::remove(second);
    const std::string renamed = song(u"Two.mp3"_s, u"Two"_s), third = song(u"3.mp3"_s, u"Three"_s);
    EXPECT_THAT(library->add(nobody, {renamed, third}, playlist), Optional(SizeIs(2)));
    EXPECT_EQ(library.folder.read(u"Music/mine.m3u8"_s),
              "#EXTM3U\r\n#EXTINF:61,Band - First\r\n#EXTVLCOPT:x\r\n1.mp3\r\nTwo.mp3\r\nlost.mp3\n"
              "#EXTINF:-1,Band - Three\n3.mp3\n");
}

TEST(MusicLibrary, FindsARenamedSongInEveryKindOfLine) {
    const TestLibrary library;
    const std::string old = library.song(u"Music/1.mp3"_s, {{u"title"_s, u"One"_s}});
    ASSERT_TRUE(library->createPlaylist(u"mine"_s));
    const MusicPlaylist playlist = library.playlist(u"mine"_s);
    ASSERT_TRUE(library->add(nobody, {old}, playlist));
    std::filesystem::remove(old);
    const std::string renamed = library.song(u"Music/One.mp3"_s, {{u"title"_s, u"One"_s}});
    for (const auto& [before, after] : {std::pair("\"1.mp3\"\n", "\"One.mp3\"\n"),
                                        {"#EXTM3U\r1.mp3\rlost.mp3\r", "#EXTM3U\rOne.mp3\rlost.mp3\r\n"}}) {
        library.folder.write(u"Music/mine.m3u8"_s, before);
        EXPECT_THAT(library->add(nobody, {renamed}, playlist), Optional(SizeIs(1)));
        EXPECT_EQ(library.folder.read(u"Music/mine.m3u8"_s), after);
    }
}

TEST(MusicLibrary, TakesOnlyNamesThatFilesCanHave) {
    const TestLibrary library;
    EXPECT_EQ(MusicLibrary::possibleName(u" AC/DC\n \\ "_s), u"AC-DC- \\"_s);
    EXPECT_EQ(MusicLibrary::possibleName(u"..x"_s), u"-.x"_s);
    EXPECT_EQ(MusicLibrary::possibleName(u"\U0001F3B5"_s.repeated(100)).size(), 2 * 60);
    for (const QString& name : {u""_s, u"../x"_s, u"a/b"_s}) EXPECT_FALSE(library->createPlaylist(name));
}

TEST(MusicLibrary, RefreshesFromTheFileButKeepsARatingThatIsOnlyHere) {
    const TestLibrary library;
    const auto refresh = [&](const std::string& track) {
        bool result = false;
        library->refresh(nobody, {track}, [&](int, bool isRead) { result = isRead; });
        return result;
    };
    const std::string song = library.song(u"a.mp3"_s, {{u"title"_s, u"Old"_s}, {u"album"_s, u"Gone"_s}});
    EXPECT_TRUE(refresh(song));
    library->change(song, {{u"rating"_s, 60}});
    library.song(u"a.mp3"_s, {{u"title"_s, u"New"_s}});
    EXPECT_TRUE(refresh(song));
    const QVariantMap values = library->properties(song);
    EXPECT_EQ(values[u"name"_s], u"New"_s);
    EXPECT_EQ(values[u"album"_s].toString(), QString());
    EXPECT_EQ(values[u"rating"_s].toInt(), 60);
    EXPECT_FALSE(refresh(library.path(u"none.mp3"_s)));
}

TEST(MusicLibrary, SearchesTheSongsOfAllPlaylists) {
    const TestLibrary library;
    const std::string intro = library.song(u"Music/1.mp3"_s, {{u"title"_s, u" Über Nacht"_s}}),
                      live = library.song(u"Music/2.flac"_s, {{u"title"_s, u"über nacht"_s}}),
                      other = library.song(u"Music/3.mp3"_s, {{u"album"_s, u"Über Nacht"_s}});
    library.folder.write(u"Music/1.m3u"_s, "1.mp3\n2.flac\n");
    library.folder.write(u"Music/2.m3u"_s, "3.mp3\n");
    EXPECT_TRUE(library->update(nobody));

    const auto search = [&](const QString& playlist, const QString& text, MusicLibrary::SearchIn field) {
        return library->search(library.playlist(playlist), text, field);
    };
    using enum TrackDatabase::SearchIn;
    EXPECT_THAT(search(u"Library"_s, u"ÜBER NACHT"_s, Name), ElementsAre(intro, live));
    EXPECT_THAT(search(u"Music"_s, u"über nacht"_s, Album), ElementsAre(other));
    EXPECT_THAT(search(u"2"_s, u"über nacht"_s, Name), IsEmpty());
    EXPECT_THAT(search(u"Library"_s, u"Über"_s, Name), IsEmpty());
    EXPECT_THAT(search(u"Library"_s, u" "_s, Artist), IsEmpty());

    library->change(intro, {{u"mediaKind"_s, quint32(MediaKindMusicVideo)}});
    EXPECT_EQ(library->count(library.playlist(u"Music"_s)), 2);
    EXPECT_EQ(library->count(library.playlist(u"Library"_s)), 3);
}

TEST(MusicLibrary, PutsADamagedDatabaseAsideAndBeginsAnew) {
    TestLibrary library;
    const std::string song = library.song(u"Music/a.mp3"_s, {{u"title"_s, u"A"_s}});
    library.folder.write(u"Music/list.m3u"_s, "a.mp3\n");
    library->update(nobody);

    int messages = 0;
    const auto token = NotificationCentre::add(QString::fromLatin1(kMusicLibraryDamaged), nullptr,
                                               [&](const auto&) { ++messages; });
    const QByteArray damaged = "This is no database.";
    library.folder.write(u"data/music.sqlite"_s, damaged);
    library.reopen();
    EXPECT_THAT(library->properties(song), IsEmpty());
    EXPECT_TRUE(library->update(nobody));
    EXPECT_EQ(library->properties(song)[u"name"_s], u"A"_s);
    EXPECT_EQ(messages, 1);
    EXPECT_EQ(library.folder.read(u"data/music.sqlite.damaged"_s), damaged);
    NotificationCentre::remove(token);
}

TEST(MusicLibrary, LeavesADatabaseAloneThatAnotherProcessHasMendedAlready) {
    const TestLibrary library;
    EXPECT_TRUE(library->change("/a.mp3", {{u"name"_s, u"A"_s}}));
    constexpr int size = 100'000;
    library.folder.write(u"data/music.sqlite"_s, QByteArray(size, 'x'));
    std::filesystem::rename(library.database(), library.path(u"data/aside"_s));
    MusicLibrary other(library.path(u"Music"_s), library.database());
    EXPECT_TRUE(other.change("/b.mp3", {{u"name"_s, u"B"_s}}));

    EXPECT_EQ(library->properties("/b.mp3")[u"name"_s], u"B"_s);
    EXPECT_TRUE(other.change("/c.mp3", {{u"name"_s, u"C"_s}}));
    EXPECT_EQ(library->properties("/c.mp3")[u"name"_s], u"C"_s);
    EXPECT_FALSE(QFile::exists(QString::fromStdString(library.database()) + u".damaged"_s));
}

// As the first versions of the program made it.
TEST(MusicLibrary, TakesOverAnOlderDatabase) {
    TestLibrary library;
    EXPECT_TRUE(library->change("/a.mp3", {{u"rating"_s, 60}}));
    Sqlite(library.database())
        .runAll(
            "DROP INDEX files; DROP TABLE formerPaths; ALTER TABLE tracks DROP COLUMN fileNumber;"
            "ALTER TABLE tracks DROP COLUMN fileMade; ALTER TABLE tracks DROP COLUMN fileSize;"
            "ALTER TABLE tracks DROP COLUMN duration");
    library.reopen();
    EXPECT_EQ(library->properties("/a.mp3")[u"rating"_s].toInt(), 60);
    EXPECT_TRUE(library->change("/a.mp3", {{u"fileNumber"_s, 1}}));
}

TEST(MusicLibrary, LeavesANewerDatabaseAlone) {
    TestLibrary library;
    EXPECT_TRUE(library->isUsable());
    Sqlite(library.database()).runAll("PRAGMA user_version = 99");
    library.reopen();
    EXPECT_FALSE(library->isUsable());
    EXPECT_FALSE(library->change("/a.mp3", {}));
    EXPECT_FALSE(QFile::exists(QString::fromStdString(library.database()) + u".damaged"_s));
}

TEST(MusicLibrary, IsSharedByProcesses) {
    TestLibrary library;
    constexpr int processes = 3, songs = 15;
    std::vector<pid_t> children;
    for (int child = 0; child < processes; ++child) {
        children.push_back(fork());
        if (children.back() != 0) continue;
        library.reopen();
        bool isGood = true;
        for (int song = 0; song < songs; ++song)
            isGood &= library->change("/" + std::to_string(child) + "/" + std::to_string(song),
                                      {{u"name"_s, u"x"_s}});
        _exit(isGood ? 0 : 1);
    }
    for (const pid_t child : children) {
        int status = -1;
        waitpid(child, &status, 0);
        EXPECT_EQ(status, 0);
    }
    EXPECT_EQ(library->count(library.playlist(u"Library"_s)), processes * songs);
}
