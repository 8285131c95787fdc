/*
 * Checks the order in which releases are preferred and the sorting of whole answers by how well
 * their tracks match. The comparison is asked directly with pairs of releases that differ in few
 * fields. The merge sort is tried with a comparison that contradicts itself, and the last test
 * tells real artists from placeholders.
 */
#include "services/ReleaseRanking.h"

#include <gtest/gtest.h>

#include "text/MergeSort.h"

using namespace lorimel;

namespace {

struct Kind {
    const char *status = "Official", *primaryType = "Album", *secondaryType = "";
    int year = 1990, trackCount = 10;
    const char *label = "", *catalogNumber = "";
    int editions = 1;
};

VQTagLibNetworkAlbumRelease release(const Kind& kind) {
    VQTagLibNetworkAlbumRelease release;
    release.status = kind.status;
    release.primaryType = kind.primaryType;
    release.secondaryType = kind.secondaryType;
    release.year = kind.year;
    release.trackCount = kind.trackCount;
    release.label = kind.label;
    release.catalogNumber = kind.catalogNumber;
    // The ranking takes the number of editions from the size of this list, so empty entries will
    // do.
    release.alternatives.resize(kind.editions);
    return release;
}

VQTagLibNetworkTrack track(double score, double deviation) {
    VQTagLibNetworkTrack track;
    track.score = score;
    track.durationDeviation = deviation;
    return track;
}

} // namespace

TEST(ReleaseRanking, PrefersReleases) {
    const struct {
        const char* why;
        // A live album of 1970 loses to a studio album of 1990 until the flag leaves the types
        // out. Nine editions against three outweigh one track fewer; eight against three do not,
        // and there 11 tracks beat 10.
        Kind preferred, other;
        unsigned orderFlags = 0;
    } cases[] = {
        {"a year says more than a status", {.status = "Bootleg"}, {.year = 0}},
        {"official", {.year = 2000}, {.status = "Promotion"}},
        {"the status by its letters", {.status = "Bootleg"}, {.status = "Promotion"}},
        {"studio before live", {}, {.secondaryType = "Live", .year = 1970}},
        {"but not when types do not matter",
         {.secondaryType = "live", .year = 1970},
         {},
         ReleaseOrderWithoutTypes},
        {"a single before a sampler", {.primaryType = "Single"}, {.secondaryType = "CompilationVA"}},
        {"the album rank", {}, {.primaryType = "Other"}},
        {"the earlier one", {.year = 1989}, {.label = "L"}},
        {"a label before a number", {.label = "L"}, {.catalogNumber = "1"}},
        {"three times the editions", {.trackCount = 9, .editions = 9}, {.trackCount = 10, .editions = 3}},
        {"more tracks", {.trackCount = 11, .editions = 3}, {.editions = 8}},
    };
    for (const auto& each : cases) {
        const auto preferred = release(each.preferred), other = release(each.other);
        EXPECT_TRUE(VQMusicBrainzCompareReleaseEntries(preferred, other, each.orderFlags)) << each.why;
        // A comparison that says yes both ways would pass the check above.
        EXPECT_FALSE(VQMusicBrainzCompareReleaseEntries(other, preferred, each.orderFlags)) << each.why;
    }
}

TEST(ReleaseRanking, SortingSurvivesAPreferenceThatRunsInACircle) {
    std::vector<int> hands;
    for (int i = 0; i < 1000; ++i) hands.push_back(i * 7 % 3);
    // 0 goes before 1, 1 before 2 and 2 before 0, so no order is right, and std::sort would have
    // undefined behaviour here. What can be checked is that nothing gets lost: i * 7 % 3 equals i
    // % 3, which is 0 for 334 of the numbers 0 to 999.
    mergeSort(hands, [](int a, int b) { return (a + 1) % 3 == b; });
    EXPECT_EQ(std::ranges::count(hands, 0), 334);

    std::vector<int> numbers = {5, 3, 9, 1, 4, 1};
    mergeSort(numbers, std::less());
    EXPECT_EQ(numbers, (std::vector<int>{1, 1, 3, 4, 5, 9}));
}

TEST(ReleaseRanking, SortsAnswersByTheirSound) {
    VQTagLibNetworkAlbumList list;
    list.append("Without", "1");
    list.append("Worse", "2").releases = {release({}), release({}), release({})};
    list.append("Better", "3").releases = {release({})};
    // The deviation of 0.05 doubles 0.9 to 1.8, which passes the 1 whose deviation of 0.2 is too
    // large for that. The other album has 0.97 doubled to 1.94 and goes first.
    list.albums[1].releases[1].tracks = {track(1, 0.2), track(0.9, 0.05)};
    list.albums[1].releases[2].tracks = {track(0.4, 1.5)};
    list.albums[2].releases[0].tracks = {track(0.97, 0)};

    VQTagLibNetworkAlbumListSortByScore(list);
    EXPECT_EQ(list.albums[0].name, "Better");
    EXPECT_EQ(list.albums[2].name, "Without");
    const auto& worse = list.albums[1].releases;
    EXPECT_EQ(worse[0].tracks[0].score, 0.9) << "a small deviation counts twice";
    EXPECT_EQ(VQTagLibNetworkTrackMatchValue(worse[1].tracks[0]), 400);
    // What has nothing to compare goes last, a release without tracks as well as an album without
    // releases.
    EXPECT_TRUE(worse[2].tracks.empty());
}

TEST(ReleaseRanking, KnowsRealArtists) {
    const std::string various(VQMusicBrainzVariousArtistsId);
    EXPECT_TRUE(VQMusicBrainzIsRealArtist("The Harbour Band", "-"));
    EXPECT_TRUE(VQMusicBrainzIsRealArtist("!!!", "-"));
    // The id decides here, whatever the name says.
    EXPECT_FALSE(VQMusicBrainzIsRealArtist("The Harbour Band", various));
    EXPECT_FALSE(VQMusicBrainzIsRealArtist("", "an id"));
    EXPECT_TRUE(VQIsVariousArtistsName("VARIOUS artists"));
    // Case is ignored, but a space at the end is not.
    EXPECT_FALSE(VQIsVariousArtistsName("Various Artists "));
}
