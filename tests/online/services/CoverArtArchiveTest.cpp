/*
 * Runs the front cover lookup against a scripted HTTP server and checks which picture it picks,
 * what it remembers and how many requests that costs. The fixture points the service at that
 * server and collects the picture in one string, so a test scripts its replies first, then
 * fetches, then looks at the returned origin, the bytes and the request log. The parser of the
 * index is tested on plain text without a server. The last test goes a level higher and lets
 * Last.fm compete with the archive.
 */
#include "services/CoverArtArchive.h"

#include "services/AlbumArtwork.h"
#include "services/ServicesTest.h"

using namespace lorimel;

namespace {

// The caller joins several images with commas; an empty argument still gives a valid index whose
// list is empty.
QByteArray index(const QByteArray& images) {
    return "{\"images\":[" + images + "],\"release\":\"http://musicbrainz.org/release/r\"}";
}
// The url is a stem that three addresses grow from: "old" becomes old.jpg, old-500.jpg and
// old-250.jpg. Replacing members changes the approved and front flags while the rest stays the
// same.
QByteArray image(const QByteArray& url, const char* members = "\"approved\":true,\"front\":true") {
    return "{\"types\":[\"Front\"]," + QByteArray(members) + ",\"back\":false,\"comment\":\"\",\"image\":\"" +
           url + ".jpg\",\"thumbnails\":{\"large\":\"" + url + "-500.jpg\",\"small\":\"" + url +
           "-250.jpg\"},\"id\":1}";
}
constexpr char noPage[] = "<!doctype html>\n<html lang=en>\n<title>404 Not Found</title>";

struct CoverArtArchive : ServicesTest {
    std::string found;

    CoverArtArchive() { use(coverArtArchive, ""); }
    NetworkRequestResult get(const std::vector<std::string>& ids, int flags = 0) {
        return VQTagLibNetworkCoverArtGetArtwork(process, found, ids, flags);
    }
};

} // namespace

// Approved fronts come first and all thumbnails come before the full pictures. "back" drops out
// because its front is false, and null is skipped. "new" is a front by the string "1" but not
// approved by the string "0", so it follows the other two in each half. The last entry has a
// number for its image, so its 1200 thumbnail stands where the full picture would.
TEST(VQTagLibNetworkCoverArtParse, PrefersApprovedThumbnails) {
    using Urls = std::vector<std::string>;
    const auto urls = [](const QByteArray& text) { return VQTagLibNetworkCoverArtParse(text.toStdString()); };
    EXPECT_EQ(
        urls(index(
            image("back", R"("approved":true,"front":false)") + "," +
            image("new", R"("approved":"0","front":"1")") + "," + image("old") +
            R"(,null,{"front":1,"image":7,"thumbnails":{"500":"x-500","1200":"x-1200"},"approved":1})")),
        (Urls{"old-500.jpg", "x-500", "new-500.jpg", "old.jpg", "x-1200", "new.jpg"}));
    // An empty list is an answer, whereas text that is no index gives nullopt; the lookup needs
    // the difference to know what it may remember.
    EXPECT_EQ(urls(index("")), Urls());
    for (const char* wrong : {"", "[]", "{\"images\":{}}", noPage, "{\"images\":[{"})
        EXPECT_EQ(urls(wrong), std::nullopt) << wrong;
}

// The two requests are the redirect and the download it leads to. The second round adds none, and
// release r is not asked because the release group had a cover.
TEST_F(CoverArtArchive, FetchesAFrontCoverOnce) {
    const QByteArray cover = picture(Qt::red);
    server.reply("/release-group/g/front-500", {307, "", {{"Location", "/download"}}});
    server.reply("/download", {200, cover});
    for (const auto expected : {NetworkRequest_FromNetwork, NetworkRequest_FromCache}) {
        EXPECT_EQ(get({"rgid:g", "rid:r"}), expected);
        EXPECT_EQ(found, cover.toStdString());
    }
    EXPECT_EQ(server.requests().size(), 2);
}

// Release r has no front-500 reply, so the index is asked. A reply with status 200 is still passed
// over when its bytes are no picture, as with the PDF. Both thumbnails are tried before the first
// full picture, and the search stops there without asking for 2.jpg.
TEST_F(CoverArtArchive, TakesTheFirstPictureOfTheIndexThatIsOne) {
    const QByteArray cover = picture(Qt::blue);
    const QByteArray base = server.url(u"/release/r/"_s).toLatin1();
    server.reply("/release/r", {200, index(image(base + "1") + "," + image(base + "2"))});
    server.reply("/release/r/1-500.jpg", {200, "%PDF-1.4"});
    server.reply("/release/r/1.jpg", {200, cover});
    EXPECT_EQ(get({"rid:r"}), NetworkRequest_FromNetwork);
    EXPECT_EQ(found, cover.toStdString());
    EXPECT_EQ(asked(), (QList<QByteArray>{"/release/r/front-500", "/release/r", "/release/r/1-500.jpg",
                                          "/release/r/2-500.jpg", "/release/r/1.jpg"}));
}

// Two requests are the front cover and the index. "unusable" adds the thumbnail and the full
// picture, neither of which can be had; "broken" and "busy" add two more tries at the index. A
// complete index without a usable picture is an answer worth keeping, but a page, a server error
// or JSON that breaks off is not.
TEST_F(CoverArtArchive, RemembersThatThereIsNoneButNotThatItFailed) {
    const QByteArray unusable = index(image(server.url(u"/gone"_s).toLatin1()));
    const struct {
        const char* name;
        HttpServer::Reply index;
        bool isAnswer;
        int requests;
    } cases[] = {
        {"missing", {404, noPage}, true, 2},    {"page", {200, noPage}, false, 2},
        {"unusable", {200, unusable}, true, 4}, {"broken", {500, "error"}, false, 4},
        {"busy", {503, "later"}, false, 4},     {"cut", {200, "{\"images\":["}, false, 2},
    };
    for (const auto& [name, reply, isAnswer, count] : cases) {
        server.reply(QByteArray("/release/") + name, reply);
        // The request log grows through all cases, so each case counts from where the one before
        // ended.
        const qsizetype before = server.requests().size();
        EXPECT_EQ(get({name}), isAnswer ? NetworkRequest_FromNetwork : NetworkRequest_Failed) << name;
        EXPECT_EQ(server.requests().size() - before, count) << name;
        // Asking again with the cache flag shows what was stored: an empty answer comes back from
        // the cache, a failure left nothing there.
        EXPECT_EQ(get({name}, NetworkRequest_Cache),
                  isAnswer ? NetworkRequest_FromCache : NetworkRequest_Failed)
            << name;
        EXPECT_EQ(found, "");
    }
    // Status 200 and picture bytes are not enough here: this transfer has to count as failed and
    // must not reach the cache.
    server.reply("/release/half/front-500", {200, picture(Qt::red), {}, 0, true});
    EXPECT_EQ(get({"half"}), NetworkRequest_Failed);
    EXPECT_EQ(get({"half"}, NetworkRequest_Cache), NetworkRequest_Failed);
    // The temporary server is destroyed at the end of this statement, so the setting keeps the
    // address of a server that is gone.
    VQSettingSet("Services", "CoverArtArchive", HttpServer().url(u""_s).toStdString());
    EXPECT_EQ(get({"unreachable", "other"}), NetworkRequest_Failed);
    EXPECT_EQ(get({"unreachable"}, NetworkRequest_Cache), NetworkRequest_Failed);
}

// Both addresses of each album redirect to a server that does not answer. After the first wait
// that server must not be asked again, hence one request there for six albums, while the archive
// itself still gets its two for each.
TEST_F(CoverArtArchive, ASilentMachineCostsOnlyTheCoversThatItHas) {
    struct : VQProcessInterfaceStd {
        bool isStopRequested() override {
            Clock::sleep(10'000); // is asked ten times a second
            return false;
        }
    } patient;
    HttpServer silent;
    silent.reply("/", {200, "", {}, HttpServer::forever});
    constexpr int albums = 6;
    for (int album = 0; album < albums; ++album) {
        const std::string id = std::to_string(album);
        for (const char* path : {"", "/front-500"})
            server.reply(QByteArray::fromStdString("/release/" + id + path),
                         {307, "", {{"Location", silent.url().toLatin1()}}});
        EXPECT_EQ(VQTagLibNetworkCoverArtGetArtwork(patient, found, {id}), NetworkRequest_Failed);
    }
    EXPECT_EQ(silent.requests().size(), 1);
    EXPECT_EQ(server.requests().size(), 2 * albums);
    // The archive's own host must stay in use although the host it redirected to was given up.
    server.reply("/release/other/front-500", {200, picture(Qt::red)});
    EXPECT_EQ(get({"other"}), NetworkRequest_FromNetwork);
}

// "Believe" gets the red cover of the release group although the release stands first in its list.
// "Hits" gets the green one of Last.fm although release r has a blue one. "Untitled" has no artist
// and gets the blue one of its release.
TEST_F(CoverArtArchive, AnAlbumGetsThePictureOfTheFirstServiceThatHasOne) {
    use(lastFm, "0123456789abcdef0123456789abcdef");
    server.reply("/2.0/", {200, "<lfm><album><name>Hits</name><artist>Cher</artist><image size=\"large\">" +
                                    server.url(u"/lastfm.png"_s).toLatin1() + "</image></album></lfm>"});
    server.reply("/lastfm.png", {200, picture(Qt::green)});
    server.reply("/release-group/g/front-500", {200, picture(Qt::red)});
    server.reply("/release/r/front-500", {200, picture(Qt::blue)});
    const struct {
        ArtworkWish wish;
        QColor expected;
    } cases[] = {
        {{"Cher", "Believe", "", {"rid:r", "rgid:g"}}, Qt::red},
        {{"Cher", "Hits", "", {"rid:r", "rgid:none"}}, Qt::green},
        {{"", "Untitled", "", {"rid:r"}}, Qt::blue},
    };
    ArtworkCache cache;
    for (const auto& [wish, expected] : cases)
        EXPECT_EQ(VQTagLibNetworkGetArtworkForAlbum(process, wish, cache).image().pixelColor(0, 0), expected)
            << wish.album;

    // The same cache serves all wishes. It finds "CHER" and "hits" without regard to case or ids,
    // and a wish with neither artist nor album gets nothing, even with a usable id.
    const qsizetype before = server.requests().size();
    EXPECT_FALSE(VQTagLibNetworkGetArtworkForAlbum(process, {"CHER", "hits", "", {}}, cache).isNull());
    EXPECT_TRUE(VQTagLibNetworkGetArtworkForAlbum(process, {"", "", "", {"rid:r"}}, cache).isNull());
    EXPECT_EQ(server.requests().size(), before);

    // The first wish costs a request for the cover and one for the index. That nothing was found
    // is then kept for the album, not for its ids: the second wish names a release that has a
    // cover and still gets none, without a request.
    EXPECT_TRUE(VQTagLibNetworkGetArtworkForAlbum(process, {"", "Nothing", "", {"none"}}, cache).isNull());
    EXPECT_TRUE(VQTagLibNetworkGetArtworkForAlbum(process, {"", "Nothing", "", {"rid:r"}}, cache).isNull());
    EXPECT_EQ(server.requests().size(), before + 2);
}
