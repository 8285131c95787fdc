/*
 * Checks how playlists get a free name, how they are found and how their tracks are visited, with
 * playlist files written straight into the Music folder of a temporary library.
 */
#include "music/MusicPlaylists.h"

#include <gmock/gmock.h>

#include "TestLibrary.h"
#include "jobs/ProcessInterface.h"

using namespace lorimel;

TEST(MusicPlaylists, NamesThatAreTakenGetANumber) {
    const TestLibrary library;
    EXPECT_EQ(VQScriptingBridgeiTunesSrcLibUserPlaylistUniqueName(u"A"_s), u"A"_s);
    // Letter case, ending and subfolder make no difference to a taken name: A.m3u, a 2.pls and B/A
    // 3.m3u8 together push "a" on to "a 4".
    for (const QString& file : {u"A.m3u"_s, u"a 2.pls"_s, u"B/A 3.m3u8"_s, u"B/C/d.m3u"_s})
        library.folder.write(u"Music/"_s + file);
    // "b" and "C" are taken although no playlist file has these names, only folders do. "e" is
    // free and comes back unchanged.
    for (const auto& [wanted, answer] : {std::pair(u"a"_s, u"a 4"_s),
                                         {u"b"_s, u"b 2"_s},
                                         {u"C"_s, u"C 2"_s},
                                         {u"library"_s, u"library 2"_s},
                                         {u"e"_s, u"e"_s}})
        EXPECT_EQ(VQScriptingBridgeiTunesSrcLibUserPlaylistUniqueName(wanted), answer);

    EXPECT_EQ(VQScriptingBridgeiTunesSrcLibUserPlaylistNames(), QStringList(u"A"_s));
    EXPECT_EQ(VQScriptingBridgeiTunesSrcLibUserPlaylistFind(u"a"_s)->name, u"A"_s);
    EXPECT_FALSE(VQScriptingBridgeiTunesSrcLibUserPlaylistFind(u"A 2"_s)) << "takes no songs";
}

TEST(MusicPlaylists, OnlyFilesThatExistAreVisited) {
    const TestLibrary library;
    const std::string first = library.song(u"Music/1.mp3"_s), second = library.song(u"Music/2.mp3"_s);
    library.folder.write(u"Music/list.m3u"_s, "gone.mp3\n2.mp3\n1.mp3\n");
    library.folder.write(u"Music/lost.m3u"_s, "gone.mp3\n");
    EXPECT_TRUE(library->hasFiles(library.playlist(u"list"_s)));
    EXPECT_FALSE(library->hasFiles(library.playlist(u"lost"_s)));

    VQProcessInterfaceStd nobody;
    std::vector<std::string> visited;
    const auto visit = [&](const std::string& track) {
        visited.push_back(track);
        return true;
    };
    // The order is that of the lines in the list, 2.mp3 before 1.mp3, and gone.mp3 is passed over
    // without ending the walk.
    EXPECT_TRUE(
        VQScriptingBridgeiTunesUserPlaylistEnumFileTracks(nobody, library.playlist(u"list"_s), visit));
    EXPECT_THAT(visited, testing::ElementsAre(second, first));
}
