/*
 * Checks the records that lookups pass around and store: that they survive being written and read,
 * that damaged data is refused, and how a release is found in an album. The storage tests start
 * from one album with many fields filled and write, damage or tidy its serialized form. The search
 * tests compare the returned pointer with the position of the expected release, so they hold as
 * long as the list of releases is not changed in between.
 */
#include "services/LookupRecords.h"

#include <gtest/gtest.h>

using namespace lorimel;

namespace {

VQTagLibNetworkTrack track(std::string name, int position) {
    VQTagLibNetworkTrack track;
    track.name = std::move(name);
    track.position = position;
    return track;
}

VQTagLibNetworkAlbumRelease release(std::string name, std::string id) {
    VQTagLibNetworkAlbumRelease release;
    release.name = std::move(name);
    release.id = std::move(id);
    return release;
}

// Fields have values that differ from a new record's, so that one lost in writing or reading shows
// up in the comparison. A field added to the records should get a value here too.
VQTagLibNetworkAlbum filledAlbum() {
    VQTagLibNetworkAlbum album;
    album.set("The Harbour Band", "artist-1");
    album.type = "group";
    album.sortName = "Harbour Band, The";
    album.country = "GB";
    album.score = 98;
    album.aliases = {"Harbour"};
    album.genres = {"Rock"};
    VQTagLibNetworkAlbumRelease first = release("Night Tides", "release-1");
    first.tracks = {track("Open Water", 1), track("Lanterns", 2)};
    first.tracks[0].score = 0.97;
    first.tracks[0].durationDeviation = 0.03;
    first.tracks[0].title = "Open Water (Live)";
    first.tracks[0].genres = {"Folk Rock"};
    first.status = "Official";
    first.primaryType = "Album";
    first.catalogNumber = "HB 2";
    first.year = 1998;
    first.trackCount = 12;
    first.discNumber = first.discCount = 1;
    first.tags = {"sea"};
    // The list holds a copy of first made before the assignment, so that copy has no alternatives
    // itself and the nesting ends after one level. Fields set on first below this line would be
    // missing from the copy.
    first.alternatives = {first, release("Night Tides", "release-2")};
    album.releases = {first, release("Ebb", "release-3")};
    return album;
}

} // namespace

TEST(LookupRecords, SurviveTheCache) {
    const VQTagLibNetworkAlbum album = filledAlbum();
    EXPECT_EQ(VQTagLibNetworkAlbum::deserialize(album.serialize()), album);

    VQTagLibNetworkAlbumList list;
    list.albums = {album, VQTagLibNetworkAlbum()};
    EXPECT_EQ(VQTagLibNetworkAlbumList::deserialize(list.serialize()), list);
}

// An empty album takes 28 + 173 = 201 bytes, and one empty release makes it 515. If these numbers
// change, so has the layout, and files already stored no longer match it.
TEST(LookupRecords, KeepTheSizeOfStoredFiles) {
    constexpr std::size_t frame = 28, emptyAlbum = 173, emptyRelease = 314;
    VQTagLibNetworkAlbum album;
    EXPECT_EQ(album.serialize().size(), frame + emptyAlbum);
    album.releases.emplace_back();
    EXPECT_EQ(album.serialize().size(), frame + emptyAlbum + emptyRelease);
}

TEST(LookupRecords, ADamagedDocumentIsNoRecord) {
    const std::string document = filledAlbum().serialize();
    constexpr std::size_t trailer = 4;
    // Every shorter beginning of the document must be refused. The loop stops four bytes before
    // the end, so a cut within the trailer is not checked.
    for (std::size_t length = 0; length < document.size() - trailer; ++length)
        EXPECT_FALSE(VQTagLibNetworkAlbum::deserialize(std::string_view(document).substr(0, length)))
            << length;

    // Counts of two thousand millions, wherever a count stands.
    const std::string_view countHeader("\x02\0\x02\0\x04\0\0\0\0\0\0\0", 12);
    for (std::size_t at = document.find(countHeader); at != document.npos;
         at = document.find(countHeader, at + 1)) {
        std::string damaged = document;
        // These four bytes are 2147483647 with the lowest byte first. Reading must refuse such a
        // count instead of making room for it. Each turn damages a fresh copy, so one count is
        // tested at a time.
        damaged.replace(at + countHeader.size(), 4, "\xFF\xFF\xFF\x7F");
        EXPECT_FALSE(VQTagLibNetworkAlbum::deserialize(damaged)) << at;
    }
}

// The name starts with a space and ends up 4094 long, which fits a cut at 4095 characters before
// the space is trimmed. A negative score becomes 0. Of genres that differ in case the first
// spelling stays, and blanks and "-" are removed.
TEST(LookupRecords, ReadingTidiesWhatWasStored) {
    VQTagLibNetworkAlbum album;
    album.name = " " + std::string(5000, 'a');
    album.score = -5;
    album.genres = {"Rock", "rock", "-", "  ", "Pop", ""};
    const auto read = VQTagLibNetworkAlbum::deserialize(album.serialize());
    ASSERT_TRUE(read);
    EXPECT_EQ(read->name, std::string(4094, 'a'));
    EXPECT_EQ(read->score, 0);
    EXPECT_EQ(read->genres, (std::vector<std::string>{"Rock", "Pop"}));
}

// An equal name beats an equal id: "night tides" finds the second release although E1 belongs to
// the first. Ids ignore case and may belong to an edition, as n3 does. The dash stands for
// "unknown" and matches nothing.
TEST(LookupRecords, AReleaseIsFoundByNameElseByAnId) {
    VQTagLibNetworkAlbum album;
    album.releases = {release("Ebb", "E1"), release("Night Tides", "N1"), release("Night Tides!", "N2")};
    album.releases[2].alternatives = {release("Night Tides (Deluxe)", "N3")};
    const auto* releases = album.releases.data();

    EXPECT_EQ(album.findRelease("night tides", "E1", 0), releases + 1) << "the name comes first";
    EXPECT_EQ(album.findRelease("Other", "n3", 0), releases + 2) << "by one of its editions";
    EXPECT_EQ(album.findRelease("-", "", 15), nullptr);
    EXPECT_EQ(album.findRelease("Other", "-", 0), nullptr);

    // A similar name alone does not match here. Once the wanted release has an edition with id e1,
    // that id leads to "Ebb" although "Night Tides" looks closer.
    VQTagLibNetworkAlbumRelease wanted = release("Night Tide", "X");
    EXPECT_EQ(album.findMatchingRelease(wanted), nullptr) << "without editions nothing is known of it";
    wanted.alternatives = {release("Anything", "e1")};
    EXPECT_EQ(album.findMatchingRelease(wanted), releases) << "an id says more than a similar name";
}

// "Night Tides" may find its deluxe edition because it is the first real name; a dash before it
// does not count. "Ebb (Live)" comes later and does not find "Ebb", but "ebb" equals it and even
// beats the loose match of the first name.
TEST(LookupRecords, OnlyTheFirstNameIsComparedLoosely) {
    VQTagLibNetworkAlbum album;
    album.releases = {release("Night Tides (Deluxe)", "1"), release("Ebb and Flow", "2"),
                      release("Ebb", "3")};
    const auto* releases = album.releases.data();

    EXPECT_EQ(album.findReleaseByAnyName({"-", "Night Tides"}), releases);
    EXPECT_EQ(album.findReleaseByAnyName({"Night Tides", "Ebb (Live)"}), releases);
    EXPECT_EQ(album.findReleaseByAnyName({"Night Tides", "ebb"}), releases + 2);
    EXPECT_EQ(album.findReleaseByAnyName({"Other"}), nullptr);

    // The same rules choose a list: one loose hit for the first name, all three when no real name
    // is given, and none when a real name is not found.
    EXPECT_EQ(album.collectReleases({"Night Tides", "Ebb (Live)"}).size(), 1);
    EXPECT_EQ(album.collectReleases({"-", " "}).size(), 3) << "nothing wanted: all";
    EXPECT_TRUE(album.collectReleases({"Other"}).empty());
}
