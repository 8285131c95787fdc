/*
 * Checks how search results of Discogs become artists with releases, and how the search widens its
 * query until it has what it needs. The parser tests feed it hand-made JSON; the fixture tests
 * queue replies on a scripted server, run a search or a cover fetch, and compare the paths,
 * headers and number of requests. Replies for one path are handed out in the order in which they
 * were queued, so the order of the reply calls is part of each test.
 */
#include "services/Discogs.h"

#include "services/DiscogsReply.h"
#include "services/ServicesTest.h"

using namespace lorimel;

namespace {

// A result of a search, with all that real ones hold.
QByteArray result(const char* title, const char* formats, const QByteArray& cover = {},
                  const char* genres = R"("Rock")", const char* styles = R"("Art Rock")") {
    // Formats, genres and styles are pasted in as finished JSON, quotes included, while title and
    // cover go between quotes that stand here. Year 1995 and id 164572 are the same in every
    // result, so tests tell results apart by title, cover or genre.
    return R"({"style": [)" + QByteArray(styles) + R"(], "barcode": ["5 099747 843228", "5099747843228"],
        "thumb": null, "uri": "/x/master/164572", "title": ")" +
           title + R"(", "country": "Europe", "format": [)" + formats +
           R"(], "user_data": {"in_collection": false, "in_wantlist": false},
        "community": {"want": 1449, "have": 3477}, "label": ["Epic", "Epic"], "cover_image": ")" +
           cover + R"(", "catno": "EPC 478432 - 2", "year": "1995", "genre": [)" + genres +
           R"(], "resource_url": "https://api.discogs.com/masters/164572", "type": "master", "id": 164572})";
}
// The pagination is fixed and does not follow the results: an empty list, which stands for a
// search without a hit, still speaks of 74 items.
QByteArray reply(const QByteArrayList& results) {
    return R"({"pagination": {"per_page": 50, "pages": 2, "page": 1, "urls": {}, "items": 74}, "results": [)" +
           results.join(',') + "]}";
}

struct Discogs : ServicesTest {
    VQTagLibNetworkAlbum album;

    NetworkRequestResult search(const char* artist, const char* title) {
        return VQTagLibNetworkSearchAlbum(process, album, artist, title);
    }
};

} // namespace

// The title is split at its first " - ", so "Artist (2) / Other - Album - Live" gives the album
// "Album - Live". The number and the second artist are cut from the name, which files the next
// result under the same "Artist". Entries without such a title, null members and values that are
// no objects are skipped without spoiling the rest.
TEST(VQTagLibNetworkDiscogsParseResults, TakesEachAlbumOfAnArtist) {
    const QByteArray text = reply(
        {result("Artist (2) / Other - Album - Live", R"("Vinyl", "7\"", "Single")", "https://x/cover.jpeg"),
         result("Artist - Second", R"("CD")", "https://x/spacer.gif"),
         R"({"thumb": null, "title": "Artist", "uri": "/artist/A", "type": "artist", "id": 95780})",
         R"({"title": null, "format": null, "year": null, "id": null})", "[]", "7",
         result("Refused - Album", R"("CD", "Album", "Reissue")")});
    const auto list = VQTagLibNetworkDiscogsParseResults(text.toStdString());
    ASSERT_TRUE(list);
    ASSERT_EQ(list->albums.size(), 2u);
    // The formats of this result get it refused, yet its artist stays in the list with no
    // releases. Code that walks the list must expect that.
    EXPECT_EQ(list->albums[1].name, "Refused");
    EXPECT_TRUE(list->albums[1].releases.empty());

    const VQTagLibNetworkAlbum& artist = list->albums[0];
    EXPECT_EQ(artist.name, "Artist");
    ASSERT_EQ(artist.releases.size(), 2u);
    const VQTagLibNetworkAlbumRelease& album = artist.releases[0];
    EXPECT_EQ(album.name, "Album - Live");
    EXPECT_EQ(album.id, "164572");
    EXPECT_EQ(album.year, 1995);
    EXPECT_EQ(album.artworkURL, "https://x/cover.jpeg");
    // Styles are added after the genres in one list.
    EXPECT_EQ(album.genres, (std::vector<std::string>{"Rock", "Art Rock"}));
    // The address of a spacer picture counts as no cover.
    EXPECT_EQ(artist.releases[1].artworkURL, "");

    // An error message is valid JSON but has no results, so it must not pass for a search that
    // found nothing.
    for (const char* wrong :
         {"", "{", "[]", R"({"message": "You must authenticate to access this resource."})"})
        EXPECT_FALSE(VQTagLibNetworkDiscogsParseResults(wrong)) << wrong;
}

// A null kind means that the result must be refused, as for a PAL disc or an interview. A 7"
// record is an EP unless "Single" is named, a 12" is an album, and plain vinyl leaves the primary
// type empty. "Sampler" beats "Live" for the secondary type. Names are compared without regard to
// case: "cd" and "lp" give an album.
TEST(VQTagLibNetworkDiscogsParseResults, ReadsTheKindOfReleaseFromItsFormats) {
    const struct {
        const char *formats, *styles, *kind; // status, primary and secondary type
    } cases[] = {
        {R"("Vinyl", "7\"", "Single")", "", "Official/Single/"},
        {R"("Vinyl", "7\"")", "", "Official/EP/"},
        {R"("Vinyl", "12\"")", "", "Official/Album/"},
        {R"("Vinyl")", "", "Official//"},
        {R"("CD", "Sampler", "Live")", "", "Official/Album/Compilation"},
        {R"("CD", "EP", "Live", "Unofficial Release")", "", "Unofficial/EP/Live"},
        {R"("Cassette")", "", "Unofficial Cassette/Album/"},
        {R"("File", "MP3")", "", "Unofficial File//"},
        {R"("cd", "lp")", R"("Soundtrack")", "Official/Album/Soundtrack"},
        {R"("CD", "PAL")", "", nullptr},
        {R"("CD")", R"("interview")", nullptr},
    };
    for (const auto& [formats, styles, kind] : cases) {
        const auto list = VQTagLibNetworkDiscogsParseResults(
            reply({result("A - B", formats, {}, R"("Rock")", styles)}).toStdString());
        ASSERT_TRUE(list);
        const auto& releases = list->albums.at(0).releases;
        ASSERT_EQ(!releases.empty(), kind != nullptr) << formats;
        if (!kind) continue;
        const auto& release = releases[0];
        EXPECT_EQ(release.status + '/' + release.primaryType + '/' + release.secondaryType, kind) << formats;
        // This holds for the soundtrack row too: a style that names a kind of release is not
        // listed as a genre.
        EXPECT_EQ(release.genres, std::vector<std::string>{"Rock"});
    }
}

// The first reply holds another artist and the second nothing, so the search goes from masters to
// releases and then to the title cut at its colon. From the third reply "Blue World" is left out
// because its title does not fit.
TEST_F(Discogs, SearchesUntilThereIsAPicture) {
    use(discogs, "key:secret");
    server.reply("/database/search", {200, reply({result("Miles Davis - Blue Train", R"("CD", "Album")")})});
    server.reply("/database/search", {200, reply({})});
    server.reply(
        "/database/search",
        {200, reply({result("John Coltrane - Blue Train", R"("CD", "Album")", "https://x/1.jpeg"),
                     result("John Coltrane - Blue Train", R"("CD")", {}, R"("Jazz")", R"("Hard Bop")"),
                     result("John Coltrane - Blue World", R"("CD")")})});
    EXPECT_EQ(search("John Coltrane", "Blue Train: The Collection"), NetworkRequest_FromNetwork);
    EXPECT_EQ(album.name, "John Coltrane");
    ASSERT_EQ(album.releases.size(), 2u);
    // The genres of both kept releases are merged without duplicates, and each release then
    // carries the merged list.
    EXPECT_EQ(album.genres, (std::vector<std::string>{"Rock", "Art Rock", "Jazz", "Hard Bop"}));
    EXPECT_EQ(album.releases[1].genres, album.genres);

    const QByteArray start = "/database/search?artist=John%20Coltrane&release_title=";
    const QByteArray end = "&per_page=100";
    // The order matters here: the full title is asked as master and as release before the short
    // one is tried.
    const QList<QByteArray> expected = {start + "Blue%20Train%3A%20The%20Collection&type=master" + end,
                                        start + "Blue%20Train%3A%20The%20Collection&type=release" + end,
                                        start + "Blue%20Train&type=master" + end};
    EXPECT_EQ(asked(), expected);
    // A key with one colon is split there into the key and the secret of the header.
    for (const HttpServer::Request& request : server.requests())
        EXPECT_EQ(request.headers["authorization"], "Discogs key=key, secret=secret");
    // The answer is stored under the title that was asked for, although a shorter one found it, so
    // no request is added.
    EXPECT_EQ(search("John Coltrane", "Blue Train: The Collection"), NetworkRequest_FromCache);
    EXPECT_EQ(asked().size(), 3);
}

// The hit has no cover, so the search goes on, and the empty replies that follow must not wipe it
// out. For various artists the query has neither an artist nor a search for masters.
TEST_F(Discogs, KeepsAnAlbumWhenLaterSearchesFindNothing) {
    use(discogs, "key:secret");
    server.reply("/database/search", {200, reply({result("Various - Hits", R"("CD", "Compilation")")})});
    server.reply("/database/search", {200, reply({})});
    search("Various Artists", "Hits (Deluxe) [2]");
    ASSERT_EQ(album.releases.size(), 1u);
    for (const QByteArray& path : asked()) EXPECT_FALSE(path.contains("artist=") || path.contains("master"));
}

// Short titles by one artist are easily confused, so each cover has its own colour. Three searches
// and three downloads make six requests; the second run must add none and still give each title
// its own picture.
TEST_F(Discogs, GivesEachAlbumItsOwnCover) {
    use(discogs, "key:secret");
    const std::pair<const char*, Qt::GlobalColor> albums[] = {
        {"19", Qt::red}, {"21", Qt::green}, {"25", Qt::blue}};
    for (const auto& [title, colour] : albums) {
        const QByteArray path = QByteArray("/covers/") + title;
        // The title built here is a temporary, but its pointer stays valid until the end of the
        // whole statement, and by then result has copied the text.
        server.reply("/database/search",
                     {200, reply({result((QByteArray("Adele - ") + title).constData(), R"("CD")",
                                         QByteArray::fromStdString(address(path)))})});
        server.reply(path, {200, picture(colour)});
    }
    for (int run = 0; run < 2; ++run)
        for (const auto& [title, colour] : albums) {
            std::string cover;
            EXPECT_TRUE(VQTagLibNetworkDiscogsGetArtworkForAlbum(process, cover, "Adele", title));
            EXPECT_EQ(QByteArray::fromStdString(cover), picture(colour)) << title;
        }
    EXPECT_EQ(server.requests().size(), 6);
}

// One search meets the 503 three times before it gives up. The failure is not stored, so the same
// search goes to the network again and finds the album.
TEST_F(Discogs, AsksAgainWhatItCouldNotAskBefore) {
    use(discogs, "key:secret");
    server.reply("/database/search", {503, "try again later"});
    EXPECT_EQ(search("Queen", "Jazz"), NetworkRequest_Failed);
    EXPECT_EQ(server.requests().size(), 3);
    server.reply("/database/search", {200, reply({result("Queen - Jazz", R"("CD")")})});
    EXPECT_EQ(search("Queen", "Jazz"), NetworkRequest_FromNetwork);
}

// Keys that fit neither form are refused before anything is sent or waited for.
TEST_F(Discogs, IsNotAskedWithoutAKeyItWouldTake) {
    for (const char* keys : {"", "a:b:c", ":secret", "a,b"}) {
        use(discogs, keys);
        EXPECT_EQ(search("Queen", "Jazz"), NetworkRequest_Failed);
    }
    EXPECT_EQ(server.requests().size(), 0);
    EXPECT_EQ(clock.slept(), 0);

    // Without a colon the key is sent as a token. A 401 ends the search after one request: neither
    // another try nor another query would change it.
    use(discogs, "wrongtoken");
    server.reply("/database/search",
                 {401, R"({"message": "You must authenticate to access this resource."})"});
    EXPECT_EQ(search("Queen", "Jazz"), NetworkRequest_Failed);
    ASSERT_EQ(server.requests().size(), 1);
    EXPECT_EQ(server.requests()[0].headers["authorization"], "Discogs token=wrongtoken");
}
