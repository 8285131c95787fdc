/*
 * Checks which guesses from a path survive next to the tags that a song has already. Each test
 * reads a path with VQTagLibImportTagsFromPath, hands the guesses and the song's own tags to
 * dropWorseTags, and looks at what is left. That call thins out the guesses in place, so an empty
 * value afterwards means that the path has nothing better to offer. The tests go from single tags
 * to whole songs, where one tag that agrees or disagrees decides about the others.
 */
#include "loadtags/PathMerge.h"

#include <gtest/gtest.h>

#include "loadtags/PathTags.h"

using namespace lorimel;

TEST(PathMerge, NoRightTagBecomesWorse) {
    // isKept tells that the song's own tag stays, which shows as a guess that is gone.
    struct Row {
        const char* path;
        TagName key;
        const char* own;
        bool isKept;
    };
    // Many rows come in pairs that differ in little. "Salt 2" does not replace "Salt", but
    // "Hollow" replaces "Low", which is inside it only as letters and not as a word. Likewise a
    // "2" after "Outer Harbour" is no gain, while "Outer Harbours" is another name.
    for (const auto& [path, key, own, isKept] : std::initializer_list<Row>{
             {"/data/AC_DC/Live/01 Song.mp3", "artist", "AC/DC", true},
             {"/data/Beatles, The/Live/01 Song.mp3", "artist", "The Beatles", true},
             {"/data/Nova/Concerning the Sighting Near Highl/01 Song.mp3", "album",
              "Concerning the Sighting Near Highland", true},
             {"/data/Nova/1998 - Night Tides [Disc 2]/01 Song.mp3", "album", "Night Tides", true},
             {"/data/Nova/Night Tides 2/01 Song.mp3", "album", "Night Tides", true},
             {"/data/Prince/1999/02 Song.mp3", "album", "1999", true},
             {"/data/Prince/1999 Live/02 Song.mp3", "year", "1982", false},
             {"/data/Nova/Live/207 Blue Hours.mp3", "trackNumber", "7", true},
             {"/data/Nova/Live/Salt 2.mp3", "title", "Salt", true},
             {"/data/Nova/Live/Hollow.mp3", "title", "Low", false},
             {"/data/505 - 128.mp3", "title", "505", true},
             {"/data/Waves Across the Outer Harbour 2.mp3", "title", "Waves Across the Outer Harbour", true},
             {"/data/Waves Across the Outer Harbours.mp3", "title", "Waves Across the Outer Harbour", false},
             {"/data/Ночь над рекой (Live).mp3", "title", "Ночь над рекой", true},
             // What says less, or something else, goes.
             {"/data/Nova/Live/07 Blue Hours.mp3", "title", "Track 07", false},
             {"/data/Nova/Live/07 Blue Hours.mp3", "title", "blue hours", false},
             {"/data/Nova/Live/07 Blue Hours 2.mp3", "title", "Blue Hours (Live)", true},
             {"/data/Nova/Live/07 Blue Hours HQ.mp3", "title", "Blue Hours [Live in Paris]", true},
             {"/data/Nova/Live/07 Blue Hours.mp3", "artist", "Guests", false},
             {"/data/Nova/Live/07 Blue Hours.mp3", "trackNumber", "1", false}}) {
        TagDictionary guessed = VQTagLibImportTagsFromPath(path);
        // Without a guess to begin with, a row with isKept would pass for no reason. A failure
        // here ends the whole test, so the rows after it are not tried.
        ASSERT_FALSE(valueOf(guessed, key).empty()) << path;
        dropWorseTags(guessed, {{key, own}});
        EXPECT_EQ(valueOf(guessed, key).empty(), isKept) << path << ' ' << own;
    }
}

TEST(PathMerge, FoldersSayLittleOfASongThatIsKnown) {
    const TagDictionary song{{"title", "Kites - Live"}, {"artist", "Nova"}, {"album", "Night Tides"},
                             {"albumArtist", "Nova"},   {"year", "1998"},   {"trackNumber", "4"},
                             {"discNumber", "1"}};
    // Takes the missing tags from the song, then joins what the path would add, with a bar after
    // each of the seven tags. Seven bars alone mean that nothing is added. Guesses for tags that
    // are not in song do not show.
    const auto added = [&](const char* path, std::initializer_list<TagName> missing) {
        TagDictionary own = song, guessed = VQTagLibImportTagsFromPath(path);
        for (const TagName key : missing) own.erase(key);
        dropWorseTags(guessed, own);
        std::string texts;
        for (const auto& [key, text] : song) texts += valueOf(guessed, key) + '|';
        return texts;
    };
    // Both paths tell the right title, but only the folders of the first agree with the album and
    // the year.
    const char *good = "/data/Nova/Night Tides (1998)/04 Kites - Live.mp3",
               *other = "/data/Mixes/Road Trip (2011)/CD2/09 Kites - Live.mp3";
    EXPECT_EQ(added(good, {}), "|||||||");
    EXPECT_EQ(added(other, {}), "|||||||");
    EXPECT_EQ(added("/data/Favourites/09 - Kites - Live.mp3", {}), "|||||||");
    // in the order of their names: album, albumArtist, artist, discNumber, title, trackNumber, year
    EXPECT_EQ(added(good, {"album", "albumArtist", "trackNumber", "year"}), "Night Tides|Nova||||4|1998|");
    // The title agrees but the folder is another album, so its year 2011 and its track 9 must not
    // fill the gaps, although the song has neither tag.
    EXPECT_EQ(added(other, {"albumArtist", "trackNumber", "year"}), "|||||||");
    EXPECT_EQ(added("/data/Nova/Night Tide/04 Kites - Live.mp3", {}), "|||||||")
        << "who knows which is right";
    EXPECT_EQ(added("/data/Nova/Night Tides/04 Kits - Live.mp3", {}), "|||||||") << "nor here";
    // Read alone, the name could be an artist and a title. The song's own title holds both halves,
    // so "Kites" must not become the album artist.
    EXPECT_EQ(added("/data/Kites - Live.mp3", {"albumArtist"}), "|||||||") << "Kites is no artist";
}

// If nothing agrees, the path wins throughout and all five guesses stay. The 6 of the track and
// the 66 of the folder are close enough to be mistaken for agreement, but must not count as such.
TEST(PathMerge, TagsOfWhichNoneAgreesWithThePathAreThoseOfAnotherSong) {
    const char* path = "/data/Nova/Route 66 (1998)/08 Kites.mp3";
    const TagDictionary own{{"title", "Glass Road"},
                            {"artist", "Ann"},
                            {"album", "Waves"},
                            {"year", "2004"},
                            {"trackNumber", "6"}};
    TagDictionary guessed = VQTagLibImportTagsFromPath(path);
    dropWorseTags(guessed, own);
    std::string tags;
    for (constexpr TagName keys[] = {"title", "artist", "album", "year", "trackNumber"};
         const TagName key : keys)
        tags += valueOf(guessed, key) + '|';
    EXPECT_EQ(tags, "Kites|Nova|Route 66|1998|8|");
}

// These file names hold just a number, or a number beside a name that a folder has too. Neither
// the title nor the artist nor the track may then be replaced. Other guesses, such as the album,
// are not looked at here.
TEST(PathMerge, ANameWithoutATitleSaysNothingOfTheTags) {
    const TagDictionary own{{"title", "The Tower"}, {"artist", "Ann"}, {"trackNumber", "3"}};
    for (const char* path :
         {"/data/Momo/Momo - 7.mp3", "/data/Nova/Momo/07 Momo.mp3", "/data/Nova/Momo/Momo 07.mp3",
          "/data/Nova/Momo/07 - Nova.mp3", "/data/Nova/Momo/07.mp3", "/data/15.mp3"}) {
        TagDictionary guessed = VQTagLibImportTagsFromPath(path);
        dropWorseTags(guessed, own);
        for (const auto& [key, text] : own) EXPECT_EQ(valueOf(guessed, key), "") << path;
    }
    // The counterpart: 505 is a number as well, but it follows the track 07 and so stands as a
    // title.
    TagDictionary guessed = VQTagLibImportTagsFromPath("/data/Nova/Momo/07 505.mp3");
    dropWorseTags(guessed, own);
    EXPECT_EQ(valueOf(guessed, "title"), "505") << "which is no track";
}

TEST(PathMerge, NamesThatAProgramMadeUpAreNoTags) {
    const std::string part = "/data/Hörspiele/Die vier Spürnasen/Folge 02 - Der grüne Turm/Teil ";
    // One number with a leading zero and one without. stoi makes the own title end in "Teil 9"
    // where the file says "09", and the two must still be seen as the same part.
    for (const char* number : {"09", "10"}) {
        TagDictionary guessed = VQTagLibImportTagsFromPath(part + number + ".mp3");
        dropWorseTags(guessed, {{"title", std::string("Die vier Spürnasen - Der grüne Turm - Teil ") +
                                              std::to_string(std::stoi(number))},
                                {"artist", "Unknown Artist"},
                                {"album", "Unbekanntes Album (12.04.2003 10:22:10)"}});
        EXPECT_EQ(valueOf(guessed, "title"), "") << "it says less";
        EXPECT_EQ(valueOf(guessed, "album"), "Folge 02 - Der grüne Turm");
    }
    TagDictionary guessed = VQTagLibImportTagsFromPath("/data/Nova/Night Tides/08 Kites.mp3");
    dropWorseTags(guessed, {{"title", "Kites"}, {"artist", "Unknown Artist"}, {"album", "Unknown Album"}});
    EXPECT_EQ(valueOf(guessed, "artist") + '/' + valueOf(guessed, "album"), "Nova/Night Tides");

    // "Joe" and "Storm Soundtrack" are real names, unlike the "Unknown" ones above, so the folders
    // must not replace them, even if the title is only a made-up "Track 04".
    for (const char* title : {"Track 04", "Titel 04", "The Storm"}) {
        guessed = VQTagLibImportTagsFromPath("/data/Film Music/Storm OST 4/Disc 1/04 The Storm.mp3");
        dropWorseTags(guessed, {{"title", title}, {"artist", "Joe"}, {"album", "Storm Soundtrack"}});
        EXPECT_EQ(valueOf(guessed, "artist") + valueOf(guessed, "album"), "") << title;
    }
}

// The own album stops after 30 characters, which is all that an ID3v1 field holds, and the folder
// has the rest. In the first test it is the folder that is cut, and there the tag stays. "nova"
// differs only in case, and the folder's capital wins.
TEST(PathMerge, FoldersSpellOutWhatTagsHaveNoRoomFor) {
    const char* path = "/data/Nova/Concerning the Sighting Near Highland/04 Kites.mp3";
    TagDictionary guessed = VQTagLibImportTagsFromPath(path);
    dropWorseTags(guessed,
                  {{"title", "Kites"}, {"artist", "nova"}, {"album", "Concerning the Sighting Near H"}});
    EXPECT_EQ(valueOf(guessed, "album"), "Concerning the Sighting Near Highland");
    EXPECT_EQ(valueOf(guessed, "artist"), "Nova");
}

TEST(PathMerge, NumbersOfNamesAreNoTracks) {
    TagDictionary guessed;
    // The path alone gives track 3 for "3 AM". Only the own title shows that the number belongs to
    // the name, so the guessed track has to go with the guessed title.
    for (const auto& [path, track, title] :
         {std::tuple("/data/Nova/Live/3 AM.mp3", "3", "3 AM"), {"/data/Nova - 22.mp3", "22", "22"}}) {
        guessed = VQTagLibImportTagsFromPath(path);
        EXPECT_EQ(valueOf(guessed, "trackNumber"), track);
        dropWorseTags(guessed, {{"title", title}});
        EXPECT_EQ(valueOf(guessed, "title") + valueOf(guessed, "trackNumber"), "");
    }

    // Here the title holds a 5 and the album a 2, but as the number of the piece and of the disc.
    // Both guesses stay, and "52" is track 5 followed by disc 2.
    guessed = VQTagLibImportTagsFromPath("/data/Nova/Great Works/CD 2/05 Allegro.mp3");
    dropWorseTags(guessed, {{"title", "Symphony No. 5 - Allegro"}, {"album", "Great Works (Disc 2)"}});
    EXPECT_EQ(valueOf(guessed, "trackNumber") + valueOf(guessed, "discNumber"), "52")
        << "names that tell them, too";

    // From the path alone, 101 is taken to begin with disc 1. An own track of 101 shows that the
    // number was meant whole, so the disc is dropped.
    guessed = VQTagLibImportTagsFromPath("/data/Nova/Tales/101 Chapter.mp3");
    EXPECT_EQ(valueOf(guessed, "discNumber"), "1");
    dropWorseTags(guessed, {{"title", "Chapter"}, {"trackNumber", "101"}});
    EXPECT_EQ(valueOf(guessed, "discNumber"), "");
}
