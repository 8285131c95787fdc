/*
 * Finds out which song a file is and then describes it. search() asks by names, then by what the
 * sound is recognised as, and at last by names again, and ends at the first way that holds.
 * describe() takes a complete answer and fills in genres, tags and the first year through
 * Description, which asks further services while it has too few words. Both change the result in
 * place, and isStopped() is asked again between the steps, since a stopped search leaves an
 * unfinished answer.
 */
#include "loadtags/NetworkLookup.h"

#include <algorithm>

#include "loadtags/AlbumSearch.h"
#include "loadtags/Candidates.h"
#include "matching/Genres.h"
#include "matching/NameMatch.h"
#include "matching/Spelling.h"
#include "services/ReleaseRanking.h"
#include "text/Characters.h"

namespace lorimel {

namespace {

using Words = std::vector<std::string>;

// The scores of the ways to an answer. Choosing among what was recognised has scores of its own.
enum Score { ByNames = 10'000, ByVote = 9'000, ByLastSearch = 3'000 };

void search(const Lookup& lookup, VQTagLibImportNetworkAlbum& result, VQTagLibImportNetworkQuery query,
            const std::string& path) {
    VQTagLibImportMergeAlbumResults(lookup, result, query, ImportSearchAlbumFirst);
    if (lookup.isStopped()) return;
    if (result.isComplete()) {
        result.score = ByNames;
        return;
    }

    // What the first search found narrows the later ones. An artist without a release is relied on
    // if no other was asked for; among several names it might be the wrong one. The query is a
    // copy, so the caller's stays whole.
    if (result.hasArtist() && (result.hasRelease() || query.artists.size() == 1))
        query.artists = {result.artist.name};
    if (result.hasArtist() && result.hasRelease()) query.albums = {result.release.name};

    const VQTagLibNetworkAlbumList candidates =
        path.empty() ? VQTagLibNetworkAlbumList() : lookup.services.recognized(lookup.process, path);
    if (lookup.isStopped()) return;
    if (!candidates.albums.empty()) {
        const bool isVoted = VQTagLibImportCandidatesSelect2(lookup, result, query, candidates);
        if (isVoted) result.score = ByVote;
        if (isVoted ||
            (!lookup.isStopped() && VQTagLibImportCandidatesSelect(lookup, result, query, candidates))) {
            result.isHeard = isRecognized(result.track, candidates);
            return;
        }
    }
    if (lookup.isStopped()) return;
    VQTagLibImportMergeAlbumResults(lookup, result, query, 0);
    if (lookup.isStopped()) return;
    // The answer may have gaps here: 3000 is for a complete one, 2000 for artist and release, 1000
    // for an artist without a release and 0 for none.
    result.setScore(ByLastSearch);
}

void addUnlessThere(Words& words, const Words& more) {
    for (const std::string& word : more) {
        // Words added in this loop are compared as well, so duplicates within the new ones go too,
        // and the spelling that came first stays.
        const auto isSame = [&](const std::string& other) {
            return VQStringMatchFuzzy(other, word, StringMatchSame);
        };
        if (!hasNoValue(word) && std::ranges::none_of(words, isSame)) words.push_back(word);
    }
}

class Description {
  public:
    Description(const Lookup& lookup, VQTagLibImportNetworkAlbum& result,
                const VQTagLibImportNetworkQuery& query)
        : m_lookup(lookup), m_result(result), m_query(query) {}

    void fill() {
        collect(m_result.genres(), m_result.tags());
        if (m_query.wantsGenre || m_query.wantsTags) {
            if (isShort()) collect(albumSearch().genres, albumSearch().tags);
            if (isShort() && !m_lookup.isStopped()) {
                const VQTagLibNetworkAlbum album = m_lookup.services.listenersDescription(
                    m_lookup.process, VQLookupValueOrEmpty(m_result.artist.name), m_result.albumName());
                collect(album.genres, album.tags);
            }
        }
        constexpr unsigned withMainGenre =
            kVQGenreNormalizeClassifiedOnly | kVQGenreNormalizeFallbackAll | kVQGenreNormalizeAddMainGenre;
        const Words genres = normalizedGenres(withMainGenre);
        addUnlessThere(m_words, genres);
        // Unless they are empty, these lists are what genres() and tags() return from now on,
        // since the track's own go before those of release and artist. The genres were added to
        // m_words first, so the tags are made from them too.
        m_result.track.genres = genres;
        m_result.track.tags = VQGenreNormalize(m_words, 0);
        if (m_query.wantsYear) takeFirstYear();
    }

  private:
    static constexpr std::size_t enough = 3;

    void collect(const Words& genres, const Words& tags) {
        addUnlessThere(m_genreWords, genres);
        addUnlessThere(m_words, genres);
        addUnlessThere(m_words, tags);
    }

    Words normalizedGenres(unsigned normalizeFlags) const {
        // Words given as genres are preferred. If they make fewer than three, the tags are drawn
        // in, and that result is returned even if it is still short.
        const Words genres = VQGenreNormalize(m_genreWords, normalizeFlags);
        return genres.size() < enough ? VQGenreNormalize(m_words, normalizeFlags) : genres;
    }

    bool isShort() const {
        return normalizedGenres(kVQGenreNormalizeClassifiedOnly).size() < enough ||
               VQGenreNormalize(m_words, 0).size() < enough;
    }

    // Asked for once.
    const VQTagLibNetworkAlbum& albumSearch() {
        if (m_isSearched || m_lookup.isStopped()) return m_album;
        // Set before the request, so that one without an answer isn't repeated. After a stop
        // m_album is returned as it is, which is empty if nothing was asked.
        m_isSearched = true;
        const bool isByMany =
            hasNoValue(m_result.artist.name) || VQTagLibNetworkReleaseIsCompilationVA(m_result.release);
        m_album = m_lookup.services.description(
            m_lookup.process, isByMany ? "[unknown]" : m_result.artist.name, m_result.albumName());
        return m_album;
    }

    // Others are asked for the album by its name, which tells nothing when the artist has two of it.
    void takeFirstYear() {
        VQTagLibNetworkRelease& release = m_result.release;
        const auto isNamesake = [&](const VQTagLibNetworkRelease& other) {
            return lettersOf(other.name) == lettersOf(release.name) &&
                   other.releaseGroupId != release.releaseGroupId;
        };
        if (std::ranges::any_of(m_result.artist.releases, isNamesake)) return;
        // Lowers the year step by step: starting from 2011, fitting releases of 2004 and 1998 end
        // at 1998. An unknown year of 0 is replaced by the first that fits, and releases without a
        // year are skipped.
        for (const VQTagLibNetworkAlbumRelease& other : albumSearch().releases)
            if (other.year > 0 && (release.year <= 0 || other.year < release.year) &&
                VQTagLibNetworkReleaseIsOfficial(other) &&
                equalsIgnoringCase(other.primaryType, release.primaryType) &&
                fitOfAlbumNames(other.name, release.name) == Fit::Same)
                release.year = other.year;
    }

    const Lookup& m_lookup;
    VQTagLibImportNetworkAlbum& m_result;
    const VQTagLibImportNetworkQuery& m_query;
    Words m_words, m_genreWords;
    VQTagLibNetworkAlbum m_album;
    bool m_isSearched = false;
};

} // namespace

VQTagLibImportNetworkAlbum VQTagLibImportNetworkAlbumLookup(const Lookup& lookup,
                                                            const VQTagLibImportNetworkQuery& query,
                                                            const std::string& path) {
    VQTagLibImportNetworkAlbum result;
    if (lookup.isStopped()) return result;
    search(lookup, result, query, path);
    if (lookup.isStopped()) return {}; // the next answer might have been a better one
    return result;
}

void describe(const Lookup& lookup, VQTagLibImportNetworkAlbum& result,
              const VQTagLibImportNetworkQuery& query) {
    if (result.isComplete()) Description(lookup, result, query).fill();
}

} // namespace lorimel
