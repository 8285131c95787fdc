/*
 * Looks a song up in the network and turns the answer into tags and the description of a cover.
 * VQTagLibImportNetworkSource() builds the query from tags and guesses, runs the lookup, has the
 * answer weighed against the song and passes on what is proven. VQTagLibImportNetworkValues()
 * makes texts of the records, and coverIds() lists the ids under which a cover may be found, in
 * the order of trying.
 */
#include "loadtags/NetworkSource.h"

#include <algorithm>

#include "loadtags/NetworkLookup.h"
#include "services/ReleaseRanking.h"
#include "text/Characters.h"
#include "text/Unicode.h"

namespace lorimel {

namespace {

using Release = VQTagLibNetworkRelease;

std::string joined(const std::vector<std::string>& words) {
    std::string text;
    // Empty words leave no separator behind: "Rock", "" and "Jazz" give "Rock; Jazz".
    for (const std::string& word : words)
        if (!word.empty()) text += (text.empty() ? "" : "; ") + word;
    return text;
}

// The ids of the editions in the order in which their covers are tried: those like the chosen one first, and
// among them the ones that are sold.
std::vector<std::string> idsOfEditions(const VQTagLibNetworkAlbumRelease& album, std::string Release::*id) {
    using Test = bool (*)(const Release&);
    // From the strictest test to one that all pass. An edition that passes one test passes the
    // later ones as well, where add() finds its id already listed, so the strictest test it passes
    // settles its place.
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
    // Ten rounds: five tests for the editions like the album, then the same five for all. A like
    // edition without any number therefore comes before an unlike one with all of them. The list
    // is read from the back, so those that the comparison sorts last come first.
    for (const bool onlyLikeAlbum : {true, false})
        for (const Test test : tests)
            for (auto edition = editions.rbegin(); edition != editions.rend(); ++edition)
                if (test(*edition) && (!onlyLikeAlbum || isLikeAlbum(*edition))) add(*edition);
    // The chosen release comes last and can give an id even if there are no alternatives.
    add(album);
    return ids;
}

std::vector<std::string> coverIds(const VQTagLibNetworkAlbumRelease& album) {
    std::vector<std::string> ids;
    // Ids of release groups go before those of single releases, and the prefix tells the two
    // apart.
    for (const std::string& id : idsOfEditions(album, &Release::releaseGroupId)) ids.push_back("rgid:" + id);
    for (const std::string& id : idsOfEditions(album, &Release::id)) ids.push_back("rid:" + id);
    return ids;
}

} // namespace

NetworkResult VQTagLibImportNetworkValues(const VQTagLibImportNetworkAlbum& album) {
    if (!album.hasArtist()) return {};
    const auto [artist, albumArtist] = album.artists();
    const VQTagLibNetworkAlbumRelease& release = album.release;
    NetworkResult result;
    result.score = album.score;
    // A compilation has no album artist, so its cover is asked for under the artist of the song.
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
    // A number of 0 is unknown and gets no entry, unlike the texts above, which are entered even
    // when empty.
    for (const auto& [name, number] : numbers)
        if (number > 0) result.tags[name] = std::to_string(number);
    // One service writes a name with a typographic apostrophe, the other doesn't; users would have it twice.
    for (auto& [key, text] : result.tags) text = VQStringUnicodeNormalize(text);
    return result;
}

NetworkResult VQTagLibImportNetworkSource(const Lookup& lookup, const KnownSong& song, const Fields& wanted,
                                          const std::string& path) {
    TagDictionary names = song.tags;
    merge(names, song.guessed, Merge::FillGaps);
    VQTagLibImportNetworkQuery query = VQTagLibImportNetworkQueryFromTags(names, wanted);
    query.seconds = song.seconds;
    // "Adele/Song.mp3", "Adele/25/Song.mp3": the nearest name of a folder may be the artist's.
    if (valueOf(song.tags, "album").empty() && valueOf(song.tags, "artist").empty() &&
        valueOf(song.guessed, "file2").empty())
        query.artists.insert(query.artists.end(), query.albums.begin(), query.albums.end());
    VQTagLibImportNetworkAlbum album = VQTagLibImportNetworkAlbumLookup(lookup, query, path);
    // Judged before describe(), which changes year and genres and may ask further services.
    // Without proof of the recording or the album those requests are spared.
    const Proof proof = proofOf(song, album);
    if (proof.recording || proof.album) describe(lookup, album, query);
    // Has to come after describe(), since it copies the genres, tags and year into the result.
    NetworkResult result = VQTagLibImportNetworkValues(album);
    result.tags = provenTags(song, album, result.tags, proof);
    if (!proof.album) result.cover = {};
    return result;
}

} // namespace lorimel
