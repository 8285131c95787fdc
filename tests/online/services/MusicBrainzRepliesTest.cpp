/*
 * Checks how MusicBrainz XML becomes artists, releases and tracks, and how names are prepared for
 * its queries. Small builders wrap fragments in the envelope of a real reply, and the tests hand
 * the result to the parsers for artist lists, pages of releases, pages of recordings and the
 * details of one release. The page parsers add to a list that the caller owns, while the other two
 * return their result. What is left out matters as much as what is read, so many fragments exist
 * to be refused. The last tests need no XML and cover query text and the choice among credited
 * artists.
 */
#include "services/MusicBrainzReplies.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "services/MusicBrainzNames.h"

using namespace lorimel;

using testing::ElementsAre;
using testing::Field;
using testing::IsEmpty;

namespace {

// The element opened here is closed by reply. The ns2 prefix has to be declared because the
// fragments write their scores as ns2:score.
constexpr char head[] = R"(<?xml version="1.0" encoding="UTF-8" standalone="yes"?>
<metadata created="2026-12-01T10:00:00.000Z" xmlns="http://musicbrainz.org/ns/mmd-2.0#"
  xmlns:ns2="http://musicbrainz.org/ns/ext#-2.0">)";
std::string reply(const std::string& content) {
    return head + content + "</metadata>";
}

// Names go in as they are, so a caller must write XML entities itself. The extra content lands
// inside the artist element, which is where tag lists belong.
std::string artist(const std::string& name, const std::string& id, const std::string& more = {}) {
    return "<artist id=\"" + id + "\"><name>" + name + "</name><sort-name>" + name + "</sort-name>" + more +
           "</artist>";
}
// The credit carries a printed name beside the artist's own, so a test can see which of the two
// was used.
std::string credit(const std::string& artists) {
    return "<artist-credit><name-credit><name>As printed</name>" + artists + "</name-credit></artist-credit>";
}
// The joining words belong to the first name and already contain the spaces around the "&".
std::string creditOfTwo(const std::string& one, const std::string& other) {
    return "<artist-credit><name-credit joinphrase=\" &amp; \">" + one + "</name-credit><name-credit>" +
           other + "</name-credit></artist-credit>";
}

// This is the id that MusicBrainz itself uses for its "Various Artists" entry.
const std::string variousArtists = artist("Various Artists", "89ad4ac3-39f7-470e-963a-56509c546377");

// Parses a page with a single release and no wish, so nothing is refused for its artist or title.
// The content should include an artist credit, as releases are filed under artists. A refused
// release comes back as an empty record, not as an error.
VQTagLibNetworkRelease releaseOf(const std::string& content) {
    VQTagLibNetworkAlbumList artists;
    const std::string element = "<release id=\"r1\">" + content + "</release>";
    VQMusicBrainzParseReleasePage(reply("<release-list count=\"1\">" + element + "</release-list>"), {},
                                  artists);
    return artists.albums.empty() ? VQTagLibNetworkRelease() : artists.albums[0].releases[0];
}

} // namespace

// The list claims three artists, but the second has no name and is skipped.
TEST(MusicBrainzReplies, AnArtistComesWithWhatIsKnownOfIt) {
    const auto artists = VQMusicBrainzParseArtistList(reply(R"(<artist-list count="3" offset="0">
      <artist id="a1" type="Person" type-id="x" ns2:score="97">
        <name>Сергей Прокофьев</name><sort-name>Prokofiev, Sergei</sort-name><gender>male</gender>
        <country>RU</country><area id="z"><name>Russia</name></area><disambiguation>composer</disambiguation>
        <life-span><begin>1891-04-27</begin><end>1953-03-05</end><ended>true</ended></life-span>
        <alias-list><alias locale="en" sort-name="Prokofiev, Sergei">Sergei Prokofiev</alias>
          <alias sort-name="-">SERGEI PROKOFIEV</alias></alias-list>
        <tag-list><tag count="9"><name>classical</name></tag><tag count="1"><name>1891</name></tag></tag-list>
      </artist>
      <artist id="a2"><sort-name>Nobody</sort-name></artist>
      <artist id="a3" type="Group"><name>Dynamo</name><genre-list><genre count="2"><name>punk</name></genre>
        </genre-list></artist></artist-list>)"));
    ASSERT_TRUE(artists);
    ASSERT_EQ(artists->size(), 2);
    const VQTagLibNetworkAlbum& person = artists->front();
    EXPECT_EQ(person.name, "Сергей Прокофьев");
    EXPECT_EQ(person.id, "a1");
    EXPECT_EQ(person.type, "Person");
    EXPECT_EQ(person.score, 97);
    EXPECT_EQ(person.country, "RU");
    EXPECT_EQ(person.lifeSpanBegin, "1891-04-27");
    // The name itself comes first, then the sort name, then the aliases. The second alias differs
    // from the first in case alone and its sort name is a dash, so neither is added.
    EXPECT_THAT(person.aliases, ElementsAre("Сергей Прокофьев", "Prokofiev, Sergei", "Sergei Prokofiev"));
    EXPECT_THAT(person.tags, ElementsAre("classical"));
    // The tag "1891" is a number and is dropped. This artist has no list of genres, so the genre
    // is made from the tag and gets a capital; the genre that the other artist does list keeps its
    // spelling.
    EXPECT_THAT(person.genres, ElementsAre("Classical"));
    EXPECT_THAT(artists->back().genres, ElementsAre("punk"));
}

// Each text is offered to all four parsers, and one that accepts it is enough. An empty list of
// artists, releases or recordings is a valid answer. An envelope without a list, XML that breaks
// off, a login page and an error message must be refused by all of them, or a failure would look
// like "nothing found".
TEST(MusicBrainzReplies, OnlyARealReplyCountsAsNothingFound) {
    const auto isReply = [](const std::string& text) {
        VQTagLibNetworkAlbumList artists;
        return VQMusicBrainzParseArtistList(text) || VQMusicBrainzParseReleasePage(text, {}, artists) ||
               VQMusicBrainzParseRecordingPage(text, {}, artists) || VQMusicBrainzParseReleaseDetails(text);
    };
    EXPECT_TRUE(isReply(reply("<artist-list count=\"0\" offset=\"0\"/>")));
    EXPECT_TRUE(isReply(reply("<release-list count=\"0\" offset=\"0\"/>")));
    EXPECT_TRUE(isReply(reply("<recording-list count=\"0\" offset=\"0\"/>")));
    EXPECT_FALSE(isReply(reply("")));
    EXPECT_FALSE(isReply(reply("<artist-list count=\"1\"><artist")));
    EXPECT_FALSE(isReply("<!doctype html><html><body>Please log in</body></html>"));
    EXPECT_FALSE(isReply("<error><text>Invalid query</text></error>"));
    EXPECT_FALSE(isReply(""));
}

// The title of the release group replaces the release's own, and its long dash becomes a hyphen.
// "Live" is chosen from three secondary types although it is neither first nor last. Of the two
// events the earlier year counts, not the first one written.
TEST(MusicBrainzReplies, AReleaseOfASearch) {
    const VQTagLibNetworkRelease release = releaseOf(R"(<title>Blue Train (remastered)</title>
      <status id="s">Official</status><packaging>Digipak</packaging>)" +
                                                     credit(artist("John Coltrane", "a1")) +
                                                     R"(
      <release-group id="g1" type="Album"><title>Blue Train – Live</title><primary-type>Album</primary-type>
        <secondary-type-list><secondary-type>Compilation</secondary-type><secondary-type>Live</secondary-type>
          <secondary-type>Soundtrack</secondary-type></secondary-type-list></release-group>
      <country>US</country><barcode>077774609524</barcode><asin>B0000A5A0T</asin>
      <release-event-list><release-event><date>2004-05</date></release-event>
        <release-event><date>2003-09-23</date></release-event></release-event-list>
      <label-info-list><label-info><catalog-number>[none]</catalog-number></label-info>
        <label-info><catalog-number>B-7</catalog-number><label id="l"><name>Alpha</name></label></label-info>
        <label-info><catalog-number>x100</catalog-number><label><name>Xylo</name></label></label-info>
      </label-info-list>
      <medium-list count="2"><track-count>13</track-count><medium><track-list count="5" offset="0"/></medium>
        <medium><format>CD</format></medium><medium><format>DVD</format></medium></medium-list>)");
    EXPECT_EQ(release.name, "Blue Train - Live");
    EXPECT_EQ(release.id, "r1");
    EXPECT_EQ(release.status, "Official");
    EXPECT_EQ(release.primaryType, "Album");
    EXPECT_EQ(release.secondaryType, "Live");
    EXPECT_EQ(release.releaseGroupId, "g1");
    EXPECT_EQ(release.barcode, "077774609524");
    EXPECT_EQ(release.asin, "B0000A5A0T");
    // Label and catalogue number come from the same entry, here the last of three. "[none]" is not
    // taken for a number.
    EXPECT_EQ(release.label, "Xylo");
    EXPECT_EQ(release.catalogNumber, "x100");
    EXPECT_EQ(release.year, 2003);
    EXPECT_EQ(release.trackCount, 13);
    // Three media are written but two discs are expected, as the count of the list says, and the
    // format is that of the CD, not of the DVD after it.
    EXPECT_EQ(release.discCount, 2);
    EXPECT_EQ(release.format, "CD");

    // Without a release group the release keeps its own title and gets a dash for the group's id.
    // The credit to various artists alone makes it a compilation of its own kind.
    const VQTagLibNetworkRelease bare = releaseOf("<title>Own</title>" + credit(variousArtists));
    EXPECT_EQ(bare.name, "Own");
    EXPECT_EQ(bare.releaseGroupId, "-");
    EXPECT_EQ(bare.secondaryType, "CompilationVA");
    EXPECT_EQ(bare.year, 0);
}

// The date of the release itself comes first, then the earliest of its events, then the first
// release of its group, and 0 if there is none. The events argument is a mere switch: any text
// writes both events, and of 2004-01 and 2003 the later one in the list wins because it is earlier
// in time.
TEST(MusicBrainzReplies, TheYearIsThatOfTheEdition) {
    const auto year = [](const std::string& date, const std::string& events, const std::string& first) {
        std::string list;
        for (const char* event : {"2004-01", "2003"})
            if (!events.empty())
                list += "<release-event><date>" + std::string(event) + "</date></release-event>";
        return releaseOf(credit(artist("Ann", "a1")) + "<title>T</title><date>" + date +
                         "</date><release-event-list>" + list +
                         "</release-event-list><release-group id=\"g\">" + "<first-release-date>" + first +
                         "</first-release-date></release-group>")
            .year;
    };
    EXPECT_EQ(year("2005-03-01", "yes", "1999"), 2005);
    EXPECT_EQ(year("", "yes", "1999"), 2003);
    EXPECT_EQ(year("", "", "1999-05-12"), 1999);
    EXPECT_EQ(year("", "", ""), 0);
}

// The wanted id "B" finds the artist "b" that is already in the list, so the releases are added
// there in their order and no second artist appears. Release 3 is by Ann alone, release 4 is a
// pseudo-release and release 5 a cassette; all three are refused.
TEST(MusicBrainzReplies, APageOfReleasesFilesThemUnderTheWantedArtist) {
    VQTagLibNetworkAlbumList artists;
    artists.append("Bea (the singer)", "b");
    const auto release = [](const std::string& id, const std::string& content) {
        return "<release id=\"" + id + "\"><title>T</title>" + content + "</release>";
    };
    const std::string both = creditOfTwo(artist("Ann", "a"), artist("Bea", "b"));
    const auto page = VQMusicBrainzParseReleasePage(
        reply("<release-list count=\"250\" offset=\"200\">" + release("1", both) + release("2", both) +
              release("3", credit(artist("Ann", "a"))) +
              release("4", both + "<status>Pseudo-Release</status>") +
              release("5", both + "<medium-list><medium><format>Cassette</format></medium></medium-list>") +
              "</release-list>"),
        {.artist = "Bea", .artistId = "B", .title = {}}, artists);
    ASSERT_TRUE(page);
    // Total and offset are read from the list element and count what the server has, not the five
    // releases on this page. The accepted number counts just what was filed.
    EXPECT_EQ(page->total, 250);
    EXPECT_EQ(page->offset, 200);
    EXPECT_EQ(page->accepted, 2);
    ASSERT_EQ(artists.albums.size(), 1);
    EXPECT_THAT(artists.albums[0].releases,
                ElementsAre(Field(&VQLookupValue::id, "1"), Field(&VQLookupValue::id, "2")));
}

// "SILVER RIVER" equals the wanted title apart from case, so the longer "Silver River Suite" is
// dropped beside it, but it is accepted when it is alone. An equal title by Cy is refused for its
// artist and still keeps the longer one out. The releases are credited to various artists but are
// filed under the artist of the recording.
TEST(MusicBrainzReplies, APageOfRecordingsPrefersTitlesThatAreTheSame) {
    const auto recording = [](const std::string& title, const std::string& artistName,
                              const std::string& id) {
        return "<recording id=\"x\" ns2:score=\"100\"><title>" + title + "</title><length>198586</length>" +
               credit(artist(artistName, artistName)) + "<release-list><release id=\"" + id +
               "\"><title>T</title>" + credit(variousArtists) + "</release></release-list></recording>";
    };
    // Joins artist names and release ids to one string, so "Ann1" means that release 1 was filed
    // under Ann, and an empty string that nothing was accepted.
    const auto accepted = [](const std::string& recordings) {
        VQTagLibNetworkAlbumList artists;
        VQMusicBrainzParseRecordingPage(reply("<recording-list>" + recordings + "</recording-list>"),
                                        {.artist = "Ann", .artistId = {}, .title = "Silver River"}, artists);
        std::string ids;
        for (const auto& entry : artists.albums)
            for (const auto& release : entry.releases) ids += entry.name + release.id;
        return ids;
    };
    const std::string same = recording("SILVER RIVER", "Ann", "1"),
                      ofOther = recording("Silver River", "Cy", "2"),
                      longer = recording("Silver River Suite", "Ann", "3");
    EXPECT_EQ(accepted(longer + same + ofOther), "Ann1");
    EXPECT_EQ(accepted(longer), "Ann3");
    EXPECT_EQ(accepted(longer + ofOther), "") << "the title was found, by somebody else";
}

// A page of recordings gives the place of a track as the offset of its list, which counts from
// zero: offset 2 is position 3 and offset 8 is position 9. Both recordings name release r, so
// their tracks are gathered in one record.
TEST(MusicBrainzReplies, APageOfRecordingsTellsTheirPlaces) {
    const auto recording = [](const std::string& title, const std::string& offset) {
        return "<recording id=\"x" + offset + "\"><title>" + title + "</title><length>198586</length>" +
               credit(artist("Ann", "a")) + "<release-list><release id=\"r\"><title>T</title><medium-list>" +
               "<track-count>9</track-count><medium><position>1</position><track-list count=\"9\" offset=\"" +
               offset +
               "\"><track "
               "id=\"t\"/></track-list></medium></medium-list></release></release-list></recording>";
    };
    VQTagLibNetworkAlbumList artists;
    VQMusicBrainzParseRecordingPage(reply("<recording-list>" + recording("River", "2") +
                                          recording("River (Remix)", "8") + "</recording-list>"),
                                    {.artist = "Ann", .artistId = {}, .title = "River"}, artists);
    ASSERT_EQ(artists.albums.size(), 1);
    ASSERT_EQ(artists.albums[0].releases.size(), 1) << "it is one release";
    const auto& tracks = artists.albums[0].releases[0].tracks;
    EXPECT_THAT(tracks, ElementsAre(Field(&VQTagLibNetworkTrack::position, 3),
                                    Field(&VQTagLibNetworkTrack::position, 9)));
    EXPECT_EQ(tracks.back().title, "River (Remix)");
    // Lengths are given in milliseconds and cut to whole seconds: 198586 becomes 198.
    EXPECT_EQ(tracks.back().duration, 198);
}

// Each medium with tracks becomes a release of its own. The DVD has none and is left out, so the
// discs are numbered anew: the bonus medium has position 3 but is disc 2 of 2. Its own title is
// used, while the first medium with its empty title takes that of the release.
TEST(MusicBrainzReplies, TheDetailsOfAReleaseHaveAnEntryForEachMediumWithTracks) {
    const std::string ann = artist("Ann", "a", "<tag-list><tag><name>jazz</name></tag></tag-list>");
    const auto album = VQMusicBrainzParseReleaseDetails(
        reply("<release id=\"r\"><title>Album</title>" + credit(ann) +
              R"(<medium-list count="3"><medium><position>1</position><title/><format>CD</format>
        <track-list count="3" offset="0">
          <track id="t1"><position>1</position><number>A1</number><length>62000</length>
            <recording id="rec1"><title>Song</title><length>61999</length>
              <isrc-list count="2"><isrc id=""/><isrc id="GBAYE6900530"/></isrc-list></recording></track>
          <track><position>2</position><length>5000</length><recording id=""><title>Song (Live)</title></recording></track>
          <track><position>12</position><recording id="rec3"><title>Intro [Reprise]</title></recording></track>
          <track><position>13</position><title>A pause</title></track>
        </track-list></medium>
        <medium><position>2</position><format>DVD</format><track-list count="0"/></medium>
        <medium><position>3</position><title>Bonus</title><track-list><track><position>1</position>
          <recording id="rec4"><title>More</title></recording></track></track-list></medium>
        </medium-list></release>)"));
    ASSERT_TRUE(album);
    EXPECT_EQ(album->name, "As printed");
    ASSERT_EQ(album->releases.size(), 2);
    const VQTagLibNetworkRelease &disc = album->releases[0], &bonus = album->releases[1];
    EXPECT_EQ(disc.name, "Album");
    // The highest position among the kept tracks counts, not their number and not the count
    // attribute. The pause at position 13 has no recording and is dropped, which leaves 12.
    EXPECT_EQ(disc.trackCount, 12);
    EXPECT_EQ(disc.discNumber, 1);
    EXPECT_EQ(disc.discCount, 2);
    EXPECT_EQ(bonus.name, "Bonus");
    EXPECT_EQ(bonus.format, "CD");
    EXPECT_EQ(bonus.discNumber, 2);

    ASSERT_EQ(disc.tracks.size(), 3);
    const VQTagLibNetworkTrack &song = disc.tracks[0], &live = disc.tracks[1], &intro = disc.tracks[2];
    EXPECT_EQ(song.name, "Song");
    EXPECT_EQ(song.id, "rec1");
    // The recording says 61999 and the track 62000, so 61 shows that the recording's length is
    // preferred. The next track's recording has no length, so the 5000 of the track itself gives
    // 5.
    EXPECT_EQ(song.duration, 61);
    // The first code is empty and is passed over for the next one.
    EXPECT_EQ(song.isrc, "GBAYE6900530");
    // The tags belong to the credited artist and are handed down to the track.
    EXPECT_THAT(song.tags, ElementsAre("jazz"));
    EXPECT_THAT(song.genres, ElementsAre("Jazz"));
    EXPECT_EQ(live.name, "Song (Live)");
    // An empty id is stored as a dash, which the records use for "unknown".
    EXPECT_EQ(live.id, "-");
    EXPECT_EQ(live.duration, 5);
    // The name loses the part in square brackets and the title keeps the full text, while "Song
    // (Live)" above keeps its round brackets in the name.
    EXPECT_EQ(intro.name, "Intro");
    EXPECT_EQ(intro.title, "Intro [Reprise]");
    EXPECT_EQ(intro.position, 12);
}

// People come from two places: relations of the recording itself give the performers, and
// relations of the works it performs give composers and writers. The helpers nest the same way as
// the XML, so work may be placed inside work.
TEST(MusicBrainzReplies, PeopleOfATrackComeFromItsRelationsAndItsWorks) {
    const auto relation = [](const std::string& type, const std::string& name) {
        return "<relation type=\"" + type +
               "\" type-id=\"x\"><target>y</target><direction>backward</direction>" + artist(name, name) +
               "</relation>";
    };
    const auto work = [](const std::string& relations) {
        return "<relation-list target-type=\"work\"><relation type=\"performance\"><target>w</target>"
               "<work id=\"w\"><title>W</title>" +
               relations + "</work></relation></relation-list>";
    };
    const auto people = [](const std::string& relations) {
        return "<relation-list target-type=\"artist\">" + relations + "</relation-list>";
    };
    // The credit to various artists on the release gives the track no useful artist of its own, so
    // what a test finds comes from the recording. A release that was not read gives an empty
    // track, which fails the comparisons instead of stopping the test run.
    const auto track = [](const std::string& content) {
        const auto album = VQMusicBrainzParseReleaseDetails(
            reply("<release id=\"r\"><title>T</title>" + credit(variousArtists) +
                  "<medium-list><medium><track-list><track><recording id=\"x\"><title>T</title>" + content +
                  "</recording></track></track-list></medium></medium-list></release>"));
        return album && !album->releases.empty() ? album->releases[0].tracks[0] : VQTagLibNetworkTrack();
    };
    const auto made = track(creditOfTwo(artist("Ann", "a"), artist("Bea", "b")) +
                            people(relation("producer", "Tom") + relation("vocal", "Ann") +
                                   relation("Performer", "Ann") + relation("performer", "[unknown]")) +
                            work(people(relation("composer", "Carl") + relation("writer", "Wanda")) +
                                 work(people(relation("composer", "Otto")))));
    EXPECT_EQ(made.artist, "Ann & Bea") << "with the joining words";
    // The producer is ignored, Ann is named once although she appears as vocal and as "Performer",
    // and "[unknown]" is no person.
    EXPECT_EQ(made.performer, "Ann");
    // Otto belongs to a work inside the first work, so both levels are read and the names are
    // joined in that order. A writer counts as the lyricist.
    EXPECT_EQ(made.composer, "Carl, Otto");
    EXPECT_EQ(made.lyricist, "Wanda");

    // When the recording is credited to various artists, its composer and lyricist stand in as the
    // artist.
    const auto uncredited = track(credit(variousArtists) +
                                  work(people(relation("composer", "Carl") + relation("lyricist", "Lea"))));
    EXPECT_EQ(uncredited.artist, "Carl, Lea");
    const auto oddName = track(credit(artist("!!!", "x")) + work(people(relation("composer", "Carl"))));
    EXPECT_EQ(oddName.artist, "As printed") << "nobody looks for the composer of a band with an odd name";

    // The composer sits below five nested works. Reading gives up before that depth, which keeps a
    // deeply nested reply from driving the recursion ever further.
    std::string nested = people(relation("composer", "Deep"));
    for (int level = 0; level < 5; ++level) nested = work(nested);
    EXPECT_EQ(track(nested).composer, "");
}

// Characters and words with a meaning in the search syntax are escaped, so "YES AND NO" is no
// combination of two terms. The doubled backslashes are those of C++; the query for AC/DC holds a
// single one. Quotes and a bracketed ending are removed instead. An artist keeps ". 5" at its end,
// a title loses it, but a title that is nothing except a number stays whole.
TEST(MusicBrainzNames, TheQueryTakesEveryNameLiterally) {
    const auto query = [](std::string_view name, bool isArtist = true) {
        return musicBrainzQueryText(VQMusicBrainzQueryName(name, isArtist));
    };
    EXPECT_EQ(query("Queen"), "Queen");
    EXPECT_EQ(query("AC/DC"), "AC\\/DC");
    EXPECT_EQ(query("!!!"), "\\!\\!\\!");
    EXPECT_EQ(query("+/-"), "\\+\\/\\-");
    EXPECT_EQ(query("\"Heroes\" (Live)"), "Heroes");
    EXPECT_EQ(query("YES AND NO"), "YES \\AND NO");
    EXPECT_EQ(query("Mambo No. 5"), "Mambo No. 5");
    EXPECT_EQ(query("Mambo No. 5", false), "Mambo No");
    EXPECT_EQ(query("1999", false), "1999");
}

// The text before the first bracket remains, whichever kind it is. A title that begins with a
// bracket would leave nothing, and one without brackets would not change, so both give nullopt and
// a caller knows that there is no shorter title to try.
TEST(MusicBrainzNames, ATitleIsCutAtItsFirstBracket) {
    EXPECT_EQ(VQMusicBrainzTitleWithoutBrackets("Song (Live) [Remix]"), "Song");
    EXPECT_EQ(VQMusicBrainzTitleWithoutBrackets("(I Can't Get No) Satisfaction"), std::nullopt);
    EXPECT_EQ(VQMusicBrainzTitleWithoutBrackets("Song"), std::nullopt);
}

// With neither name nor id the first artist is taken. An id decides even against the name: "Ann"
// with "B" gives Beatrice. If the id fits nobody, a name or alias that is equal apart from case
// still counts, but "Beatrice Lane" is accepted for "Beatrice" just when no id was given.
TEST(MusicBrainzNames, TheCreditedArtistIsFoundByIdThenByName) {
    MusicBrainzArtists artists(2);
    artists[0].set("Ann", "a");
    artists[1].set("Beatrice", "b");
    artists[1].aliases = {"Bea"};
    const auto chosen = [&](std::string_view name, std::string_view id) {
        const auto* artist = VQMusicBrainzCreditArtist(artists, name, id);
        return artist ? artist->name : "";
    };
    EXPECT_EQ(chosen("", ""), "Ann");
    EXPECT_EQ(chosen("Ann", "B"), "Beatrice");
    EXPECT_EQ(chosen("bea", "other"), "Beatrice");
    EXPECT_EQ(chosen("Beatrice Lane", ""), "Beatrice") << "loosely";
    EXPECT_EQ(chosen("Beatrice Lane", "other"), "") << "an id asks for more";
}
