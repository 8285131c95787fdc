#include "music/MusicTagSource.h"

#include <algorithm>
#include <atomic>
#include <unordered_set>

#include "files/Path.h"
#include "loadtags/ImportSources.h"
#include "music/MusicPlaylists.h"
#include "music/TrackProperties.h"
#include "platform/Clock.h"

namespace lorimel {

namespace {

using Tracks = std::vector<std::string>;
using enum TrackDatabase::SearchIn;

Tracks search(const std::string& text, MusicLibrary::SearchIn field) {
    MusicPlaylist everything;
    everything.specialKind = MusicPlaylist::AllSongs;
    return MusicLibrary::shared().search(everything, QString::fromStdString(text), field);
}

Tracks inBoth(Tracks tracks, const Tracks& others) {
    const std::unordered_set<std::string> wanted(others.begin(), others.end());
    std::erase_if(tracks, [&](const std::string& track) { return !wanted.contains(track); });
    return tracks;
}

// The first that is neither a thumbnail nor beyond all measure.
Picture firstPicture(const Tracks& tracks) {
    constexpr int smallest = 64, largest = 7000;
    for (const std::string& track : tracks) {
        const Picture picture = MusicLibrary::shared().cover(track);
        const int size = std::min(picture.size().width(), picture.size().height());
        if (size >= smallest && size <= largest) return picture;
    }
    return {};
}

// Loading tags for many songs asks for each; the playlists hardly change meanwhile.
bool isUpToDate(VQProcessInterface& process) {
    constexpr qint64 trustedMs = 10'000;
    static std::atomic<qint64> lastCheck = -trustedMs;
    if (Clock::monotonicMs() - lastCheck < trustedMs) return true;
    if (!VQTagLibImportTunesCacheCheckAndInit(process)) return false;
    lastCheck = Clock::monotonicMs();
    return true;
}

} // namespace

void registerMusicTags() {
    const auto afterUpdate = [](const auto& source) {
        return [source](VQProcessInterface& process, const auto& what, Picture* picture) {
            return isUpToDate(process) ? source(what, picture) : TagDictionary();
        };
    };
    registerMusicLibrarySource({VQTagLibTunesTrackPropertyRecord::propertyNames(),
                                afterUpdate(VQTagLibImportTunesTagsForFile),
                                afterUpdate(VQTagLibImportTunesFindTracks)});
}

bool VQTagLibImportTunesCacheCheckAndInit(VQProcessInterface& process) {
    std::unique_lock lock(VQScriptingBridgeiTunesMutex(), std::defer_lock);
    return VQLockWaitWithStatus(process, lock) && MusicLibrary::shared().update(process);
}

TagDictionary VQTagLibImportTunesTagsForFile(const std::string& path, Picture* picture) {
    const std::string track = MusicLibrary::shared().findTrack(path);
    const auto tags = VQTunesTrackToTagDictionary(MusicLibrary::shared().currentProperties(track));
    if (tags && picture) *picture = firstPicture({track});
    return tags.value_or(TagDictionary());
}

ImportGroups VQTagLibImportGroupResults(const TagDictionary& values) {
    const std::string title = valueOf(values, "title"), album = valueOf(values, "album"),
                      artist = valueOf(values, "artist");
    const Tracks ofTitle = search(title, Name), ofAlbum = search(album, Album),
                 ofArtist = search(artist, Artist);

    ImportGroups groups;
    if (ofTitle.size() < 2 || !ofArtist.empty() || !ofAlbum.empty() || (artist.empty() && album.empty()))
        groups.main = ofTitle;
    if (groups.main.size() > 1)
        for (const Tracks& others : {ofArtist, ofAlbum})
            if (!others.empty()) groups.main = inBoth(groups.main, others);
    groups.artistTitle = inBoth(ofTitle, ofArtist);
    groups.artistAlbum = ofArtist.empty() ? ofAlbum : inBoth(ofAlbum, ofArtist);
    return groups;
}

TagDictionary VQTagLibImportTunesFindTracks(const TagDictionary& known, Picture* picture) {
    const ImportGroups found = VQTagLibImportGroupResults(known);
    TagDictionary tags;
    int stars = 0;
    const auto addStars = [&](const TagDictionary& more) {
        stars = std::max(stars, QString::fromStdString(valueOf(more, "rating")).toInt());
    };
    for (const std::string& track : found.main) tags.merge(VQTagLibImportTunesTagsForFile(track));
    addStars(tags);
    for (const std::string& track : found.artistTitle) addStars(VQTagLibImportTunesTagsForFile(track));
    if (stars > 0) tags["rating"] = std::to_string(stars);
    if (picture) *picture = firstPicture(found.main);
    if (picture && picture->isNull()) *picture = firstPicture(found.artistAlbum);
    return tags;
}

} // namespace lorimel
