/*
 * Matches song files with tracks of the library and checks both the pairs and what is left over.
 * The join tries the path first, then size and content, then the names in the tags, and a track
 * that has found its song is not given to another. Further tests look at the parts on their own:
 * the choice among candidates by file name, the digest made of the tags, and the comparison of
 * number and length that can overrule equal names.
 */
#include "music/JoinFiles.h"

#include <gmock/gmock.h>

#include <filesystem>

#include "TestLibrary.h"
#include "jobs/ProcessInterface.h"

using namespace lorimel;

namespace {

using Joined = VQScriptingBridgeiTunesJoinedTrack;
using testing::ElementsAre;
using testing::IsEmpty;

VQProcessInterfaceStd nobody;

// Puts the names into the folder of the library, because the choice can depend on the files
// themselves, and returns the bare file name. Candidates of one call therefore need different file
// names to be told apart. No choice gives an empty text.
std::string choose(const TestLibrary& library, const QString& file, const QStringList& candidates) {
    std::vector<std::string> paths;
    for (const QString& candidate : candidates) paths.push_back(library.path(candidate));
    return QFileInfo(
               QString::fromStdString(VQScriptingBridgeiTunesChooseTrackByName(library.path(file), paths)))
        .fileName()
        .toStdString();
}

} // namespace

TEST(JoinFiles, JoinsByPathThenByContentThenByNames) {
    const TestLibrary library;
    const QVariantMap names{{u"title"_s, u"Song"_s}, {u"artist"_s, u"Band"_s}};
    // Same title and artist with a comment of another length: the files differ in size and
    // content, and just their names can join them.
    const auto withComment = [&](const QString& comment) {
        QVariantMap tags = names;
        tags.insert(u"comment"_s, comment);
        return tags;
    };
    const std::string same = library.song(u"same.mp3"_s, {{u"title"_s, u"x"_s}});
    const std::string copy = library.song(u"new/copy.wav"_s), copied = library.song(u"old/copy.wav"_s);
    const std::string edited = library.song(u"new/song.mp3"_s, withComment(u"longer than before"_s)),
                      known = library.song(u"old/song.mp3"_s, withComment(u"short"_s));
    const std::string twin = library.song(u"new/twin.mp3"_s, withComment(u"the other one"_s)),
                      untagged = library.song(u"new/untagged.m4a"_s),
                      other = library.song(u"old/other.m4a"_s);
    // Two songs without tags have the same content, as copy and copied show. One more byte keeps
    // untagged from being joined to this track by its size and digest.
    library.folder.write(u"old/other.m4a"_s, library.folder.read(u"old/other.m4a"_s) + "1");

    const std::string sameOnDetour = library.path(u"old/../same.mp3"_s);
    // The outcome must be the same whether the library has already been told the tags of the known
    // track or they have to come from its file.
    for (const bool isInLibrary : {false, true}) {
        if (isInLibrary) library.know(known);
        const auto result = VQScriptingBridgeiTunesJoinFilesToTracks(
            nobody, {other, known, copied, same, "/gone.mp3", same},
            read({sameOnDetour, twin, copy, edited, untagged, "/none.mp3", untagged}));
        ASSERT_TRUE(result);
        const auto joined = [&](const std::string& file) {
            // A song that was not joined gives an empty pair, so the comparison fails with a
            // message instead of reading past the end.
            const auto found = result->joined.find(file);
            return found == result->joined.end()
                       ? std::pair<std::string, int>()
                       : std::pair<std::string, int>(found->second.track, found->second.kind);
        };
        EXPECT_EQ(joined(sameOnDetour), std::pair(same, int(Joined::JoinByURL)));
        EXPECT_EQ(joined(copy), std::pair(copied, int(Joined::JoinBySizeDigest)));
        // Two songs could be the last track. It is joined once, and the other song stays to be added.
        EXPECT_EQ(joined(twin), std::pair(known, int(Joined::JoinByContentDigestProc)));
        // Left over in the order given, doubles included. Twin and edited have the same names, but
        // twin comes first in the list and takes the track.
        EXPECT_THAT(result->notFound, ElementsAre(edited, untagged, "/none.mp3", untagged));
    }

    // A stop gives no result at all, which differs from a result in which nothing was joined.
    class Stopped : public VQProcessInterfaceStd {
        bool isStopRequested() override { return true; }
    } stopped;
    EXPECT_FALSE(VQScriptingBridgeiTunesJoinFilesToTracks(stopped, {same}, read({same})));
}

TEST(JoinFiles, FilesOfOneSizeNeedNotBeTheSameSong) {
    const TestLibrary library;
    const std::string song = library.song(u"new/a.mp3"_s, {{u"title"_s, u"One"_s}}),
                      other = library.song(u"old/a.mp3"_s, {{u"title"_s, u"Two"_s}});
    // "One" and "Two" are equally long, so size cannot tell these files apart and the content has
    // to. The test would prove nothing if the sizes differed.
    ASSERT_EQ(std::filesystem::file_size(song), std::filesystem::file_size(other));
    EXPECT_THAT(VQScriptingBridgeiTunesJoinFilesToTracks(nobody, {other}, read({song}))->joined, IsEmpty());
}

TEST(JoinFiles, SongsWithTheSameNamesAreTwoWhenTheirNumbersDiffer) {
    const TestLibrary library;
    const std::string song = library.song(u"new/a.mp3"_s, {{u"title"_s, u"Intro"_s}, {u"trackNumber"_s, 1}}),
                      other = library.song(u"old/a.mp3"_s, {{u"title"_s, u"Intro"_s}, {u"trackNumber"_s, 9}});
    EXPECT_THAT(VQScriptingBridgeiTunesJoinFilesToTracks(nobody, {other}, read({song}))->joined, IsEmpty());
}

TEST(JoinFiles, ChoosesTheMostSimilarName) {
    const TestLibrary library;
    EXPECT_EQ(choose(library, u"Song.mp3"_s, {}), "");
    EXPECT_EQ(choose(library, u"Song.mp3"_s, {u"x.mp3"_s}), "x.mp3");
    // In these cases the expected name stands last, so simply taking the first candidate would
    // fail. Case counts less than added words, and a missing track number less than a different
    // one.
    EXPECT_EQ(choose(library, u"Song.mp3"_s, {u"Song (Live).mp3"_s, u"song.mp3"_s}), "song.mp3");
    EXPECT_EQ(choose(library, u"01 Intro.mp3"_s, {u"02 Intro.m4a"_s, u"Intro.m4a"_s}), "Intro.m4a");
    EXPECT_EQ(choose(library, u"Intro.mp3"_s, {u"Outro.mp3"_s, u"7 Intro 7.mp3"_s}), "7 Intro 7.mp3");
    EXPECT_EQ(choose(library, u"Song.mp3"_s, {u"A Song.mp3"_s, u" Song .mp3"_s}), " Song .mp3");

    library.folder.write(u"a/Song.mp3"_s, "12345");
    library.folder.write(u"b/Song.wav"_s, "1");
    library.folder.write(u"b/Song.m4a"_s, "1234");
    // The names are equal but for the ending, and neither ending is that of the song. Of 1 and 4
    // bytes, 4 is nearer to the song's 5.
    EXPECT_EQ(choose(library, u"a/Song.mp3"_s, {u"b/Song.wav"_s, u"b/Song.m4a"_s}), "Song.m4a");
}

TEST(JoinFiles, TellsSongsApartByTheirNames) {
    const auto digest = [](const TagDictionary& tags) {
        return VQScriptingBridgeiTunesTagContentDigest("/none.mp3", tags);
    };
    EXPECT_THAT(digest({{"album", "x"}}), IsEmpty());
    // Short digests stay plain text, 19 characters here, with the title in capitals and the file's
    // ending included. With all three names the same form would take 34 characters, and the digest
    // has 32 instead.
    EXPECT_EQ(digest({{"title", "a"}}), "2\t\n.mp3\t\nA\t\n\t\n\t\nC\t\n");
    const std::string full = digest({{"title", "Title"}, {"album", "Album"}, {"artist", "Artist"}});
    EXPECT_EQ(full.size(), 32);
    // Case does not matter, and the album artist serves where no artist is given.
    EXPECT_EQ(full, digest({{"title", "TITLE"}, {"album", "album"}, {"albumArtist", "Artist"}}));
    EXPECT_NE(full,
              digest({{"title", "Title"}, {"album", "Album"}, {"artist", "Artist"}, {"isCompilation", "Y"}}));
}

TEST(JoinFiles, NamesAloneProveNothing) {
    // A number or length that is left out does not speak against a match. Lengths may differ by up
    // to 3'000, so 63'000 still fits 60'000 and 63'001 does not.
    const SongTraits song{.names = "Intro", .disc = 1, .place = 3, .length = 60'000};
    for (const auto& [other, couldBe] : {std::pair(song, true),
                                         {{"Intro"}, true},
                                         {{"Intro", 1, 3, 63'000}, true},
                                         {{"Intro", 1, 3, 63'001}, false},
                                         {{"Intro", 2, 3, 60'000}, false},
                                         {{"Intro", 1, 4, 60'000}, false},
                                         {{"Outro", 1, 3, 60'000}, false}})
        EXPECT_EQ(song.couldBe(other), couldBe) << other.names << other.disc << other.place << other.length;
    EXPECT_FALSE(SongTraits().couldBe({})) << "without a title";
}
