/*
 * Checks how a work list gathers files from folders, playlists, shortcuts, cue sheets and web
 * addresses. Each test builds a small tree in a temporary folder, passes paths to AddItems and
 * compares the listed items, in order, as short texts. Items that cannot be opened stay in the
 * list as done and carry a result number, which the texts show behind the path. Cue sheets are
 * different: AddItems lists just the sheet, and ProcessItems then brings in what it describes.
 */
#include "worklist/WorkList.h"

#include <gmock/gmock.h>
#include <sys/stat.h>

#include <QFileInfo>
#include <QThread>
#include <filesystem>

#include "support/FakeClock.h"
#include "support/OrdinaryPermissions.h"
#include "support/TempFolder.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

using testing::ElementsAre;

namespace {

class WorkListTest : public testing::Test {
  protected:
    std::string write(const QString& name, const QByteArray& content = {}) {
        return folder.write(name, content).toStdString();
    }
    std::string path(const QString& name) const { return folder.path(name).toStdString(); }

    // The path of each item below the test's folder, with the reason when it is no file to open.
    std::vector<std::string> items(VQCList& from) const {
        std::vector<std::string> texts;
        from.EnumerateItemsNotProcessed([&](const VQCListItem& item) {
            const std::string base = folder.path().toStdString() + '/';
            texts.push_back(item.path.starts_with(base) ? item.path.substr(base.size()) : item.path);
            // An item that is done already shows its result, so "list.m3u 10068" is a playlist
            // that was listed but not followed.
            if (item.isDone()) texts.back() += ' ' + std::to_string(item.result);
            return true;
        });
        return texts;
    }
    std::vector<std::string> items() { return items(list); }

    TempFolder folder;
    VQCList list;
};

// Continues a line that begins with FILE and a name. The line break at its end lets a further FILE
// entry follow directly.
const QByteArray cueTrack = " WAVE\nTRACK 1 AUDIO\nINDEX 01 00:00:00\n";

} // namespace

TEST_F(WorkListTest, LooksThroughFoldersInOrder) {
    for (const QString& name :
         {u"music/10.mp3"_s, u"music/9.mp3"_s, u"music/1.mp3"_s, u"music/.hidden.mp3"_s,
          u"music/sub/cover.jpg"_s, u"music/sub/a 2.flac"_s, u"music/sub/1.flac"_s, u"music/sub/a 10.flac"_s,
          u"music/list.m3u"_s, u"music/.git/x.mp3"_s, u"music/.lorimel-12345678901"_s})
        write(name);
    // This link leads back up to the test's folder, so a scan that followed it would go in
    // circles.
    QFile::link(folder.path(), folder.path(u"music/sub/parent"_s));
    QFile::link(folder.path(u"music/1.mp3"_s), folder.path(u"music/2.mp3"_s));
    // Subfolders come before the files beside them. Names that start with a number sort by its
    // value, 9 before 10, while "a 10" comes before "a 2". The hidden entries, the picture and the
    // link 2.mp3 to a song already listed are left out.
    const std::vector<std::string> expected = {
        "music/sub/1.flac", "music/sub/a 10.flac", "music/sub/a 2.flac",  "music/1.mp3",
        "music/9.mp3",      "music/10.mp3",        "music/list.m3u 10068"};

    // The second and third entries name what the first has already brought, once as a file and
    // once as an address with a slash at its end, so the count stays at 7.
    EXPECT_EQ(list.AddItems({path(u"music"_s), path(u"music/9.mp3"_s), "file://" + path(u"music/"_s)}), 7);
    EXPECT_EQ(items(), expected);
    EXPECT_EQ(list.AddItems({path(u"music"_s)}), 0);
    EXPECT_EQ(list.GetFolder(), path(u"music"_s));

    // Another computer may be at work on it, but not for days.
    EXPECT_TRUE(QFile::exists(folder.path(u"music/.lorimel-12345678901"_s)));
    const FakeClock clock(QDateTime::currentDateTime().addDays(2));
    VQCList().AddItems({path(u"music"_s)});
    EXPECT_FALSE(QFile::exists(folder.path(u"music/.lorimel-12345678901"_s)));

    VQCList linked;
    QFile::link(folder.path(u"music"_s), folder.path(u"my music"_s));
    // The paths come out below music and not below the link's own name, so the same expectation
    // holds.
    linked.AddItems({path(u"my music"_s)});
    EXPECT_EQ(items(linked), expected);
}

TEST_F(WorkListTest, StopsAtOnceAndForGood) {
    for (int i = 0; i < 50; ++i) write(u"%1.mp3"_s.arg(i));
    int added = 0, stops = 0;
    list.SetCallback([&](const WorkListEvent& event) {
        added += event.code == WorkListEvent::ItemAdded;
        stops += event.code == WorkListEvent::Stopped;
        return true;
    });
    list.SetStopCallback([&] { return added == 5; });
    EXPECT_EQ(list.AddItems({folder.path().toStdString()}), 5);
    // From here on the callback answers false again, which shows that a stop once requested stays
    // in force.
    added = 6;
    EXPECT_TRUE(list.IsStopRequested());
    EXPECT_EQ(list.AddItems({folder.path().toStdString()}), 0);
    EXPECT_EQ(stops, 1);
}

TEST_F(WorkListTest, TellsWhatItDoes) {
    FakeClock clock;
    write(u"music/a/1.mp3"_s);
    write(u"music/b/2.mp3"_s);
    std::vector<std::string> events;
    list.SetCallback([&](const WorkListEvent& event) {
        if (event.code == WorkListEvent::Status) events.emplace_back(event.text);
        if (event.code == WorkListEvent::Progress) events.push_back(std::to_string(int(event.number * 100)));
        // Moves the clock on with each song. The folder music/a is reached before that and gets no
        // status of its own, while music/b, reached afterwards, does.
        if (event.code == WorkListEvent::ItemAdded) clock.pass(100);
        return event.code != WorkListEvent::AcceptFile || !event.text.ends_with("2.mp3");
    });
    EXPECT_EQ(list.AddItems({path(u"music"_s)}), 1) << "the callback refused one";
    // The refused song still counts as progress: one folder of two gives 50, both give 100.
    EXPECT_THAT(events, ElementsAre("Scanning music", "50", "Scanning music/b", "100", "default"));
}

TEST_F(WorkListTest, FollowsPlaylists) {
    write(u"b.mp3"_s);
    write(u"a.mp3"_s);
    write(u"notes.xyz"_s);
    write(u"more/1.mp3"_s);
    write(u"inner.m3u"_s, "more\na.mp3\n");
    const std::string outer = write(u"outer.m3u"_s,
                                    "#EXTM3U\n#EXTINF:1,./ My   song\nb.mp3\nb.mp3\nnotes.xyz\ninner.m3u\n"
                                    "missing.mp3\n<b>\nhttp://example.org/x.mp3\n");
    list.AddItems({outer});
    // Entries that cannot be found come first, the later one ahead, and a playlist follows the
    // items it brought. The second b.mp3 is dropped, the folder "more" is replaced by its song,
    // and notes.xyz is taken because the playlist names it.
    EXPECT_THAT(items(), ElementsAre("<b> 10073", "missing.mp3 10072", "b.mp3", "notes.xyz", "more/1.mp3",
                                     "a.mp3", "inner.m3u", "http://example.org/x.mp3 10090", "outer.m3u"));
    list.EnumerateItemsNotProcessed([](const VQCListItem& item) {
        EXPECT_EQ(item.hasFlag(VQCListItem_Playlist), item.path.ends_with(".m3u")) << item.path;
        // Only the outer list was passed in directly, so inner.m3u carries both the playlist flag
        // and the one for items from a playlist.
        EXPECT_EQ(item.hasFlag(VQCListItem_FromPlaylist), !item.path.ends_with("outer.m3u")) << item.path;
        EXPECT_EQ(item.hasFlag(VQCListItem_Remote), item.path.starts_with("http")) << item.path;
        return true;
    });
    EXPECT_FALSE(list.ProcessItems());
}

TEST_F(WorkListTest, TellsWhyAPlaylistGaveNothing) {
    const std::string song = write(u"a.mp3"_s);
    write(u"sub/same.m3u"_s, "../a.mp3");
    list.AddItems({song, write(u"same.m3u"_s, "a.mp3"), write(u"empty.m3u"_s),
                   write(u"none.m3u"_s, "missing.mp3"), path(u"sub"_s), write(u"broken.url"_s)});
    // A playlist named directly gets 10071 when its songs are listed already and 10059 when it
    // yields no song at all. The one found through its folder gets 10070 although it leads to the
    // same a.mp3.
    EXPECT_THAT(items(), ElementsAre("a.mp3", "same.m3u 10071", "empty.m3u 10059", "missing.mp3 10072",
                                     "none.m3u 10059", "sub/same.m3u 10070", "broken.url 10067"));
}

TEST_F(WorkListTest, FollowsShortcutsInCircles) {
    const QByteArray base = "[InternetShortcut]\nURL=file://" + folder.path().toUtf8();
    write(u"song.mp3"_s);
    const std::string first = write(u"a.url"_s, base + "/b.url");
    write(u"b.url"_s, base + "/a.url");
    list.AddItems({first, write(u"c.url"_s, base + "/song.mp3")});
    // The shortcut b.url leads back to a.url, which is known already, so it ends with 10071 and
    // leaves a.url with nothing. The shortcut c.url gives way to its song.
    EXPECT_THAT(items(), ElementsAre("b.url 10071", "a.url 10059", "song.mp3"));
}

TEST_F(WorkListTest, FollowsShortcutsWithoutPlaylists) {
    write(u"music/.hidden/song.mp3"_s);
    write(u"music/a.url"_s, "[InternetShortcut]\nURL=.hidden/song.mp3");
    write(u"music/b.m3u"_s, "missing.mp3");
    VQCListItemOptions options;
    // Only shortcuts are switched on, so the playlist in the folder is not read and its missing
    // song is not reported. The shortcut's relative address counts from its own folder and may
    // lead into a hidden one.
    options.loadShortcutFiles = true;
    list.SetSourceOptions(options);
    list.AddItems({path(u"music"_s)});
    EXPECT_THAT(items(), ElementsAre("music/.hidden/song.mp3", "music/b.m3u 10068"));
}

TEST_F(WorkListTest, FollowsLongChainsWithLittleStack) {
    constexpr int length = 2000;
    for (int i = 0; i < length; ++i) write(u"%1.m3u"_s.arg(i), QByteArray::number(i + 1) + ".m3u");
    write(u"%1.m3u"_s.arg(length), "song.mp3");
    write(u"song.mp3"_s);
    int added = 0;
    const std::unique_ptr<QThread> thread(
        QThread::create([&] { added = list.AddItems({path(u"0.m3u"_s)}); }));
    // With 2001 nested playlists this leaves about 300 bytes of stack for each, too little for a
    // method that calls itself once per playlist.
    thread->setStackSize(600'000);
    thread->start();
    thread->wait();
    // The playlists 0 to 2000 and the song make 2002. The count is read after wait, so it needs no
    // lock.
    EXPECT_EQ(added, length + 2);
}

TEST_F(WorkListTest, ReplacesCueSheetsByWhatTheyDescribe) {
    write(u"disc.flac"_s);
    write(u"other.flac"_s);
    const std::string sheet =
        write(u"album.cue"_s, "FILE \"..\\Audio\\disc.wav\"" + cueTrack + "FILE next.cue" + cueTrack);
    write(u"next.cue"_s, "FILE other.flac" + cueTrack);
    list.AddItems({sheet});
    EXPECT_THAT(items(), ElementsAre("album.cue"));
    EXPECT_FALSE(list.ProcessItems());
    EXPECT_THAT(items(), ElementsAre("album.cue", "disc.flac", "next.cue", "other.flac"));

    VQCList whole; // the songs are there already
    whole.AddItems({folder.path().toStdString()});
    whole.ProcessItems();
    EXPECT_THAT(items(whole), ElementsAre("album.cue", "disc.flac", "next.cue", "other.flac"));
    whole.EnumerateItemsNotProcessed([&](const VQCListItem& item) {
        // Items other than disc.flac are compared with themselves, so only that song's sheet is
        // really checked.
        EXPECT_EQ(item.cueSheet, item.path.ends_with("disc.flac") ? sheet : item.cueSheet);
        return true;
    });
}

TEST_F(WorkListTest, CueSheetsOfAnAlbumBringNothingFromOutside) {
    write(u"private/song.flac"_s);
    write(u"private/next.flac"_s);
    write(u"album/a.cue"_s, "FILE ../private/song.flac" + cueTrack);
    write(u"album/b.cue"_s, "FILE way/next.flac" + cueTrack);
    // The target of the link counts from the folder that holds the link. One sheet leaves the
    // album through "..", the other through this link, and neither may bring a song.
    std::filesystem::create_symlink("../private", path(u"album/way"_s));
    list.AddItems({path(u"album"_s)});
    list.ProcessItems();
    EXPECT_THAT(items(), testing::Each(testing::Not(testing::HasSubstr("flac"))));
}

TEST_F(WorkListTest, AListInAFolderBringsSongsFromFoldersThatAreLinkedThere) {
    write(u"disk/song.flac"_s);
    write(u"disk/other.flac"_s);
    write(u"music/list.m3u"_s, "way/song.flac\n../disk/other.flac\n");
    std::filesystem::create_symlink("../disk", path(u"music/way"_s));
    list.SetSourceOptions({.loadPlaylists = true});
    list.AddItems({path(u"music"_s)});
    // The song reached through the link keeps the path the playlist gave it. The other song is
    // missing altogether, so the scan did not enter the linked folder by itself, and the entry
    // with ".." brought nothing.
    EXPECT_THAT(items(), ElementsAre("music/way/song.flac", "music/list.m3u"));
}

TEST_F(WorkListTest, TriesUnreadableFilesOfCueSheetsAgain) {
    const QString song = folder.write(u"song.flac"_s);
    const OrdinaryPermissions permissions;
    QFile::setPermissions(song, {});
    list.AddItems({write(u"song.cue"_s, "FILE song.flac" + cueTrack)});
    // True means that something is left to try again. Once the song can be read, the next call
    // answers false and the song is in the list.
    EXPECT_TRUE(list.ProcessItems());
    QFile::setPermissions(song, QFile::ReadOwner);
    EXPECT_FALSE(list.ProcessItems());
    EXPECT_THAT(items(), ElementsAre("song.cue", "song.flac"));
}

TEST_F(WorkListTest, ListsAddressesWithoutFetchingThem) {
    const std::string address = "http://example.org/song.mp3";
    EXPECT_EQ(list.AddItems({address}, WorkListAdd_SkipURLs), 0);
    // The skipped address left no trace in the list, or it would count as a duplicate here and
    // give 0.
    EXPECT_EQ(list.AddItems({address}), 1);
    EXPECT_THAT(items(), ElementsAre(address + " 10090"));
}
