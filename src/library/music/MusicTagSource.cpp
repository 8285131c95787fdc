/*
 * Looks up tags and pictures in the music library, either for the track of one file or for the
 * tracks that fit a title, an artist and an album. registerMusicTags hands both lookups to the
 * import code. The search by values first sorts the tracks into groups: the main group gives the
 * tags, while the rating and the picture may also come from the looser groups. Nothing is kept
 * here between calls.
 */
#include "music/MusicTagSource.h"

#include <algorithm>
#include <unordered_set>

#include "loadtags/ImportSources.h"
#include "music/MusicLibrary.h"
#include "music/TrackProperties.h"

namespace lorimel {

namespace {

using Tracks = std::vector<Track>;
using enum TrackDatabase::SearchIn;

// Keeps the order of `tracks`, on which the choice in firstPicture depends.
Tracks inBoth(Tracks tracks, const Tracks& others) {
    const std::unordered_set<Track> wanted(others.begin(), others.end());
    std::erase_if(tracks, [&](Track track) { return !wanted.contains(track); });
    return tracks;
}

// The first that is neither a thumbnail nor beyond all measure.
Picture firstPicture(const Tracks& tracks) {
    // The shorter side decides: 600 by 50 is refused, 7000 by 9000 is taken.
    constexpr int smallest = 64, largest = 7000;
    for (const Track track : tracks) {
        const Picture picture = MusicLibrary::shared().cover(track);
        const int size = std::min(picture.size().width(), picture.size().height());
        if (size >= smallest && size <= largest) return picture;
    }
    return {};
}

TagDictionary tagsOf(Track track) {
    return VQTunesTrackToTagDictionary(MusicLibrary::shared().properties(track)).value_or(TagDictionary());
}

} // namespace

void registerMusicTags() {
    // Drops the process that comes first in a call, since the lookups neither report progress nor
    // stop.
    const auto asSource = [](const auto& source) {
        return [source](VQProcessInterface&, const auto& what, Picture* picture) {
            return source(what, picture);
        };
    };
    registerMusicLibrarySource({VQTagLibTunesTrackPropertyRecord::propertyNames(),
                                asSource(VQTagLibImportTunesTagsForFile),
                                asSource(VQTagLibImportTunesFindTracks)});
}

TagDictionary VQTagLibImportTunesTagsForFile(const std::string& path, Picture* picture) {
    const Track track = MusicLibrary::shared().trackOf(path);
    // For an unknown file the caller's picture stays as it was, while the search by values
    // overwrites it in any case.
    if (track && picture) *picture = firstPicture({track});
    return tagsOf(track);
}

ImportGroups VQTagLibImportGroupResults(const TagDictionary& values) {
    const std::string title = valueOf(values, "title"), album = valueOf(values, "album"),
                      artist = valueOf(values, "artist");
    const auto search = [](TrackDatabase::SearchIn field, const std::string& text) {
        return MusicLibrary::shared().search(field, QString::fromStdString(text));
    };
    const Tracks ofTitle = search(Name, title), ofAlbum = search(Album, album),
                 ofArtist = search(Artist, artist);

    ImportGroups groups;
    // Several tracks of the same title are not enough if an artist or album was given and the
    // library knows neither: three tracks called "Intro" then leave the main group empty. A single
    // one is taken even if its artist differs.
    if (ofTitle.size() < 2 || !ofArtist.empty() || !ofAlbum.empty() || (artist.empty() && album.empty()))
        groups.main = ofTitle;
    // Each group that found something narrows the rest: of three titles the artist may leave two,
    // and the album one of these, or none.
    if (groups.main.size() > 1)
        for (const Tracks& others : {ofArtist, ofAlbum})
            if (!others.empty()) groups.main = inBoth(groups.main, others);
    groups.artistTitle = inBoth(ofTitle, ofArtist);
    // Without a known artist the whole album has to do.
    groups.artistAlbum = ofArtist.empty() ? ofAlbum : inBoth(ofAlbum, ofArtist);
    return groups;
}

TagDictionary VQTagLibImportTunesFindTracks(const TagDictionary& known, Picture* picture) {
    const ImportGroups found = VQTagLibImportGroupResults(known);
    TagDictionary tags;
    // The highest rating wins: 3 in the main group and 5 on another track of the same artist and
    // title give 5. If no rating is above 0, the merged tags stay untouched.
    int stars = 0;
    const auto addStars = [&](const TagDictionary& more) {
        stars = std::max(stars, QString::fromStdString(valueOf(more, "rating")).toInt());
    };
    for (const Track track : found.main) tags.merge(tagsOf(track));
    addStars(tags);
    for (const Track track : found.artistTitle) addStars(tagsOf(track));
    if (stars > 0) tags["rating"] = std::to_string(stars);
    if (picture) *picture = firstPicture(found.main);
    if (picture && picture->isNull()) *picture = firstPicture(found.artistAlbum);
    return tags;
}

} // namespace lorimel
