/*
 * Checks the reading of Last.fm album replies and the rules for asking, repeating and remembering.
 * The parser tests build XML from small pieces and compare the album, its discs and its picture.
 * The fixture sets a key, and its tests queue replies on a scripted server and then count requests
 * to see whether an answer came from the network, from the cache or not at all. Requests are
 * counted over a whole test, so the order of the calls matters.
 */
#include "services/LastFm.h"

#include "services/ServicesTest.h"

using namespace lorimel;

namespace {

// The rank is what tells discs apart later. Each track names its own artist and id, from which the
// id of the album's artist is found, since the album element gives just the name.
QByteArray track(int rank, const char* name, const char* artist = "Cher", const char* artistId = "bfcc6d75") {
    return R"(<track rank=")" + QByteArray::number(rank) + R"("><name>)" + name +
           R"(</name><duration>222</duration><mbid>028523f5</mbid><url>http://www.last.fm/music/Cher/_/B</url>
        <streamable fulltrack="0">0</streamable><artist><name>)" +
           artist + "</name><mbid>" + artistId +
           "</mbid><url>http://www.last.fm/music/Cher</url></artist></track>";
}
// The album has ids of its own but none for its artist. The tags are chosen to need tidying: a
// duplicate in other case, a private remark, and two genres in one tag.
QByteArray reply(const QByteArray& images, const QByteArray& tracks, const char* title = "Believe") {
    return R"(<?xml version="1.0" encoding="utf-8"?>
<lfm status="ok"><album><name>)" +
           QByteArray(title) + R"(</name><artist>Cher</artist><id>2026126</id><mbid>250e1aa0</mbid>
<url>http://www.last.fm/music/Cher/Believe</url><releasedate>    5 Jul 2005, 00:00</releasedate>)" +
           images + "<listeners>205287</listeners><tracks>" + tracks +
           R"(</tracks><tags><tag><name>pop</name><url>http://www.last.fm/tag/pop</url></tag><tag><name>Pop</name></tag>
<tag><name>albums i own</name></tag><tag><name>hip-hop; dance</name></tag></tags></album></lfm>)";
}
QByteArray image(const char* size, const QByteArray& url) {
    return QByteArray(R"(<image size=")") + size + R"(">)" + url + "</image>";
}
// Code 6 is the one error here that answers the question; the other codes in these tests say that
// the request was refused.
const QByteArray notFound = R"(<?xml version="1.0" encoding="UTF-8"?>
<lfm status="failed"><error code="6">Album not found</error></lfm>)";

struct LastFm : ServicesTest {
    VQTagLibNetworkAlbum album;

    LastFm() { use(lastFm, "0123456789abcdef0123456789abcdef"); }
    NetworkRequestResult get(const char* artist, const char* title) {
        return VQTagLibNetworkLastFMGetAlbum(process, album, artist, title);
    }
};

} // namespace

// Ranks run 1, 2, 3 and then 1 again, and the step back starts a second disc. The last track has
// neither name nor rank but still counts on that disc, which makes two tracks there.
TEST(VQTagLibNetworkLastFMParseAlbumXML, ReadsDiscsTracksAndTags) {
    const QByteArray tracks = track(1, "Believe", "Other", "a0") + track(2, "The Power", "CHER", "c0") +
                              track(3, "Runaway", "Other", "a1") + track(1, "Taxi") +
                              "<track><name/></track>";
    const auto album = VQTagLibNetworkLastFMParseAlbumXML(reply({}, tracks).toStdString());
    ASSERT_TRUE(album);
    EXPECT_EQ(album->name, "Cher");
    // "CHER" comes first with id c0, but the id of the track whose artist is spelled exactly like
    // the album's is taken.
    EXPECT_EQ(album->id, "bfcc6d75");
    // "Pop" is a duplicate of "pop", "albums i own" says nothing about the music, and the last tag
    // is split at its semicolon and loses its hyphen.
    EXPECT_EQ(album->tags, (std::vector<std::string>{"pop", "hip hop", "dance"}));
    ASSERT_EQ(album->releases.size(), 2u);
    const VQTagLibNetworkAlbumRelease &first = album->releases[0], &second = album->releases[1];
    EXPECT_EQ(first.name, "Believe");
    EXPECT_EQ(first.id, "250e1aa0");
    EXPECT_EQ(first.trackCount, 3);
    EXPECT_EQ(first.tracks[1].name, "The Power");
    EXPECT_EQ(first.tracks[1].duration, 222);
    EXPECT_EQ(first.tracks[1].position, 2);
    EXPECT_EQ(second.discNumber, 2);
    EXPECT_EQ(second.discCount, 2);
    EXPECT_EQ(second.tracks.size(), 2u);
}

// The size decides, not the place in the list. A picture without a size is preferred to a large
// one. The placeholder picture and an empty address are passed over however large they claim to
// be, so a smaller real picture wins, and with none left the address stays empty.
TEST(VQTagLibNetworkLastFMParseAlbumXML, TakesTheLargestPicture) {
    const QByteArray placeholder = "https://x/300x300/2a96cbd8b46e442fc41c2b86b821562f.png";
    const struct {
        QByteArray images;
        const char* expected;
    } cases[] = {
        {image("small", "s") + image("extralarge", "x") + image("medium", "m"), "x"},
        {image("large", "l") + "<image>none</image>", "none"},
        {image("mega", placeholder) + image("large", "l"), "l"},
        {image("mega", "") + image("small", placeholder), ""},
    };
    for (const auto& [images, expected] : cases) {
        const auto album = VQTagLibNetworkLastFMParseAlbumXML(reply(images, {}).toStdString());
        ASSERT_TRUE(album && album->releases.size() == 1);
        EXPECT_EQ(album->releases[0].artworkURL, expected);
    }
}

// A missing album gives a named but empty record, which can be stored as an answer. Any other
// error, a page or empty text gives nothing, so that it is not taken for one.
TEST(VQTagLibNetworkLastFMParseAlbumXML, TellsNotFoundFromErrors) {
    const auto album = VQTagLibNetworkLastFMParseAlbumXML(notFound.toStdString());
    ASSERT_TRUE(album);
    EXPECT_EQ(album->name, "[unknown]");
    EXPECT_TRUE(album->releases.empty());
    for (const char* wrong :
         {"", "no xml", "<lfm/>", R"(<lfm><error code="10">Invalid API key</error></lfm>)",
          "<!doctype html><html><body>Room</body></html>"})
        EXPECT_FALSE(VQTagLibNetworkLastFMParseAlbumXML(wrong)) << wrong;
}

// The second call differs in case alone and is served from the cache. The ampersand has to be
// encoded, or the server would read it as the start of another parameter.
TEST_F(LastFm, AsksForAnAlbumOnce) {
    server.reply("/2.0/", {200, reply(image("large", "https://x/l.png"), track(1, "Believe"))});
    EXPECT_EQ(get("Cher", "Believe & More"), NetworkRequest_FromNetwork);
    EXPECT_EQ(get("cher", "believe & more"), NetworkRequest_FromCache);
    EXPECT_EQ(album.releases.size(), 1u);
    EXPECT_EQ(asked(),
              QList<QByteArray>{"/2.0/?method=album.getinfo&autocorrect=1&api_key="
                                "0123456789abcdef0123456789abcdef&artist=Cher&album=Believe%20%26%20More"});
    // For various artists the result counts as fresh from the network, yet no request is sent: the
    // count stays at one.
    EXPECT_EQ(get("Various Artists", "Hits"), NetworkRequest_FromNetwork);
    EXPECT_EQ(server.requests().size(), 1);
}

// The exact title is answered at once. The lookup still asks further and gets the 500 three times,
// which makes four requests, but that later failure must not cost the album already found.
TEST_F(LastFm, KeepsTheAnswerOfTheExactTitle) {
    server.reply("/2.0/", {200, reply({}, track(1, "Believe"), "Believe: More")});
    server.reply("/2.0/", {500, "broken"});
    EXPECT_EQ(get("Cher", "Believe: More"), NetworkRequest_FromNetwork);
    ASSERT_EQ(album.releases.size(), 1u);
    EXPECT_EQ(album.releases[0].name, "Believe: More");
    EXPECT_EQ(server.requests().size(), 4);
}

// A 429 is tried three times with pauses between, seen by the clock that has slept. The failure is
// not stored, so the second call asks again.
TEST_F(LastFm, RemembersWhatIsUnknownButNotWhatFailed) {
    server.reply("/2.0/", {429, "slower"});
    EXPECT_EQ(get("Cher", "Believe"), NetworkRequest_Failed);
    EXPECT_EQ(server.requests().size(), 3);
    EXPECT_GT(clock.slept(), 0);
    EXPECT_EQ(get("Cher", "Believe"), NetworkRequest_Failed);
    EXPECT_GT(server.requests().size(), 3);

    // A new key and a second server give the rest of the test a request count of its own.
    use(lastFm, "suspended");
    HttpServer other;
    VQSettingSet("Services", "LastFm", other.url().toStdString());
    other.reply("/2.0/", {403, R"(<lfm status="failed"><error code="26">Suspended API key</error></lfm>)"});
    other.reply("/2.0/", {404, notFound});
    // A suspended key is refused once and not tried again within the call. The next call reads
    // "not found", which counts as an answer despite its status 404, so the third call finds it in
    // the cache and the server has seen two requests.
    EXPECT_EQ(get("Cher", "Believe"), NetworkRequest_Failed);
    EXPECT_EQ(other.requests().size(), 1);
    EXPECT_EQ(get("Cher", "Believe"), NetworkRequest_FromNetwork);
    EXPECT_EQ(get("Cher", "Believe"), NetworkRequest_FromCache);
    EXPECT_TRUE(album.releases.empty());
    EXPECT_EQ(other.requests().size(), 2);
}

// A login page can arrive with status 200, so the bytes themselves must be a picture. The page is
// neither handed out nor stored, and the second call therefore downloads again and gets the real
// cover.
TEST_F(LastFm, KeepsOnlyPictures) {
    server.reply("/2.0/", {200, reply(image("large", QByteArray::fromStdString(address("/l.png"))), {})});
    server.reply("/l.png", {200, "<!doctype html><html><body>Room <input name=\"room\"></body></html>"});
    server.reply("/l.png", {200, picture(Qt::red)});
    std::string cover;
    EXPECT_FALSE(VQTagLibNetworkLastFMGetArtworkForAlbum(process, cover, "Cher", "Believe"));
    EXPECT_EQ(cover, "");
    EXPECT_TRUE(VQTagLibNetworkLastFMGetArtworkForAlbum(process, cover, "Cher", "Believe"));
    EXPECT_EQ(QByteArray::fromStdString(cover), picture(Qt::red));
}

// The lookup has to end before it sends or waits for anything.
TEST_F(LastFm, IsOffWithoutAKey) {
    use(lastFm, "");
    EXPECT_EQ(get("Cher", "Believe"), NetworkRequest_Failed);
    EXPECT_EQ(server.requests().size(), 0);
    EXPECT_EQ(clock.slept(), 0);
}
