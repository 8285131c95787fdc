/*
 * Runs the commands that import, reload and export playlists of a music folder as a user would. A
 * test fills a library with songs and list files, starts a command, waits for its alert, chooses
 * in the menu and presses a button. Alerts and results may come later than the call, so they are
 * awaited with waitUntil and not read at once. Addresses of files are caught by a handler, which
 * lets the tests see what a command opens.
 */
#include "dialogs/MusicCommands.h"

#include <gmock/gmock.h>

#include <QComboBox>
#include <QDesktopServices>
#include <QMainWindow>
#include <QUrl>

#include "dialogs/MusicPermission.h"
#include "files/Settings.h"
#include "music/MusicPlaylists.h"
#include "music/TestLibrary.h"
#include "support/Alerts.h"
#include "support/OrdinaryPermissions.h"
#include "support/PrivateSettings.h"
#include "windows/SheetRegistry.h"

using namespace lorimel;

namespace {

using testing::ElementsAre;
using testing::SizeIs;

// Before the first job starts a thread.
const OrdinaryPermissions permissions;

// Receives file addresses in place of the desktop and keeps the last part of the path, so the
// folder arrives as "Music" and a list as "list.m3u".
class Player : public QObject {
    Q_OBJECT

  public:
    Q_INVOKABLE void play(const QUrl& url) { played = url.fileName(); }
    QString played;
};

// A page that asks, and a program that plays lists.
class MusicCommands : public testing::Test, public Alerts {
  protected:
    MusicCommands() {
        window.show();
        QDesktopServices::setUrlHandler(u"file"_s, &player, "play");
    }
    // The handler belongs to the whole application and points to a member, so it has to go before
    // player is destroyed.
    ~MusicCommands() override { QDesktopServices::unsetUrlHandler(u"file"_s); }

    // Looks for a part of the text, so a test may name just the words that tell one alert from
    // another.
    static bool waitForAlert(const QString& text) {
        return waitUntil([&] { return alertText().contains(text); });
    }
    static QComboBox* menu() { return alert()->findChild<QComboBox*>(); }
    // Separators have no text and come out as empty strings, which shows the grouping of the menu
    // as well. An alert with a menu must be open.
    QStringList menuTitles() {
        QStringList titles;
        for (int at = 0; at < menu()->count(); ++at) titles += menu()->itemText(at);
        return titles;
    }
    bool isIdle() const { return !SheetRegistry::sheetOf(&window); }

    TestLibrary library;
    PrivateSettings settings;
    QMainWindow window;
    Player player;
};

} // namespace

TEST_F(MusicCommands, ImportsThePlaylistThatIsChosen) {
    const std::string song = library.song(u"Music/a.mp3"_s), other = library.song(u"Music/b.mp3"_s);
    // The lists differ in what they lead to. "zoo" names a missing file between two that exist and
    // "Lost" only a missing one; both are offered. "Empty" and "Web" name no local file and are
    // left out of the menu.
    for (const auto& [list, text] : {std::pair(u"zoo.m3u"_s, "b.mp3\ngone.mp3\na.mp3\n"),
                                     {u"& Co.m3u"_s, "a.mp3\n"},
                                     {u"Lost.m3u"_s, "gone.mp3\n"},
                                     {u"Empty.m3u"_s, "#EXTM3U\n"},
                                     {u"Web.m3u"_s, "http://a/b.mp3\n"},
                                     {u"Old.pls"_s, "[playlist]\nFile1=a.mp3\n"}})
        library.folder.write(u"Music/"_s + list, text);
    // Only the first song is known to the library; the import has to deliver the other one too.
    library.know(song);

    std::vector<std::string> loaded;
    const auto load = [&](const std::vector<std::string>& songs) { loaded = songs; };
    VQScriptingBridgeiTunesDialogImport_Show(&window, &window, load);
    ASSERT_TRUE(waitForAlert(u"Select the Music playlist and press the Continue button to import"_s));
    EXPECT_EQ(menuTitles(), QStringList({u"Music"_s, u""_s, u"Library"_s, u""_s, u"Old"_s, u""_s, u"& Co"_s,
                                         u"Lost"_s, u"zoo"_s}));

    // Another choice works after one without files.
    menu()->setCurrentText(u"Lost"_s);
    alert()->defaultButton()->click();
    runPendingEvents();
    ASSERT_TRUE(alert());
    menu()->setCurrentText(u"zoo"_s);
    answer(u"Continue"_s);
    EXPECT_TRUE(waitUntil([&] { return !loaded.empty(); }));
    // The order is that of the list, b before a, and the path of the missing file is passed on in
    // its place.
    EXPECT_THAT(loaded, ElementsAre(other, library.path(u"Music/gone.mp3"_s), song));
    EXPECT_TRUE(waitUntil([&] { return isIdle(); }));

    VQScriptingBridgeiTunesDialogImport_Show(&window, &window, load);
    ASSERT_TRUE(waitForAlert(u"Select"_s));
    EXPECT_EQ(menu()->currentText(), u"zoo"_s) << "as the last time";
    answer(u"Cancel"_s);
    EXPECT_TRUE(isIdle());
}

TEST_F(MusicCommands, TellListsOfOneNameApart) {
    library.song(u"Music/a.mp3"_s);
    // A name that occurs once stays bare, as "Rock" does. Others get their folder: "Mix (Music)"
    // and "Mix (A)". The second list in A needs its extension to differ, "Mix.pls (A)", and the
    // deeper folder needs its parent, "Mix (B/A)", because "A" is taken.
    for (const QString& list :
         {u"Mix.m3u"_s, u"A/Mix.m3u"_s, u"A/Mix.pls"_s, u"B/A/Mix.m3u"_s, u"Rock.m3u"_s})
        library.folder.write(u"Music/"_s + list, library.path(u"Music/a.mp3\n"_s).c_str());
    VQScriptingBridgeiTunesDialogImport_Show(&window, &window, {});
    ASSERT_TRUE(waitForAlert(u"Select"_s));
    QStringList titles = menuTitles();
    titles.removeAll(QString());
    EXPECT_THAT(titles, testing::UnorderedElementsAre(u"Mix (A)"_s, u"Mix.pls (A)"_s, u"Mix (B/A)"_s,
                                                      u"Mix (Music)"_s, u"Rock"_s));
    answer(u"Cancel"_s);
}

TEST_F(MusicCommands, AskInABoxThatFitsTheScreen) {
    // Two hundred wide letters without a space, which would stretch a menu that takes its width
    // from its longest title.
    library.folder.write(u"Music/"_s + QString(200, u'w') + u".m3u"_s, "a.mp3\n");
    VQScriptingBridgeiTunesDialogImport_Show(&window, &window, {});
    ASSERT_TRUE(waitForAlert(u"Select"_s));
    constexpr int wide = 800;
    EXPECT_LT(alert()->width(), wide);
    answer(u"Cancel"_s);
}

TEST_F(MusicCommands, TellOnceThatThereAreNoPlaylistsAndOpenTheFolderForThem) {
    VQScriptingBridgeiTunesDialogImport_Show(&window, &window, {});
    ASSERT_TRUE(
        waitForAlert(u"Could not find playlists with local files.\nThey belong in your folder “Music”."_s));
    answer(u"Open Music..."_s);
    EXPECT_EQ(player.played, u"Music"_s);
    // The folder has to exist once it has been opened, or the user could put nothing into it.
    EXPECT_TRUE(QFileInfo(library.folder.path(u"Music"_s)).isDir());
    EXPECT_FALSE(alert());
}

TEST_F(MusicCommands, ReloadsTheTracksOfAPlaylist) {
    const std::string song = library.song(u"Music/a.wav"_s, {{u"title"_s, u"New"_s}, {u"album"_s, u"A"_s}});
    library.folder.write(u"Music/list.m3u"_s, "a.wav\n");
    // The file has a new title but no rating. Both rounds therefore take the name from the file,
    // while the rating of 60 outlasts the first round and falls to 0 in the second, which
    // overrides.
    library.know(song, {{u"name"_s, u"Old"_s}, {u"rating"_s, 60}});

    // The order matters: overriding first would wipe out the rating that the other round expects
    // to find.
    for (const bool overrides : {false, true}) {
        VQScriptingBridgeiTunesDialogReload_Show(&window);
        ASSERT_TRUE(waitForAlert(u"to reload its tracks:"_s));
        menu()->setCurrentText(u"list"_s);
        auto* box = alert()->findChild<QCheckBox*>();
        EXPECT_FALSE(box->isChecked());
        box->setChecked(overrides);
        answer(u"Continue"_s);
        ASSERT_TRUE(waitForAlert(u"1 track has been successfully reloaded in playlist \"list\"."_s));
        EXPECT_EQ(library.known(song)[u"name"_s], u"New"_s);
        EXPECT_EQ(library.known(song)[u"rating"_s].toInt(), overrides ? 0 : 60);
        answer(u"Show in Music..."_s);
        EXPECT_TRUE(waitUntil([&] { return player.played == u"list.m3u"_s; }));
    }
}

TEST_F(MusicCommands, TellsWhenAReloadIsLost) {
    const std::string song = library.song(u"Music/a.wav"_s);
    library.folder.write(u"Music/list.m3u"_s, "a.wav\n");
    VQScriptingBridgeiTunesDialogReload_Show(&window);
    ASSERT_TRUE(waitForAlert(u"to reload its tracks:"_s));
    // A path below a regular file, where no database can be created.
    const std::string nowhere = song + "/music.sqlite";
    // Exchanged while the alert is open: the playlists have been read by then, and just the
    // writing that follows Continue meets the unusable library.
    MusicLibrary::replaceShared(std::make_unique<MusicLibrary>(library.path(u"Music"_s), nowhere));
    answer(u"Continue"_s);
    EXPECT_TRUE(waitForAlert(u"Could not write into the music library."_s)) << alertText().toStdString();
}

TEST_F(MusicCommands, ExportsToThePlaylistThatIsNamed) {
    library.folder.write(u"Music/Mine.m3u8"_s);
    const std::vector<std::string> songs{library.song(u"a.mp3"_s)};
    std::optional<MusicExport> result;
    const auto done = [&](const MusicExport& sent) { result = sent; };
    promptForMusicExport(&window, u"Which?"_s, read(songs), &window, done);
    ASSERT_TRUE(waitForAlert(u"Which?"_s));
    EXPECT_EQ(menuTitles(), QStringList(u"Mine"_s));
    EXPECT_FALSE(menu()->completer()) << "of \"Min\" would become \"Mine\"";
    // Typed with spaces around it and then cancelled. The next alert still offers the name,
    // without the spaces.
    menu()->setCurrentText(u" Road Trip "_s);
    answer(u"Cancel"_s);
    EXPECT_FALSE(result);

    promptForMusicExport(&window, u"Which?"_s, read(songs), &window, done);
    ASSERT_TRUE(waitForAlert(u"Which?"_s));
    EXPECT_EQ(menu()->currentText(), u"Road Trip"_s);
    answer(u"Continue"_s);
    ASSERT_TRUE(waitUntil([&] { return result.has_value(); }));
    EXPECT_THAT(result->joined, SizeIs(1));
    // No list of this name was there before, so the export has made it and put the song into it.
    EXPECT_EQ(library->files(library.playlist(u"Road Trip"_s)), songs);
}

TEST_F(MusicCommands, GoOnOnlyWithPermission) {
    const QString folder = library.folder.path(u"Music"_s);
    QDir().mkpath(folder);
    // The first round may write and must get its permission without an alert; the second may not.
    for (const auto permission : {QFile::WriteOwner, QFile::Permission()}) {
        // Reading and entering stay allowed, so the missing right to write is the one difference
        // between the rounds.
        QFile::setPermissions(folder, QFile::ReadOwner | QFile::ExeOwner | permission);
        std::optional<bool> granted;
        VQScriptingBridgeiTunesPermissionMessage(&window, u"Import"_s, &window, [&](bool isGranted) {
            // Still empty here, or the callback has been called twice.
            EXPECT_FALSE(granted);
            granted = isGranted;
        });
        if (!permission) {
            ASSERT_TRUE(waitForAlert(u"You are not permitted to change the folder “%1”."_s.arg(folder)));
            // The refusal is not reported while its alert is still open.
            EXPECT_FALSE(granted);
            answer(u"Open Folder..."_s);
            EXPECT_EQ(player.played, u"Music"_s);
        }
        ASSERT_TRUE(waitUntil([&] { return granted.has_value(); }));
        EXPECT_EQ(*granted, bool(permission));
        EXPECT_TRUE(waitUntil([&] { return isIdle(); }));
    }
    // Without the right to write, the contents of the folder could not be removed after the test.
    QFile::setPermissions(folder, QFile::ReadOwner | QFile::ExeOwner | QFile::WriteOwner);
}

#include "MusicCommandsTest.moc"
