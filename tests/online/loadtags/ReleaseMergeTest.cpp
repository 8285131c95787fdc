/*
 * Checks how two releases of an album become one and in which order an artist's releases are
 * tried. mergeRelease changes its first argument and fills gaps from the second and its
 * alternatives. ReleasePicker hands out releases one by one until it returns null, and the test
 * strings their one-letter ids together.
 */
#include "loadtags/ReleaseMerge.h"

#include <gtest/gtest.h>

#include "loadtags/ReleasePicker.h"

using namespace lorimel;

namespace {

VQTagLibNetworkAlbumRelease release(const char* id, int year, const char* primaryType = "Album",
                                    const char* secondaryType = "", const char* status = "Official") {
    VQTagLibNetworkAlbumRelease release;
    release.set("Night Tides", id);
    release.year = year;
    release.trackCount = 12;
    release.primaryType = primaryType;
    release.secondaryType = secondaryType;
    release.status = status;
    return release;
}

} // namespace

TEST(ReleaseMerge, KeepsWhatIsKnownButTheEarliestYear) {
    VQTagLibNetworkAlbumRelease album = release("1", 1998), other = release("2", 2001);
    album.label = "Polaris";
    other.label = "Tin Roof";
    other.barcode = "500";
    // The years offered are 1996, 1997, 1990 and 1980. 1996 wins because 1990 comes with the
    // repeated id 3, and 1980 belongs to the box with 90 songs instead of 12.
    other.alternatives = {release("3", 1996), release("1", 1997, "Album", "Live"), release("3", 1990),
                          release("box", 1980)};
    other.alternatives[0].asin = "B00";
    other.alternatives[3].trackCount = 90; // no edition of this album, whatever it is called
    mergeRelease(album, other);
    EXPECT_EQ(album.id, "1");
    EXPECT_EQ(album.label, "Polaris");
    EXPECT_EQ(album.barcode, "500");
    EXPECT_EQ(album.asin, "B00") << "from an edition of the same kind";
    EXPECT_EQ(album.year, 1996);
    EXPECT_EQ(album.alternatives.size(), 3) << "each edition once";
}

TEST(ReleasePicker, AMuchOlderReleaseGoesBeforeTheAlbum) {
    // A single six years older goes before the album, one two years older does not, and the year 0
    // does not count as old.
    const struct {
        std::vector<VQTagLibNetworkAlbumRelease> releases;
        const char* order;
    } cases[] = {
        {{release("a", 2005), release("e", 2001, "EP"), release("s", 1999, "Single")}, "sea"},
        {{release("a", 2005), release("s", 2003, "Single")}, "as"},
        {{release("a", 2005), release("s", 0, "Single")}, "as"},
        {{release("c", 2005, "Album", "Compilation"), release("b", 1990, "Album", "", "Bootleg")}, "bc"},
    };
    for (const auto& each : cases) {
        VQTagLibNetworkAlbum artist;
        artist.releases = each.releases;
        ReleasePicker picker(artist, {});
        std::string order;
        while (const auto* picked = picker.next()) order += picked->id;
        EXPECT_EQ(order, each.order);
    }
}
