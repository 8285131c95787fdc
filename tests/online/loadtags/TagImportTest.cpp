/*
 * Runs the whole import on copies of a real sound file, with a Catalogue in place of the network
 * services. A TagImport holds the flags and what the songs of one run share; VQTagLibImportEx then
 * fills the requested fields of a Song from path, music library and network and returns how many
 * changed. The changes stay in memory unless a test calls save(), so reading the same path again
 * gives a fresh song. Tests replace single services with lambdas to count, alter, stop or break
 * them.
 */
#include "loadtags/TagImport.h"

#include <gtest/gtest.h>

#include "loadtags/Catalogue.h"
#include "net/Pacing.h"
#include "pictures/Images.h"
#include "support/TempFolder.h"
#include "support/TestMedia.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

namespace {

constexpr unsigned paths = ImportPaths, network = ImportNetwork, library = ImportMusicLibrary,
                   missingOnly = ImportMissingOnly, useTags = ImportUseTags;

// The registered source is global. The destructor puts an empty one in its place, so that the
// title does not reach the next case or test.
class RegisteredLibrary {
  public:
    explicit RegisteredLibrary(const std::string& title) {
        MusicLibrarySource source;
        source.identifiers = {"title", "comment"};
        // The title is captured by copy because the source is called after the constructor has
        // returned. It is the same for whatever file is asked about.
        source.tagsOfFile = [title](auto&&...) { return TagDictionary{{"title", title}}; };
        registerMusicLibrarySource(source);
    }
    ~RegisteredLibrary() { registerMusicLibrarySource({}); }
};

// A folder with one song of a known album.
class TagImportTest : public testing::Test {
  protected:
    TagImportTest()
        : path(TestMedia::copyTo(folder.makeFolder(u"The Harbour Band/Night Tides (1998)"_s) +
                                 "/01 - Open Water.mp3"_L1)) {
        // Counts the requests, and gives an empty image for albums other than Night Tides.
        catalogue.services.cover = [this](auto&, const ArtworkWish& wish) {
            ++covers;
            return wish.album == "Night Tides" ? picture : QImage();
        };
    }

    // Makes a new run for each call. Tests about what songs share, such as covers or failures,
    // must create one TagImport and keep it.
    int load(unsigned flags, Song& song, const Fields& fields) {
        TagImport run(flags, catalogue.services);
        return VQTagLibImportEx(process, run, song, fields);
    }

    // Must be declared before `path`, whose initializer creates a folder in it.
    TempFolder folder;
    QString path;
    VQProcessInterfaceStd process;
    // Network is song 1 of this album and Lanterns song 2, which is how the tests below tell that
    // a song was found.
    Catalogue catalogue{{{"The Harbour Band", "Night Tides", {"Network", "Lanterns"}, 1971}}};
    const QImage picture = QImage(TestMedia::path(u"picture.png"_s)).scaled(600, 300);
    int covers = 0;
};

} // namespace

TEST_F(TagImportTest, LaterSourcesKnowBetter) {
    // The path says "Open Water", the sound "Network".
    const struct {
        unsigned flags;
        const char *own, *library, *title;
        int changes;
    } cases[] = {
        {paths, "", "", "Open Water", 1},
        {paths, "Own", "", "Open Water", 1},
        {paths | missingOnly, "Own", "", "Own", 0},
        {paths, "Open Water", "", "Open Water", 0},
        {paths | library, "Own", "Library", "Library", 1},
        {paths | library, "Library", "Library", "Library", 0},
        {paths | library | missingOnly, "", "Library", "Library", 1},
        {paths | library, "", "01 - open water", "Open Water", 1},
        {paths | library | network, "Own", "Library", "Network", 1},
        {network | missingOnly, "", "", "Network", 1},
        {network | missingOnly, "Own", "", "Own", 0},
        {network | missingOnly, "  ", "", "Network", 1},
        {network | useTags, "Nowhere", "", "Nowhere", 0}, // another song, whatever it sounds like
    };
    catalogue.hear("The Harbour Band", "Night Tides", "Network");
    for (const auto& each : cases) {
        const RegisteredLibrary library(each.library);
        Song song = Song::read(path.toStdString());
        song.set("title", QString::fromUtf8(each.own));
        const std::string why = "flags " + std::to_string(each.flags) + ", own " + each.own;
        EXPECT_EQ(load(each.flags, song, {"title"}), each.changes) << why;
        EXPECT_EQ(song.text("title"), QString::fromUtf8(each.title)) << why;
    }
}

TEST_F(TagImportTest, AskedForOneFieldThePathSaysTheSameAsForAll) {
    for (const QString& title : {u"Red Skies"_s, u"Open Watr"_s, u"Open Water"_s}) {
        QString found;
        // The first set of fields decides `found`, and the other two must give the same title.
        // Artist and album agree with the folders, so the title alone is in doubt: "Red Skies"
        // gives way to the path, while "Open Watr" is close enough to stay.
        for (const Fields& fields : {Fields{"title"}, Fields{"title", "artist", "album"}, Fields::all()}) {
            Song song = Song::read(path.toStdString());
            song.set("title", title);
            song.set("artist", u"The Harbour Band"_s);
            song.set("album", u"Night Tides"_s);
            load(paths, song, fields);
            if (found.isNull()) found = song.text("title");
            EXPECT_EQ(song.text("title"), found);
        }
        EXPECT_EQ(found, title == u"Red Skies"_s ? u"Open Water"_s : title);
    }
}

TEST_F(TagImportTest, AsksTheNetworkOnlyForWhatIsMissing) {
    Song song = Song::read(path.toStdString());
    song.set("genre", u"Folk"_s);
    EXPECT_EQ(load(paths | network | missingOnly, song, {"title", "artist", "genre"}), 2);
    EXPECT_EQ(catalogue.requestCount(), 0) << "the path told everything";
    // Goes on with the song filled above. The title is there now, and the path knows no composer
    // or comment, so the services are asked, even though they find nothing to write.
    EXPECT_EQ(load(paths | network | missingOnly, song, {"title", "composer", "comment"}), 0);
    EXPECT_GT(catalogue.requestCount(), 0);
}

TEST_F(TagImportTest, ThePathFillsSevenFields) {
    ASSERT_TRUE(picture.save(QFileInfo(path).path() + "/cover.png"_L1));
    Song song = Song::read(path.toStdString());
    // The path gives title, artist, albumArtist, album, year and trackNumber, and the cover.png
    // beside the song makes seven. The second call finds the same again and changes nothing.
    EXPECT_EQ(load(paths, song, Fields::all()), 7);
    EXPECT_EQ(song.text("year"), u"1998"_s);
    EXPECT_EQ(load(paths, song, Fields::all()), 0);
}

TEST_F(TagImportTest, ANumberIsNoTitle) {
    Song song = Song::read(TestMedia::copyTo(folder.path(u"Track 07.mp3"_s)).toStdString());
    // The one change is the track number, as "Track" is a placeholder and no name.
    EXPECT_EQ(load(paths, song, {"title", "trackNumber"}), 1);
    EXPECT_EQ(song.text("title"), QString());
    EXPECT_EQ(song.text("trackNumber"), u"7"_s);
}

TEST_F(TagImportTest, WhatTheServicesKnowIsWrittenAsTags) {
    catalogue.hear("The Harbour Band", "Night Tides", "Network");
    // Given as Rock and Pop, the genres are written in one field as "Pop; Rock".
    catalogue.described.genres = {"Rock", "Pop"};
    Song song = Song::read(path.toStdString());
    song.set("title", u"Own"_s);
    load(network | missingOnly, song, {"title", "year", "genre", "trackNumber"});
    EXPECT_EQ(song.text("title"), u"Own"_s);
    EXPECT_EQ(song.text("year"), u"1971"_s);
    EXPECT_EQ(song.text("genre"), u"Pop; Rock"_s);
    EXPECT_EQ(song.text("trackNumber"), u"1"_s);
}

TEST_F(TagImportTest, WhatTheTagsSayIsNotReplacedByLess) {
    catalogue.hear("The Harbour Band", "Night Tides", "Lanterns");
    // "Night Tide" is near enough to be corrected, and "Unknown Album" counts as no name. "Songs
    // of the Coast 4" is a real name that the catalogue lacks, so it stays, and the year of Night
    // Tides must not be put beside it.
    const struct {
        const char *title, *album, *shownTitle, *shownAlbum, *year;
    } cases[] = {
        {"lanterns", "Night Tide", "Lanterns", "Night Tides", "1971"},
        {"Lanterns (live)", "Night Tides", "Lanterns (live)", "Night Tides", "1971"},
        {"lanterns", "Songs of the Coast 4", "Lanterns", "Songs of the Coast 4", ""}, // nobody knows that one
        {"lanterns", "Unknown Album", "Lanterns", "Night Tides", "1971"},
    };
    for (const auto& each : cases) {
        Song song = Song::read(path.toStdString());
        song.set("artist", u"The Harbour Band"_s);
        song.set("title", QString::fromUtf8(each.title));
        song.set("album", QString::fromUtf8(each.album));
        load(network | useTags, song, {"title", "album", "year"});
        EXPECT_EQ(song.text("title"), QString::fromUtf8(each.shownTitle)) << each.album;
        EXPECT_EQ(song.text("album"), QString::fromUtf8(each.shownAlbum)) << each.title;
        EXPECT_EQ(song.text("year"), QString::fromUtf8(each.year)) << each.album;
    }
}

TEST_F(TagImportTest, ASongThatIsCreditedToNobodyIsNotByItsComposer) {
    Catalogue sampler({{"Various Artists", "Hits", {"Salt"}, 1999, "Album", "CompilationVA"}});
    sampler.hear("Various Artists", "Hits", "Salt");
    for (const auto& [credit, shown] : {std::pair{"Carl, Lea", "Various Artists"}, {"Bea", "Bea"}}) {
        // `old` copies the current function before the assignment replaces it. In the second round
        // it is the wrapper of the first, whose credit is then overwritten by "Bea". "Carl, Lea"
        // are just the composer and the lyricist, so Various Artists stays.
        sampler.services.releaseDetails = [credit, old = sampler.services.releaseDetails](auto&&... wanted) {
            VQTagLibNetworkAlbum details = old(wanted...);
            for (auto& release : details.releases)
                for (VQTagLibNetworkTrack& track : release.tracks) {
                    track.composer = "Carl";
                    track.lyricist = "Lea";
                    track.artist = credit;
                }
            return details;
        };
        Song song = Song::read(path.toStdString());
        song.set("artist", u"Various Artists"_s);
        song.set("title", u"Salt"_s);
        TagImport run(network | useTags, sampler.services);
        VQTagLibImportEx(process, run, song, {"artist", "composer"});
        EXPECT_EQ(song.text("composer"), u"Carl"_s);
        EXPECT_EQ(song.text("artist"), QString::fromUtf8(shown));
    }
}

TEST_F(TagImportTest, AFileNameTellsWhichVersionASongIs) {
    Catalogue catalogue({{"The Harbour Band", "Ebb", {"Salt (I Can't Wait)", "Salt (I Can't Wait) (Live)"}}});
    // Passes empty values in place of the last two arguments, so that the answer cannot depend on
    // them. The two titles differ in "(Live)" alone, and the file's name has to decide for song 2.
    catalogue.services.artistAlbums = [all = catalogue.services.artistAlbums](auto& process, auto& name,
                                                                              auto&, int) {
        return all(process, name, {}, 0);
    };
    const QString file = folder.path(u"The Harbour Band - Salt (I Can't Wait) (Live).mp3"_s);
    Song song = Song::read(TestMedia::copyTo(file).toStdString());
    TagImport run(network | useTags, catalogue.services);
    VQTagLibImportEx(process, run, song, {"title", "trackNumber"});
    EXPECT_EQ(song.text("trackNumber"), u"2"_s);
}

TEST_F(TagImportTest, TheSpeedBehindATitleHidesNoSong) {
    // The name without an artist is used in the round in which the sound is recognized. In the
    // other round the artist has to come from the file name.
    const QString names[] = {u"The Harbour Band - Lanterns - 128.mp3"_s, u"Lanterns - 128.mp3"_s};
    for (const bool isHeard : {false, true}) {
        if (isHeard) catalogue.hear("The Harbour Band", "Night Tides", "Lanterns");
        Song song = Song::read(TestMedia::copyTo(folder.path(names[isHeard])).toStdString());
        load(network | useTags, song, {"title", "trackNumber"});
        EXPECT_EQ(song.text("title") + song.text("trackNumber"), u"Lanterns2"_s) << isHeard;
    }
}

TEST_F(TagImportTest, GuestsStay) {
    catalogue.hear("The Harbour Band", "Night Tides", "Lanterns");
    for (const char* own : {"The Harbour Band feat. Bea", "the harbour band"}) {
        Song song = Song::read(path.toStdString());
        song.set("artist", QString::fromUtf8(own));
        song.set("title", u"Lanterns"_s);
        load(network | useTags, song, {"artist", "trackNumber"});
        // Shows that the song was found; otherwise an unchanged artist would prove nothing.
        EXPECT_EQ(song.text("trackNumber"), u"2"_s);
        EXPECT_EQ(song.text("artist"),
                  std::string(own).ends_with("Bea") ? QString::fromUtf8(own) : u"The Harbour Band"_s);
    }
}

TEST_F(TagImportTest, TheFolderOfAnArtistIsNoAlbum) {
    // The song lies directly in the artist's folder, where an album's name would be expected.
    // Taken as the album, "The Harbour Band" would keep Night Tides from being filled in.
    const QString file = folder.makeFolder(u"The Harbour Band"_s) + "/Lanterns.mp3"_L1;
    Song song = Song::read(TestMedia::copyTo(file).toStdString());
    load(network | useTags, song, {"album", "trackNumber"});
    EXPECT_EQ(song.text("album"), u"Night Tides"_s);
    EXPECT_EQ(song.text("trackNumber"), u"2"_s);
}

TEST_F(TagImportTest, ANameIsWrittenAlikeWhoeverTellsIt) {
    // The curly and the straight apostrophe both come out straight, so that one artist does not
    // get two spellings.
    for (const char* name : {"Guns N’ Roses", "Guns N' Roses"}) {
        Catalogue catalogue({{name, "Night Tides", {"Salt"}}});
        catalogue.hear(name, "Night Tides", "Salt");
        TagImport run(network, catalogue.services);
        Song song = Song::read(path.toStdString());
        VQTagLibImportEx(process, run, song, {"artist"});
        EXPECT_EQ(song.text("artist"), u"Guns N' Roses"_s);
    }
}

TEST_F(TagImportTest, WhatWasFoundBeforeAStopIsKept) {
    struct : VQProcessInterfaceStd {
        bool isStopRequested() override { return isStopped; }
        bool isStopped = false;
    } job;
    catalogue.hear("The Harbour Band", "Night Tides", "Network");
    // Acts like a user who stops the job while a request is under way: the flag is set, and the
    // answer is empty.
    const auto stop = [&](auto&&...) {
        job.isStopped = true;
        return VQTagLibNetworkAlbum();
    };
    const auto load = [&] {
        job.isStopped = false;
        TagImport run(paths | network, catalogue.services);
        Song song = Song::read(path.toStdString());
        VQTagLibImportEx(job, run, song, {"title", "genre"});
        return song.text("title");
    };
    // By now the recording is settled, so its title is written. With artistAlbums stopping as
    // well, the choice is still open, and nothing is written, not even the path's "Open Water".
    catalogue.services.description = stop; // when the song is known
    EXPECT_EQ(load(), u"Network"_s);
    catalogue.services.artistAlbums = stop; // when another answer may be a better one
    EXPECT_EQ(load(), u""_s);
}

TEST_F(TagImportTest, ASourceThatBreaksDownLeavesTheOthers) {
    // The exception must not leave the import. It becomes one entry in run.failures, and the title
    // still comes from the path.
    catalogue.services.recognized = [](auto&&...) -> VQTagLibNetworkAlbumList { throw std::bad_alloc(); };
    TagImport run(paths | network, catalogue.services);
    Song song = Song::read(path.toStdString());
    EXPECT_EQ(VQTagLibImportEx(process, run, song, {"title"}), 1);
    EXPECT_EQ(run.failures.all().size(), 1);
}

TEST_F(TagImportTest, WhatFailsForEverySongIsToldOnce) {
    catalogue.services.artistAlbums = [](auto& process, auto&&...) {
        process.setError("MusicBrainz: no answer");
        return VQTagLibNetworkAlbum();
    };
    // Both songs must go through this one run, since it is the run that remembers which messages
    // it has.
    TagImport run(network | useTags, catalogue.services);
    for (int i = 0; i < 2; ++i) {
        Song song = Song::read(path.toStdString());
        VQTagLibImportEx(process, run, song, {"title"});
    }
    EXPECT_EQ(run.failures.all(), std::vector<std::string>{"MusicBrainz: no answer"});
}

TEST_F(TagImportTest, AnAlbumOfManyArtistsHasNoneOfItsOwn) {
    Catalogue sampler({{"Ann", "Harbour Songs", {"Salt"}, 1990, "Album", "CompilationVA"}});
    sampler.hear("Ann", "Harbour Songs", "Salt");
    // The folder names The Harbour Band as the album's artist, but the network knows the album as
    // one of many artists, so the field has to stay empty.
    TagImport run(paths | network | useTags, sampler.services);
    Song song = Song::read(path.toStdString());
    VQTagLibImportEx(process, run, song, {"artist", "albumArtist"});
    EXPECT_EQ(song.text("artist"), u"Ann"_s);
    EXPECT_EQ(song.text("albumArtist"), QString());
}

TEST_F(TagImportTest, TheSongsOfAnAlbumShareItsCover) {
    // The run remembers the cover by its album. With a run for each song, `covers` would be 2.
    TagImport run(network | useTags, catalogue.services);
    for (const char* title : {"Network", "Lanterns"}) {
        Song song = Song::read(path.toStdString());
        song.set("title", QString::fromUtf8(title));
        EXPECT_EQ(VQTagLibImportEx(process, run, song, {"image"}), 1);
        EXPECT_EQ(song.picture().image(), picture);
    }
    EXPECT_EQ(covers, 1);
}

TEST_F(TagImportTest, TheLengthTellsOnWhichAlbumASongIs) {
    Song song = Song::read(path.toStdString());
    song.readSound();
    // The fact is in milliseconds and is there after readSound(); the catalogue's durations are in
    // seconds.
    const int seconds = song.fact(u"durationSortValue"_s).toInt() / 1000;
    for (const std::string album : {"Ebb", "Flow"}) {
        Catalogue albums({{"Ann", "Ebb", {"Salt"}}, {"Ann", "Flow", {"Salt"}}});
        // Both albums have a song called Salt by Ann. The track on the expected album gets the
        // length of the file and the other 60 seconds more, so nothing but the length can decide.
        albums.services.releaseDetails = [&, known = albums.services.releaseDetails](auto&&... what) {
            VQTagLibNetworkAlbum details = known(what...);
            for (auto& release : details.releases)
                release.tracks[0].duration = release.name == album ? seconds : seconds + 60;
            return details;
        };
        TagImport run(network | useTags, albums.services);
        song.set("artist", u"Ann"_s);
        song.set("title", u"Salt"_s);
        // The song is used for both rounds, and the album found in the first would decide the
        // second.
        song.set("album", {});
        VQTagLibImportEx(process, run, song, {"album"});
        EXPECT_EQ(song.text("album").toStdString(), album);
    }
}

TEST_F(TagImportTest, AnUnknownAlbumGetsNoCoverOfAnother) {
    Song song = Song::read(path.toStdString());
    song.set("artist", u"The Harbour Band"_s);
    song.set("title", u"Lanterns"_s);
    // Lanterns is on Night Tides, which has a cover, but the song claims another album, so that
    // cover would be wrong.
    song.set("album", u"Red Skies"_s);
    EXPECT_EQ(load(network | useTags, song, {"image"}), 0);
}

TEST_F(TagImportTest, AlbumsOfOneNameHaveCoversOfTheirOwn) {
    Catalogue hits({{"Ann", "Hits", {"Salt"}}, {"Ben", "Hits", {"Sand"}, 1990, "Album", "", "Promotion"}});
    QImage other = picture;
    other.fill(Qt::red);
    hits.services.cover = [&](auto&, const ArtworkWish& wish) {
        return wish.artist == "Ann" ? picture : other;
    };
    TagImport run(network | useTags, hits.services);
    // Both songs go through one run, so a cover remembered under the name "Hits" alone would give
    // Ben the one of Ann.
    for (const auto& [artist, title, cover] : {std::tuple("Ann", "Salt", picture), {"Ben", "Sand", other}}) {
        Song song = Song::read(path.toStdString());
        song.set("artist", QString::fromUtf8(artist));
        song.set("title", QString::fromUtf8(title));
        VQTagLibImportEx(process, run, song, {"image"});
        EXPECT_EQ(song.picture().image(), cover) << artist;
    }
}

TEST_F(TagImportTest, TheLargerCoverOfAnAlbumStays) {
    // `size` scales the song's own picture against the 600 x 300 of the catalogue. At 1 it stays,
    // and at 0.5, which is 300 x 150, it is replaced. A picture of 1200 x 600 goes too if its
    // album was unknown or if just the image was asked for.
    const struct {
        const char* album;
        double size;
        Fields fields;
        bool isReplaced;
    } cases[] = {
        {"night tides", 1, {"album", "image"}, false},
        {"Night Tides", 0.5, {"album", "image"}, true},
        {"Unknown Album", 2, {"album", "image"}, true},
        {"", 1, {"album", "image"}, false},
        {"Night Tides", 2, {"image"}, true}, // nothing else was asked for
    };
    for (const auto& each : cases) {
        Song song = Song::read(path.toStdString());
        song.set("artist", u"The Harbour Band"_s);
        song.set("title", u"Lanterns"_s);
        song.set("album", QString::fromUtf8(each.album));
        QImage own = picture.scaled(picture.size() * each.size);
        // The plain red makes the song's own picture differ from the catalogue's even at the same
        // size.
        own.fill(Qt::red);
        song.setPicture(own);
        load(network | useTags, song, each.fields);
        EXPECT_EQ(song.text("album"), each.fields.contains("album") ? u"Night Tides"_s : song.text("album"));
        EXPECT_EQ(song.picture().image() == picture, each.isReplaced) << each.album << ' ' << each.size;
    }
}

TEST_F(TagImportTest, APictureInTheFolderSparesTheSearch) {
    ASSERT_TRUE(picture.save(QFileInfo(path).path() + "/cover.png"_L1));
    Song song = Song::read(path.toStdString());
    EXPECT_EQ(load(paths | network | missingOnly, song, {"image"}), 1);
    // Adds the requests for covers, because the fixture's own cover function counts them apart
    // from the catalogue.
    EXPECT_EQ(catalogue.requestCount() + covers, 0);
    ASSERT_TRUE(song.save());
    EXPECT_EQ(load(paths, song, {"image"}), 0) << "it is the same one, though compressed";
}

// Opened songs get names from their paths while a lookup goes on.
TEST(TagImport, OnlyALookupInTheNetworkBeginsOne) {
    // The pacing of a host is shared, so a TagImport can change it without being told of the host.
    // Creating one is enough, and no song is loaded here. The run for paths must come first, since
    // the one for the network ends the state that both are checked against.
    VQNetworkPacing& host = VQNetworkPacing::ofHost("http://silent.example");
    host.leaveAlone();
    const TagImport paths(ImportPaths, {});
    EXPECT_TRUE(host.isLeftAlone());
    const TagImport lookup(ImportNetwork, {});
    EXPECT_FALSE(host.isLeftAlone());
}

TEST(ImportSources, NameThemselvesAndWhatTheyFill) {
    // The order of the names is fixed as network, Music, paths, whatever the order of the bits.
    // 0x3 gives two names joined by "and", and 0x10 gives none.
    const struct {
        unsigned flags;
        const char *inSentence, *inTitle;
    } cases[] = {{0x7, "network, Music and paths", "Network, Music and Paths"},
                 {0x3, "network and paths", "Network and Paths"},
                 {0x4, "Music", "Music"},
                 {0x10, "", ""}};
    for (const auto& each : cases) {
        const auto names = VQTagLibImportGetSourceNames(each.flags);
        EXPECT_EQ(names.inSentence, each.inSentence);
        EXPECT_EQ(names.inTitle, each.inTitle);
    }
    // Even the flag without a source name supports eight fields. These counts have to follow when
    // a source learns to fill another field.
    EXPECT_EQ(VQTagLibImportSupportedIdentifiers(0x10).count(), 8);
    EXPECT_EQ(VQTagLibImportSupportedIdentifiers(paths | network).count(), 20);
    EXPECT_TRUE(VQTagLibImportTestIdentifiers({"comment", "image"}, library));
    EXPECT_FALSE(VQTagLibImportTestIdentifiers({"genre"}, paths));
}
