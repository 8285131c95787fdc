/*
 * Feeds made-up paths to VQTagLibImportTagsFromPath and checks which title, artist, album and
 * numbers it reads from the names of the file and its folders. The paths are mere text, and no
 * test creates the songs they name. Before the first test a global environment sets the user's
 * name and music folder. The first tests compare whole maps of the tags that have a text; the
 * tables behind them look up single keys in the unfiltered answer, so that an empty text can be
 * expected too.
 */
#include "loadtags/PathTags.h"

#include <gmock/gmock.h>

#include <QByteArray>
#include <QFile>

using namespace lorimel;

using testing::ElementsAre;
using testing::Pair;

namespace {

// The user is called ann, and her Music folder has the name of her language.
class User : public testing::Environment {
  public:
    // GoogleTest calls this once before the first test. XDG_CONFIG_HOME must name an existing
    // folder, because opening the file for writing creates no folder. The file is closed when
    // `folders` goes out of scope, so its line is on disk before a path is read.
    void SetUp() override {
        qputenv("LOGNAME", "ann");
        QFile folders(qEnvironmentVariable("XDG_CONFIG_HOME") + QStringLiteral("/user-dirs.dirs"));
        ASSERT_TRUE(folders.open(QFile::WriteOnly));
        folders.write("XDG_MUSIC_DIR=\"/home/ann/Musik\"\n");
    }
};
// Initializing this variable registers the environment before main() runs. GoogleTest owns the
// object and deletes it, so it must not be deleted here.
const auto* const user = testing::AddGlobalTestEnvironment(new User);

using Tags = std::map<std::string, std::string>;

// The tags that are not empty.
Tags tagsOf(std::string_view path, unsigned flags = 255) {
    const TagDictionary all = VQTagLibImportTagsFromPath(path, flags);
    Tags tags;
    for (const auto& [key, text] : all)
        if (!text.empty()) tags.emplace(key, text);
    return tags;
}
// Erases from its own copy of the map. Entries go by their prefix, so a new tag whose key begins
// with "file" would vanish from the comparison too.
Tags withoutCandidates(Tags tags) {
    std::erase_if(tags, [](const auto& tag) {
        return tag.first.starts_with("file") || tag.first.starts_with("folder");
    });
    return tags;
}

} // namespace

// The folder's name splits at its dash into artist and album, the file's into artist and title
// once the 05 is gone. The number comes back as 5, without its zero. As the maps must be equal, an
// extra tag fails the test as much as a missing one.
TEST(PathTags, ReadsArtistAndAlbumFromOneFolder) {
    EXPECT_EQ(tagsOf("/Users/ann/Music/Nova Lights - Night Drive/05 Nova Lights - Blue Hours.m4a"),
              (Tags{{"title", "Blue Hours"},
                    {"artist", "Nova Lights"},
                    {"albumArtist", "Nova Lights"},
                    {"album", "Night Drive"},
                    {"trackNumber", "5"},
                    {"file0", "Blue Hours"},
                    {"file2", "Nova Lights"},
                    {"file10", "Nova Lights - Blue Hours"},
                    {"file12", "Nova Lights"},
                    {"file13", "Blue Hours"},
                    {"folder2", "Night Drive"},
                    {"folder10", "Nova Lights - Night Drive"},
                    {"folder11", "Nova Lights - Night Drive"},
                    {"folder12", "Nova Lights - Night Drive"},
                    {"folder13", "Nova Lights"},
                    {"folder14", "Night Drive"}}));
}

// Here the album has a folder inside that of the artist. The year is cut from "Night Tides (1998)"
// for the album, while the folder entries keep the full name.
TEST(PathTags, ReadsArtistAndAlbumFromTwoFolders) {
    const char* path = "/home/user/Music/The Harbour Band/Night Tides (1998)/01 - Open Water.mp3";
    EXPECT_EQ(tagsOf(path), (Tags{{"title", "Open Water"},
                                  {"artist", "The Harbour Band"},
                                  {"albumArtist", "The Harbour Band"},
                                  {"album", "Night Tides"},
                                  {"year", "1998"},
                                  {"trackNumber", "1"},
                                  {"file0", "Open Water"},
                                  {"file10", "Open Water"},
                                  {"file12", "Open Water"},
                                  {"folder2", "Night Tides (1998)"},
                                  {"folder10", "Night Tides (1998)"},
                                  {"folder11", "Night Tides (1998)"},
                                  {"folder12", "Night Tides (1998)"},
                                  {"folder13", "Night Tides (1998)"},
                                  {"folder15", "The Harbour Band"}}));
    EXPECT_EQ(tagsOf(path, ImportPathNumbers), (Tags{{"year", "1998"}, {"trackNumber", "1"}}));
    // Counted without the filter of tagsOf: nine entries come back although no flag is set.
    EXPECT_EQ(VQTagLibImportTagsFromPath(path, 0).size(), 9u);
}

// Two dashes give artist, album and title. "(Live)" stays in the title but is missing from file10,
// and "Downloads" becomes neither album nor folder entry.
TEST(PathTags, ReadsThreeFieldsFromOneFile) {
    EXPECT_EQ(tagsOf("/Users/ann/Downloads/Nova Lights - Night Drive - Blue Hours (Live).mp3"),
              (Tags{{"title", "Blue Hours (Live)"},
                    {"artist", "Nova Lights"},
                    {"albumArtist", "Nova Lights"},
                    {"album", "Night Drive"},
                    {"file0", "Blue Hours (Live)"},
                    {"file1", "Night Drive"},
                    {"file2", "Nova Lights"},
                    {"file10", "Nova Lights - Night Drive - Blue Hours"},
                    {"file11", "Nova Lights - Night Drive - Blue Hours (Live)"},
                    {"file12", "Nova Lights"},
                    {"file13", "Night Drive"},
                    {"file14", "Blue Hours (Live)"},
                    {"file15", "Blue Hours (Live)"}}));
}

// The part before the dash would be the artist, but "(2003)" is a year. Nothing else names an
// artist, so the expected map has none, though folder13 still shows the part as written.
TEST(PathTags, TakesNoYearForAnArtist) {
    EXPECT_EQ(tagsOf("/Users/ann/Music/(2003) - Night Drive/07 Blue Hours.mp3"),
              (Tags{{"title", "Blue Hours"},
                    {"album", "Night Drive"},
                    {"year", "2003"},
                    {"trackNumber", "7"},
                    {"file0", "Blue Hours"},
                    {"file10", "Blue Hours"},
                    {"file12", "Blue Hours"},
                    {"folder2", "Night Drive"},
                    {"folder10", "(2003) - Night Drive"},
                    {"folder11", "(2003) - Night Drive"},
                    {"folder12", "(2003) - Night Drive"},
                    {"folder13", "(2003)"},
                    {"folder14", "Night Drive"}}));
}

TEST(PathTags, TellsMusicFromPlaces) {
    const auto tags = [](const char* path) { return withoutCandidates(tagsOf(path)); };
    const Tags titleOnly{{"title", "Song"}};
    // Folders that merely hold music must leave artist and album empty: mounted drives, /tmp,
    // /data and the music folder. /home/ann/Musik is the one that User writes into user-dirs.dirs.
    for (const char* path : {"/home/user/Music/Song.mp3", "/home/ann/Musik/Song.mp3", "/media/ann/Song.mp3",
                             "/run/media/ann/Song.mp3", "/mnt/Song.mp3", "/tmp/Song.mp3", "/mnt/old/Song.mp3",
                             "/media/ann/USB/Song.mp3", "/data/Song.mp3"})
        EXPECT_EQ(tags(path), titleOnly) << path;
    EXPECT_EQ(tags("/home/ann/Musik/Nova Lights/Home/Song.mp3"), (Tags{{"title", "Song"},
                                                                       {"artist", "Nova Lights"},
                                                                       {"albumArtist", "Nova Lights"},
                                                                       {"album", "Home"}}));
    // If "Disc 1" counted as the album, War would move up and become the artist.
    EXPECT_EQ(tags("/data/U2/War/Disc 1/Song.mp3").at("artist"), "U2");
}

TEST(PathTags, ReadsNamesOfAllSorts) {
    struct Row {
        std::string name, artist, title;
    };
    // A hundred letters of two bytes each make a title of 200 bytes, which has to come back whole.
    const std::string longTitle = [] {
        std::string text;
        for (int i = 0; i < 100; ++i) text += "Ж";
        return text;
    }();
    // The name with \x95 is split into two literals because a hex escape swallows the hex digits
    // behind it, and D and C are such digits. The rows also show that a long dash separates like a
    // short one, curly quotes become straight, both endings of .mp3.flac go, and single bytes that
    // are no UTF-8 are read as ö and ó.
    for (const auto& [name, artist, title] : std::initializer_list<Row>{
             {"Devil's Choir - Don't Go.mp3", "Devil's Choir", "Don't Go"},
             {"'Til Tuesday - Love's a Game.mp3", "'Til Tuesday", "Love's a Game"},
             {"AC\xE2\x88\x95"
              "DC - Live.mp3",
              "AC\xE2\x88\x95"
              "DC",
              "Live"},
             {"Nova – Blue “Hours”.mp3.flac", "Nova", "Blue \"Hours\""},
             {"Nova - Hours (Live) [Remastered].mp3", "Nova", "Hours (Live) [Remastered]"},
             {"nova_-_blue_hours.mp3", "nova", "blue hours"},
             {"Bj\xF6rk - J\xF3ga.mp3", "Björk", "Jóga"},
             {"Жуки - " + longTitle + ".mp3", "Жуки", longTitle},
         }) {
        const TagDictionary tags = VQTagLibImportTagsFromPath("/tmp/" + name);
        EXPECT_EQ(tags.at("artist"), artist) << name;
        EXPECT_EQ(tags.at("title"), title) << name;
    }
}

TEST(PathTags, NamesKeepTheirNumbers) {
    struct Row {
        const char *path, *artist, *album, *title;
    };
    // A number stays in a name unless it is read as a position: "01 99 Problems" loses 01 and
    // keeps 99, and "05 - 1979" leaves 1979 as the title. Marks of a copy, such as "Kopie", are
    // dropped. The artist in a file name beats the folder, as for Dela Ross under Party.
    // Placeholders count as no name, so "Spår 05" has an empty title.
    for (const auto& [path, artist, album, title] : std::initializer_list<Row>{
             {"/data/3 Doors Down/9 to 5 Live/01 99 Problems.mp3", "3 Doors Down", "9 to 5 Live",
              "99 Problems"},
             {"/data/Nova/01 Night Drive/07 (I Can't) Sleep.mp3", "Nova", "Night Drive", "(I Can't) Sleep"},
             {"/data/Nova/Alive 2007/2-07 Open Water.mp3", "Nova", "Alive 2007", "Open Water"},
             {"/data/Nova/Night Drive/01 ½ Song.mp3", "Nova", "Night Drive", "½ Song"},
             {"/data/Nova/Night Drive/05 - 1979.mp3", "Nova", "Night Drive", "1979"},
             {"/tmp/Prince - 1999.mp3", "Prince", "", "1999"},
             {"/data/Nova/Night Drive/Kites - Kopie.mp3", "Nova", "Night Drive", "Kites"},
             {"/tmp/nova_-_kites_(official_video) (copy 2).mp3", "nova", "", "kites"},
             {"/tmp/Nova - Kites - Remastered 2011.mp3", "Nova", "", "Kites - Remastered 2011"},
             {"/tmp/50 Cent - In da Club.mp3", "50 Cent", "", "In da Club"},
             {"/tmp/12 Nova Lights - Blue Hours.mp3", "Nova Lights", "", "Blue Hours"},
             {"/data/Party/Summer 2010/01 Dela Ross - Salt.mp3", "Dela Ross", "Summer 2010", "Salt"},
             {"/data/Nova/Night Drive/01 Kites - Live.mp3", "Nova", "Night Drive", "Kites - Live"},
             {"/data/Onbekende artiest/Okänt album/#7 Kites.mp3", "", "", "Kites"},
             {"/data/Nova/Night Drive/Spår 05.mp3", "Nova", "Night Drive", ""}}) {
        // at() needs the key to be there, even where the expected text is empty.
        const TagDictionary tags = VQTagLibImportTagsFromPath(path);
        EXPECT_EQ(tags.at("artist"), artist) << path;
        EXPECT_EQ(tags.at("album"), album) << path;
        EXPECT_EQ(tags.at("title"), title) << path;
    }
}

TEST(PathTags, ANumberBehindTheLastDashIsNoPartOfTheTitle) {
    struct Row {
        const char *path, *track, *year, *artist, *title;
    };
    // What the last number means depends on its size and its neighbours. In the folder Tales,
    // "Chapter - 10" is track 10, "Kites - 2011" has a year and "Kites - 128" has neither, yet
    // "Tales - 112", which repeats the folder's name, is track 112. A number in front takes the
    // track first, so "07 Chapter - 10" is track 7 and keeps 10 in its title.
    for (const auto& [path, track, year, artist, title] : std::initializer_list<Row>{
             {"/tmp/Night Tides - 09.mp3", "9", "", "", "Night Tides"},
             {"/tmp/Summer of 69.mp3", "", "", "", "Summer of 69"},
             {"/data/Nova/Tales/Chapter - 09.mp3", "9", "", "Nova", "Chapter"},
             {"/data/Nova/Tales/Chapter - 10.mp3", "10", "", "Nova", "Chapter"},
             {"/data/Nova/Tales/Tales - 112.mp3", "112", "", "Nova", "Tales"},
             {"/data/Nova/Tales/Nova - Tales - 112.mp3", "112", "", "Nova", "Tales"},
             {"/data/Nova/Tales/Kites - 2011.mp3", "", "2011", "Nova", "Kites"},
             {"/data/Nova/Tales/07 Kites - 2011.mp3", "7", "2011", "Nova", "Kites"},
             {"/data/Nova/Tales/Kites - 128.mp3", "", "", "Nova", "Kites"},
             {"/data/Nova/Tales/07 - Kites - 96 bpm.mp3", "7", "", "Nova", "Kites"},
             {"/tmp/Kites - 128 bpm.mp3", "", "", "", "Kites"},
             {"/tmp/Nova - Kites - 320.mp3", "", "", "Nova", "Kites"},
             {"/tmp/Nova - Tales - 07 - Kites - 320.mp3", "7", "", "Nova", "Kites"},
             // Songs that are called so:
             {"/tmp/Ann - 22.mp3", "22", "", "Ann", "22"},
             {"/tmp/Ann - 1999.mp3", "", "", "Ann", "1999"},
             {"/tmp/Ann - 2525.mp3", "", "", "Ann", "2525"},
             {"/data/Nova/Tales/Nova - 10.mp3", "10", "", "Nova", "10"},
             {"/data/Nova/Tales/07 Chapter - 10.mp3", "7", "", "Nova", "Chapter - 10"}}) {
        const TagDictionary tags = VQTagLibImportTagsFromPath(path);
        EXPECT_EQ(tags.at("trackNumber"), track) << path;
        EXPECT_EQ(tags.at("year"), year) << path;
        EXPECT_EQ(tags.at("artist"), artist) << path;
        EXPECT_EQ(tags.at("title"), title) << path;
    }
}

TEST(PathTags, ANumberInBracketsBehindANameIsThatOfACopyOrTheTrack) {
    // One digit in brackets marks a copy and is dropped, as in (1) or (9), while two digits are
    // the track, so (09) gives 9. The first row names the type of the list, and the others convert
    // to it.
    for (const auto& [name, title, track] : {std::tuple("Nova - Kites (1)", "Kites", ""),
                                             {"Nova - Kites (2)", "Kites", ""},
                                             {"Nova - Kites (Live) (9)", "Kites (Live)", ""},
                                             {"Nova - Kites (12)", "Kites", "12"},
                                             {"Nova - Kites (09) - 320", "Kites", "9"},
                                             {"Kites - (12)", "Kites", "12"}}) {
        const TagDictionary tags = VQTagLibImportTagsFromPath(std::string("/tmp/") + name + ".mp3");
        EXPECT_EQ(tags.at("title"), title) << name;
        EXPECT_EQ(tags.at("trackNumber"), track) << name;
    }
}

TEST(PathTags, SamplersAreNotByTheArtistOfASong) {
    // The upper folder would otherwise be the album's artist. "VA" is spelt out, while
    // "Compilations" and "Sampler" leave albumArtist empty.
    for (const auto& [folder, albumArtist] : {std::pair("Compilations", ""),
                                              {"Sampler", ""},
                                              {"VA", "Various Artists"},
                                              {"Various Artists", "Various Artists"}}) {
        const TagDictionary tags =
            VQTagLibImportTagsFromPath(std::string("/data/") + folder + "/Big Hits/03 Guests - Song.mp3");
        EXPECT_EQ(tags.at("artist"), "Guests") << folder;
        EXPECT_EQ(tags.at("albumArtist"), albumArtist) << folder;
    }
}

TEST(PathTags, NamesEachArtistOnce) {
    // Three places name an artist, but NOVA LIGHTS and Nova Lights differ in case alone and count
    // as one, with the spelling of the file.
    const Tags tags = tagsOf("/data/NOVA LIGHTS/Guests - Night Drive/Nova Lights - Song.mp3");
    EXPECT_EQ(tags.at("artist"), "Nova Lights");
    EXPECT_EQ(tags.at("artist2"), "Guests");
    EXPECT_FALSE(tags.contains("artist3"));
}

TEST(PathTags, CapitalizesOnRequest) {
    // Capitals go into the finished tags, while the file0 entry stays as the file name has it.
    const Tags tags = tagsOf("/tmp/nova lights - night drive/05 blue hours.mp3", 255 | ImportPathCapitalize);
    EXPECT_EQ(tags.at("artist"), "Nova Lights");
    EXPECT_EQ(tags.at("title"), "Blue Hours");
    EXPECT_EQ(tags.at("file0"), "blue hours");
}

TEST(PathTags, FoldersAndFilesTellTheDisc) {
    // The disc may stand in a folder of its own, within the album's name, or before the track as
    // in "2-07". The other rows must not match: Disco is another word, 1999 is too large, and a
    // single 2 before the title names no disc.
    const std::pair<const char*, const char*> cases[] = {{"/m/Album/CD2/01 Salt.mp3", "2"},
                                                         {"/m/Album/cd 3/Salt.mp3", "3"},
                                                         {"/m/Album (Disc 2)/Salt.mp3", "2"},
                                                         {"/m/Album [CD1]/Salt.mp3", "1"},
                                                         {"/m/Album - Disk 4 - Live/Salt.mp3", "4"},
                                                         {"/m/Disco 3/CD2.mp3", ""},
                                                         {"/m/CD 1999/Salt.mp3", ""},
                                                         {"/m/Album/2-07 Salt.mp3", "2"},
                                                         {"/m/AC_DC/2 Salt.mp3", ""}};
    for (const auto& [path, disc] : cases)
        EXPECT_EQ(valueOf(VQTagLibImportTagsFromPath(path), "discNumber"), disc) << path;
}
