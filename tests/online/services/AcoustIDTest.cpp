/*
 * Checks how replies become albums and how a song file is resolved against a local server. Small
 * helpers build the JSON from the inside out, release() into group() into recording() into
 * reply(), and the parser tests read that text directly. The AcoustID fixture takes the longer way
 * with a copied song, through fingerprint, cache and request. Its cache lasts from one resolve()
 * to the next, so the order of calls within a test decides whether an answer comes from network or
 * cache.
 */
#include "services/AcoustID.h"

#include <QFile>
#include <atomic>
#include <chrono>
#include <thread>

#include "services/AcoustIDReply.h"
#include "services/ServicesTest.h"
#include "support/TempFolder.h"
#include "support/TestMedia.h"
#include "text/Codecs.h"
#include "text/CompressedBlock.h"

using namespace lorimel;

namespace {

// A null pointer becomes the JSON word null, which lets a test leave out a value. The text is not
// escaped, so it must not contain quotes or backslashes.
QByteArray quoted(const char* text) {
    return text ? '"' + QByteArray(text) + '"' : QByteArray("null");
}
QByteArray release(const char* id, int year, int tracks) {
    const QByteArray date = R"({"month": 6, "day": 23, "year": )" + QByteArray::number(year) + "}";
    const QByteArray count = QByteArray::number(tracks);
    return R"({"track_count": )" + count + R"(, "releaseevents": [{"date": )" + date +
           R"(, "country": "XE"}], "country": "XE", "date": )" + date +
           R"(, "medium_count": 1, "mediums": [{"position": 1, "tracks": [{"position": 5, "id": "16affcc3"}],
        "track_count": )" +
           count + R"(, "format": "CD"}], "id": )" + quoted(id) + "}";
}
// The guest comes second in each list. The tests expect only the first name, so joining both with
// " & " would fail them.
QByteArray artists(const char* name, const char* id) {
    return R"("artists": [{"joinphrase": " & ", "name": )" + quoted(name) + R"(, "id": )" + quoted(id) +
           R"(}, {"id": "guest", "name": "Guest"}])";
}
// Further members of the group, such as its artists or secondary types, come in through more. The
// comma is added only when there are some, to keep the JSON valid.
QByteArray group(const char* id, const char* title, const QByteArrayList& releases,
                 const QByteArray& more = {}) {
    return R"({"type": "Album", "id": )" + quoted(id) + R"(, "title": )" + quoted(title) +
           R"(, "releases": [)" + releases.join(',') + "]" + (more.isEmpty() ? "" : ", ") + more + "}";
}
QByteArray recording(const char* id, const char* title, int duration, const QByteArrayList& groups,
                     const QByteArray& by = artists("Ed Sheeran", "b8a7c51f")) {
    return R"({"id": )" + quoted(id) + R"(, "title": )" + quoted(title) + R"(, "duration": )" +
           QByteArray::number(duration) + R"(, "releasegroups": [)" + groups.join(',') + "], " + by + "}";
}
// Needs at least one recording, since the comma after the first entry would otherwise make the
// JSON invalid. That entry has nothing but an id and must be passed over in each test.
QByteArray reply(const QByteArrayList& recordings, const char* score = "0.97") {
    return R"({"status": "ok", "results": [{"id": "4e0c8bd5", "score": )" + QByteArray(score) +
           R"(, "recordings": [{"id": "a recording that is gone"}, )" + recordings.join(',') + "]}]}";
}

// A failed parse is reported and gives an empty list, so callers check the size before they reach
// into it.
VQTagLibNetworkAlbumList parsed(const QByteArray& text, int fileSeconds = 200) {
    auto list = VQTagLibNetworkAcoustIDParse(text.toStdString(), fileSeconds);
    EXPECT_TRUE(list) << text.constData();
    return list.value_or(VQTagLibNetworkAlbumList());
}

// Is stopped when it is told what happens.
struct Stopped : VQProcessInterfaceStd {
    std::atomic<bool> isStopped = false;
    // The flag also records that there was a message, which one of the tests uses.
    void setMessage(std::string_view, int) override { isStopped = true; }
    bool isStopRequested() override { return isStopped; }
};

struct AcoustID : ServicesTest {
    TempFolder folder;
    const std::string song = folder.path(u"Song.wav"_s).toStdString();
    VQTagLibNetworkAlbumList list;
    const QByteArray known =
        reply({recording("r1", "Nina", 7, {group("g1", "x", {release("a", 2014, 12)})})});

    AcoustID() {
        use(acoustID, "clientkey1");
        // A copy, because a test appends to the file.
        QFile::copy(TestMedia::path(u"song.wav"_s), QString::fromStdString(song));
    }
    NetworkRequestResult resolve(int flags = 0) {
        return VQTagLibNetworkAcoustIDResolveFile(process, song, list, flags);
    }
};

} // namespace

TEST(VQTagLibNetworkAcoustIDParse, GathersTheEditionsOfEachAlbum) {
    const VQTagLibNetworkAlbumList list = parsed(reply({
        recording(
            "r1", "Nina (live) [2015]", 203,
            {group("g1", "x", {release("a", 2015, 12), release("b", 2014, 12)}),
             group("g2", "Hits", {release("c", 2016, 30)}, R"("secondarytypes": ["Compilation", "live"])"),
             group("g3", "Bare", {})}),
        recording("r2", "Nina", 204, {group("g1", "x", {release("b", 2014, 12), release("d", 2013, 12)})},
                  artists("The Ed Sheerans", "another")),
    }));
    // The second recording names "The Ed Sheerans" with another id, but both must end up under one
    // artist, who keeps the name and id of the first.
    ASSERT_EQ(list.albums.size(), 1u);
    const VQTagLibNetworkAlbum& artist = list.albums[0];
    EXPECT_EQ(artist.name, "Ed Sheeran");
    EXPECT_EQ(artist.id, "b8a7c51f");
    ASSERT_EQ(artist.releases.size(), 3u);

    const auto* album = artist.findRelease("x", {}, 0);
    ASSERT_TRUE(album);
    // The earliest of 2015, 2014 and 2013.
    EXPECT_EQ(album->year, 2013);
    EXPECT_EQ(album->trackCount, 12);
    EXPECT_EQ(album->releaseGroupId, "g1");
    // The editions are a, b and d: b is listed under both recordings and counts once.
    EXPECT_EQ(album->alternatives.size(), 3u);
    ASSERT_EQ(album->tracks.size(), 1u); // the two have one name
    const VQTagLibNetworkTrack& track = album->tracks[0];
    // The name loses "(live) [2015]" and so equals that of the second recording, while the title
    // keeps the full text.
    EXPECT_EQ(track.name, "Nina");
    EXPECT_EQ(track.title, "Nina (live) [2015]");
    EXPECT_EQ(track.duration, 203);
    EXPECT_EQ(track.score, 0.97);
    EXPECT_EQ(track.durationDeviation, 0);

    // Of the two types "live" wins over "Compilation", and it is written with a capital.
    EXPECT_EQ(artist.findRelease("Hits", {}, 0)->secondaryType, "Live");
    // A group without releases still gives an album, which then takes the id of the group.
    EXPECT_EQ(artist.findRelease("Bare", {}, 0)->id, "g3");
}

TEST(VQTagLibNetworkAcoustIDParse, KeepsTheVolumesOfASeriesApart) {
    const VQTagLibNetworkAlbumList list =
        parsed(reply({recording("r1", "Nina", 203, {group("g1", "Hits 1", {release("a", 2015, 12)})}),
                      recording("r2", "Lego", 203, {group("g2", "Hits 2", {release("b", 2016, 12)})})}));
    // Only the number tells the two titles apart, so it must not be dropped when names are
    // compared. Merged, they would give one album with both tracks.
    ASSERT_EQ(list.albums[0].releases.size(), 2);
    for (const auto& release : list.albums[0].releases) {
        EXPECT_EQ(release.alternatives.size(), 1);
        ASSERT_EQ(release.tracks.size(), 1);
        EXPECT_EQ(release.tracks[0].name, release.name == "Hits 1" ? "Nina" : "Lego");
    }
}

TEST(VQTagLibNetworkAcoustIDParse, KnowsASamplerByTheArtistsOfTheAlbum) {
    const auto list = parsed(reply({recording(
        "r1", "Nina", 203,
        {group("g1", "Hits", {release("a", 2015, 12)}, artists("Various Artists", "89ad4ac3"))})}));
    // The artists of the album only mark it as a sampler; the entry stays with the artist of the
    // recording.
    EXPECT_EQ(list.albums[0].name, "Ed Sheeran");
    EXPECT_EQ(list.albums[0].releases[0].secondaryType, "CompilationVA");
}

TEST(VQTagLibNetworkAcoustIDParse, TakesTheArtistOfTheAlbumWhereTheRecordingHasNone) {
    const QByteArrayList releases{release("a", 2014, 12)};
    // The artist of the recording counts only with both name and id, so Björk without an id gives
    // way to the album's. "VARIOUS" marks a sampler in capitals too, and the curly apostrophe
    // becomes a plain one. In the last case the name is a number, so no artist is left and the
    // list stays empty.
    const struct {
        QByteArray ofRecording, ofAlbum;
        const char *expected, *type;
    } cases[] = {
        {artists("Björk", "b1"), artists("Other", "o1"), "Björk/b1", ""},
        {artists("Björk", nullptr), artists("VARIOUS", "v1"), "VARIOUS/v1", "CompilationVA"},
        {R"("artists": [])", artists("Guns N’ Roses", "g1"), "Guns N' Roses/g1", ""},
        {R"("artists": null)", R"("artists": [{"name": 7}])", nullptr, ""},
    };
    for (const auto& [ofRecording, ofAlbum, expected, type] : cases) {
        const auto list = parsed(
            reply({recording("r", "Song", 200, {group("g", "Album", releases, ofAlbum)}, ofRecording)}));
        ASSERT_EQ(list.albums.size(), expected ? 1u : 0u) << ofAlbum.constData();
        if (!expected) continue;
        EXPECT_EQ(list.albums[0].name + '/' + list.albums[0].id, expected);
        EXPECT_EQ(list.albums[0].releases.at(0).secondaryType, type);
    }
}

TEST(VQTagLibNetworkAcoustIDParse, TellsHowFarTheDurationIsOff) {
    // The difference is divided by the length of the file: 4 / 200 is 0.02 and 100 / 200 is 0.5.
    // Three seconds still count as none. A file length of 0 gives 0 and must not be divided by.
    const struct {
        int fileSeconds, trackSeconds;
        double expected;
    } cases[] = {{200, 203, 0}, {200, 204, 0.02}, {200, 100, 0.5}, {0, 204, 0}};
    for (const auto& [fileSeconds, trackSeconds, expected] : cases) {
        const auto list = parsed(
            reply({recording("r", "Song", trackSeconds, {group("g", "Album", {release("a", 2014, 12)})})}),
            fileSeconds);
        EXPECT_EQ(list.albums.at(0).releases.at(0).tracks.at(0).durationDeviation, expected) << trackSeconds;
    }
}

TEST(VQTagLibNetworkAcoustIDParse, PassesOverWhatIsMissing) {
    // An empty list of results is a failure, just like an error or a missing status. Results
    // without recordings are different: below they give a valid but empty list, which may be kept
    // as "nothing is known".
    for (const char* wrong : {"", "[]", R"({"results": [{}]})", R"({"status": "OK", "results": []})",
                              R"({"status": "error", "error": {"code": 14, "message": "rate limit"}})"})
        EXPECT_FALSE(VQTagLibNetworkAcoustIDParse(wrong, 200)) << wrong;

    const QByteArray nothing = R"({"country": null, "date": {"month": null, "day": null, "year": null},
        "track_count": null, "medium_count": null, "id": null, "mediums": [{"track_count": null}]})";
    EXPECT_TRUE(parsed(R"({"status": "OK", "results": [7, {}, {"recordings": null}]})").albums.empty());
    // Nulls at each level must not stop the parser. A group with only a title or only an id gives
    // no album either.
    EXPECT_TRUE(
        parsed(reply({recording(nullptr, nullptr, 0, {group(nullptr, nullptr, {nothing, nothing})},
                                artists(nullptr, nullptr)),
                      recording("r", "Song", 200, {group(nullptr, "Album", {}), group("g", nullptr, {})})}))
            .albums.empty());
}

TEST_F(AcoustID, PostsTheFingerprintOnce) {
    server.reply("/v2/lookup", {200, known});
    EXPECT_EQ(resolve(), NetworkRequest_FromNetwork);
    ASSERT_EQ(server.requests().size(), 1);
    const HttpServer::Request request = server.requests()[0];
    QFile fingerprint(TestMedia::path(u"song.fingerprint"_s));
    ASSERT_TRUE(fingerprint.open(QFile::ReadOnly));
    EXPECT_EQ(request.method, "POST");
    // The whole form is compared, so the order of its fields counts too. The fingerprint must
    // equal the one kept with the test media.
    EXPECT_EQ(request.body,
              "client=clientkey1&meta=recordings+releasegroups+releases+compress&duration=7&fingerprint=" +
                  fingerprint.readAll());
    const VQTagLibNetworkAlbumList answer = list;
    EXPECT_EQ(answer.albums.at(0).name, "Ed Sheeran");

    EXPECT_EQ(resolve(), NetworkRequest_FromCache);
    // The list read from the cache must equal the one parsed from the network, field by field as
    // far as its comparison goes.
    EXPECT_EQ(list, answer);
    EXPECT_EQ(resolve(NetworkRequest_Network), NetworkRequest_FromNetwork);
    EXPECT_EQ(server.requests().size(), 2);
}

TEST_F(AcoustID, AsksAgainForAnotherFileOfThatName) {
    server.reply("/v2/lookup", {200, known});
    resolve();
    QFile file(QString::fromStdString(song));
    // The path stays the same and only the content grows by four bytes, so a cache that went by
    // the name alone would give the old answer.
    ASSERT_TRUE(file.open(QFile::Append) && file.write("more") == 4);
    // Closing writes the buffered bytes out before the file is read again.
    file.close();
    EXPECT_EQ(resolve(), NetworkRequest_FromNetwork);
}

TEST_F(AcoustID, BelievesForAnHourThatNothingIsKnown) {
    server.reply("/v2/lookup", {200, R"({"status": "ok", "results": [{"id": "1", "score": 0.9}]})"});
    EXPECT_EQ(resolve(), NetworkRequest_FromNetwork);
    // One second short of the hour the empty answer still holds; the next second ends it. Then
    // even a run that may use only the cache fails, so such an answer is not kept on as a last
    // resort.
    Clock::sleep(3'599'000);
    EXPECT_EQ(resolve(), NetworkRequest_FromCache);
    Clock::sleep(1'000);
    EXPECT_EQ(resolve(NetworkRequest_Cache), NetworkRequest_Failed);
    EXPECT_EQ(resolve(), NetworkRequest_FromNetwork);
}

TEST_F(AcoustID, KeepsNoFailure) {
    server.reply("/v2/lookup",
                 {429, R"({"status": "error", "error": {"code": 14, "message": "rate limit"}})"});
    EXPECT_EQ(resolve(), NetworkRequest_Failed);
    // A 429 is tried again, three requests in all, before the run gives up.
    EXPECT_EQ(server.requests().size(), 3);
    EXPECT_EQ(resolve(NetworkRequest_Cache), NetworkRequest_Failed);

    HttpServer other;
    VQSettingSet("Services", "AcoustID", other.url().toStdString());
    // Empty results fail without another attempt: a second request in the same run would get the
    // good reply and succeed. The next run comes from the network, which shows that the failure
    // was not kept.
    other.reply("/v2/lookup", {200, R"({"status": "ok", "results": []})"});
    other.reply("/v2/lookup", {200, known});
    EXPECT_EQ(resolve(), NetworkRequest_Failed);
    EXPECT_EQ(resolve(), NetworkRequest_FromNetwork);
}

TEST_F(AcoustID, AsksNobodyWithoutAKeyOrASong) {
    Stopped listener; // would be told of a fingerprint
    use(acoustID, "");
    EXPECT_EQ(VQTagLibNetworkAcoustIDResolveFile(listener, song, list), NetworkRequest_Failed);
    // No message came, so the run ended before it told of any work on the song.
    EXPECT_FALSE(listener.isStopped);
    use(acoustID, "clientkey1");
    for (const std::string& path :
         {std::string("/nowhere.mp3"), TestMedia::path(u"music.wav"_s).toStdString()})
        EXPECT_EQ(VQTagLibNetworkAcoustIDResolveFile(process, path, list), NetworkRequest_Failed);
    EXPECT_EQ(server.requests().size(), 0);
}

TEST_F(AcoustID, TellsThatTheKeyIsWrong) {
    struct : VQProcessInterfaceStd {
        std::string text;
        void setError(std::string_view error) override { text = error; }
    } job;
    server.reply("/v2/lookup",
                 {400, R"({"error": {"code": 4, "message": "invalid API key"}, "status": "error"})"});
    EXPECT_EQ(VQTagLibNetworkAcoustIDResolveFile(job, song, list), NetworkRequest_Failed);
    // A refused key is not tried again, unlike the 429 above with its three requests.
    EXPECT_EQ(server.requests().size(), 1);
    EXPECT_EQ(job.text, "AcoustID: it does not accept the program or its key");
}

TEST_F(AcoustID, SendsNothingAfterAStop) {
    server.reply("/v2/lookup", {200, known});
    // Stops itself at the first message, so the run has begun by then but nothing has been sent.
    Stopped stopped;
    EXPECT_EQ(VQTagLibNetworkAcoustIDResolveFile(stopped, song, list), NetworkRequest_Failed);
    EXPECT_EQ(server.requests().size(), 0);
    // Shows that the stopped run left nothing in the cache, not even an empty answer.
    EXPECT_EQ(resolve(NetworkRequest_Cache), NetworkRequest_Failed);
}

TEST_F(AcoustID, CanBeStoppedWhileOthersWaitForTheirAnswer) {
    struct Job : VQProcessInterfaceStd {
        // Set by the test while another thread reads it, hence atomic.
        std::atomic<bool> isStopped = false;
        bool isStopRequested() override { return isStopped; }
    } first, second;
    const auto resolveFor = [this](Job& job) {
        // Each thread needs a list of its own, as the fixture's would be written by both.
        VQTagLibNetworkAlbumList found;
        EXPECT_EQ(VQTagLibNetworkAcoustIDResolveFile(job, song, found), NetworkRequest_Failed);
    };
    server.reply("/v2/lookup", {200, known, {}, HttpServer::forever});
    std::thread other(resolveFor, std::ref(first));
    while (server.requests().isEmpty()) std::this_thread::yield();
    // Starts only after the server has the first request, so the second job meets one that is
    // under way and has to wait for it.
    std::thread waiting(resolveFor, std::ref(second));
    // The first job is still without an answer here. If waiting ignored the stop, join() would
    // hang.
    second.isStopped = true;
    waiting.join();
    first.isStopped = true;
    other.join();
    EXPECT_EQ(server.requests().size(), 1);
}

TEST(VQTagLibNetworkAcoustIDDecodeKey, ReadsWhatTheServerHandsOut) {
    // Does the reverse of the decoder: compresses the texts, XORs each byte with a value made from
    // its position and the length of the block, and encodes the result as Base64. In a block of 10
    // bytes the one at position 2 is mixed with 62 + 70 = 132.
    const auto packet = [](std::string_view texts) {
        QByteArray block;
        QDataStream stream(&block, QIODevice::WriteOnly);
        EXPECT_TRUE(writeCompressed(stream, {texts.data(), qsizetype(texts.size())}));
        std::string bytes = block.toStdString();
        for (std::size_t i = 0; i < bytes.size(); ++i)
            bytes[i] = char(bytes[i] ^ char(31 * i + 7 * bytes.size()));
        return VQBase64Encode(bytes);
    };
    using namespace std::string_view_literals;
    // The suffix sv keeps the zero bytes that end each text; as a plain C string the packet would
    // stop after the first word.
    const AcoustIDClient client = VQTagLibNetworkAcoustIDDecodeKey(packet("key\0Lorimel/1 ( x@y )\0"sv));
    EXPECT_EQ(client.key, "key");
    EXPECT_EQ(client.userAgent, "Lorimel/1 ( x@y )");
    // Half a packet gives no key at all: "key" without an agent is refused as a whole, just as an
    // agent without a key.
    for (const std::string& wrong :
         {std::string(), std::string("AAAA"), packet("key\0"sv), packet("\0agent\0"sv)})
        EXPECT_EQ(VQTagLibNetworkAcoustIDDecodeKey(wrong).key, "") << wrong;
}
