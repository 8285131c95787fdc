/*
 * Checks how far a song's own tags, guesses and length agree with an album found in the network.
 * proofOf answers with three separate verdicts, on recording, album and edition, and provenTags
 * then chooses between the song's text and the found one. The tests start from the same answer(),
 * change one or two details of it or of the song, and compare the verdicts as words.
 */
#include "loadtags/Proof.h"

#include <gtest/gtest.h>

using namespace lorimel;

namespace {

// "Salt" by The Harbour Band, the second of ten songs on the only disc of "Ebb" (1998).
VQTagLibImportNetworkAlbum answer() {
    VQTagLibImportNetworkAlbum answer;
    answer.artist.set("The Harbour Band", "artist");
    answer.artist.aliases = {"The Harbour Band", "Hafenband"};
    answer.release.set("Ebb", "release");
    answer.release.year = 1998;
    answer.release.trackCount = 10;
    answer.release.discNumber = answer.release.discCount = 1;
    // The copy is taken after the year and the counts are set, so it has them too. Tests that
    // change answer.release later leave this copy as it is.
    answer.release.alternatives = {answer.release};
    answer.printedAlbum = "Ebb";
    answer.track.set("Salt", "recording");
    answer.track.title = "Salt";
    answer.track.artist = "The Harbour Band";
    answer.track.position = 2;
    answer.track.duration = 200;
    return answer;
}

// "recording " and "album " carry a blank at their end and "edition" does not, so an expected text
// without an edition must end in a blank.
std::string proven(const KnownSong& song, const VQTagLibImportNetworkAlbum& answer) {
    const Proof proof = proofOf(song, answer);
    return std::string(proof.recording ? "recording " : "") + (proof.album ? "album " : "") +
           (proof.edition ? "edition" : "");
}

KnownSong songWith(TagDictionary tags, int seconds = 200) {
    return {.tags = std::move(tags), .guessed = {}, .seconds = seconds};
}

constexpr char all[] = "recording album edition", band[] = "The Harbour Band";

} // namespace

TEST(Proof, NeedsAReasonForEachDoubt) {
    // The better the names agree, the less the length matters: 12 seconds instead of 200 pass when
    // title, artist and album match, while "The Harbor Band" passes at 200 seconds and fails at
    // 230. Swapped title and artist are recognized, and "Hafenband" matches as an alias. A title
    // that the album lacks leaves just the album proven.
    const struct {
        const char *title, *artist, *album;
        int seconds;
        const char* proven;
    } cases[] = {
        {"Salt", band, "Ebb", 200, all},
        {"salt", "harbour band", "EBB", 12, all}, // a part of the song, perhaps
        {"Salt", band, "", 200, all},
        {"Salt", band, "", 260, ""}, // recorded again
        {"Salt", "The Harbor Band", "Ebb", 200, all},
        {"Salt", "Hafenband", "Ebb", 200, all},
        {"Salt", "The Harbor Band", "Ebb", 230, ""}, // others with a like name
        {"Salt", "The Harbor Band", "First Steps", 200, ""},
        {"Salt", "The Harbour Bandits", "Ebb", 200, ""},
        {band, "Salt", "Ebb", 200, all},
        {"Salt (Live)", band, "Ebb", 200, "album "},
        {"Bonus", band, "Ebb", 200, "album "},
        {"22", band, "Ebb", 200, "album "},
        {"Salt", band, "Ebb (Deluxe)", 200, "recording album "},
        {"Salt", band, "Ebb [Disc 1]", 200, all},
        {"Salt", band, "Ebb (Demos)", 200, ""},
        {"Salt", band, "Ebb II", 200, "recording "}, // a sampler may have the very song
        {"Salt", band, "Live in Bern", 200, ""},
    };
    for (const auto& each : cases)
        EXPECT_EQ(proven(songWith({{"title", each.title}, {"artist", each.artist}, {"album", each.album}},
                                  each.seconds),
                         answer()),
                  each.proven)
            << each.title << " / " << each.artist << " / " << each.album << ' ' << each.seconds;
}

TEST(Proof, OfAnEditionIsNothingThatANumberSpeaksAgainst) {
    // The answer is song 2 of 10 on disc 1 from 1998, so "02/10" agrees. With title, artist and
    // album matching, a wrong number costs the edition alone.
    const struct {
        TagName field;
        const char *number, *proven;
    } cases[] = {{"trackNumber", "02/10", all},
                 {"trackNumber", "7", "recording album "},
                 {"tracksTotal", "12", "recording album "},
                 {"discNumber", "2", "recording album "},
                 {"year", "1998", all},
                 {"year", "2011", "recording album "}};
    for (const auto& [field, number, expected] : cases) {
        KnownSong song = songWith({{"title", "Salt"}, {"artist", band}, {"album", "Ebb"}});
        song.tags[field] = number;
        EXPECT_EQ(proven(song, answer()), expected) << field << ' ' << number;
    }
}

TEST(Proof, ABonusDiscHasOtherVersionsOfTheSongsOfOtherAlbums) {
    KnownSong song =
        songWith({{"title", "Salt"}, {"artist", band}, {"album", "Ebb II"}, {"discNumber", "2"}});
    EXPECT_EQ(proven(song, answer()), "recording ");
    VQTagLibImportNetworkAlbum bonus = answer();
    // On the second disc the same title is no proof of the recording while the song names "Ebb
    // II". Once it names "Ebb", everything is proven.
    bonus.release.discNumber = bonus.release.discCount = 2;
    EXPECT_EQ(proven(song, bonus), "");
    song.tags["album"] = "Ebb";
    EXPECT_EQ(proven(song, bonus), all);
}

TEST(Proof, ASongWithoutATitleIsKnownByItsPlaceInASetOfDiscs) {
    VQTagLibImportNetworkAlbum first = answer();
    // With two discs, track 2 may be on either, so the place is settled when the song says disc 1.
    // The length of 0 does not speak against it.
    first.release.discCount = 2;
    KnownSong song = songWith({{"artist", band}, {"album", "Ebb"}, {"trackNumber", "2"}}, 0);
    for (const auto& [disc, expected] : {std::pair{"", "album "}, {"1", all}, {"2", "album "}}) {
        song.tags["discNumber"] = disc;
        EXPECT_EQ(proven(song, first), expected) << disc;
    }
}

TEST(Proof, AnotherAlbumMayHaveTheSameName) {
    // The song is 60 seconds too long and from another year, so even three equal names prove
    // nothing. With the year 1998 the same length is accepted.
    KnownSong song = songWith({{"title", "Salt"}, {"artist", band}, {"album", "Ebb"}, {"year", "1971"}}, 260);
    EXPECT_EQ(proven(song, answer()), "");
    song.tags["year"] = "1998";
    EXPECT_EQ(proven(song, answer()), all);
}

TEST(Proof, ANumberSpeaksAgainstAnAlbumThatTheSongDoesNotName) {
    // Without an album tag, track 7 against position 2 costs the album as well as the edition.
    KnownSong song = songWith({{"title", "Salt"}, {"artist", band}, {"trackNumber", "7"}});
    EXPECT_EQ(proven(song, answer()), "recording ");
    song.tags["trackNumber"] = "2";
    EXPECT_EQ(proven(song, answer()), all);
}

TEST(Proof, TheFolderOfASamplerNamesTheAlbum) {
    KnownSong song = songWith({{"title", "Salt"}, {"artist", band}});
    // A guessed album may be the name of just some folder, so it counts against the answer when
    // the guesses call it a sampler.
    song.guessed = {{"album", "Summer Hits"}};
    EXPECT_EQ(proven(song, answer()), all) << "any folder";
    song.guessed["albumArtist"] = "Various Artists";
    EXPECT_EQ(proven(song, answer()), "recording ");
}

TEST(Proof, TheFolderAndTheNumberInItSpeakAgainstAnAlbum) {
    KnownSong song = songWith({{"title", "Salt"}, {"artist", band}});
    song.guessed = {{"album", "Ribbon Rock 27"}, {"trackNumber", "7"}};
    EXPECT_EQ(proven(song, answer()), "recording ");
    song.guessed["trackNumber"] = "2";
    EXPECT_EQ(proven(song, answer()), all);
}

TEST(Proof, ShopsWriteTheTypeOfAnAlbumBehindItsName) {
    const KnownSong song = songWith({{"title", "Salt"}, {"artist", band}, {"album", "Ebb - Single"}});
    VQTagLibImportNetworkAlbum album = answer();
    album.release.primaryType = "Album";
    EXPECT_EQ(proven(song, album), "recording ");
    // "- Single" is read as the type, so it must agree with primaryType. The song's longer
    // spelling is then kept over the found "Ebb".
    album.release.primaryType = "Single";
    EXPECT_EQ(proven(song, album), all);
    EXPECT_EQ(valueOf(provenTags(song, album, {{"album", "Ebb"}}, {true, true, true}), "album"),
              "Ebb - Single");
}

TEST(Proof, AnAlbumHasTheNameOfAllItsEditions) {
    const KnownSong song = songWith({{"title", "Salt"}, {"artist", band}});
    VQTagLibImportNetworkAlbum album = answer();
    album.printedAlbum = "Ebb (Deluxe)";
    EXPECT_EQ(valueOf(provenTags(song, album, {{"album", "Ebb"}}, {true, true, true}), "album"), "Ebb");
}

TEST(Proof, TheSoundNeedsNoNames) {
    KnownSong song = songWith({});
    EXPECT_EQ(proven(song, answer()), "");
    VQTagLibImportNetworkAlbum heard = answer();
    heard.isHeard = true;
    EXPECT_EQ(proven(song, heard), all);
    // Being heard replaces missing names, but it does not outweigh a title that differs.
    song.tags = {{"title", "Pepper"}};
    EXPECT_EQ(proven(song, heard), "");
}

TEST(Proof, ATextThatIsThereIsOnlySpeltBetter) {
    // A found text replaces the song's own when it corrects the spelling, as SALT to Salt, or when
    // the own one is an alias or a placeholder like "Track 02". Additions such as "(Demo)" or
    // "feat. Ann" are kept, as are a differing genre and year, and an empty field is filled.
    const struct {
        TagName field;
        const char *own, *found, *shown;
    } cases[] = {
        {"title", "SALT", "Salt", "Salt"},
        {"title", "Salt - 2011 Remaster", "Salt", "Salt - 2011 Remaster"},
        {"title", "A Summer by the Northern Sea (Demo)", "A Summer by the Northern Sea",
         "A Summer by the Northern Sea (Demo)"},
        {"artist", "Hafenband", "The Harbour Band feat. Ann", "The Harbour Band feat. Ann"},
        {"artist", band, "The Harbour Band feat. Ann", band},
        {"artist", "The Harbour Band feat. Ann", band, "The Harbour Band feat. Ann"},
        {"album", "Ebb (Deluxe)", "Ebb", "Ebb (Deluxe)"},
        {"genre", "Folk", "Rock", "Folk"},
        {"year", "2011", "1998", "2011"},
        {"composer", "", "Ann", "Ann"},
        {"title", "Track 02", "Salt", "Salt"},
    };
    for (const auto& [field, own, found, shown] : cases) {
        const KnownSong song = songWith({{field, own}});
        EXPECT_EQ(valueOf(provenTags(song, answer(), {{field, found}}, {true, true, true}), field), shown)
            << own;
    }
}
