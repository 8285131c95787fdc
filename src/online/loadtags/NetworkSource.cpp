#include "loadtags/NetworkSource.h"

#include <algorithm>

#include "files/Path.h"
#include "loadtags/NetworkLookup.h"
#include "loadtags/PathParts.h"
#include "matching/NameFit.h"
#include "matching/SongVersion.h"
#include "matching/TextCleanup.h"
#include "services/MusicBrainzElements.h"
#include "services/ReleaseRanking.h"
#include "text/Characters.h"
#include "text/Unicode.h"

namespace lorimel {

namespace {

using Release = VQTagLibNetworkRelease;

std::string joined(const std::vector<std::string>& words) {
    std::string text;
    for (const std::string& word : words)
        if (!word.empty()) text += (text.empty() ? "" : "; ") + word;
    return text;
}

// The ids of the editions in the order in which their covers are tried: those like the chosen one first, and
// among them the ones that are sold.
std::vector<std::string> idsOfEditions(const VQTagLibNetworkAlbumRelease& album, std::string Release::*id) {
    using Test = bool (*)(const Release&);
    constexpr Test tests[] = {
        [](const Release& edition) {
            return !edition.asin.empty() && !edition.barcode.empty() && !edition.label.empty() &&
                   !edition.catalogNumber.empty();
        },
        [](const Release& edition) { return !edition.asin.empty() && !edition.barcode.empty(); },
        [](const Release& edition) { return !edition.asin.empty(); },
        [](const Release& edition) { return !edition.asin.empty() || !edition.barcode.empty(); },
        [](const Release&) { return true; },
    };
    const auto isLikeAlbum = [&](const Release& edition) {
        return equalsIgnoringCase(edition.primaryType, album.primaryType) &&
               equalsIgnoringCase(edition.secondaryType, album.secondaryType) &&
               equalsIgnoringCase(edition.status, album.status) && edition.year > 0 && edition.discCount < 2;
    };
    std::vector<Release> editions = album.alternatives;
    std::ranges::stable_sort(editions,
                             [](const auto& a, const auto& b) { return VQMusicBrainzCompareReleases(a, b); });
    std::vector<std::string> ids;
    const auto add = [&](const Release& edition) {
        const std::string text = VQLookupValueOrEmpty(edition.*id);
        if (!text.empty() && std::ranges::find(ids, text) == ids.end()) ids.push_back(text);
    };
    for (const bool onlyLikeAlbum : {true, false})
        for (const Test test : tests)
            for (auto edition = editions.rbegin(); edition != editions.rend(); ++edition)
                if (test(*edition) && (!onlyLikeAlbum || isLikeAlbum(*edition))) add(*edition);
    add(album);
    return ids;
}

std::vector<std::string> coverIds(const VQTagLibNetworkAlbumRelease& album) {
    std::vector<std::string> ids;
    for (const std::string& id : idsOfEditions(album, &Release::releaseGroupId)) ids.push_back("rgid:" + id);
    for (const std::string& id : idsOfEditions(album, &Release::id)) ids.push_back("rid:" + id);
    return ids;
}

// "Song (I Can't Wait) (Live)": of several remarks a path tells none, but they tell the versions of a song
// apart.
std::string wholeTitleOf(const std::string& title, const std::string& path) {
    const std::string name = VQTextUnderscoresToSpaces(readableName(VQPath::GetFileNameFromPath(path)));
    for (const char* remark : {" (", " ["})
        if (const std::size_t start = name.find(title + remark); start != name.npos)
            if (!versionOfTitle(name.substr(start)).empty()) return name.substr(start);
    return title;
}

// "Ann feat. Bea" and "Ann"
bool isWithGuests(std::string_view credit, std::string_view artist) {
    constexpr std::string_view joints[] = {" feat", " ft", " with ", " & ", " and ", " + ", " vs", ", "};
    return !artist.empty() && credit.starts_with(artist) &&
           std::ranges::any_of(joints, [rest = credit.substr(artist.size())](std::string_view joint) {
               return rest.starts_with(joint);
           });
}

// Whether the artist that was found says less than the one in the tags. Of a recording that is credited to
// nobody only those who wrote it are known.
bool isArtistLess(const VQTagLibImportNetworkAlbum& album, const std::string& own) {
    std::string writers;
    for (const std::string& name : {album.track.composer, album.track.lyricist})
        VQMusicBrainzAppendName(writers, name);
    const std::string artist = album.artists().artist;
    const bool isOfNobody = VQIsVariousArtistsName(album.artist.name) && artist == writers;
    return (isOfNobody && VQIsVariousArtistsName(own)) || isWithGuests(own, plainName(artist));
}

// What the tags say stays where the answer says less: another album that has the song, too, its plain title
// for "Song (Live)", and "Ann" for "Ann feat. Bea".
void keepKnown(NetworkResult& result, const VQTagLibImportNetworkAlbum& album, const TagDictionary& known) {
    constexpr Field ofAlbum[] = {"album",       "albumArtist",   "year",       "trackNumber",
                                 "tracksTotal", "discNumber",    "discsTotal", "label",
                                 "amazonId",    "catalogNumber", "barCode"};
    const VQTagLibImportNetworkQuery own = VQTagLibImportNetworkQueryFromTags(known, {});
    if (!own.albums.empty() && album.hasRelease() && !album.release.isNamed(own.albums)) {
        for (const TagName name : ofAlbum) result.tags.erase(name);
        result.cover = {};
    }
    if (isArtistLess(album, plainName(valueOf(known, "artist")))) result.tags.erase("artist");
    const std::string title = album.title();
    const bool isLess = versionOfTitle(title).empty() && !versionOfTitle(own.wholeTitle).empty();
    if (isLess && plainName(own.wholeTitle).starts_with(plainName(title))) result.tags.erase("title");
}

} // namespace

NetworkResult VQTagLibImportNetworkValues(const VQTagLibImportNetworkAlbum& album) {
    if (!album.hasArtist()) return {};
    const auto [artist, albumArtist] = album.artists();
    const VQTagLibNetworkAlbumRelease& release = album.release;
    NetworkResult result;
    result.score = album.score;
    result.cover = {albumArtist.empty() ? artist : albumArtist, album.albumName(),
                    VQReleaseAlbumTypeLabel(release), coverIds(release)};
    result.tags = {
        {"artist", artist},
        {"albumArtist", albumArtist},
        {"album", album.albumName()},
        {"title", album.title()},
        {"label", VQLookupValueOrEmpty(release.label)},
        {"catalogNumber", VQLookupValueOrEmpty(release.catalogNumber)},
        {"amazonId", VQLookupValueOrEmpty(release.asin)},
        {"barCode", VQLookupValueOrEmpty(release.barcode)},
        {"composer", VQLookupValueOrEmpty(album.track.composer)},
        {"lyricist", VQLookupValueOrEmpty(album.track.lyricist)},
        {"performer", VQLookupValueOrEmpty(album.track.performer)},
        {"ISRC", VQLookupValueOrEmpty(album.track.isrc)},
        {"genre", joined(album.genres())},
        {"tags", joined(album.tags())},
    };
    const struct {
        TagName name;
        int number;
    } numbers[] = {{"year", release.year},
                   {"trackNumber", album.track.position},
                   {"tracksTotal", release.trackCount},
                   {"discNumber", release.discNumber},
                   {"discsTotal", release.discCount}};
    for (const auto& [name, number] : numbers)
        if (number > 0) result.tags[name] = std::to_string(number);
    // One service writes a name with a typographic apostrophe, the other doesn't; users would have it twice.
    for (auto& [key, text] : result.tags) text = VQStringUnicodeNormalize(text);
    return result;
}

NetworkResult VQTagLibImportNetworkSource(const Lookup& lookup, const TagDictionary& known,
                                          const TagDictionary& guessed, const Fields& wanted,
                                          const std::string& path, int seconds) {
    TagDictionary names = known;
    merge(names, guessed, Merge::FillGaps);
    VQTagLibImportNetworkQuery query = VQTagLibImportNetworkQueryFromTags(names, wanted);
    query.isAlbumGuessed = valueOf(known, "album").empty();
    query.seconds = seconds;
    // "Adele/Song.mp3", "Adele/25/Song.mp3": the nearest name of a folder may be the artist's.
    if (query.isAlbumGuessed && valueOf(known, "artist").empty() && valueOf(guessed, "file2").empty())
        query.artists.insert(query.artists.end(), query.albums.begin(), query.albums.end());
    if (valueOf(known, "title").empty() && !query.wholeTitle.empty())
        query.wholeTitle = wholeTitleOf(query.wholeTitle, path);
    const VQTagLibImportNetworkAlbum album = VQTagLibImportNetworkAlbumLookup(lookup, query, path);
    NetworkResult result = VQTagLibImportNetworkValues(album);
    keepKnown(result, album, known);
    return result;
}

} // namespace lorimel
