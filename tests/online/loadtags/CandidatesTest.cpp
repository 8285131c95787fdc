/*
 * Checks how a list of recognised songs is narrowed, by the names in a query and by score. The
 * fixture fills the list through Catalogue::hear(), the functions under test take entries out of
 * it in place, and left() writes the rest as one line to compare. A rule that would take away
 * everything leaves the list as it was.
 */
#include "loadtags/Candidates.h"

#include <gtest/gtest.h>

#include "loadtags/Catalogue.h"

using namespace lorimel;

namespace {

// What is left, as "artist: album: title, ...".
std::string left(const VQTagLibNetworkAlbumList& candidates) {
    std::string text;
    for (const auto& artist : candidates.albums)
        for (const auto& release : artist.releases)
            for (const auto& track : release.tracks)
                text += (text.empty() ? "" : ", ") + artist.name + ": " + release.name + ": " + track.name;
    return text;
}

class CandidatesTest : public testing::Test {
  protected:
    CandidatesTest() {
        catalogue.hear("Ann", "Ebb", "Salt", 0.9);
        catalogue.hear("Ann", "Harbour Songs", "Salt", 0.9);
        catalogue.hear("Bea", "Harbour Songs", "Sugar", 0.5);
        // Index 1 is Bea, because both songs by Ann went into one artist entry at index 0.
        catalogue.heard.albums[1].releases[0].year = 1990;
    }
    Catalogue catalogue{{}};
    // A reference to the catalogue's own list, so it must be declared after the catalogue.
    VQTagLibNetworkAlbumList& candidates = catalogue.heard;
};

} // namespace

TEST_F(CandidatesTest, LoseWhatTheNamesSpeakAgainst) {
    // Names also count in the wrong field, as "Salt" given for the artist shows. A name that fits
    // no candidate speaks against none of them: "Nowhere" leaves the choice to the year, and
    // "Nobody" removes nothing.
    const struct {
        std::vector<std::string> artists, albums, titles;
        int year;
        const char* left;
    } cases[] = {
        {{"Bea"}, {}, {}, 0, "Bea: Harbour Songs: Sugar"},
        {{"Ann"}, {"Ebb"}, {}, 0, "Ann: Ebb: Salt"},
        {{"Salt"}, {}, {"Ann"}, 0, "Ann: Ebb: Salt, Ann: Harbour Songs: Salt"},
        {{}, {"Nowhere"}, {}, 1990, "Bea: Harbour Songs: Sugar"},
        {{}, {"Ebb"}, {}, 1990, "Ann: Ebb: Salt"}, // the name counts more than the year
        {{}, {"Harbor Songs"}, {}, 0, "Ann: Harbour Songs: Salt, Bea: Harbour Songs: Sugar"},
        {{"Nobody"}, {}, {}, 0, "Ann: Ebb: Salt, Ann: Harbour Songs: Salt, Bea: Harbour Songs: Sugar"},
    };
    for (const auto& each : cases) {
        VQTagLibImportNetworkQuery query;
        query.artists = each.artists;
        query.albums = each.albums;
        query.titles = each.titles;
        query.year = each.year;
        // A copy, since scoring removes entries and the next case needs the full list.
        VQTagLibNetworkAlbumList some = candidates;
        const bool isNarrowed = VQTagLibImportScoreCandidates(some, query);
        EXPECT_EQ(left(some), each.left);
        EXPECT_EQ(isNarrowed, left(some) != left(candidates));
    }
}

TEST_F(CandidatesTest, LoseWhatFitsWorseThanMost) {
    // The mean of 0.9, 0.9 and 0.5 is about 0.77, so Bea goes. The second time the mean is 0.9
    // itself, and a score equal to it is kept.
    VQTagLibNetworkResultsDropBelowMeanScore(candidates);
    EXPECT_EQ(left(candidates), "Ann: Ebb: Salt, Ann: Harbour Songs: Salt");
    VQTagLibNetworkResultsDropBelowMeanScore(candidates);
    EXPECT_EQ(left(candidates), "Ann: Ebb: Salt, Ann: Harbour Songs: Salt") << "equal ones stay";
    // hear() marks no release as live, so keeping only live ones would empty the list.
    VQTagLibNetworkResultsKeepLive(candidates, true);
    EXPECT_EQ(candidates.albums.size(), 1) << "nothing takes away the last ones";
}
