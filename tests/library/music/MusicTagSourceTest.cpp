/*
 * Checks what the music library offers when tags are loaded for a song. The first test fills an
 * empty library with four tracks and compares the groups of candidates found for given tags. The
 * second goes through the registered source, once by the path of a file and once by title and
 * artist, where the values of several tracks are merged.
 */
#include "music/MusicTagSource.h"

#include <gmock/gmock.h>

#include "TestLibrary.h"
#include "jobs/ProcessInterface.h"
#include "loadtags/ImportSources.h"

using namespace lorimel;

namespace {

using testing::IsEmpty;

VQProcessInterfaceStd nobody;

} // namespace

TEST(MusicTagSource, GroupsTheTracksThatCouldBeTheSong) {
    const TestLibrary library;
    const auto add = [&](const std::string& path, const QString& title, const QString& album,
                         const QString& artist) {
        library.know(path, {{u"name"_s, title}, {u"album"_s, album}, {u"artist"_s, artist}});
    };
    add("/1", u"Intro"_s, u"One"_s, u"Band"_s);
    add("/2", u"intro "_s, u"Two"_s, u"Band"_s);
    add("/3", u"Other"_s, u"Two"_s, u"Band"_s);
    add("/4", u"Intro (Live)"_s, u"Three"_s, u"Somebody"_s);

    struct Case {
        TagDictionary values;
        std::vector<Track> main, artistTitle, artistAlbum;
    };
    // The tracks have the numbers 1 to 4 in the order they were added. " INTRO" finds "Intro" and
    // "intro " since case and outer spaces don't count, but not "Intro (Live)". A blank artist is
    // not the same as a missing one: without an artist the title alone finds 1 and 2, with " " it
    // finds nothing.
    const Case cases[] = {
        {{{"title", " INTRO"}, {"album", "two"}, {"artist", "band"}}, {2}, {1, 2}, {2, 3}},
        {{{"title", "Other"}, {"album", "One"}, {"artist", "Nobody"}}, {3}, {}, {1}},
        {{{"title", "Intro"}}, {1, 2}, {}, {}},
        {{{"title", "Intro"}, {"artist", " "}}, {}, {}, {}},
        {{{"title", "Intro"}, {"album", "Three"}, {"artist", "Band"}}, {}, {1, 2}, {}},
        {{{"album", "Two"}, {"artist", "Band"}}, {}, {}, {2, 3}},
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
    const std::string song = library.song(u"a.mp3"_s);
    registerMusicTags();
    const MusicLibrarySource& source = registeredMusicLibrarySource();
    // The file exists, but the library has not been told of it yet, so there is nothing to answer.
    EXPECT_THAT(source.tagsOfFile(nobody, song, nullptr), IsEmpty());

    QImage small(32, 100, QImage::Format_RGB32), good(64, 8000, QImage::Format_RGB32);
    small.fill(Qt::red);
    good.fill(Qt::red);
    const auto kept = [&](const QImage& image) { return library->keepCover(Picture(image).packed().file()); };
    library.know(song, {{u"genre"_s, u"Rock"_s},
                        {u"rating"_s, 80},
                        {u"name"_s, u"A"_s},
                        {u"artist"_s, u"B"_s},
                        {u"cover"_s, kept(small)}});
    TagDictionary tags = source.tagsOfFile(nobody, song, nullptr);
    // A star is worth 20 in the library, so 80 becomes "4".
    EXPECT_EQ(tags["rating"], "4");
    EXPECT_EQ(tags["genre"], "Rock");

    // The best rating of the song counts, the first value of everything else.
    library.know("/live", {{u"name"_s, u"a"_s},
                           {u"artist"_s, u"b"_s},
                           {u"rating"_s, 100},
                           {u"year"_s, 1999},
                           {u"genre"_s, u"Pop"_s},
                           {u"cover"_s, kept(good)}});
    Picture picture;
    // Both tracks match, as "A" and "a" are the same title here. The rating is the higher of 80
    // and 100, the genre comes from the first track, and the year from the second, the only one
    // that has it.
    tags = source.tagsOfSimilarTrack(nobody, {{"title", "A"}, {"artist", "B"}}, &picture);
    EXPECT_EQ(tags["rating"], "5");
    EXPECT_EQ(tags["genre"], "Rock");
    EXPECT_EQ(tags["year"], "1999");
    // The cover of the first track, 32 pixels wide, gives way to the larger one of the second.
    EXPECT_EQ(picture.size(), good.size());
    EXPECT_THAT(source.tagsOfSimilarTrack(nobody, {{"title", "none"}}, nullptr), IsEmpty());
}
