/*
 * Times the tag import on 1,000 songs of 100 albums while its online service answers one new
 * request every 10 ms. Service plays the network: it counts the distinct requests and makes each
 * wait its turn. The reference does the same import once to learn that number and then merely
 * sleeps for as long, so the ratio shows what the import adds to the unavoidable pauses.
 */
#include <map>
#include <mutex>
#include <thread>

#include "Ratio.h"
#include "Songs.h"
#include "jobs/Job.h"
#include "loadtags/TagImport.h"

using namespace lorimel;

// The songs of many albums are looked up together. The services take a hundredth of the time that they ask a
// client to leave between two requests.

namespace {

constexpr int albums = 100, songsOfAlbum = 10;
constexpr auto interval = std::chrono::milliseconds(10);

// Answers one request after the other, and each of them once.
class Service {
  public:
    // The lock is held through the pause and the answer, so threads that ask at the same time
    // queue up. A request that is already in the map costs no pause and gets a copy of the first
    // answer.
    VQTagLibNetworkAlbum ask(const std::string& request,
                             const std::function<VQTagLibNetworkAlbum()>& answer) {
        const std::lock_guard lock(m_mutex);
        const auto [known, isNew] = m_answers.try_emplace(request);
        if (isNew) {
            std::this_thread::sleep_for(interval);
            known->second = answer();
        }
        return known->second;
    }
    // Reads the map without the lock, so call it when no thread asks any more.
    int requests() const { return int(m_answers.size()); }

  private:
    std::mutex m_mutex;
    std::map<std::string, VQTagLibNetworkAlbum> m_answers;
};

VQTagLibNetworkAlbum albumOf(const std::string& artist, bool withTracks) {
    VQTagLibNetworkAlbum album;
    album.set(artist, "artist " + artist);
    VQTagLibNetworkAlbumRelease release;
    release.set("Album of " + artist, "release " + artist);
    release.status = "Official";
    release.primaryType = "Album";
    release.trackCount = songsOfAlbum;
    for (int song = 0; withTracks && song < songsOfAlbum; ++song) {
        VQTagLibNetworkTrack& track = release.tracks.emplace_back();
        track.set("Song " + std::string(1, char('A' + song)), "recording " + std::to_string(song) + artist);
        track.title = track.name;
        track.position = song + 1;
    }
    album.releases.push_back(release);
    return album;
}

// The lambdas keep a reference to the service, which has to outlive the import that uses them.
LookupServices servicesOver(Service& musicBrainz) {
    LookupServices services = onlineServices();
    services.artistAlbums = [&](auto&, const std::string& name, const std::string& title, int) {
        return musicBrainz.ask(name + '|' + title, [&] { return albumOf(name, false); });
    };
    services.releaseDetails = [&](auto&, auto&, const std::string& id) {
        // An id such as "release Artist 7x" gives back the artist after its first space, "Artist
        // 7x", so the details belong to the album found before.
        return musicBrainz.ask(id, [&] { return albumOf(id.substr(id.find(' ') + 1), true); });
    };
    return services;
}

int requestsForAllSongs(const Song& song) {
    Service musicBrainz;
    TagImport run(ImportNetwork | ImportUseTags, servicesOver(musicBrainz));
    VQProcessInterfaceStd process;
    inOrder(
        process, albums * songsOfAlbum,
        [&](int i) {
            Song one = song;
            // Ten songs in a row share an album: song 12 becomes "Song C" of "Artist 1x". The x
            // closes the number, so no name is the beginning of another, as "Artist 1" would be of
            // "Artist 10".
            const QString artist = QStringLiteral("Artist %1x").arg(i / songsOfAlbum);
            one.set("artist", artist);
            one.set("album", QStringLiteral("Album of ") + artist);
            one.set("title", QStringLiteral("Song ") + QChar(u'A' + i % songsOfAlbum));
            VQTagLibImportEx(process, run, one, {"trackNumber", "tracksTotal", "label"});
        },
        [](int) {}, Work::Network);
    return musicBrainz.requests();
}

void loadTags(benchmark::State& state) {
    const Song song = Song::read(songFolder() + "/0.mp3");
    for (auto _ : state)
        if (requestsForAllSongs(song) > 2 * albums)
            state.SkipWithError("more than two requests for an album");
}

void waitForTurns(benchmark::State& state) {
    const int requests = requestsForAllSongs(Song::read(songFolder() + "/0.mp3"));
    for (auto _ : state) std::this_thread::sleep_for(requests * interval);
}

const Ratio lookUp("look up 1,000 songs of 100 albums", 1.2, loadTags, "the pauses between as many requests",
                   waitForTurns);

} // namespace
