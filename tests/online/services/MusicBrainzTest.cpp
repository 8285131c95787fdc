/*
 * Runs the MusicBrainz lookups against local HTTP servers that give canned XML, and checks both
 * the results and the exact requests that led to them. A test registers replies by path, and
 * several for one path are given in turn, the last one repeatedly. It then calls a lookup and
 * reads the server's request log. Pauses are read from the fixture's clock, so pacing is checked
 * as a number of milliseconds. Throughout, an empty optional means that no answer was had, while
 * an empty list is an answer that found nothing; only answers are kept for the next call.
 */
#include "services/MusicBrainz.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <set>
#include <thread>

#include "services/MusicBrainzCall.h"
#include "services/ServiceReply.h"
#include "services/ServicesTest.h"

using namespace lorimel;

using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

namespace {

QByteArray reply(const std::string& content) {
    return QByteArray::fromStdString(
        "<?xml version=\"1.0\" encoding=\"UTF-8\"?><metadata "
        "xmlns=\"http://musicbrainz.org/ns/mmd-2.0#\">" +
        content + "</metadata>");
}
// The text in more goes in as raw XML after the sort name, so a test can add a country, life span,
// aliases or tags.
std::string artist(const std::string& name, const std::string& id, const std::string& more = {}) {
    return "<artist id=\"" + id + "\" type=\"Group\"><name>" + name + "</name><sort-name>" + name +
           "</sort-name>" + more + "</artist>";
}
// The count stays 1 even if the content holds several artists, as in the tests that pass two or
// four. Those tests thus depend on the elements being read, not on the count.
QByteArray artists(const std::string& content) {
    return reply("<artist-list count=\"1\" offset=\"0\">" + content + "</artist-list>");
}
// The id serves as the title too, so releases with different titles are also different by id. The
// argument by is a whole artist element, not a name.
std::string release(const std::string& id, const std::string& by) {
    return "<release id=\"" + id + "\"><title>" + id + "</title><status>Official</status><artist-credit>" +
           "<name-credit>" + by + "</name-credit></artist-credit><date>1975</date><medium-list count=\"1\">" +
           "<track-count>12</track-count><medium><format>CD</format></medium></medium-list></release>";
}
// The count is the total that the server claims, not the number of releases in the content. With
// 250 and a limit of 100, the client has to fetch offsets 0, 100 and 200, even if each page holds
// a single release.
QByteArray releases(int count, const std::string& content) {
    return reply("<release-list count=\"" + std::to_string(count) + "\">" + content + "</release-list>");
}
// The only release is named after the recording, so "Innuendo" yields "Album of Innuendo". A test
// can tell by that name that the release came from a recording search.
QByteArray recordings(const std::string& title, const std::string& by) {
    return reply("<recording-list count=\"1\" offset=\"0\"><recording id=\"r\"><title>" + title +
                 "</title><artist-credit><name-credit>" + by +
                 "</name-credit></artist-credit><release-list>" + release("Album of " + title, by) +
                 "</release-list></recording></recording-list>");
}

struct MusicBrainz : ServicesTest {
    MusicBrainz() { use(musicBrainz, ""); }

    // What was asked for since the last call.
    std::vector<std::string> newlyAsked() {
        std::vector<std::string> paths;
        // Paths are decoded so that expectations can show plain quotes and slashes. A plus sign
        // stays as it is, hence "media+recordings" in them. A test that must see the encoding
        // itself reads server.requests() instead.
        for (const HttpServer::Request& request : server.requests().mid(m_seen))
            paths.push_back(QByteArray::fromPercentEncoding(request.path).toStdString());
        m_seen += qsizetype(paths.size());
        return paths;
    }

  private:
    // Number of requests of the inherited server that were already returned. Requests to the other
    // servers of TwoHosts are not counted here.
    qsizetype m_seen = 0;
};

struct TwoHosts : MusicBrainz {
    // The first hands out the configuration, the second is a MusicBrainz host beside the inherited
    // server.
    HttpServer maker, second;

    // The servers that the remote configuration names.
    void useHosts(const std::vector<QString>& urls, const std::string& more = {}) {
        std::string text;
        for (int number = 0; const QString& url : urls)
            text += "mbh" + std::to_string(number++) + "=" + url.mid(7).toStdString() + more + "\n";
        maker.reply("/appconf/com.velquor.lormix", {200, QByteArray::fromStdString(text)});
        // An address in this setting is what the other tests use to direct the lookups to one
        // server. It has to go for the hosts of the configuration to be used.
        SettingsStore::shared()->remove(u"Services/MusicBrainz"_s);
        VQSettingSet("Services", "Configuration", maker.url(u""_s).toStdString());
    }
    // Sends one release request and shortens a known answer to its word, which shows which host
    // gave it. An unknown answer is returned whole, so that a failed expectation prints it; no
    // answer at all becomes "nothing".
    std::string ask() {
        const std::string answer = VQMusicBrainzRequest(process, {.entity = "release"}).value_or("nothing");
        for (const char* known : {"here", "first", "second"})
            if (answer == reply(known).toStdString()) return known;
        return answer;
    }
};

const std::string queen = artist("Queen", "0383dadf", "<country>GB</country>");
// The tests register this under various ids, although the release inside is always "r". What
// matters to them is the requested path and the one track.
const QByteArray details =
    reply("<release id=\"r\"><title>T</title><artist-credit><name-credit>" + queen +
          "</name-credit></artist-credit><medium-list><medium><track-list><track><position>1</position>"
          "<recording id=\"x\"><title>Song</title></recording></track></track-list></medium></medium-list>"
          "</release>");

} // namespace

// Only the artist whose name matches exactly is followed, so Queen Latifah causes no release
// request. One artist request and three pages make four, with three pauses of a second between
// them.
TEST_F(MusicBrainz, ReadsEveryPageOfAnArtistsReleasesOnce) {
    server.reply("/ws/2/artist", {200, artists(queen + artist("Queen Latifah", "x"))});
    for (const char* title : {"One", "Two", "Three"})
        server.reply("/ws/2/release", {200, releases(250, release(title, queen))});
    const auto found = VQMusicBrainzFindArtistAlbums(process, "Queen");
    ASSERT_TRUE(found);
    EXPECT_EQ(found->name, "Queen");
    EXPECT_THAT(found->releases, SizeIs(3));
    ASSERT_THAT(server.requests(), SizeIs(4));
    EXPECT_EQ(clock.slept(), 3'000) << "who asks more than once a second is shut out";
    EXPECT_EQ(server.requests()[0].path, "/ws/2/artist?inc=aliases&limit=100&offset=0&query=%22Queen%22");
    EXPECT_THAT(newlyAsked().back(),
                "/ws/2/release?inc=media+recordings&limit=100&offset=200&query=arid:0383dadf");

    // The different case must not matter: the kept result is returned, equal to the first. The
    // call to newlyAsked() above has already consumed the four requests, so the next one sees only
    // what this lookup sends.
    EXPECT_EQ(VQMusicBrainzFindArtistAlbums(process, "queen"), found);
    EXPECT_THAT(newlyAsked(), IsEmpty());
}

// All five share one release group, yet the promotion must not be merged with the official
// editions. Those are a, c, d and e, which explains the four alternatives: the entry counts itself
// among them.
TEST_F(MusicBrainz, TheEditionsOfAnAlbumAreOneEntry) {
    std::string editions;
    const auto add = [&](const char* id, const char* status, const char* year, const char* trackCount) {
        editions +=
            "<release id=\"" + std::string(id) + "\"><title>Innuendo</title><status>" + status +
            "</status><artist-credit><name-credit>" + queen +
            "</name-credit></artist-credit><release-group id=\"g\" type=\"Album\"><title>Innuendo</title>"
            "<primary-type>Album</primary-type></release-group><date>" +
            year + "</date><medium-list count=\"1\"><track-count>" + trackCount +
            "</track-count></medium-list></release>";
    };
    add("a", "Official", "1994-02", "12");
    add("b", "Promotion", "1991", "10");
    add("c", "Official", "1992-05-12", "12");
    add("d", "Official", "", "12");
    add("e", "Official", "2001", "14");
    server.reply("/ws/2/artist", {200, artists(queen)});
    server.reply("/ws/2/release", {200, releases(5, editions)});
    const auto found = VQMusicBrainzFindArtistAlbums(process, "Queen");
    ASSERT_TRUE(found);
    ASSERT_THAT(found->releases, SizeIs(2));
    const VQTagLibNetworkAlbumRelease& official = found->releases[0];
    EXPECT_EQ(official.status, "Official");
    // Editions a, c and d have 12 tracks, only e has 14. The year comes from c, the earliest
    // official date; 1991 belongs to the promotion and must not leak in.
    EXPECT_EQ(official.trackCount, 12);
    EXPECT_EQ(official.year, 1992);
    EXPECT_THAT(official.alternatives, SizeIs(4));
}

TEST_F(MusicBrainz, AStoppedSearchIsNotKept) {
    struct : VQProcessInterfaceStd {
        bool isStopped = false;
        bool isStopRequested() override { return isStopped; }
        // The flag is false for the first two messages and true from the third on, so the search
        // is stopped in its middle, after the artist and the first page of releases.
        void setMessage(std::string_view, int) override { isStopped = ++m_messages > 2; }
        int m_messages = 0;
    } stopped;
    server.reply("/ws/2/artist", {200, artists(queen)});
    server.reply("/ws/2/release", {200, releases(250, release("One", queen))});
    EXPECT_EQ(VQMusicBrainzFindArtistAlbums(stopped, "Queen"), std::nullopt);
    EXPECT_THAT(newlyAsked(), SizeIs(2));
    EXPECT_TRUE(VQMusicBrainzFindArtistAlbums(process, "Queen"));
    // A whole search would take four requests, one for the artist and three for the pages. Three
    // show that a complete answer of the stopped search is reused, while its unfinished list of
    // releases is not passed off as the result.
    EXPECT_THAT(newlyAsked(), SizeIs(3));
}

// The 404 ends the first call after one request, and nothing is kept, so the second call asks
// again. That one gets a valid list without a match, tries the name once more without quotes, and
// then reports an empty list. Only this outcome is kept, which is why the third call sends
// nothing. The slash is escaped because it has a meaning in the query syntax.
TEST_F(MusicBrainz, OnlyAnAnswerCountsAsNothingFound) {
    server.reply("/ws/2/artist", {404, "No"});
    server.reply("/ws/2/artist", {200, artists("")});
    EXPECT_EQ(VQMusicBrainzGetArtistAlbums(process, "AC/DC"), std::nullopt);
    EXPECT_EQ(VQMusicBrainzGetArtistAlbums(process, "AC/DC"), VQTagLibNetworkAlbumList());
    EXPECT_THAT(newlyAsked(), ElementsAre("/ws/2/artist?inc=aliases&limit=100&offset=0&query=\"AC\\/DC\"",
                                          "/ws/2/artist?inc=aliases&limit=100&offset=0&query=\"AC\\/DC\"",
                                          "/ws/2/artist?inc=aliases&limit=100&offset=0&query=AC\\/DC"));
    EXPECT_EQ(VQMusicBrainzGetArtistAlbums(process, "AC/DC"), VQTagLibNetworkAlbumList());
    EXPECT_THAT(newlyAsked(), IsEmpty());
}

TEST_F(MusicBrainz, NobodyIsAskedWhileTheProgramIsOffline) {
    server.reply("/ws/2/artist", {200, artists("")});
    VQNetworkPacing::beginLookup(false);
    // Being offline is no answer, so the result must not look like an artist without albums.
    EXPECT_EQ(VQMusicBrainzGetArtistAlbums(process, "Queen"), std::nullopt);
    EXPECT_THAT(newlyAsked(), IsEmpty());
}

// The first search finds the title, but credited to somebody else, so it does not count. Only then
// is the artist looked up, and the title searched for again with the id. The addition "(Live)" is
// left out of both searches, and the track number 1 becomes tnum:1.
TEST_F(MusicBrainz, ATitleIsSearchedForByTheNameThenByTheIdOfItsArtist) {
    const std::string first = "/ws/2/recording?inc=media+recordings&limit=100&offset=0&query=";
    server.reply("/ws/2/artist", {200, artists(queen)});
    server.reply("/ws/2/recording", {200, recordings("Innuendo", artist("Somebody", "s"))});
    server.reply("/ws/2/recording", {200, recordings("Innuendo", queen)});
    const auto found = VQMusicBrainzFindArtistAlbums(process, "Queen", "Innuendo (Live)", 1);
    ASSERT_TRUE(found);
    EXPECT_EQ(found->releases.at(0).name, "Album of Innuendo");
    EXPECT_THAT(newlyAsked(), ElementsAre(first + "\"Innuendo\" AND artist:\"Queen\" AND tnum:1",
                                          "/ws/2/artist?inc=aliases&limit=100&offset=0&query=\"Queen\"",
                                          first + "\"Innuendo\" AND arid:0383dadf AND tnum:1"));
}

// A blank name and the id "-" give no result at all, whereas "Various Artists" and the title "x"
// give an empty list. Callers see the difference, so both kinds are pinned down here.
TEST_F(MusicBrainz, NobodyIsAskedForNamesThatSayNothing) {
    EXPECT_EQ(VQMusicBrainzGetArtistAlbums(process, " "), std::nullopt);
    EXPECT_EQ(VQMusicBrainzGetArtistAlbums(process, "Various Artists"), VQTagLibNetworkAlbumList());
    EXPECT_EQ(VQMusicBrainzGetArtistAlbums(process, "Queen", "x"), VQTagLibNetworkAlbumList());
    EXPECT_EQ(VQMusicBrainzGetAlbumDetails(process, "Album", "-"), std::nullopt);
    EXPECT_THAT(newlyAsked(), IsEmpty());
}

TEST_F(MusicBrainz, OfSeveralArtistsThoseThatTheNameMeansStay) {
    const std::string unknown = "<artist id=\"0\"><name>Nirvana</name></artist>",
                      british = artist("Nirvana", "gb", "<life-span><begin>1965</begin></life-span>"),
                      american = artist(
                          "Nirvana", "us",
                          "<country>US</country><life-span><begin>1987</begin></life-span>"
                          "<alias-list><alias>Nirvana US</alias><alias>Nirvana (90s)</alias></alias-list>");
    // Joins the ids in the order of the result, each followed by a space, so that one comparison
    // covers both the choice and the ranking. No result gives an empty string.
    const auto idsFor = [&](const char* name, const std::string& content) {
        server.reply("/ws/2/artist", {200, artists(content)});
        std::string ids;
        const auto found = VQMusicBrainzFindArtistsByName(process, name);
        for (const auto& each : found.value_or(VQTagLibNetworkAlbumList()).albums) ids += each.id + ' ';
        return ids;
    };
    // The artist about whom nothing but the name is known is dropped, and so is the tribute band,
    // whose name differs. Of the two left, the one with more details comes first, although the
    // server lists it last.
    EXPECT_EQ(idsFor("Nirvana", unknown + british + artist("Nirvana Tribute", "t") + american), "us gb ");
    const char* alias = "<country>GB</country><alias-list><alias>Ann</alias></alias-list>";
    EXPECT_EQ(idsFor("Ann Lee", artist("Ann Lee", "little known", alias) +
                                    artist("Ann Lee", "known",
                                           "<country>US</country><life-span><begin>1987</begin></life-span>"
                                           "<tag-list><tag><name>pop</name></tag></tag-list>")),
              "known little known ")
        << "whoever has a short name, too, is not meant more";
}

// The server lists Bea first, so taking its first artist would fail. The order of the names in the
// credit has to decide, whichever separator stands between them.
TEST_F(MusicBrainz, ASongOfTwoArtistsBelongsToTheFirst) {
    server.reply("/ws/2/artist", {200, artists(artist("Bea", "b", "<country>IS</country>") +
                                               artist("Ann Lee", "a", "<country>DE</country>"))});
    for (const char* name : {"Ann Lee feat. Bea", "Ann Lee, Bea", "Ann Lee with Bea"}) {
        const auto found = VQMusicBrainzFindArtistsByName(process, name);
        ASSERT_TRUE(found && !found->albums.empty());
        EXPECT_EQ(found->albums[0].name, "Ann Lee") << name;
    }
}

TEST_F(MusicBrainz, ADetailedReleaseIsFetchedOnce) {
    // The slash belongs to the id and must be sent as %2F, or it would split the path.
    server.reply("/ws/2/release/r%2F1", {200, details});
    for (int i = 0; i < 2; ++i) {
        const auto album = VQMusicBrainzGetAlbumDetails(process, "T", "r/1");
        ASSERT_TRUE(album);
        EXPECT_EQ(album->releases.at(0).tracks.at(0).title, "Song");
    }
    // Counted before the lookup of "unknown", which is not kept from earlier and would be a
    // request of its own.
    EXPECT_THAT(server.requests(), SizeIs(1));
    EXPECT_EQ(VQMusicBrainzGetAlbumDetails(process, "T", "unknown"), std::nullopt);
}

// All threads are started before any is joined, so lookups may arrive while the first request is
// still under way as well as after it. In both cases they have to share its answer. Each thread
// has its own process object, so only the lookup's own state is shared.
TEST_F(MusicBrainz, ManySongsOfAnAlbumAskForItOnce) {
    server.reply("/ws/2/release/r", {200, details, {}, 100});
    std::vector<std::thread> songs;
    for (int song = 0; song < 32; ++song)
        songs.emplace_back([] {
            VQProcessInterfaceStd own;
            EXPECT_TRUE(VQMusicBrainzGetAlbumDetails(own, "T", "r"));
        });
    for (std::thread& song : songs) song.join();
    EXPECT_THAT(server.requests(), SizeIs(1));
}

TEST_F(TwoHosts, AnUnreachableOneIsLeftWithoutAPause) {
    // The temporary server ends with this statement, so its address is valid but nobody listens
    // there any more.
    const QString gone = HttpServer().url(u""_s);
    second.reply("/ws/2/release", {200, reply("here")});
    useHosts({gone, second.url(u""_s)}, ":1");
    EXPECT_EQ(ask(), "here");
    EXPECT_EQ(ask(), "here");
    EXPECT_EQ(clock.slept(), 0);
    EXPECT_THAT(second.requests(), SizeIs(2));
}

// Unlike an unreachable host, one that answers 503 is there and overloaded. The other host still
// gives the answer in the end, but only after pauses.
TEST_F(TwoHosts, ABusyOneIsGivenTime) {
    server.reply("/ws/2/release", {503, "busy"});
    second.reply("/ws/2/release", {200, reply("here")});
    useHosts({server.url(u""_s), second.url(u""_s)}, ":1");
    EXPECT_EQ(ask(), "here");
    EXPECT_EQ(clock.slept(), 3'000) << "another port of the same machine";
}

TEST_F(TwoHosts, EachTakesItsShare) {
    server.reply("/ws/2/release", {200, reply("first")});
    second.reply("/ws/2/release", {200, reply("second")});
    useHosts({server.url(u""_s), second.url(u""_s)}, ":1:2");
    std::string answers;
    for (int i = 0; i < 5; ++i) answers += ask() + ' ';
    // The host changes after every second request: two for the first, two for the second, and the
    // fifth goes to the first again.
    EXPECT_EQ(answers, "first first second second first ");
}

TEST_F(TwoHosts, AllUnreachableFailAtOnce) {
    const QString gone = HttpServer().url(u""_s), alsoGone = HttpServer().url(u""_s);
    useHosts({gone, alsoGone}, ":1");
    EXPECT_EQ(ask(), "nothing");
    EXPECT_EQ(clock.slept(), 0);
}

TEST_F(MusicBrainz, NobodyWaitsLongForWhoFails) {
    struct Errors : VQProcessInterfaceStd {
        // A set, because twelve lookups may report the same failure repeatedly. The expectation
        // then demands exactly one distinct text for each case.
        std::set<std::string> texts;
        void setError(std::string_view text) override { texts.emplace(text); }
    };
    HttpServer silent;
    const QByteArray address = silent.url().toLatin1();
    // The number is the total of requests for twelve lookups. Ten means that the last lookups fail
    // without being sent, and one that Retry-After stops the asking at once. The redirect to its
    // own path goes round until the limit, so it costs more requests than lookups. The overlong
    // reply has 16 << 20 = 16,777,216 spaces, plus the XML around them.
    const struct {
        HttpServer::Reply reply;
        const char* reason;
        int requests;
    } cases[] = {
        {{503, "later"}, "too busy to answer", 10},
        {{429, "later", {{"Retry-After", "3600"}}}, "too busy to answer", 1},
        {{403, "no"}, "it does not accept the program or its key", 10},
        {{500, "error"}, "out of order", 10},
        {{502, "no gateway"}, "out of order", 12},
        {{200, ""}, "its answer cannot be read", 10},
        {{200, "<html>Log in</html>"}, "its answer cannot be read", 10},
        {{200, reply(queen), {}, 0, true}, "Transferred a partial file", 10},
        {{200, reply(std::string(16 << 20, ' '))}, "its answer is too long", 10},
        {{302, "", {{"Location", "/ws/2/artist"}}}, "Number of redirects hit maximum amount", 20},
        {{302, "", {{"Location", address}}}, "no answer", 12},
    };
    // Done before the cases run, because the last one redirects to this server and expects "no
    // answer" from it.
    VQNetworkPacing::ofHost(address.toStdString()).leaveAlone();
    for (const auto& [bad, reason, requests] : cases) {
        // A new server for each case lets its request count start at zero. The clock runs on
        // through all cases, so the pauses are measured as a difference.
        HttpServer failing;
        VQSettingSet("Services", "MusicBrainz", failing.url(u""_s).toStdString());
        failing.reply("/ws/2/artist", bad);
        Errors job;
        const qint64 before = clock.slept();
        // The names differ, from "Ann 0" to "Ann 11", so that each lookup is a question of its
        // own.
        for (int artist = 0; artist < 12; ++artist)
            EXPECT_EQ(VQMusicBrainzFindArtistsByName(job, "Ann " + std::to_string(artist)), std::nullopt);
        EXPECT_THAT(job.texts, ElementsAre(std::string("MusicBrainz: ") + reason));
        EXPECT_THAT(failing.requests(), SizeIs(requests)) << reason;
        EXPECT_LE(clock.slept() - before, 55'000) << reason;
    }
}

// The odd songs fail, ten in all, which is as many 403 answers as end the asking in the test
// above. Here a success lies between any two of them, so the failures do not add up and all twenty
// are sent.
TEST_F(MusicBrainz, OneFailureIsForgotten) {
    for (int song = 0; song < 20; ++song) {
        server.reply("/ws/2/release/" + QByteArray::number(song), {song % 2 ? 403 : 200, details});
        VQMusicBrainzGetAlbumDetails(process, "T", std::to_string(song));
    }
    EXPECT_THAT(server.requests(), SizeIs(20));
}

TEST_F(MusicBrainz, AServiceThatIsOffIsNotAsked) {
    VQSettingSet("Services", "MusicBrainz", "");
    EXPECT_EQ(VQMusicBrainzGetArtistAlbums(process, "Queen"), std::nullopt);
    EXPECT_THAT(server.requests(), IsEmpty());
    EXPECT_EQ(clock.slept(), 0);
}

// A limit of 0 and a negative offset leave their parameters out, but an offset of 0 is written, as
// the second case shows with the default. In the id, "?" becomes %3F, since it would otherwise
// begin the query; the space between includes becomes a plus sign.
TEST(MusicBrainzQueryURL, LeavesOutWhatIsNotAsked) {
    EXPECT_EQ(VQMusicBrainzQueryURL("http://h:5000", {.entity = "artist", .limit = 0, .offset = -1}),
              "http://h:5000/ws/2/artist");
    EXPECT_EQ(VQMusicBrainzQueryURL("https://h",
                                    {.entity = "release", .id = "a?b", .includes = "tags isrcs", .limit = 0}),
              "https://h/ws/2/release/a%3Fb?inc=tags+isrcs&offset=0");
}
