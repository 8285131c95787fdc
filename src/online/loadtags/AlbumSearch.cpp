#include "loadtags/AlbumSearch.h"

#include <algorithm>
#include <functional>
#include <optional>
#include <set>

#include "loadtags/ReleaseMerge.h"
#include "loadtags/ReleasePicker.h"
#include "matching/NameMatch.h"
#include "services/ReleaseRanking.h"
#include "text/Characters.h"
#include "text/MergeSort.h"
#include "text/Unicode.h"

namespace lorimel {

namespace {

using Names = std::vector<std::string>;

// Without case and typography.
std::string plainText(const std::string& text) {
    return VQStringUnicodeLowercase(VQStringUnicodeNormalize(text));
}

// Looks for one track in the editions of an album.
class EditionSearch {
  public:
    // Answers the track of a release, or null.
    using FindTrack = std::function<const VQTagLibNetworkTrack*(const VQTagLibNetworkRelease&)>;

    EditionSearch(const Lookup& lookup, VQTagLibImportNetworkAlbum& result,
                  const VQTagLibNetworkAlbumRelease& album)
        : m_lookup(lookup), m_result(result), m_album(album) {}

    // The ways to look are tried one after the other in each edition. A bonus disc often has the songs of the
    // first once more, so that one is asked for first when it is known; 0 is any.
    bool find(const std::vector<FindTrack>& ways, int discNumber = 0) {
        m_result.release = {};
        m_result.track = {};
        for (m_discNumber = discNumber > 1 ? discNumber : 0;; m_discNumber = 0) {
            m_tried.clear();
            if (tryEdition(m_album.id, ways) || tryAlternatives(ways)) return true;
            if (m_discNumber == 0) return false;
        }
    }

  private:
    // One edition for each number of tracks. When there are few, then one for each year, then all.
    bool tryAlternatives(const std::vector<FindTrack>& ways) {
        constexpr std::size_t many = 5;
        std::vector<VQTagLibNetworkRelease> editions = m_album.alternatives;
        std::ranges::stable_sort(
            editions, [](const auto& a, const auto& b) { return VQMusicBrainzCompareReleases(a, b); });
        const auto tryEachNew = [&](int VQTagLibNetworkRelease::*number) {
            std::set<int> tried;
            return std::ranges::any_of(editions, [&](const VQTagLibNetworkRelease& edition) {
                return edition.*number > 0 && tried.insert(edition.*number).second &&
                       tryEdition(edition.id, ways);
            });
        };
        if (tryEachNew(&VQTagLibNetworkRelease::trackCount)) return true;
        if (editions.size() >= many) return false;
        return tryEachNew(&VQTagLibNetworkRelease::year) ||
               std::ranges::any_of(editions,
                                   [&](const auto& edition) { return tryEdition(edition.id, ways); });
    }

    bool tryEdition(const std::string& id, const std::vector<FindTrack>& ways) {
        if (hasNoValue(id) || m_lookup.isStopped() || !m_tried.insert(asLowerCase(id)).second) return false;
        const VQTagLibNetworkAlbum details =
            m_lookup.services.releaseDetails(m_lookup.process, m_album.name, id);
        for (const FindTrack& findTrack : ways)
            for (const VQTagLibNetworkAlbumRelease& disc : details.releases)
                if (!isSpecialReleaseType(disc) && !isUnofficial(disc) && isWanted(disc))
                    if (const VQTagLibNetworkTrack* track = findTrack(disc)) {
                        take(disc, *track);
                        return true;
                    }
        return false;
    }

    bool isUnofficial(const VQTagLibNetworkRelease& disc) const {
        return VQTagLibNetworkReleaseIsOfficial(m_album) && !disc.status.empty() &&
               !VQTagLibNetworkReleaseIsOfficial(disc);
    }

    bool isWanted(const VQTagLibNetworkRelease& disc) const {
        return m_discNumber == 0 || disc.discNumber == m_discNumber;
    }

    void take(const VQTagLibNetworkAlbumRelease& disc, const VQTagLibNetworkTrack& track) {
        m_result.track = track;
        m_result.release = m_album;
        mergeRelease(m_result.release, disc);
        m_result.release.id = disc.id;
        m_result.release.trackCount = disc.trackCount;
        m_result.release.discNumber = disc.discNumber;
        m_result.release.discCount = disc.discCount;
        // Only the edition itself tells who made the album.
        if (VQTagLibNetworkReleaseIsCompilationVA(disc)) m_result.release.secondaryType = disc.secondaryType;
    }

    const Lookup& m_lookup;
    VQTagLibImportNetworkAlbum& m_result;
    const VQTagLibNetworkAlbumRelease& m_album;
    std::set<std::string> m_tried;
    int m_discNumber = 0;
};

bool findTrackAt(const Lookup& lookup, VQTagLibImportNetworkAlbum& result,
                 const VQTagLibNetworkAlbumRelease& album, int trackNumber) {
    return EditionSearch(lookup, result, album).find({[trackNumber](const VQTagLibNetworkRelease& disc) {
        return disc.findTrack(trackNumber);
    }});
}

class AlbumSearch {
  public:
    AlbumSearch(const Lookup& lookup, VQTagLibImportNetworkAlbum& result,
                const VQTagLibImportNetworkQuery& query, unsigned searchFlags,
                const VQTagLibNetworkAlbum* heard)
        : m_lookup(lookup), m_result(result), m_query(query), m_searchFlags(searchFlags), m_heard(heard) {}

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

    bool isAlbumFirst() const { return m_searchFlags & ImportSearchAlbumFirst && !m_query.albums.empty(); }

    bool fillArtist(const std::string& name) {
        if (m_lookup.isStopped()) return false;
        m_result.artist = m_lookup.services.artistAlbums(m_lookup.process, name, {}, 0);
        return !m_result.artist.releases.empty();
    }

    Progress searchArtist(const std::string& name) {
        if (!fillArtist(name)) return NotFound;
        if (isAlbumFirst()) {
            if (!m_result.artist.findReleaseByAnyName(m_query.albums, !m_query.isAlbumGuessed))
                return NotFound;
            if (findTrack(m_result.artist, m_query.albums, m_query, m_query.trackNumber)) return Found;
        }
        for (const std::string& title : m_query.titles)
            if (const Progress progress = searchTitle(title); progress != NotFound) return progress;
        const bool isFound =
            !m_query.albums.empty() && findTrack(m_result.artist, m_query.albums, m_query, 0);
        return isFound ? Found : NotFound;
    }

    // On any album of the artist that holds the title.
    Progress searchTitle(const std::string& title) {
        if (m_lookup.isStopped()) return GivenUp;
        const auto albumsWithTitle = [&](int trackNumber) {
            return m_lookup.services.artistAlbums(
                m_lookup.process, VQLookupValueOrEmpty(m_result.artist.name), title, trackNumber);
        };
        int trackNumber = m_query.trackNumber;
        VQTagLibNetworkAlbum artist = albumsWithTitle(trackNumber);
        if (artist.releases.empty() && trackNumber != 0) artist = albumsWithTitle(trackNumber = 0);
        if (artist.releases.empty()) return NotFound;

        addWhatWasHeard(artist);
        dropForeignReleases(artist);
        VQTagLibImportNetworkQuery wanted = m_query;
        wanted.titles = {title};
        if (!m_query.albums.empty()) {
            if (findTrack(artist, m_query.albums, wanted, trackNumber)) return Found;
            if (isAlbumFirst()) return GivenUp;
        }
        return findTrack(artist, {}, wanted, trackNumber) ? Found : NotFound;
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
                return VQStringMatchFuzzy(release.name, name, StringMatchSame);
            };
            return !m_result.artist.findRelease(release.name, {}, StringMatchSame) &&
                   std::ranges::none_of(m_query.albums, isNamed) &&
                   !(m_query.year > 0 && release.year == m_query.year) &&
                   !(m_heard && m_heard->findMatchingRelease(release));
        };
        if (!std::ranges::all_of(artist.releases, isForeign)) std::erase_if(artist.releases, isForeign);
    }

    // First at that place, then anywhere. Of songs whose names are alike the one with the very title is
    // taken; where the album is not known, it may be on the next ones.
    bool findTrack(const VQTagLibNetworkAlbum& artist, const Names& albums,
                   const VQTagLibImportNetworkQuery& wanted, int trackNumber) {
        constexpr int mostAlike = 3;
        if (wanted.titles.empty()) return false;
        std::optional<VQTagLibImportNetworkAlbum> alike;
        int alikeCount = 0;
        for (const int place : trackNumber == 0 ? std::vector{0} : std::vector{trackNumber, 0}) {
            ReleasePicker picker(artist, albums, !m_query.isAlbumGuessed);
            bool hasOfficial = false;
            while (const VQTagLibNetworkAlbumRelease* picked = picker.next()) {
                if (m_lookup.isStopped()) return false;
                // Bootlegs have the songs in other places.
                hasOfficial |= VQTagLibNetworkReleaseIsOfficial(*picked);
                if (place != 0 && hasOfficial && !VQTagLibNetworkReleaseIsOfficial(*picked)) continue;
                VQTagLibNetworkAlbumRelease album = *picked;
                VQTagLibImportEnrichRelease(album, m_result.artist);
                VQTagLibImportMergeReleasesForTitle(m_lookup, m_result, album, wanted, place);
                if (!m_result.isComplete()) continue;
                if (!albums.empty() || hasVeryTitle()) return true;
                if (!alike) alike = m_result;
                if (++alikeCount == mostAlike) break;
            }
            if (alike) break;
        }
        if (alike) m_result = *std::move(alike);
        return alike.has_value();
    }

    bool hasVeryTitle() const {
        return m_query.wholeTitle.empty() || plainText(m_result.track.title) == plainText(m_query.wholeTitle);
    }

    // The album without the track. Of a song without a title the place tells the track.
    bool findAlbum() {
        for (const std::string& name : m_query.albums.empty() ? Names() : m_query.artists) {
            if (!fillArtist(name)) continue;
            const auto* album = m_result.artist.findReleaseByAnyName(m_query.albums, !m_query.isAlbumGuessed);
            if (!album) continue;
            if (m_query.trackNumber == 0 || !m_query.titles.empty() ||
                !findTrackAt(m_lookup, m_result, *album, m_query.trackNumber)) {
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
    const unsigned m_searchFlags;
    const VQTagLibNetworkAlbum* m_heard;
};

} // namespace

bool VQTagLibImportMergeAlbumResults(const Lookup& lookup, VQTagLibImportNetworkAlbum& result,
                                     const VQTagLibImportNetworkQuery& query, unsigned searchFlags,
                                     const VQTagLibNetworkAlbum* heard) {
    return AlbumSearch(lookup, result, query, searchFlags, heard).run();
}

bool VQTagLibImportMergeReleasesForTitle(const Lookup& lookup, VQTagLibImportNetworkAlbum& result,
                                         const VQTagLibNetworkAlbumRelease& album,
                                         const VQTagLibImportNetworkQuery& query, int trackNumber) {
    std::vector<EditionSearch::FindTrack> ways;
    const auto add = [&](auto fits) {
        ways.push_back([fits, trackNumber](const VQTagLibNetworkRelease& disc) {
            const auto track = std::ranges::find_if(disc.tracks, [&](const VQTagLibNetworkTrack& each) {
                return (trackNumber == 0 || each.position == trackNumber) && fits(each);
            });
            return track == disc.tracks.end() ? nullptr : &*track;
        });
    };
    if (!query.recordingId.empty())
        add([&query](const VQTagLibNetworkTrack& track) { return track.idEquals(query.recordingId); });
    if (!query.wholeTitle.empty())
        add([title = plainText(query.wholeTitle)](const VQTagLibNetworkTrack& track) {
            return plainText(track.title) == title;
        });
    for (const unsigned matchFlags : {StringMatchSame, StringMatchRelated})
        for (const std::string& title : query.titles)
            add([&title, matchFlags](const VQTagLibNetworkTrack& track) {
                return VQStringMatchFuzzy(track.name, title, matchFlags);
            });
    return EditionSearch(lookup, result, album).find(ways, query.discNumber);
}

} // namespace lorimel
