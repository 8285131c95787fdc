/*
 * Turns the JSON reply of a sound lookup into a ranked list of artists, with their albums and on
 * these the recordings that match the file. Parsing walks from results to recordings to release
 * groups: trackOf checks a recording once, then addRecording files it under each usable group.
 * There resultOf picks or appends the artist, and merge joins editions of an album that is already
 * known. All of this changes one list in place, which is sorted only when the last track is in it.
 */
#include "services/AcoustIDReply.h"

#include <algorithm>
#include <cstdlib>

#include "matching/NameMatch.h"
#include "services/Narrowing.h"
#include "services/ReleaseGrouping.h"
#include "services/ReleaseRanking.h"
#include "text/Characters.h"
#include "text/JsonXml.h"
#include "text/MergeSort.h"
#include "text/TextEncoding.h"
#include "text/Unicode.h"

namespace lorimel {

using rapidjson::Value;

namespace {

std::string textOf(const Value* object, std::string_view name) {
    return VQStringAssignText(VQJSONStringMember(object, name));
}

// A value that the cast makes negative becomes 0, which merge takes as an unknown year.
int countOf(const Value* object, std::string_view name) {
    return std::max(0, int(VQJSONUnsignedMember(object, name)));
}

// Elements of other kinds are left out.
template <typename Function>
void forEachObject(const Value* parent, std::string_view name, Function function) {
    // A missing array is no error: the function is then not called at all.
    const Value* array = VQJSONArrayMember(parent, name);
    if (!array) return;
    for (const Value& element : array->GetArray())
        if (element.IsObject()) function(element);
}

// A group is filed only under an artist with both name and id, see addRecording.
struct Artist {
    std::string name, id;
    bool isWhole() const { return !name.empty() && !id.empty(); }
};

Artist firstArtist(const Value& parent) {
    const Value* artists = VQJSONArrayMember(&parent, "artists");
    if (!artists || artists->Empty()) return {};
    const Value* first = artists->Begin();
    return {textOf(first, "name"), textOf(first, "id")};
}

// As it is printed: "Ann feat. Bea".
std::string creditOf(const Value& recording) {
    std::string text;
    forEachObject(&recording, "artists", [&text](const Value& artist) {
        text += textOf(&artist, "name") + textOf(&artist, "joinphrase");
    });
    // A credit to various artists names nobody, so the track goes without one.
    return VQIsVariousArtistsName(text) ? std::string() : VQStringUnicodeNormalize(text);
}

// Who made the recording; where that is not said, who made the album.
Artist artistOf(const Artist& ofRecording, const Value& group) {
    // Name and id come from one source if possible, so that the name of one artist isn't paired
    // with the id of another. With "Ann" without id on the recording and "Bea" with id on the
    // group, Bea is taken whole. The two lines below only fill what is still empty.
    Artist artist = ofRecording.isWhole() ? ofRecording : firstArtist(group);
    if (artist.name.empty()) artist.name = ofRecording.name;
    if (artist.id.empty()) artist.id = ofRecording.id;
    artist.name = VQStringUnicodeNormalize(artist.name);
    return artist;
}

std::string secondaryTypeOf(const Value& group) {
    const Value* types = VQJSONArrayMember(&group, "secondarytypes");
    if (!types || types->Empty()) return {};
    // The preferred types win wherever they stand: "Remix", "Live" gives "Live". Without either of
    // them the first entry is taken, so "Remix", "Demo" gives "Remix".
    for (const char* preferred : {"Live", "Compilation"})
        for (const Value& type : types->GetArray())
            if (equalsIgnoringCase(VQJSONValueString(&type), preferred)) return preferred;
    return VQStringAssignText(VQJSONValueString(types->Begin()));
}

// The album of a release group, by all of its editions.
VQTagLibNetworkAlbum albumOf(const Value& group, const std::string& title, const std::string& type) {
    VQTagLibNetworkAlbum album;
    VQTagLibNetworkAlbumRelease release;
    release.name = title;
    release.releaseGroupId = textOf(&group, "id");
    forEachObject(&group, "releases", [&](const Value& each) {
        // The same record is filled anew for each edition: title and group id stay from above, and
        // the other fields are overwritten on every round. Editions without an id are skipped.
        release.id = textOf(&each, "id");
        release.secondaryType = type;
        release.year = countOf(VQJSONObjectMember(&each, "date"), "year");
        release.trackCount = countOf(&each, "track_count");
        if (!release.id.empty()) album.releases.push_back(release);
    });
    if (!album.releases.empty()) {
        sortReleases(album);
        return album;
    }
    // Without a usable edition the group stands in for one, with its own id in both places. The
    // reset clears what a skipped edition has left in the record.
    release = {};
    release.name = title;
    release.id = release.releaseGroupId = textOf(&group, "id");
    album.releases.push_back(release);
    return album;
}

// An equal id or a matching name is enough, so one artist under two ids still gets a single entry.
// The reference points into the list; addRecording takes a new one for each group instead of
// keeping it across an append.
VQTagLibNetworkAlbum& resultOf(VQTagLibNetworkAlbumList& list, const Artist& artist) {
    const auto found = std::ranges::find_if(list.albums, [&](const VQTagLibNetworkAlbum& each) {
        return each.idEquals(artist.id) || VQStringMatchFuzzy(each.name, artist.name, StringMatchSame);
    });
    return found == list.albums.end() ? list.append(artist.name, artist.id) : *found;
}

// Names alone don't tell "Greatest Hits 2" and "Greatest Hits 3" apart.
bool isAlbum(const VQTagLibNetworkRelease& release, const std::string& name, const std::string& groupId) {
    return equalsIgnoringCase(release.releaseGroupId, groupId) || equalsIgnoringCase(release.name, name);
}

void merge(VQTagLibNetworkAlbum& artist, const VQTagLibNetworkAlbumRelease& album) {
    const VQTagLibNetworkAlbumRelease* found = artist.findMatchingRelease(album);
    // The match that was found may be a looser one, so it counts only if group id or title agree
    // as well. Otherwise the album is added as a new one, unless an entry with its id is already
    // there.
    if (!found || !isAlbum(*found, album.name, album.releaseGroupId)) {
        const auto isSame = [&](const auto& other) { return other.idEquals(album.id); };
        if (std::ranges::none_of(artist.releases, isSame)) artist.releases.push_back(album);
        return;
    }
    // The search returns a pointer to const; its distance from the start of the vector gives the
    // entry that may be changed.
    VQTagLibNetworkAlbumRelease& known = artist.releases[std::size_t(found - artist.releases.data())];
    for (const VQTagLibNetworkRelease& edition : album.alternatives) known.addAlternative(edition);
    mergeSort(known.alternatives, [](const auto& a, const auto& b) {
        return VQMusicBrainzCompareReleases(a, b, ReleaseOrderWithoutRank);
    });
    // The earliest known year wins: 1999 met by 1994 becomes 1994, while a 0 changes nothing.
    if (album.year > 0 && (known.year == 0 || album.year < known.year)) known.year = album.year;
}

// The difference as a share of the file's length. For a file of 200 seconds, a track of 203
// differs by 0.015 and counts as equal, while one of 210 gives 0.05. A track without a length
// gives 1, and a file without a length gives 0 for every track, which also avoids the division by
// zero.
double deviationOf(int trackSeconds, int fileSeconds) {
    constexpr double tooSmallToCount = 0.02;
    if (fileSeconds <= 0) return 0;
    const double deviation = std::abs(double(trackSeconds) - fileSeconds) / fileSeconds;
    return deviation < tooSmallToCount ? 0 : deviation;
}

std::optional<VQTagLibNetworkTrack> trackOf(const Value& recording, double score, int fileSeconds) {
    VQTagLibNetworkTrack track;
    track.id = textOf(&recording, "id");
    track.title = textOf(&recording, "title");
    // The title stays as it came; the name is its form without bracketed parts. A recording
    // without an id, or with nothing left as its name, is dropped.
    track.name = VQStringUnicodeNormalize(VQStringStripBracketed(track.title));
    if (track.id.empty() || track.name.empty()) return {};
    track.artist = creditOf(recording);
    track.duration = countOf(&recording, "duration");
    track.score = score;
    track.durationDeviation = deviationOf(track.duration, fileSeconds);
    return track;
}

void addRecording(VQTagLibNetworkAlbumList& list, const Value& recording, const VQTagLibNetworkTrack& track) {
    const Artist ofRecording = firstArtist(recording);
    forEachObject(&recording, "releasegroups", [&](const Value& group) {
        const Artist artist = artistOf(ofRecording, group);
        const std::string title = VQStringUnicodeNormalize(textOf(&group, "title"));
        // This check must come before resultOf, which would otherwise append an artist for a group
        // that is then not used.
        if (!artist.isWhole() || title.empty() || textOf(&group, "id").empty()) return;
        const bool isOfMany =
            VQIsVariousArtistsName(artist.name) || VQIsVariousArtistsName(firstArtist(group).name);
        // Various artists on either the recording or the group make it a compilation, whatever
        // types the reply gives.
        const std::string type = isOfMany ? std::string(compilationOfVariousArtists) : secondaryTypeOf(group);
        VQTagLibNetworkAlbum& result = resultOf(list, artist);
        for (const VQTagLibNetworkAlbumRelease& album : albumOf(group, title, type).releases)
            merge(result, album);
        // The track goes to one album only, the first with this group id or title. There may be
        // none, as merge adds nothing when an edition's id is already present under another album.
        const auto home = std::ranges::find_if(result.releases, [&](const auto& release) {
            return isAlbum(release, title, textOf(&group, "id"));
        });
        if (home != result.releases.end()) home->tracks.push_back(track);
    });
}

} // namespace

std::optional<VQTagLibNetworkAlbumList> VQTagLibNetworkAcoustIDParse(std::string_view reply,
                                                                     int fileSeconds) {
    rapidjson::Document document;
    // The iterative parser doesn't recurse, so deeply nested text can't use up the stack.
    document.Parse<rapidjson::kParseIterativeFlag>(reply.data(), reply.size());
    if (document.HasParseError() || !equalsIgnoringCase(VQJSONStringMember(&document, "status"), "ok"))
        return {};
    const Value* results = VQJSONArrayMember(&document, "results");
    // No results at all means no answer. Results without a usable recording still give a list,
    // though an empty one.
    if (!results || results->Empty()) return {};

    VQTagLibNetworkAlbumList list;
    forEachObject(&document, "results", [&](const Value& result) {
        const Value* given = VQJSONFindMember(&result, "score");
        // A missing score or one that is no number counts as 0, and others are held between 0 and
        // 1.
        const double score = given && given->IsNumber() ? std::clamp(given->GetDouble(), 0.0, 1.0) : 0;
        forEachObject(&result, "recordings", [&](const Value& recording) {
            if (const auto track = trackOf(recording, score, fileSeconds))
                addRecording(list, recording, *track);
        });
    });
    VQTagLibNetworkAlbumListSortByScore(list);
    // Normalising can change what the order rests on, so the list is sorted again when it reports
    // true.
    if (VQTagLibNetworkResultsNormalizeTracks(list)) VQTagLibNetworkAlbumListSortByScore(list);
    return list;
}

} // namespace lorimel
