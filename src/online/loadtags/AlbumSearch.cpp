#include "loadtags/AlbumSearch.h"

#include <algorithm>
#include <optional>
#include <set>

#include "loadtags/ReleaseMerge.h"
#include "loadtags/ReleasePicker.h"
#include "loadtags/TrackFit.h"
#include "matching/NameMatch.h"
#include "matching/Spelling.h"
#include "services/ReleaseRanking.h"
#include "text/Characters.h"
#include "text/MergeSort.h"

namespace lorimel {

namespace {

using Names = std::vector<std::string>;

// Looks for one track in the editions of an album.
class EditionSearch {
  public:
    EditionSearch(const Lookup& lookup, VQTagLibImportNetworkAlbum& result,
                  const VQTagLibNetworkAlbumRelease& album, const VQTagLibImportNetworkQuery& query)
        : m_lookup(lookup), m_result(result), m_album(album), m_query(query) {}

    // The first edition that has the very song wins, else what is most like it.
    std::optional<TrackFit> find() {
        m_result.release = {};
        m_result.track = {};
        m_result.albumArtist = {};
        constexpr std::size_t many = 5;
        const std::vector<Edition> editions = likeliestFirst();
        // One for each number of tracks. When there are few, then one for each year, then all.
        if (!tryEachNew(editions, &Edition::trackCount) && !(m_best && !m_best->isUnofficial) &&
            editions.size() < many && !tryEachNew(editions, &Edition::year))
            for (const Edition& edition : editions)
                if (tryEdition(edition.id)) break;
        return m_best;
    }

  private:
    using Edition = VQTagLibNetworkRelease;

    std::vector<Edition> likeliestFirst() const {
        std::vector<Edition> editions = m_album.alternatives;
        if (editions.empty()) editions = {m_album};
        std::ranges::stable_sort(
            editions, [](const auto& a, const auto& b) { return VQMusicBrainzCompareReleases(a, b); });
        std::ranges::stable_sort(editions, {}, [this](const Edition& edition) {
            return std::tuple(isUnofficial(edition), fitOfEdition(m_query, edition),
                              !edition.idEquals(m_album.id));
        });
        return editions;
    }

    bool tryEachNew(const std::vector<Edition>& editions, int Edition::*number) {
        std::set<int> tried;
        return std::ranges::any_of(editions, [&](const Edition& edition) {
            return edition.*number > 0 && tried.insert(edition.*number).second && tryEdition(edition.id);
        });
    }

    // What is known of it beside its tracks.
    const Edition& editionOf(const Edition& release) const {
        const auto edition = std::ranges::find_if(
            m_album.alternatives, [&](const auto& each) { return each.idEquals(release.id); });
        return edition == m_album.alternatives.end() ? release : *edition;
    }

    // True when no other edition can have a better one.
    bool tryEdition(const std::string& id) {
        if (hasNoValue(id) || m_lookup.isStopped() || !m_tried.insert(asLowerCase(id)).second) return false;
        const VQTagLibNetworkAlbum details =
            m_lookup.services.releaseDetails(m_lookup.process, m_album.name, id);
        for (const VQTagLibNetworkAlbumRelease& disc : details.releases) {
            if (isSpecialReleaseType(disc) || isUnofficial(disc)) continue;
            for (const VQTagLibNetworkTrack& track : disc.tracks) {
                std::optional<TrackFit> fit = fitOfTrack(m_query, track);
                if (!fit) continue;
                fit->isUnofficial = !disc.status.empty() && !VQTagLibNetworkReleaseIsOfficial(disc);
                fit->isOnOtherDisc = m_query.discNumber > 0 && m_query.discNumber != disc.discNumber;
                if (m_best && !(*fit < *m_best)) continue;
                m_best = fit;
                take(disc, track);
                m_result.albumArtist = details.name;
            }
        }
        return m_best && m_best->isSure();
    }

    bool isUnofficial(const Edition& disc) const {
        return VQTagLibNetworkReleaseIsOfficial(m_album) && !disc.status.empty() &&
               !VQTagLibNetworkReleaseIsOfficial(disc);
    }

    void take(const VQTagLibNetworkAlbumRelease& disc, const VQTagLibNetworkTrack& track) {
        m_result.track = track;
        VQTagLibNetworkAlbumRelease& release = m_result.release;
        release = m_album;
        mergeRelease(release, disc);
        release.id = disc.id;
        release.trackCount = disc.trackCount;
        release.discNumber = disc.discNumber;
        release.discCount = disc.discCount;
        const Edition& edition = editionOf(disc);
        m_result.printedAlbum = &edition == &disc ? m_album.name : edition.name;
        for (const auto text : {&VQTagLibNetworkRelease::label, &VQTagLibNetworkRelease::catalogNumber,
                                &VQTagLibNetworkRelease::barcode, &VQTagLibNetworkRelease::asin})
            release.*text = edition.*text;
        // Only the edition itself tells who made the album.
        if (VQTagLibNetworkReleaseIsCompilationVA(disc)) release.secondaryType = disc.secondaryType;
    }

    const Lookup& m_lookup;
    VQTagLibImportNetworkAlbum& m_result;
    const VQTagLibNetworkAlbumRelease& m_album;
    const VQTagLibImportNetworkQuery& m_query;
    std::optional<TrackFit> m_best;
    std::set<std::string> m_tried;
};

class AlbumSearch {
  public:
    AlbumSearch(const Lookup& lookup, VQTagLibImportNetworkAlbum& result,
                const VQTagLibImportNetworkQuery& query, unsigned searchFlags,
                const VQTagLibNetworkAlbum* heard)
        : m_lookup(lookup),
          m_result(result),
          m_query(query),
          m_albums(query.albums),
          m_searchFlags(searchFlags),
          m_heard(heard) {}

    bool run() {
        m_result = {};
        for (const std::string& artist : m_query.artists) {
            const Progress progress = searchArtist(artist);
            if (progress != NotFound) return progress == Found;
        }
        m_result = {};
        if (m_lookup.isStopped() || m_searchFlags & ImportSearchTrackOnly) return false;
        return findAlbum() || findArtist();
    }

  private:
    enum Progress { Found, NotFound, GivenUp };

    bool isAlbumFirst() const { return m_searchFlags & ImportSearchAlbumFirst && !m_albums.empty(); }

    // No service can be asked for the album "25", but it may be among those of its artist.
    Names albumsOf(const VQTagLibNetworkAlbum& artist) const {
        const std::string& whole = m_query.wholeAlbum;
        Names names = m_query.albums;
        if (!standsForNoName(whole) && (!names.empty() || artist.findReleaseByAnyName({whole})))
            names.insert(names.begin(), whole);
        return names;
    }

    bool fillArtist(const std::string& name) {
        if (m_lookup.isStopped()) return false;
        m_result.artist = m_lookup.services.artistAlbums(m_lookup.process, name, {}, 0);
        m_albums = albumsOf(m_result.artist);
        return !m_result.artist.releases.empty();
    }

    Progress searchArtist(const std::string& name) {
        if (!fillArtist(name)) return NotFound;
        if (isAlbumFirst()) {
            if (!m_result.artist.findReleaseByAnyName(m_albums)) return NotFound;
            if (findTrack(m_result.artist, m_albums, m_query)) return Found;
        }
        for (const std::string& title : m_query.titles)
            if (const Progress progress = searchTitle(title); progress != NotFound) return progress;
        const bool isFound = !m_albums.empty() && findTrack(m_result.artist, m_albums, m_query);
        return isFound ? Found : NotFound;
    }

    // On any album of the artist that holds the title.
    Progress searchTitle(const std::string& title) {
        if (m_lookup.isStopped()) return GivenUp;
        const auto albumsWithTitle = [&](int trackNumber) {
            return m_lookup.services.artistAlbums(
                m_lookup.process, VQLookupValueOrEmpty(m_result.artist.name), title, trackNumber);
        };
        VQTagLibImportNetworkQuery wanted = m_query;
        wanted.titles = {title};
        VQTagLibNetworkAlbum artist = albumsWithTitle(wanted.trackNumber);
        if (artist.releases.empty() && wanted.trackNumber != 0) {
            artist = albumsWithTitle(0);
            wanted.trackNumber = 0;
        }
        if (artist.releases.empty()) return NotFound;

        addWhatWasHeard(artist);
        dropForeignReleases(artist);
        if (!m_albums.empty()) {
            if (findTrack(artist, m_albums, wanted)) return Found;
            if (isAlbumFirst()) return GivenUp;
        }
        return findTrack(artist, {}, wanted) ? Found : NotFound;
    }

    void addWhatWasHeard(VQTagLibNetworkAlbum& artist) const {
        if (!m_heard || !artist.idEquals(m_heard->id)) return;
        for (const VQTagLibNetworkAlbumRelease& release : m_heard->releases)
            if (const auto* known = artist.findMatchingRelease(release))
                mergeRelease(artist.releases[known - artist.releases.data()], release);
            else
                artist.releases.push_back(release);
        mergeSort(artist.releases,
                  [](const auto& a, const auto& b) { return VQMusicBrainzCompareReleaseEntries(a, b); });
    }

    // Samplers of others, mostly; unless there is nothing else.
    void dropForeignReleases(VQTagLibNetworkAlbum& artist) const {
        const auto isForeign = [&](const VQTagLibNetworkAlbumRelease& release) {
            const auto isNamed = [&](const std::string& name) {
                return fitOfAlbumNames(name, release.name) > Fit::Silent;
            };
            return !m_result.artist.findReleaseByAnyName({release.name}) &&
                   std::ranges::none_of(m_albums, isNamed) &&
                   !(m_query.year > 0 && release.year == m_query.year) &&
                   !(m_heard && m_heard->findMatchingRelease(release));
        };
        if (!std::ranges::all_of(artist.releases, isForeign)) std::erase_if(artist.releases, isForeign);
    }

    // Where only a like song is found the next albums may have the very one.
    bool findTrack(const VQTagLibNetworkAlbum& artist, const Names& albums,
                   const VQTagLibImportNetworkQuery& wanted) {
        constexpr int mostAlike = 3;
        if (!wanted.hasTitle()) return false;
        VQTagLibImportNetworkAlbum best;
        std::optional<TrackFit> bestFit;
        ReleasePicker picker(artist, albums, m_query);
        for (int alikeCount = 0; alikeCount < mostAlike;) {
            const VQTagLibNetworkAlbumRelease* picked = picker.next();
            if (m_lookup.isStopped()) return false;
            if (!picked) break;
            VQTagLibNetworkAlbumRelease album = *picked;
            VQTagLibImportEnrichRelease(album, m_result.artist);
            const auto fit = VQTagLibImportMergeReleasesForTitle(m_lookup, m_result, album, wanted);
            if (!fit || !m_result.isComplete()) continue;
            if (fit->isSure()) return true;
            if (!bestFit || *fit < *bestFit) {
                best = m_result;
                bestFit = fit;
            }
            ++alikeCount;
        }
        if (bestFit) m_result = std::move(best);
        return bestFit.has_value();
    }

    // The album without the track.
    bool findAlbum() {
        for (const std::string& name : m_albums.empty() ? Names() : m_query.artists) {
            if (!fillArtist(name)) continue;
            const auto* album = m_result.artist.findReleaseByAnyName(m_albums);
            if (!album) continue;
            if (m_query.trackNumber == 0 || m_query.hasTitle() ||
                !VQTagLibImportMergeReleasesForTitle(m_lookup, m_result, *album, m_query)) {
                m_result.track = {};
                m_result.release = *album;
            }
            return true;
        }
        m_result = {};
        return false;
    }

    bool findArtist() {
        return std::ranges::any_of(m_query.artists,
                                   [&](const std::string& name) { return fillArtist(name); });
    }

    const Lookup& m_lookup;
    VQTagLibImportNetworkAlbum& m_result;
    const VQTagLibImportNetworkQuery& m_query;
    Names m_albums; // as the artist may have them
    const unsigned m_searchFlags;
    const VQTagLibNetworkAlbum* m_heard;
};

} // namespace

bool VQTagLibImportMergeAlbumResults(const Lookup& lookup, VQTagLibImportNetworkAlbum& result,
                                     const VQTagLibImportNetworkQuery& query, unsigned searchFlags,
                                     const VQTagLibNetworkAlbum* heard) {
    return AlbumSearch(lookup, result, query, searchFlags, heard).run();
}

std::optional<TrackFit> VQTagLibImportMergeReleasesForTitle(const Lookup& lookup,
                                                            VQTagLibImportNetworkAlbum& result,
                                                            const VQTagLibNetworkAlbumRelease& album,
                                                            const VQTagLibImportNetworkQuery& query) {
    return EditionSearch(lookup, result, album, query).find();
}

} // namespace lorimel
