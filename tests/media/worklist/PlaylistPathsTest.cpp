/*
 * Turns the locations in playlists into paths of real files and back into relative ones.
 * VQPlaylistSanitize() first removes what cannot be a location, VQPlaylistResolve() then looks for
 * the files from the folder of the list, and VQPlaylistMakeRelative() goes the other way. They
 * change the playlist they are given, so the tests build a new one for most steps.
 */
#include "worklist/PlaylistPaths.h"

#include <gmock/gmock.h>

#include "agreed/Playlists.h"
#include "jobs/ProcessInterface.h"
#include "support/TempFolder.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

using testing::ElementsAre;

namespace {

VQProcessInterfaceStd nobody;

VQPlaylist playlistOf(const std::vector<std::string>& locations) {
    VQPlaylist playlist;
    for (const std::string& location : locations) playlist.entries.emplace_back().location = location;
    return playlist;
}

} // namespace

TEST(PlaylistPaths, FindsTheFilesOfTheEntries) {
    const TempFolder folder;
    const std::string base = folder.path().toStdString(), list = base + "/lists/list.m3u";
    folder.write(u"lists/a b.mp3"_s);
    folder.write(u"lists/a%20b.mp3"_s);
    folder.write(u"lists/AC\\DC.mp3"_s);
    folder.write(u"Über/c d.mp3"_s);

    // Both "a b.mp3" and "a%20b.mp3" exist, so a name is first taken as it stands, even in a file
    // address, and unescaped only if that finds nothing. "A b.mp3" differs in case and counts as
    // missing.
    VQPlaylist missing,
        playlist = playlistOf({"a b.mp3", "a%20b.mp3", "AC\\DC.mp3", "..\\Über\\c d.mp3",
                               "../%C3%9Cber/c%20d.mp3", "FILE://localhost" + base + "/lists/a%20b.mp3",
                               "file://" + base + "/%C3%9Cber/c%20d.mp3", "A b.mp3",
                               "http://example.org/a%20b.mp3", "/none.mp3"});
    EXPECT_TRUE(VQPlaylistResolve(nobody, playlist, list, &missing));
    const std::string song = base + "/Über/c d.mp3";
    EXPECT_THAT(VQPlaylistLocations(playlist),
                ElementsAre(base + "/lists/a b.mp3", base + "/lists/a%20b.mp3", base + "/lists/AC\\DC.mp3",
                            song, song, base + "/lists/a%20b.mp3", song, "http://example.org/a%20b.mp3"));
    // Missing entries leave the playlist and arrive here with their full paths.
    EXPECT_THAT(VQPlaylistLocations(missing), ElementsAre(base + "/lists/A b.mp3", "/none.mp3"));

    // The strings are split because "b" and "e" are hex digits and would become part of the escape
    // before them.
    playlist =
        playlistOf({"../\xDC"
                    "ber/c d.mp3",
                    "../\x86"
                    "ber/c d.mp3",
                    "../U\u0308ber/c d.mp3"});
    EXPECT_TRUE(VQPlaylistResolve(nobody, playlist, list))
        << "as written by Windows, an old Mac and a new one";
    EXPECT_THAT(VQPlaylistLocations(playlist), ElementsAre(song, song, song));

    // A path from the root of a drive is tried in the folder above that of the list, too. "\Music"
    // is not there, so its entry goes.
    playlist = playlistOf({"file:" + song, "\\Über\\c d.mp3", "\\Music\\c d.mp3"});
    EXPECT_TRUE(VQPlaylistResolve(nobody, playlist, list)) << "the list came with its whole drive";
    EXPECT_THAT(VQPlaylistLocations(playlist), ElementsAre(song, song));

    // A file on disk wins over an address that stands before it among the other locations, but an
    // entry whose main location is an address keeps it.
    playlist = playlistOf({"none.mp3", "http://e.org/1.mp3"});
    playlist.entries[0].otherLocations = {"http://e.org/0.mp3", "../Über/c d.mp3", "a b.mp3"};
    playlist.entries[1].otherLocations = {"none.mp3"};
    VQPlaylistSanitize(playlist, list);
    EXPECT_TRUE(VQPlaylistResolve(nobody, playlist, list));
    EXPECT_THAT(VQPlaylistLocations(playlist), ElementsAre(song, "http://e.org/1.mp3"));

    // For a list from the web, a relative name becomes an address beside it.
    playlist = playlistOf({"a.mp3"});
    EXPECT_TRUE(VQPlaylistResolve(nobody, playlist, "http://example.org/lists/list.m3u"));
    EXPECT_THAT(VQPlaylistLocations(playlist), ElementsAre("http://example.org/lists/a.mp3"));
}

TEST(PlaylistPaths, RefusesWhatIsNoLocation) {
    const TempFolder folder;
    folder.write(u"$100.mp3"_s);
    // Quotes go only when they enclose the whole name, so those around the A stay. Markup, a bare
    // variable and empty quotes make up the three refused.
    VQPlaylist refused,
        playlist = playlistOf({" \"a.mp3\" ", "\"A\" and b.mp3", "<html>", "%TEMP%", "$100.mp3", "\"\""});
    VQPlaylistSanitize(playlist, folder.path(u"list.m3u"_s).toStdString(), &refused);
    EXPECT_THAT(VQPlaylistLocations(playlist), ElementsAre("a.mp3", "\"A\" and b.mp3", "$100.mp3"));
    EXPECT_EQ(refused.entries.size(), 3);
}

TEST(PlaylistPaths, ComparesWholeFolderNames) {
    const std::vector<std::string> locations = {"/music/ab/x/1.mp3", "/music/ab//2.mp3",
                                                "/music/abc/3.mp3",  "/Music/ab/4.mp3",
                                                "/music/ab",         "http://e.org/5.mp3"};
    VQPlaylist playlist = playlistOf(locations);
    VQPlaylistMakeRelative(nobody, playlist, "/music/ab/");
    // "/music/abc" merely begins with the same letters, "/Music" differs in case, and the folder
    // itself has no name left below it, so these stay absolute.
    EXPECT_THAT(VQPlaylistLocations(playlist),
                ElementsAre("x/1.mp3", "2.mp3", "/music/abc/3.mp3", "/Music/ab/4.mp3", "/music/ab",
                            "http://e.org/5.mp3"));
    VQPlaylistMakeRelative(nobody, playlist, "/");
    EXPECT_EQ(playlist.entries.at(2).location, "music/abc/3.mp3");

    // A leading "#" would make a remark, a leading space could be trimmed, and a colon in the
    // first part could end a scheme, so "./" goes in front. In "A/1: 2.mp3" a slash comes before
    // the colon, so it needs none.
    playlist = playlistOf({"/m/#1.mp3", "/m/ 1.mp3", "/m/Live: 2.mp3", "/m/A: B/1.mp3", "/m/A/1: 2.mp3"});
    VQPlaylistMakeRelative(nobody, playlist, "/m");
    EXPECT_THAT(VQPlaylistLocations(playlist),
                ElementsAre("./#1.mp3", "./ 1.mp3", "./Live: 2.mp3", "./A: B/1.mp3", "A/1: 2.mp3"))
        << "as other programs take them for songs";

    playlist = playlistOf(locations);
    // The folder of the list decides what stays, and the locations are not rewritten: the double
    // slash is still there. Without a single match the result is false.
    EXPECT_TRUE(VQPlaylistSelectUnder(playlist, "/music/ab/list.m3u"));
    EXPECT_THAT(VQPlaylistLocations(playlist), ElementsAre("/music/ab/x/1.mp3", "/music/ab//2.mp3"));
    EXPECT_FALSE(VQPlaylistSelectUnder(playlist, "/other/list.m3u"));
}
