/*
 * Reads XML replies of MusicBrainz into artists, releases and tracks. The searches for releases
 * and recordings pick the wanted artist from the credits and hand what they find to accept, which
 * files it under that artist in the caller's list, so several replies can add to the same entries.
 * The details of a release take another path: a TrackReader fills a copy of the release for each
 * medium, and the result is an album of its own. A reply that cannot be parsed or lacks the
 * expected element gives no value, unlike one with an empty list.
 */
#include "services/MusicBrainzReplies.h"

#include <algorithm>
#include <iterator>

#include "matching/Genres.h"
#include "matching/NameMatch.h"
#include "services/MusicBrainzNames.h"
#include "services/ReleaseRanking.h"
#include "services/XmlReply.h"
#include "text/Unicode.h"

namespace lorimel {

using tinyxml2::XMLElement;

namespace {

// Owns the parsed document. The elements that find returns live inside it, so a Reply has to
// outlast their use.
class Reply {
  public:
    explicit Reply(std::string_view reply) { parseXML(m_document, reply); }

    // Null when the reply is none, or holds something else.
    const XMLElement* find(std::string_view name) const {
        if (m_document.Error()) return nullptr;
        return VQXMLFirstChildElementNoCase(VQXMLFirstChildElementNoCase(&m_document, "metadata"), name);
    }

  private:
    tinyxml2::XMLDocument m_document;
};

// A release that has come with another track before gets this one, too.
void accept(MusicBrainzRelease parsed, const VQTagLibNetworkAlbum& artist, VQTagLibNetworkAlbumList& artists,
            MusicBrainzPage& page) {
    VQTagLibNetworkRelease& release = parsed.release;
    if (isSpecialReleaseType(release)) return;
    // Counts a release that is already known as well: one that comes with two recordings counts
    // twice but makes a single entry.
    ++page.accepted;
    auto& releases = musicBrainzEntryOf(artist, artists).releases;
    // Entries without an id are passed over, so that two releases lacking one are not taken for
    // the same.
    const auto known = std::ranges::find_if(
        releases, [&](const auto& each) { return each.hasId() && each.idEquals(release.id); });
    if (known == releases.end())
        releases.push_back({std::move(release), {std::move(parsed.printedName)}, {}});
    else
        std::ranges::move(release.tracks, std::back_inserter(known->tracks));
}

MusicBrainzPage pageOf(const XMLElement* list) {
    return {.total = xmlNumber(xmlAttributeText(list, "count")),
            .offset = xmlNumber(xmlAttributeText(list, "offset"))};
}

// The recording's own length goes before the track's, which helps out when the first is missing or
// zero. Lengths come in milliseconds and are cut, not rounded: 248900 gives 248.
int secondsOf(const XMLElement* recording, const XMLElement* track = nullptr) {
    const int length = xmlNumber(xmlChildText(recording, "length"));
    return (length > 0 ? length : xmlNumber(xmlChildText(track, "length"))) / 1000;
}

// The place of a recording on a release, as far as a search tells it.
VQTagLibNetworkTrack trackOfSearch(const XMLElement* recording, const XMLElement* release) {
    VQTagLibNetworkTrack track;
    track.title = VQStringUnicodeNormalize(xmlChildText(recording, "title"));
    track.set(VQStringStripBracketed(track.title), xmlAttributeText(recording, "id"));
    track.artist = creditText(recording);
    track.duration = secondsOf(recording);
    // The offset of a track list is the number of tracks before it, so an offset of 4 means
    // position 5. Mediums that list no track are passed over; if several list one, the last
    // decides.
    VQXMLForEachListItem(VQXMLFirstChildElementNoCase(release, "medium-list"), "", "medium",
                         [&track](const XMLElement* medium) {
                             const XMLElement* list = VQXMLFirstChildElementNoCase(medium, "track-list");
                             if (VQXMLFirstChildElementNoCase(list, "track"))
                                 track.position = xmlNumber(xmlAttributeText(list, "offset")) + 1;
                         });
    return track;
}

// Adds a medium's tracks to its release.
class TrackReader {
  public:
    // Keeps references, so the release and the artist must outlive the reader. An artist who is
    // nobody lends the tracks no tags or genres.
    TrackReader(VQTagLibNetworkRelease& release, const VQTagLibNetworkAlbum& artist)
        : m_release(release), m_artist(artist), m_isArtistReal(isSomebody(artist)) {}

    void read(const XMLElement* element) {
        const XMLElement* recording = VQXMLFirstChildElementNoCase(element, "recording");
        VQTagLibNetworkTrack track;
        track.title = VQStringUnicodeNormalize(xmlChildText(recording, "title"));
        // A track without a title is left out altogether and does not raise the track count
        // either.
        if (track.title.empty()) return;
        track.set(nameFor(track.title), xmlAttributeText(recording, "id"));
        // normalizeTracks drops a track whose id is empty, so one without an id gets a
        // placeholder.
        if (track.id.empty()) track.id = "-";
        track.duration = secondsOf(recording, element);
        track.position = xmlNumber(xmlChildText(element, "position"));
        VQXMLForEachListItem(recording, "isrc-list", "isrc", [&track](const XMLElement* isrc) {
            if (track.isrc.empty()) track.isrc = xmlAttributeText(isrc, "id");
        });
        const MusicBrainzArtists artists = VQMusicBrainzParseArtistCredit(recording);
        readPeople(recording, track);
        readWords(recording, artists, track);
        // The count can only grow here: a release that claims 10 tracks has 12 once a track at
        // position 12 is read.
        m_release.trackCount = std::max(m_release.trackCount, track.position);
        m_release.tracks.push_back(std::move(track));
    }

  private:
    // "Song" for "Song (Live)", unless the medium has a "Song" already.
    std::string nameFor(const std::string& title) const {
        std::string name = VQStringStripBracketed(title);
        const auto isSame = [&](const VQTagLibNetworkTrack& track) {
            return VQStringMatchFuzzy(track.name, name, StringMatchSame);
        };
        // Compares with the tracks read so far, so the order on the medium matters: after "Song",
        // the track "Song (Live)" keeps its full title and the two names stay apart.
        return std::ranges::any_of(m_release.tracks, isSame) ? title : name;
    }

    // Finds a name for the artist in steps: the printed credit, then the performer, then composer
    // and lyricist together. Composer "Ann" and lyricist "Bea" give "Ann, Bea"; if both are "Ann",
    // she is named once.
    static void readPeople(const XMLElement* recording, VQTagLibNetworkTrack& track) {
        MusicBrainzRelations relations = VQMusicBrainzParseRelationList(recording);
        track.artist = creditText(recording);
        if (track.artist.empty()) track.artist = relations.performer;
        if (track.artist.empty()) {
            VQMusicBrainzAppendName(track.artist, relations.composer);
            VQMusicBrainzAppendName(track.artist, relations.lyricist);
        }
        // Moved out only now, because the fallbacks above still read these names.
        track.performer = std::move(relations.performer);
        track.composer = std::move(relations.composer);
        track.lyricist = std::move(relations.lyricist);
    }

    // Tags come from the recording, else from the first credited artist who has some, else from
    // the artist of the release. The tags must be settled before the genres, which may be derived
    // from them.
    void readWords(const XMLElement* recording, const MusicBrainzArtists& artists,
                   VQTagLibNetworkTrack& track) const {
        track.tags = VQMusicBrainzParseTagList(recording);
        for (const VQTagLibNetworkAlbum& artist : artists)
            if (track.tags.empty() && isSomebody(artist)) track.tags = artist.tags;
        if (track.tags.empty() && m_isArtistReal) track.tags = m_artist.tags;

        track.genres = VQMusicBrainzParseTagList(recording, "genre-list", "genre");
        // The tags may be inherited by now, so a recording without words of its own can still get
        // a genre from its artist's tags.
        if (track.genres.empty())
            track.genres = VQGenreNormalize(track.tags, kVQGenreNormalizeClassifiedOnly);
        if (track.genres.empty() && m_isArtistReal) track.genres = m_artist.genres;

        // Afterwards the tags cover the genres, too. A genre is added only if no tag matches it,
        // so a spelling that counts as the same does not appear twice.
        for (const std::string& genre : track.genres) {
            const auto isSame = [&](const std::string& tag) {
                return VQStringMatchFuzzy(tag, genre, StringMatchSame);
            };
            if (!hasNoValue(genre) && std::ranges::none_of(track.tags, isSame)) track.tags.push_back(genre);
        }
    }

    VQTagLibNetworkRelease& m_release;
    const VQTagLibNetworkAlbum& m_artist;
    bool m_isArtistReal;
};

} // namespace

// The first entry that matches by either id or name is taken, in list order. The reference points
// into the list and may not survive the next append, so use it at once. A new entry takes over the
// aliases but not the tags or genres.
VQTagLibNetworkAlbum& musicBrainzEntryOf(const VQTagLibNetworkAlbum& artist,
                                         VQTagLibNetworkAlbumList& artists) {
    const auto found = std::ranges::find_if(artists.albums, [&](const VQTagLibNetworkAlbum& entry) {
        return entry.idEquals(artist.id) || VQStringMatchFuzzy(entry.name, artist.name, StringMatchSame);
    });
    if (found != artists.albums.end()) return *found;
    VQTagLibNetworkAlbum& entry = artists.append(artist.name, artist.id);
    entry.aliases = artist.aliases;
    return entry;
}

std::optional<MusicBrainzArtists> VQMusicBrainzParseArtistList(std::string_view reply) {
    const Reply document(reply);
    const XMLElement* list = document.find("artist-list");
    if (!list) return std::nullopt;
    MusicBrainzArtists artists;
    VQXMLForEachListItem(list, "", "artist", [&artists](const XMLElement* element) {
        if (auto artist = VQMusicBrainzParseArtist(element)) artists.push_back(std::move(*artist));
    });
    return artists;
}

std::optional<MusicBrainzPage> VQMusicBrainzParseReleasePage(std::string_view reply,
                                                             const MusicBrainzWanted& wanted,
                                                             VQTagLibNetworkAlbumList& artists) {
    const Reply document(reply);
    const XMLElement* list = document.find("release-list");
    if (!list) return std::nullopt;
    MusicBrainzPage page = pageOf(list);
    VQXMLForEachListItem(list, "", "release", [&](const XMLElement* element) {
        MusicBrainzRelease parsed = VQMusicBrainzParseRelease(element);
        // `artist` points into `parsed.artists`. Moving a vector leaves its elements where they
        // are, so the reference still holds inside accept.
        if (const auto* artist = VQMusicBrainzCreditArtist(parsed.artists, wanted.artist, wanted.artistId))
            accept(std::move(parsed), *artist, artists, page);
    });
    return page;
}

std::optional<MusicBrainzPage> VQMusicBrainzParseRecordingPage(std::string_view reply,
                                                               const MusicBrainzWanted& wanted,
                                                               VQTagLibNetworkAlbumList& artists) {
    const Reply document(reply);
    const XMLElement* list = document.find("recording-list");
    if (!list) return std::nullopt;
    MusicBrainzPage page = pageOf(list);
    const auto read = [&](unsigned matchFlags) {
        bool hasTitle = false;
        VQXMLForEachListItem(list, "", "recording", [&](const XMLElement* recording) {
            const std::string title = xmlChildText(recording, "title");
            if (title.empty() || !VQStringMatchFuzzy(title, wanted.title, matchFlags)) return;
            // Set before the artist is checked: a strict match of the title by somebody else is
            // enough to rule out the looser pass.
            hasTitle = true;
            const MusicBrainzArtists credits = VQMusicBrainzParseArtistCredit(recording);
            const auto* artist = VQMusicBrainzCreditArtist(credits, wanted.artist, wanted.artistId);
            if (!artist) return;
            VQXMLForEachListItem(recording, "release-list", "release", [&](const XMLElement* release) {
                MusicBrainzRelease found = VQMusicBrainzParseRelease(release);
                // The release carries just this one track. If another recording brings the same
                // release, accept adds its track to the entry that is there.
                found.release.tracks = {trackOfSearch(recording, release)};
                accept(std::move(found), *artist, artists, page);
            });
        });
        return hasTitle;
    };
    // The looser pass runs only when no title matched strictly. The first pass has then accepted
    // nothing, so no release is counted or filed by both.
    if (!read(StringMatchSame)) read(StringMatchRelated);
    return page;
}

std::optional<VQTagLibNetworkAlbum> VQMusicBrainzParseReleaseDetails(std::string_view reply) {
    const Reply document(reply);
    const XMLElement* element = document.find("release");
    const MusicBrainzRelease parsed = VQMusicBrainzParseRelease(element);
    if (parsed.artists.empty()) return std::nullopt;
    // Kept apart from `album`, whose name may become a whole credit such as "Ann feat. Bea". The
    // track readers need the single artist, to tell whether it is somebody and to borrow tags and
    // genres.
    const VQTagLibNetworkAlbum artist = parsed.artists.front();
    VQTagLibNetworkAlbum album = artist;
    if (const std::string credit = creditText(element); !credit.empty()) album.name = credit;

    const XMLElement* media = VQXMLFirstChildElementNoCase(element, "medium-list");
    int mediaCount = 0;
    // Counted beforehand, because the first medium must already know whether there are others:
    // only then does a medium's title replace the name of the release.
    VQXMLForEachListItem(media, "", "medium", [&](const XMLElement*) { ++mediaCount; });
    VQXMLForEachListItem(media, "", "medium", [&](const XMLElement* medium) {
        // Each medium starts from a fresh copy, so its tracks, title and format do not leak into
        // the next one.
        VQTagLibNetworkRelease release = parsed.release;
        const std::string title = xmlChildText(medium, "title"), format = xmlChildText(medium, "format");
        if (mediaCount > 1 && !title.empty()) release.name = title;
        if (!format.empty()) release.format = format;
        TrackReader tracks(release, artist);
        VQXMLForEachListItem(medium, "track-list", "track",
                             [&](const XMLElement* track) { tracks.read(track); });
        if (!release.tracks.empty()) album.releases.push_back({std::move(release), {}, {}});
    });
    // Numbered last, when the mediums without tracks are gone. If the second of three has none,
    // the others become 1 of 2 and 2 of 2.
    for (int number = 1; auto& release : album.releases) {
        release.discNumber = number++;
        release.discCount = int(album.releases.size());
    }
    return album;
}

} // namespace lorimel
