/*
 * Checks which artist, album and track a lookup settles on, given names from tags, a place, a
 * length, a year or the sound of a file. Each test fills a Catalogue, sometimes wraps one of its
 * services, and runs a query through lookUp(). That helper first looks the song up and then has
 * describe() complete the same result. Besides the answer, the tests watch the score and the
 * requests the catalogue counted, since names should suffice without the sound and few requests
 * should do.
 */
#include "loadtags/NetworkLookup.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "loadtags/Catalogue.h"
#include "services/ReleaseRanking.h"

using namespace lorimel;

namespace {

// The overlaps matter: "Home" is third and "Lanterns" second on both studio albums, "Salt" is also
// on the live album, and Ann has an "Open Water" too. A change here moves the expected answers of
// many tests.
const std::vector<Catalogue::Album> harbourAlbums = {
    {"The Harbour Band", "Night Tides", {"Open Water", "Lanterns", "Home"}, 1998},
    {"The Harbour Band", "Ebb", {"Salt", "Lanterns", "Home"}, 2001},
    {"The Harbour Band", "Live at the Harbour", {"Open Water", "Salt"}, 2003, "Album", "Live"},
    {"Ann", "Ann", {"Open Water", "Ann's Song"}, 2005},
};

// Leaves the whole title, length, year and disc at their defaults; tests that need them set them
// afterwards.
VQTagLibImportNetworkQuery query(std::vector<std::string> artists, std::vector<std::string> albums,
                                 std::vector<std::string> titles, int trackNumber = 0) {
    VQTagLibImportNetworkQuery query;
    query.artists = std::move(artists);
    query.albums = std::move(albums);
    query.titles = std::move(titles);
    query.trackNumber = trackNumber;
    return query;
}

VQTagLibImportNetworkAlbum lookUp(Catalogue& catalogue, const VQTagLibImportNetworkQuery& query,
                                  const std::string& path = "/song.mp3") {
    VQProcessInterfaceStd process;
    const Lookup lookup{process, catalogue.services};
    auto result = VQTagLibImportNetworkAlbumLookup(lookup, query, path);
    // Works on the result in place and through the same services, so its requests are counted as
    // well.
    describe(lookup, result, query);
    return result;
}

} // namespace

TEST(NetworkLookup, FindsASongByItsNames) {
    // Case and a missing article do no harm, nor does an unknown artist ahead of the right one. In
    // the second case the catalogue finds no "Salt" in place 3, so the wrong number must be given
    // up. Without an album the studio album goes before the live one.
    const struct {
        VQTagLibImportNetworkQuery query;
        const char *album, *title;
        int position;
    } cases[] = {
        {query({"harbour band"}, {"Ebb"}, {"lanterns"}), "Ebb", "Lanterns", 2},
        {query({"Nobody", "Harbour Band"}, {"Ebb"}, {"Salt"}, 3), "Ebb", "Salt", 1},
        {query({"The Harbour Band"}, {}, {"Salt"}), "Ebb", "Salt", 1},
        {query({"The Harbour Band"}, {}, {"Open Water"}), "Night Tides", "Open Water", 1},
    };
    for (const auto& each : cases) {
        Catalogue catalogue(harbourAlbums);
        const auto result = lookUp(catalogue, each.query);
        EXPECT_EQ(result.artist.name, "The Harbour Band");
        EXPECT_EQ(result.albumName(), each.album);
        EXPECT_EQ(result.title(), each.title);
        EXPECT_EQ(result.track.position, each.position);
        EXPECT_EQ(result.score, 10000);
        // count() rather than [], which would add the key.
        EXPECT_EQ(catalogue.requests.count("sound"), 0) << "names are enough";
    }
}

TEST(NetworkLookup, TellsSongsApartWhoseNamesAreAlike) {
    // All three are asked for as "Shadow", which equals none of the full titles, so a search by
    // title finds nothing and the album's track list has to serve. Only wholeTitle tells the songs
    // apart.
    const std::vector<Catalogue::Album> albums = {
        {"The Harbour Band", "Night Tides", {"Shadow (I Can’t Wait)", "Shadow…", "Sudden/Shadow"}}};
    for (const char* title : albums[0].titles) {
        Catalogue catalogue(albums);
        auto wanted = query({"The Harbour Band"}, {"Night Tides"}, {"Shadow"});
        wanted.wholeTitle = title;
        EXPECT_EQ(lookUp(catalogue, wanted).title(), title);
    }
}

TEST(NetworkLookup, WithoutAnAlbumTheVeryTitleTellsSongsApart) {
    Catalogue catalogue({{"The Harbour Band", "Ebb", {"Fire (I Can't Wait)"}, 1990},
                         {"The Harbour Band", "Night Tides", {"Home", "Fire"}, 1998}});
    // The old function is copied into the capture before the new one takes its place; calling the
    // member from inside would never end. The copy still counts in the same catalogue.
    catalogue.services.artistAlbums = [all = catalogue.services.artistAlbums](auto& process, auto& name,
                                                                              auto&, int) {
        return all(process, name, {}, 0); // a search for either title finds both
    };
    auto wanted = query({"The Harbour Band"}, {}, {"Fire"});
    for (const char* title : {"Fire (I Can't Wait)", "Fire"}) {
        wanted.wholeTitle = title;
        EXPECT_EQ(lookUp(catalogue, wanted).title(), title);
    }
    // No song has this remark, so the plain "Fire" is nearer than the one with a different remark.
    wanted.wholeTitle = "Fire (2004 Remaster)";
    EXPECT_EQ(lookUp(catalogue, wanted).albumName(), "Night Tides");
}

TEST(NetworkLookup, WithoutAnAlbumTheYearTellsWhichOneItIs) {
    // "Home" is the third song on both albums, so the place could not help. 1960 fits neither of
    // them and gives the same answer as no year at all.
    auto wanted = query({"The Harbour Band"}, {}, {"Home"});
    for (const auto& [year, album] : {std::pair{0, "Night Tides"}, {2001, "Ebb"}, {1960, "Night Tides"}}) {
        Catalogue catalogue(harbourAlbums);
        wanted.year = year;
        EXPECT_EQ(lookUp(catalogue, wanted).albumName(), album);
    }
}

TEST(NetworkLookup, WhereNobodyKnowsTheAlbumThePlaceTellsWhichOneItIs) {
    for (const auto& [place, album] : {std::pair{2, "Night Tides"}, {1, "Ebb"}}) {
        // Both albums are from 1998 and neither is called "Road Trip", so only the place of "Home"
        // is left: second on one, first on the other.
        Catalogue catalogue({{"The Harbour Band", "Night Tides", {"Open Water", "Home"}, 1998},
                             {"The Harbour Band", "Ebb", {"Home", "Salt"}, 1998}});
        EXPECT_EQ(lookUp(catalogue, query({"The Harbour Band"}, {"Road Trip"}, {"Home"}, place)).albumName(),
                  album);
    }
}

namespace {

// An album with an edition that has more songs.
class TwoEditions : public Catalogue {
  public:
    // The base class fills the services first, and this constructor then wraps two of them.
    explicit TwoEditions(std::vector<VQTagLibNetworkTrack> more)
        : Catalogue({{"The Harbour Band", "Ebb", {"Salt", "Home"}}}) {
        services.artistAlbums = [old = services.artistAlbums](auto& process, auto& name, auto&&, int) {
            // Drops the title and the place, so "Ebb" is found even for songs that only the longer
            // edition has.
            VQTagLibNetworkAlbum artist = old(process, name, {}, 0);
            for (auto& album : artist.releases) {
                VQTagLibNetworkRelease longer = album;
                longer.id = "longer";
                longer.trackCount = 9;
                album.alternatives.push_back(longer);
            }
            return artist;
        };
        services.releaseDetails = [old = services.releaseDetails, more](auto& process, auto& name, auto& id) {
            // Either edition is fetched under the id of the short one and then given the id that
            // was asked for. So requests["release release Ebb"] counts the requests for both
            // editions together.
            VQTagLibNetworkAlbum details = old(process, name, "release Ebb");
            details.releases[0].id = id;
            auto& tracks = details.releases[0].tracks;
            // Done before the other songs are added, which keep lengths of their own.
            for (VQTagLibNetworkTrack& track : tracks) track.duration = 200;
            if (id == "longer") tracks.insert(tracks.end(), more.begin(), more.end());
            return details;
        };
    }
};

// Splits the title as the catalogue does, with the bracketed part only in title. A length of 0
// means that it is not known.
VQTagLibNetworkTrack trackOf(const char* title, int position, int seconds, const char* artist = "") {
    VQTagLibNetworkTrack track;
    track.set(VQStringStripBracketed(title), std::string("recording ") + title);
    track.title = title;
    track.artist = artist;
    track.position = position;
    track.duration = seconds;
    return track;
}

} // namespace

TEST(NetworkLookup, AVersionOfASongIsFoundInTheEditionThatHasIt) {
    TwoEditions catalogue({trackOf("Salt (Remix)", 3, 300), trackOf("Salt", 4, 240)});
    const struct {
        // With 241 seconds the "Salt" of 240 is nearer than the one of 200. For "Salt (Live)" no
        // title has the remark, and 203 seconds lead back to the first song.
        const char* title;
        int place, seconds, found;
    } cases[] = {
        {"Salt (remix)", 0, 0, 3},  {"Salt (remix)", 1, 300, 3}, // a wrong number leads nobody astray
        {"Salt", 0, 0, 1},          {"Salt", 0, 241, 4},         // the demo, which has no other name
        {"Salt (Live)", 0, 203, 1},                              // a remark that the service keeps elsewhere
    };
    for (const auto& each : cases) {
        auto wanted = query({"The Harbour Band"}, {"Ebb"}, {"Salt"}, each.place);
        wanted.wholeTitle = each.title;
        wanted.seconds = each.seconds;
        EXPECT_EQ(lookUp(catalogue, wanted).track.position, each.found) << each.title << ' ' << each.seconds;
    }
    // The cases above used the same catalogue, and their requests must not count below.
    catalogue.requests.clear();
    auto wanted = query({"The Harbour Band"}, {"Ebb"}, {"Home"});
    wanted.wholeTitle = "Home";
    lookUp(catalogue, wanted);
    // The short edition has "Home" under exactly this title, so the longer one need not be
    // fetched.
    EXPECT_EQ(catalogue.requests["release release Ebb"], 1) << "one edition is enough for the very title";
}

TEST(NetworkLookup, OnlyTheEditionThatIsKnownToHaveTheSongIsAskedFor) {
    TwoEditions catalogue({trackOf("Salt (Remix)", 3, 300)});
    // Wraps the service a second time: a search with a title now gives three releases, and only
    // the last has an edition that lists the remix.
    catalogue.services.artistAlbums = [old = catalogue.services.artistAlbums](auto& process, auto& name,
                                                                              auto& title, int place) {
        VQTagLibNetworkAlbum artist = old(process, name, title, place);
        if (title.empty()) return artist;
        // The function underneath ignores the title and finds "Ebb", so there is a first release
        // to copy. The two copies go in front, which moves the original to index 2.
        artist.releases.insert(artist.releases.begin(), 2, artist.releases[0]); // more albums have the song
        artist.releases[2].alternatives.back().tracks = {trackOf("Salt (Remix)", 3, 300)};
        return artist;
    };
    auto wanted = query({"The Harbour Band"}, {}, {"Salt"});
    wanted.wholeTitle = "Salt (Remix)";
    EXPECT_EQ(lookUp(catalogue, wanted).track.position, 3);
    // One request for details in all, so neither the copies nor the short edition were tried
    // before the right one.
    EXPECT_EQ(catalogue.requests["release release Ebb"], 1);
}

TEST(NetworkLookup, TheSoundTellsAVersionWhoseNamesAreInTheWrongPlace) {
    TwoEditions catalogue({trackOf("Salt (Remix)", 3, 300)});
    // hear() stores the name "Salt"; the full title is set on the track it returns. Artist and
    // title are swapped in the query, so its whole title is no help in finding the remix.
    catalogue.hear("The Harbour Band", "Ebb", "Salt").title = "Salt (Remix)";
    auto wanted = query({"Salt"}, {"Ebb"}, {"The Harbour Band"});
    wanted.wholeTitle = "The Harbour Band";
    EXPECT_EQ(lookUp(catalogue, wanted).track.position, 3);
}

TEST(NetworkLookup, TheArtistTellsTheSongsOfASamplerApart) {
    // Title and unknown length are the same for both, which leaves only the artist of the track.
    // The first one must not win by its order.
    TwoEditions catalogue({trackOf("Mirror", 3, 0, "Ann"), trackOf("Mirror", 4, 0, "The Harbour Band")});
    auto wanted = query({"The Harbour Band"}, {"Ebb"}, {"Mirror"});
    wanted.wholeTitle = "Mirror";
    EXPECT_EQ(lookUp(catalogue, wanted).track.position, 4);
}

TEST(NetworkLookup, TheLengthTellsASongFromItsDemoOnTheSameAlbum) {
    TwoEditions catalogue({trackOf("Mirror", 3, 200), trackOf("Mirror", 4, 204)});
    auto wanted = query({"The Harbour Band"}, {"Ebb"}, {"Mirror"});
    wanted.wholeTitle = "Mirror";
    // Without a length the first song stands. 201 is one second from the first and three from the
    // second; 204 fits the second exactly.
    for (const auto& [seconds, place] : {std::pair{0, 3}, {201, 3}, {204, 4}}) {
        wanted.seconds = seconds;
        EXPECT_EQ(lookUp(catalogue, wanted).track.position, place);
    }
}

TEST(NetworkLookup, ANumberInAFileNameLeadsToNoLikeSong) {
    Catalogue catalogue(
        {{"The Harbour Band", "Ebb", {"Salt", "Symphony No. 5", "Sudden Salt", "Symphony No. 9"}}});
    const struct {
        const char* title;
        int place, found;
    } cases[] = {{"Salt", 3, 1}, {"Simphony No. 9", 2, 4}};
    // "Sudden Salt" is third but is another song, so "Salt" stays the first. The misspelt
    // "Simphony No. 9" is as near to "No. 5", which even has the place asked for, but the number
    // in the title decides.
    for (const auto& each : cases) {
        auto wanted = query({"The Harbour Band"}, {"Ebb"}, {each.title}, each.place);
        wanted.wholeTitle = each.title;
        EXPECT_EQ(lookUp(catalogue, wanted).track.position, each.found) << each.title;
    }
}

TEST(NetworkLookup, TheAlbumThatIsNearlyTheOneInTheTagsWins) {
    // "Ann" and "Summer Hits 3" share the year 1995 that every query carries. For the misspelt
    // "Sommer Hits 2" that year speaks for the wrong volume, and the number in the name must
    // outweigh it.
    const std::vector<Catalogue::Album> albums = {{"Ann", "Ann", {"Salt"}, 1995},
                                                  {"Ann", "Summer Hits 2", {"Home", "Salt"}, 1996},
                                                  {"Ann", "Summer Hits 3", {"Salt"}, 1995},
                                                  {"Ann", "The Songs of a Summer by the Sea", {"Salt"}}};
    const struct {
        const char *known, *found;
    } cases[] = {{"Summer Hits 3", "Summer Hits 3"},
                 {"Sommer Hits 2", "Summer Hits 2"},
                 {"The Songs of a Summer by the S", "The Songs of a Summer by the Sea"}};
    for (const auto& each : cases)
        for (const bool isHeard : {false, true}) {
            Catalogue catalogue(albums);
            auto wanted = query({"Ann"}, {each.known}, {"Salt"});
            wanted.year = 1995; // which another album has, too
            if (isHeard) {
                // All four are heard with the same score and the artist's name finds nothing, so
                // the album's name has to choose among the candidates.
                for (const Catalogue::Album& album : albums) catalogue.hear("Ann", album.name, "Salt");
                wanted.artists = {"Misspelt"};
            }
            EXPECT_EQ(lookUp(catalogue, wanted).albumName(), each.found) << isHeard;
        }
}

TEST(NetworkLookup, ThePlaceTellsTwoVersionsOfASongApart) {
    Catalogue catalogue({{"The Harbour Band", "Ebb", {"Salt", "Home", "Salt (Reprise)"}}});
    // No whole title is given, so "Salt" fits both songs and the place decides. A place whose song
    // has another name is ignored instead, as the tests above show.
    EXPECT_EQ(lookUp(catalogue, query({"The Harbour Band"}, {"Ebb"}, {"Salt"}, 3)).title(), "Salt (Reprise)");
}

TEST(NetworkLookup, LooksForASongOnItsOwnDiscFirst) {
    Catalogue catalogue(harbourAlbums);
    const auto oneDisc = catalogue.services.releaseDetails;
    catalogue.services.releaseDetails = [&](auto& process, auto& name, auto& id) {
        // Makes a second disc from the first, without "Home" and with each song one place later.
        // So "Salt" is first on disc 1 and second on disc 2.
        VQTagLibNetworkAlbum details = oneDisc(process, name, id);
        details.releases.push_back(details.releases.front());
        for (int number = 1; auto& disc : details.releases) disc.discNumber = number++;
        auto& bonus = details.releases.back().tracks;
        bonus.pop_back();
        for (VQTagLibNetworkTrack& track : bonus) ++track.position;
        return details;
    };
    auto wanted = query({"The Harbour Band"}, {"Ebb"}, {"Salt"}, 2); // where only the second disc has it
    // Without a disc the place 2 leads to the second one. A known disc goes before the place: with
    // 1 the song is found there although it is first.
    for (const auto& [known, found] : {std::pair{0, 2}, {1, 1}, {2, 2}}) {
        wanted.discNumber = known;
        EXPECT_EQ(lookUp(catalogue, wanted).release.discNumber, found);
    }
    // The disc number is still 2 from the last round, so the search has to go on to the other
    // disc.
    wanted.titles = {"Home"};
    EXPECT_EQ(lookUp(catalogue, wanted).release.discNumber, 1) << "it is not on the second";
}

TEST(NetworkLookup, ASamplerStaysOneWhenASongOfItWasRecognised) {
    Catalogue catalogue({{"Bea", "Summer Hits", {"Salt"}, 1999, "Album", "CompilationVA"}});
    catalogue.hear("Bea", "Summer Hits", "Salt");
    // The sound service says less than the catalogue does. The "CompilationVA" of the details must
    // win, because a plain "Compilation" would keep Bea as the album artist.
    catalogue.heard.albums[0].releases[0].secondaryType = "Compilation";
    EXPECT_EQ(lookUp(catalogue, {}).artists().albumArtist, "");
}

TEST(NetworkLookup, APartOfANameIsNoAlbum) {
    Catalogue catalogue(harbourAlbums);
    // "Harbour" is only a part of "Live at the Harbour", which has the song too. It must not pull
    // the answer there.
    const auto wanted = query({"The Harbour Band"}, {"Harbour"}, {"Open Water"});
    EXPECT_EQ(lookUp(catalogue, wanted, {}).albumName(), "Night Tides");
}

TEST(NetworkLookup, ABootlegIsNoBetterForHavingTheSongInItsPlace) {
    auto albums = harbourAlbums;
    // Its status makes its id differ from the official album of the same name. "Home" is first
    // here and third there, so the place 1 speaks for the bootleg and must not be enough.
    albums.push_back(
        {"The Harbour Band", "Night Tides", {"Home", "Open Water"}, 1999, "Album", "", "Bootleg"});
    Catalogue catalogue(albums);
    const auto result = lookUp(catalogue, query({"The Harbour Band"}, {"Night Tides"}, {"Home"}, 1));
    EXPECT_EQ(result.release.status, "Official");
    EXPECT_EQ(result.track.position, 3);
}

TEST(NetworkLookup, WithoutATrackAnAlbumOrAnArtistIsAnAnswerToo) {
    Catalogue catalogue(harbourAlbums);
    auto result = lookUp(catalogue, query({"The Harbour Band"}, {"Ebb"}, {}, 3), {});
    EXPECT_EQ(result.title(), "Home") << "the place tells";

    // The third song of "Ebb" is "Home", but a title that is given and not found must not be
    // replaced by the one in its place.
    result = lookUp(catalogue, query({"The Harbour Band"}, {"Ebb"}, {"Unheard"}, 3), {});
    EXPECT_EQ(result.albumName(), "Ebb");
    EXPECT_EQ(result.title(), "") << "the album's name is no title";
    EXPECT_EQ(result.score, 2000);

    // The score falls with what was found: 2000 for the album without a song, 1000 for the artist
    // alone, and 0 below, where the artist is unknown.
    result = lookUp(catalogue, query({"The Harbour Band"}, {"Unheard"}, {"Unheard"}), {});
    EXPECT_EQ(result.artist.name, "The Harbour Band");
    EXPECT_EQ(result.albumName(), "");
    EXPECT_EQ(result.score, 1000);

    result = lookUp(catalogue, query({"Nobody"}, {"Ebb"}, {"Salt"}), {});
    EXPECT_FALSE(result.hasArtist());
    EXPECT_EQ(result.score, 0);
}

TEST(NetworkLookup, RecognizesASongByItsSound) {
    Catalogue catalogue(harbourAlbums);
    catalogue.hear("The Harbour Band", "Ebb", "Salt");
    const auto result = lookUp(catalogue, {});
    EXPECT_EQ(result.albumName(), "Ebb");
    EXPECT_EQ(result.title(), "Salt");
    EXPECT_EQ(result.track.position, 1);
    // 4000 stands for a song that a search has confirmed, 1000 for one known from the sound alone,
    // as in the test of the unknown quartet. The sound adds 2000 and a thousand times its score,
    // cut to a whole number: 2990 for 0.99.
    EXPECT_EQ(result.score, 4000 + 2969) << "confirmed by a search; 0.97 is a little less in binary";
}

TEST(NetworkLookup, KnowsARecordingWhateverItIsCalled) {
    Catalogue catalogue(harbourAlbums);
    // Heard songs and catalogue tracks both have ids of the form "recording" and title, so this
    // one points to "Salt" under the name of "Lanterns". The id goes first; the name is used once
    // no track has the id.
    catalogue.hear("The Harbour Band", "Ebb", "Lanterns").id = "recording Salt";
    EXPECT_EQ(lookUp(catalogue, {}).title(), "Salt");
    catalogue.heard.albums[0].releases[0].tracks[0].id = "merged since";
    EXPECT_EQ(lookUp(catalogue, {}).title(), "Lanterns");
}

TEST(NetworkLookup, TakesTheFirstCandidateThatIsConfirmed) {
    Catalogue catalogue(harbourAlbums);
    // The better score belongs to a song the catalogue doesn't have, so the second candidate wins
    // because it can be confirmed.
    catalogue.hear("Unknown Quartet", "Nowhere", "Sugar", 0.99);
    catalogue.hear("The Harbour Band", "Ebb", "Salt", 0.9);
    EXPECT_EQ(lookUp(catalogue, {}).artist.name, "The Harbour Band");

    // With nothing to confirm any candidate, the one that was heard is still an answer.
    Catalogue empty({});
    empty.hear("Unknown Quartet", "Nowhere", "Salt", 0.99);
    const auto result = lookUp(empty, {});
    EXPECT_EQ(result.artist.name, "Unknown Quartet");
    EXPECT_EQ(result.score, 1000 + 2990);
}

TEST(NetworkLookup, AnotherVolumeTellsNothingOfTheOneThatWasRecognised) {
    // The names differ only in the number. Taking volume 3 for volume 2 would show up as the year
    // 2003.
    Catalogue catalogue({{"Ann", "Summer Hits 3", {"Home"}, 2003}});
    catalogue.hear("Ann", "Summer Hits 2", "Salt");
    const auto result = lookUp(catalogue, {});
    EXPECT_EQ(result.albumName(), "Summer Hits 2");
    EXPECT_EQ(result.release.year, 0);
}

TEST(NetworkLookup, ALongListOfCandidatesCostsFewRequests) {
    Catalogue catalogue(harbourAlbums);
    // Thirty releases with falling scores, from 0.97 to 0.68, none of which the catalogue knows.
    // Asking about each would far exceed the limit below.
    for (int i = 0; i < 30; ++i)
        catalogue.hear("The Harbour Band", "Bootleg " + std::to_string(i), "Salt", 0.97 - i / 100.0);
    EXPECT_TRUE(lookUp(catalogue, {}).isComplete());
    // Counts different requests; one that is repeated counts once.
    EXPECT_LE(catalogue.requests.size(), 10);
}

TEST(NetworkLookup, StopsBetweenRequests) {
    struct StoppedAfter : VQProcessInterfaceStd {
        explicit StoppedAfter(int requests, const Catalogue& catalogue)
            : requests(requests), catalogue(catalogue) {}
        // Turns true as soon as the given number of requests was made, so the lookup has to ask
        // before each new one.
        bool isStopRequested() override { return catalogue.requestCount() >= requests; }
        int requests;
        const Catalogue& catalogue;
    };
    // The query finds Ann but not the title, which keeps the lookup busy for at least seven
    // requests. With 0 it must not make a single one. An exact count also fails if it stops too
    // soon.
    for (int requests = 0; requests < 8; ++requests) {
        Catalogue catalogue(harbourAlbums);
        catalogue.hear("The Harbour Band", "Ebb", "Salt");
        StoppedAfter process(requests, catalogue);
        // Called without lookUp(), since describe() could make requests of its own.
        VQTagLibImportNetworkAlbumLookup({process, catalogue.services},
                                         query({"Nobody", "Ann"}, {"Ann"}, {"Unheard"}), "/song.mp3");
        EXPECT_EQ(catalogue.requestCount(), requests);
    }
}

TEST(NetworkLookup, DescribesASong) {
    Catalogue catalogue(harbourAlbums);
    catalogue.described.genres = {"Rock", "Pop", "Folk Rock"};
    catalogue.described.tags = {"sea", "harbour", "night"};
    // The description offers an earlier year for the album, 1996 against 1998 in the catalogue,
    // and a still earlier one for "Night Tides 2", which is a different album.
    for (const auto& [name, year] : {std::pair{"Night Tides", 1996}, {"Night Tides 2", 1971}}) {
        VQTagLibNetworkAlbumRelease& release = catalogue.described.releases.emplace_back();
        release.name = name;
        release.year = year;
        release.status = "Official";
        release.primaryType = "album";
    }
    auto wanted = query({"The Harbour Band"}, {"Night Tides"}, {"Home"});
    EXPECT_EQ(lookUp(catalogue, wanted).release.year, 1998);
    EXPECT_EQ(catalogue.requests.count("description The Harbour Band: Night Tides"), 0) << "nobody wants it";

    // Only now is a description asked for. It gives both a year and genres, so the listeners'
    // service is not needed.
    wanted.wantsYear = wanted.wantsGenre = true;
    const auto result = lookUp(catalogue, wanted);
    EXPECT_EQ(result.release.year, 1996) << "the other album has another number";
    EXPECT_THAT(result.genres(), testing::Contains("Folk Rock"));
    EXPECT_EQ(catalogue.requests["description The Harbour Band: Night Tides"], 1);
    EXPECT_EQ(catalogue.requests.count("listeners The Harbour Band: Night Tides"), 0) << "that was enough";
}

TEST(NetworkLookup, NamesTheArtistOfASampler) {
    // "-" as track artist stands for none, and the album's artist is shown. A "Compilation" may
    // belong to one artist and keeps Ann; "CompilationVA" or the name "Various Artists" leaves no
    // album artist.
    const struct {
        const char *albumArtist, *secondaryType, *trackArtist, *artist, *shownAlbumArtist;
    } cases[] = {
        {"Ann", "", "Ann feat. Bea", "Ann feat. Bea", "Ann"},
        {"Ann", "Compilation", "Bea", "Bea", "Ann"},
        {"Ann", "Compilation", "-", "Ann", "Ann"},
        {"Various Artists", "", "Bea", "Bea", ""},
        {"Label", "CompilationVA", "Bea", "Bea", ""},
    };
    for (const auto& each : cases) {
        // artists() works on the plain fields, so no catalogue or lookup is needed.
        VQTagLibImportNetworkAlbum album;
        album.artist.name = each.albumArtist;
        album.release.secondaryType = each.secondaryType;
        album.track.artist = each.trackArtist;
        EXPECT_EQ(album.artists().artist, each.artist);
        EXPECT_EQ(album.artists().albumArtist, each.shownAlbumArtist);
    }
}
