#include "music/MusicTagSource.h"

#include <gmock/gmock.h>

#include "TestLibrary.h"
#include "jobs/ProcessInterface.h"
#include "loadtags/ImportSources.h"
#include "music/SongTags.h"

using namespace lorimel;

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

VQProcessInterfaceStd nobody;

} // namespace

TEST(MusicTagSource, GroupsTheTracksThatCouldBeTheSong) {
    const TestLibrary library;
    const auto add = [&](const std::string& path, const QString& title, const QString& album,
                         const QString& artist) {
        library->change(path, {{u"name"_s, title}, {u"album"_s, album}, {u"artist"_s, artist}});
    };
    add("/1", u"Intro"_s, u"One"_s, u"Band"_s);
    add("/2", u"intro "_s, u"Two"_s, u"Band"_s);
    add("/3", u"Other"_s, u"Two"_s, u"Band"_s);
    add("/4", u"Intro (Live)"_s, u"Three"_s, u"Somebody"_s);

    struct Case {
        TagDictionary values;
        std::vector<std::string> main, artistTitle, artistAlbum;
    };
    const Case cases[] = {
        {{{"title", " INTRO"}, {"album", "two"}, {"artist", "band"}}, {"/2"}, {"/1", "/2"}, {"/2", "/3"}},
        {{{"title", "Other"}, {"album", "One"}, {"artist", "Nobody"}}, {"/3"}, {}, {"/1"}},
        {{{"title", "Intro"}}, {"/1", "/2"}, {}, {}},
        {{{"title", "Intro"}, {"artist", " "}}, {}, {}, {}},
        {{{"title", "Intro"}, {"album", "Three"}, {"artist", "Band"}}, {}, {"/1", "/2"}, {}},
        {{{"album", "Two"}, {"artist", "Band"}}, {}, {}, {"/2", "/3"}},
        {{}, {}, {}, {}},
    };
    for (const Case& each : cases) {
        const ImportGroups groups = VQTagLibImportGroupResults(each.values);
        EXPECT_EQ(groups.main, each.main);
        EXPECT_EQ(groups.artistTitle, each.artistTitle);
        EXPECT_EQ(groups.artistAlbum, each.artistAlbum);
    }
}

TEST(MusicTagSource, AnswersTheLoadingOfTags) {
    const TestLibrary library;
    const std::string song = library.song(u"Music/a.mp3"_s);
    library.folder.write(u"Music/list.m3u"_s, "a.mp3\n");
    registerMusicTags();
    const MusicLibrarySource& source = registeredMusicLibrarySource();
    EXPECT_THAT(source.tagsOfFile(nobody, song, nullptr), ElementsAre(std::pair(TagName("media"), "Music")));

    library->change(song,
                    {{u"genre"_s, u"Rock"_s}, {u"rating"_s, 80}, {u"name"_s, u"A"_s}, {u"artist"_s, u"B"_s}});
    TagDictionary tags = source.tagsOfFile(nobody, song, nullptr);
    EXPECT_EQ(tags["rating"], "4");
    EXPECT_EQ(tags["genre"], "Rock");

    // The best rating of the song counts, the first value of everything else.
    library->change("/live", {{u"name"_s, u"a"_s},
                              {u"artist"_s, u"b"_s},
                              {u"rating"_s, 100},
                              {u"year"_s, 1999},
                              {u"genre"_s, u"Pop"_s}});
    QImage small(32, 100, QImage::Format_RGB32), good(64, 8000, QImage::Format_RGB32);
    small.fill(Qt::red);
    good.fill(Qt::red);
    library->setCover(song, Picture(small).packed().file());
    library->setCover("/live", Picture(good).packed().file());
    Picture picture;
    tags = source.tagsOfSimilarTrack(nobody, {{"title", "A"}, {"artist", "B"}}, &picture);
    EXPECT_EQ(tags["rating"], "5");
    EXPECT_EQ(tags["genre"], "Rock");
    EXPECT_EQ(tags["year"], "1999");
    EXPECT_EQ(picture.size(), good.size());
    EXPECT_THAT(source.tagsOfSimilarTrack(nobody, {{"title", "none"}}, nullptr), IsEmpty());
}

TEST(MusicTagSource, KnowsWhatWasCorrectedInTheFile) {
    const TestLibrary library;
    const std::string path = library.song(u"Music/a.mp3"_s, {{u"title"_s, u"Old"_s}, {u"genre"_s, u"Pop"_s}});
    library.folder.write(u"Music/list.m3u"_s, "a.mp3\n");
    ASSERT_TRUE(library->update(nobody));
    library->change(path, {{u"genre"_s, u"Rock"_s}, {u"rating"_s, 80}});
    TagDictionary tags = VQTagLibImportTunesTagsForFile(path);
    EXPECT_EQ(tags["title"] + tags["genre"], "OldRock");

    Song song = Song::read(path);
    song.set("title", u"Right"_s);
    ASSERT_TRUE(song.save());
    tags = VQTagLibImportTunesTagsForFile(path);
    EXPECT_EQ(tags["title"] + tags["rating"], "Right4");
}

TEST(MusicTagSource, KnowsNothingOfASongThatHasTakenTheNameOfAnother) {
    const TestLibrary library;
    const std::string song = library.song(u"Track 01.mp3"_s, {{u"title"_s, u"New"_s}});
    const auto known = [&](int number, int length) {
        library->change(song, {{u"name"_s, u"Old"_s}, {u"fileNumber"_s, number}, {u"duration"_s, length}});
        return !VQTagLibImportTunesTagsForFile(song).empty();
    };
    const int length = int(SongTags::read(song, SongTags::WithLength)->length);
    EXPECT_TRUE(known(1, length)) << "it was saved anew";
    EXPECT_FALSE(known(1, length + 60'000));
}
