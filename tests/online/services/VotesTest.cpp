/*
 * Checks how a list of answers is turned into one artist and title, and how an artist's releases
 * tell whether he is mostly live. Every answer becomes an album of its own with one release and
 * one track, so adding up equal names is left to the counting. A winner needs one and a half times
 * the votes of the next.
 */
#include "services/Votes.h"

#include <gtest/gtest.h>

#include "services/ReleaseRanking.h"

using namespace lorimel;

namespace {

struct Answer {
    const char *artist, *title;
    const char* recording = "-";
    double score = 1;
};

VQTagLibNetworkAlbumList answers(std::initializer_list<Answer> all) {
    VQTagLibNetworkAlbumList list;
    for (const Answer& each : all) {
        VQTagLibNetworkTrack& track =
            list.append(each.artist, "-").releases.emplace_back().tracks.emplace_back();
        track.name = each.title;
        track.id = each.recording;
        track.score = each.score;
        // With a deviation this large no score is doubled for a close match, so 0.6 and 0.4 count
        // as they are.
        track.durationDeviation = 1;
    }
    return list;
}

VQTagLibNetworkAlbum artistWith(std::initializer_list<std::pair<const char*, int>> kinds) {
    VQTagLibNetworkAlbum artist;
    for (const auto& [secondaryType, count] : kinds)
        for (int i = 0; i < count; ++i) {
            VQTagLibNetworkAlbumRelease& release = artist.releases.emplace_back();
            release.secondaryType = secondaryType;
            release.status = "Official";
            release.year = 1990;
        }
    return artist;
}

} // namespace

TEST(Votes, TheWinnerIsAheadByHalf) {
    const auto fiveToFour = answers({{"A", "x"},
                                     {"B", "y"},
                                     {"A", "x"},
                                     {"B", "y"},
                                     {"A", "x"},
                                     {"B", "y"},
                                     {"A", "x"},
                                     {"B", "y"},
                                     {"a!", "X"}});
    // "a!" and "X" count for A and x, which makes 5 votes to 4. That is 1.25 times as many and too
    // few for a majority.
    EXPECT_FALSE(VQTagLibNetworkCountVotes(fiveToFour, 0));
    const auto anyway = VQTagLibNetworkCountVotes(fiveToFour, VoteWithoutMajority);
    ASSERT_TRUE(anyway);
    EXPECT_EQ(anyway->artist, "A");
    EXPECT_EQ(anyway->title, "x");

    // 0.6 divided by 0.4 is a little less than 1.5.
    const auto sixToFour = answers({{"Ann", "x", "-", 0.6}, {"Bea", "y", "-", 0.4}});
    // Ann wins all the same; a plain test of that quotient against 1.5 would turn her down.
    EXPECT_EQ(VQTagLibNetworkSelectRecordings(sixToFour, VoteByMatchValue), "Ann");
    EXPECT_FALSE(VQTagLibNetworkCountVotes({}, VoteWithoutMajority));
}

TEST(Votes, ARecordingOnManyReleasesCountsOnce) {
    const auto list = answers({{"Sampler Band", "x", "R1"},
                               {"Sampler Band", "x", "r1"},
                               {"Sampler Band", "x", "R1"},
                               {"Ann", "x", "R2"},
                               {"Ann", "x", "R3"},
                               {"Ann", "x", "-"}});
    // R1 counts once, whatever its case and however often it comes, so Ann's recordings outnumber
    // it by at least 2 to 1.
    EXPECT_EQ(VQTagLibNetworkSelectArtist(list), "Ann");
    EXPECT_EQ(VQTagLibNetworkSelectRecordings(list, VoteByMatchValue), "") << "3 to 3";

    // The added album has no releases and brings no vote itself. Its id alone switches off the
    // counting by recording, which leaves 3 to 3.
    VQTagLibNetworkAlbumList withSpecial = list;
    withSpecial.append("Anybody", VQMusicBrainzVariousArtistsId);
    EXPECT_EQ(VQTagLibNetworkSelectArtist(withSpecial), "") << "then all of them count";
    EXPECT_EQ(VQTagLibNetworkSelectRecordings(answers({{"Only one", "x"}}), 0), "Only one");
    // Signs are ignored when names are compared, yet a name made of nothing else must keep its
    // votes.
    EXPECT_EQ(
        VQTagLibNetworkSelectArtist(answers({{"+/-", "x", "R1"}, {"+/-", "x", "R2"}, {"Ann", "x", "R3"}})),
        "+/-");
}

TEST(Votes, TellsArtistsWhoAreMostlyLive) {
    // 1 means mostly live, -1 mostly not, and 0 undecided, as with 2 to 2 or no releases at all.
    EXPECT_EQ(VQTagLibNetworkAlbumIsLive(artistWith({{"Live", 3}, {"", 1}})), 1);
    EXPECT_EQ(VQTagLibNetworkAlbumIsLive(artistWith({{"live", 1}, {"", 2}})), -1);
    EXPECT_EQ(VQTagLibNetworkAlbumIsLive(artistWith({{"live", 2}, {"", 2}})), 0);
    EXPECT_EQ(VQTagLibNetworkAlbumIsLive(artistWith({{"live", 2}, {"compilation", 1}})), 1)
        << "few compilations do not count";
    EXPECT_EQ(VQTagLibNetworkAlbumIsLive(artistWith({{"live", 1}, {"compilation", 2}})), -1);
    EXPECT_EQ(VQTagLibNetworkAlbumIsLive({}), 0);
}
