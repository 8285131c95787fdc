#include "loadtags/Candidates.h"

#include <algorithm>
#include <functional>
#include <limits>
#include <optional>
#include <set>

#include "loadtags/AlbumSearch.h"
#include "loadtags/ReleaseMerge.h"
#include "matching/NameMatch.h"
#include "matching/Spelling.h"
#include "services/Narrowing.h"
#include "services/ReleaseRanking.h"
#include "services/Votes.h"
#include "text/Characters.h"

namespace lorimel {

namespace {

using Names = std::vector<std::string>;
using Artist = VQTagLibNetworkAlbum;
using Release = VQTagLibNetworkAlbumRelease;
using Track = VQTagLibNetworkTrack;
using Candidates = VQTagLibNetworkAlbumList;

// Until the visitor answers true; then so does the walk.
template <typename Visitor>
bool anyTrack(const Candidates& candidates, Visitor visit) {
    for (const Artist& artist : candidates.albums)
        for (const Release& release : artist.releases)
            for (const Track& track : release.tracks)
                if (visit(artist, release, track)) return true;
    return false;
}

int countTracks(const Candidates& candidates) {
    int count = 0;
    anyTrack(candidates, [&](auto&&...) {
        ++count;
        return false;
    });
    return count;
}

// Unless nothing would be left.
template <typename Test>
void removeTracks(Candidates& candidates, Test goes) {
    Candidates kept = candidates;
    for (Artist& artist : kept.albums) {
        for (Release& release : artist.releases)
            std::erase_if(release.tracks, [&](const Track& track) { return goes(artist, release, track); });
        std::erase_if(artist.releases, [](const Release& release) { return release.tracks.empty(); });
    }
    std::erase_if(kept.albums, [](const Artist& artist) { return artist.releases.empty(); });
    if (!kept.albums.empty()) candidates = std::move(kept);
}

bool isAmong(const Names& names, const std::string& name) {
    return std::ranges::any_of(
        names, [&](const std::string& other) { return fitOfCredits(other, name) > Fit::Silent; });
}

// Takes over what the music database knows of the candidates' releases.
bool completeCandidates(const Lookup& lookup, Candidates& candidates) {
    bool isAnyCompleted = false;
    for (Artist& artist : candidates.albums) {
        if (lookup.isStopped()) break;
        const Artist known = lookup.services.artistAlbums(lookup.process, artist.name, {}, 0);
        for (Release& release : artist.releases) {
            const Release* found = known.findMatchingRelease(release);
            if (!found || fitOfAlbumNames(release.name, found->name) == Fit::Contrary) continue;
            const auto alternatives = std::exchange(release.alternatives, {});
            mergeRelease(release, *found);
            release.alternatives.insert(release.alternatives.end(), alternatives.begin(), alternatives.end());
            if (found->year > 0) release.year = found->year;
            if (found->trackCount > 0) release.trackCount = found->trackCount;
            release.secondaryType = found->secondaryType;
            isAnyCompleted = true;
        }
    }
    const auto fill = [](std::string& field, const std::string& value) {
        if (field.empty()) field = value;
    };
    for (Artist& artist : candidates.albums)
        for (Release& release : artist.releases) {
            fill(release.status, "Official");
            fill(release.primaryType, "Album");
            for (VQTagLibNetworkRelease& alternative : release.alternatives) {
                fill(alternative.status, release.status);
                fill(alternative.primaryType, release.primaryType);
            }
        }
    VQTagLibNetworkAlbumListSortByScore(candidates);
    return isAnyCompleted && !lookup.isStopped();
}

const Artist* findArtist(const Candidates& artists, const Artist& wanted) {
    const auto isWanted = [&](const Artist& artist) {
        return wanted.hasId() ? artist.idEquals(wanted.id) : isAmong({wanted.name}, artist.name);
    };
    const auto found = std::ranges::find_if(artists.albums, isWanted);
    return found == artists.albums.end() ? nullptr : &*found;
}

// Chooses one of the candidates. The surer the way, the higher the score.
class CandidatePicker {
  public:
    CandidatePicker(const Lookup& lookup, VQTagLibImportNetworkAlbum& result,
                    const VQTagLibImportNetworkQuery& query)
        : m_lookup(lookup), m_result(result), m_query(query) {}

    bool pick(Candidates candidates) {
        VQTagLibNetworkAlbumListSortByScore(candidates);
        const int live = candidates.albums.size() == 1 ? VQTagLibNetworkAlbumIsLive(candidates.albums[0]) : 0;
        if (live != 0) VQTagLibNetworkResultsKeepLive(candidates, live > 0);
        m_isLive = live > 0;
        for (const auto way : {&CandidatePicker::identify, &CandidatePicker::confirm,
                               &CandidatePicker::findAgain, &CandidatePicker::take}) {
            m_result = {};
            anyTrack(candidates, [&](const Artist& artist, const Release& release, const Track& track) {
                return m_lookup.isStopped() || (this->*way)(artist, release, track);
            });
            if (m_lookup.isStopped()) return false;
            if (m_result.isComplete()) return true;
        }
        return false;
    }

  private:
    enum Score { Taken = 1000, FoundAgain = 2000, ConfirmedByArtist = 3000, Confirmed = 4000 };

    void setScore(Score score, const Track& track) {
        m_result.score = score + VQTagLibNetworkTrackMatchValue(track);
    }

    // By the recording itself in the editions of its release. One that is not there has another id meanwhile.
    bool identify(const Artist& artist, const Release& release, const Track& track) {
        constexpr std::size_t mostRecordings = 3;
        if (!track.hasId() || m_triedRecordings.size() >= mostRecordings ||
            !m_triedRecordings.insert(asLowerCase(track.id)).second)
            return false;
        VQTagLibImportNetworkQuery query;
        query.recordingId = track.id;
        if (!VQTagLibImportMergeReleasesForTitle(m_lookup, m_result, release, query)) return false;
        m_result.artist = artist;
        setScore(Confirmed, track);
        return true;
    }

    // By a search for its names.
    bool confirm(const Artist& artist, const Release& release, const Track& track) {
        VQTagLibImportNetworkQuery whole;
        whole.artists = {artist.name};
        whole.albums = {release.name};
        whole.titles = {track.name};
        whole.year = m_query.year;
        whole.trackNumber = m_query.trackNumber;
        const auto searchWhole = [&] {
            return VQTagLibImportMergeAlbumResults(m_lookup, m_result, whole,
                                                   ImportSearchAlbumFirst | ImportSearchTrackOnly, &artist);
        };
        if (m_isLive) {
            searchWhole();
        } else {
            VQTagLibImportNetworkQuery query = m_query;
            query.artists = whole.artists;
            query.titles = whole.titles;
            VQTagLibImportMergeAlbumResults(m_lookup, m_result, query, ImportSearchTrackOnly, &artist);
        }
        if (m_result.isComplete()) {
            setScore(Confirmed, track);
            return true;
        }
        if (!isReleaseOf(artist, release)) return false;
        searchWhole();
        if (!m_result.isComplete()) return false;
        setScore(ConfirmedByArtist, track);
        return true;
    }

    bool isReleaseOf(const Artist& artist, const Release& release) const {
        if (m_lookup.isStopped()) return false;
        const Candidates artists = m_lookup.services.artists(m_lookup.process, artist.name);
        const Artist* known = findArtist(artists, artist);
        return known && (known->findRelease(release.name, release.id, StringMatchSame) ||
                         known->findRelease(release.name, release.id, StringMatchRelated));
    }

    // In the editions of its release.
    bool findAgain(const Artist& artist, const Release& release, const Track& track) {
        VQTagLibImportNetworkQuery query;
        query.titles = {track.name};
        if (!VQTagLibImportMergeReleasesForTitle(m_lookup, m_result, release, query)) return false;
        m_result.artist = artist;
        setScore(FoundAgain, track);
        return true;
    }

    bool take(const Artist& artist, const Release& release, const Track& track) {
        m_result.artist = artist;
        m_result.release = release;
        m_result.track = track;
        setScore(Taken, track);
        return true;
    }

    const Lookup& m_lookup;
    VQTagLibImportNetworkAlbum& m_result;
    const VQTagLibImportNetworkQuery& m_query;
    bool m_isLive = false;
    std::set<std::string> m_triedRecordings;
};

// Only what most of them agree on, with what is known elsewhere.
void narrowByVote(const Lookup& lookup, Candidates& candidates) {
    if (candidates.albums.size() > 1)
        if (const std::string artist = VQTagLibNetworkSelectArtist(candidates); !artist.empty())
            VQTagLibNetworkResultsNarrowArtists(candidates, artist);

    Candidates narrowed = candidates;
    VQTagLibNetworkResultsDropBelowMeanScore(narrowed);
    const auto winner = VQTagLibNetworkCountVotes(narrowed, VoteByMatchValue | VoteWithoutMajority);
    if (!winner) return;
    VQTagLibNetworkResultsKeepArtistTitle(narrowed, winner->artist, winner->title);
    if (completeCandidates(lookup, narrowed)) candidates = std::move(narrowed);
}

// The whole title of the winner, "Song (Remix)", unless that in the tags is among what was heard.
std::string wholeTitleOf(const VoteWinner& winner, const Candidates& candidates,
                         const VQTagLibImportNetworkQuery& query) {
    const Track* best = nullptr;
    const bool isConfirmed = anyTrack(candidates, [&](const Artist& artist, auto&, const Track& track) {
        const bool isWinner = artist.name == winner.artist && track.name == winner.title;
        if (isWinner &&
            (!best || VQTagLibNetworkTrackMatchValue(track) > VQTagLibNetworkTrackMatchValue(*best)))
            best = &track;
        return fitOfNames(query.wholeTitle, track.title) == Fit::Same;
    });
    return isConfirmed || !best ? query.wholeTitle : best->title;
}

} // namespace

void VQTagLibNetworkResultsKeepLive(Candidates& candidates, bool isLive) {
    removeTracks(candidates,
                 [&](auto&, const Release& release, auto&) { return VQReleaseIsLive(release) != isLive; });
}

void VQTagLibNetworkResultsKeepArtistTitle(Candidates& candidates, const std::string& artist,
                                           const std::string& title) {
    if (artist.empty() || title.empty()) return;
    removeTracks(candidates, [&](const Artist& each, auto&, const Track& track) {
        return !isAmong({artist}, each.name) || !isAmong({title}, track.name);
    });
}

void VQTagLibNetworkResultsDropBelowMeanScore(Candidates& candidates) {
    double sum = 0;
    anyTrack(candidates, [&](auto&, auto&, const Track& track) {
        sum += VQTagLibNetworkTrackMatchValue(track);
        return false;
    });
    const double mean = sum / std::max(countTracks(candidates), 1);
    removeTracks(candidates, [&](auto&, auto&, const Track& track) {
        return VQTagLibNetworkTrackMatchValue(track) < mean;
    });
}

bool VQTagLibImportScoreCandidates(Candidates& candidates, const VQTagLibImportNetworkQuery& query) {
    const int count = countTracks(candidates);
    if (!query.hasNames() || count <= 1) return false;

    // Any name may stand in the wrong place.
    Names all;
    for (const Names* names : {&query.artists, &query.albums, &query.titles})
        all.insert(all.end(), names->begin(), names->end());
    const auto isArtist = [&](const Artist& artist) {
        return query.artists.empty() || isAmong(all, artist.name);
    };
    const auto isTitle = [&](const Track& track) { return query.titles.empty() || isAmong(all, track.name); };
    // The album with the best fitting name. Its year only counts where no name fits.
    const auto fitOfName = [&](const Release& release) {
        std::pair fit(Fit::Contrary, Fit::Contrary);
        for (const std::string& name : query.albums)
            fit = std::max(fit, {fitOfAlbumNames(name, release.name), fitOfNames(name, release.name)});
        return fit;
    };
    std::pair bestAlbum(Fit::Contrary, Fit::Contrary);
    anyTrack(candidates, [&](auto&, const Release& release, auto&) {
        bestAlbum = std::max(bestAlbum, fitOfName(release));
        return false;
    });
    const bool isAnyAlbum = bestAlbum.first > Fit::Silent;
    const auto isAlbum = [&](const Release& release) {
        return isAnyAlbum && fitOfName(release) == bestAlbum;
    };
    const auto isOfYear = [&](const Release& release) {
        return !isAnyAlbum && query.year > 0 && release.year == query.year;
    };

    removeTracks(candidates, [&](const Artist& artist, const Release& release, const Track& track) {
        return !isArtist(artist) && !isTitle(track) && !query.albums.empty() && !isAlbum(release) &&
               !isAmong(all, release.name) && !isOfYear(release);
    });
    removeTracks(candidates, [&](const Artist& artist, auto&, const Track& track) {
        return !isArtist(artist) || !isTitle(track);
    });
    if (!query.albums.empty()) {
        removeTracks(candidates, [&](const Artist& artist, const Release& release, const Track& track) {
            return !(isArtist(artist) && isAlbum(release) && isTitle(track)) && !isOfYear(release);
        });
        removeTracks(candidates, [&](auto&, const Release& release, const Track& track) {
            return !(isAlbum(release) && isTitle(track)) && !isOfYear(release);
        });
        removeTracks(candidates, [&](const Artist& artist, const Release& release, auto&) {
            return !(isArtist(artist) && isAlbum(release)) && !isOfYear(release);
        });
    }
    return countTracks(candidates) < count;
}

bool isRecognized(const Track& track, const Candidates& candidates) {
    return anyTrack(candidates, [&](auto&, auto&, const Track& heard) {
        return heard.idEquals(track.id) ||
               lettersOf(heard.title.empty() ? heard.name : heard.title) == lettersOf(track.title);
    });
}

bool VQTagLibImportCandidatesSelect2(const Lookup& lookup, VQTagLibImportNetworkAlbum& result,
                                     const VQTagLibImportNetworkQuery& query, const Candidates& candidates) {
    result = {};
    if (query.albums.empty()) return false;
    Candidates narrowed = candidates;
    VQTagLibImportScoreCandidates(narrowed, query);

    const auto search = [&](const VQTagLibImportNetworkQuery& voted) {
        return VQTagLibImportMergeAlbumResults(lookup, result, voted,
                                               ImportSearchAlbumFirst | ImportSearchTrackOnly) &&
               result.isComplete();
    };
    VQTagLibImportNetworkQuery voted = query;
    const auto winner = VQTagLibNetworkCountVotes(narrowed, VoteByMatchValue | VoteWithoutMajority);
    if (winner && !winner->artist.empty() && !winner->title.empty()) {
        voted.artists = {winner->artist};
        voted.titles = {winner->title};
        voted.wholeTitle = wholeTitleOf(*winner, narrowed, query);
        if (!VQTagLibImportNetworkQueryEquals(voted, query)) {
            if (!voted.artistDiffersFromAlbum()) return false;
            if (search(voted)) return true;
            if (lookup.isStopped()) return false;
        }
    }
    const std::string artist = VQTagLibNetworkSelectArtist(narrowed);
    if (artist.empty()) return false;
    voted = query;
    voted.artists = {artist};
    return !VQTagLibImportNetworkQueryEquals(voted, query) && voted.isFull() &&
           voted.artistDiffersFromAlbum() && search(voted);
}

bool VQTagLibImportCandidatesSelect(const Lookup& lookup, VQTagLibImportNetworkAlbum& result,
                                    const VQTagLibImportNetworkQuery& query, const Candidates& candidates) {
    result = {};
    // First only those that the names of the file allow, then all of them.
    std::vector<Candidates> attempts = {candidates};
    if (Candidates narrowed = candidates; VQTagLibImportScoreCandidates(narrowed, query))
        attempts.insert(attempts.begin(), std::move(narrowed));
    for (Candidates& attempt : attempts) {
        narrowByVote(lookup, attempt);
        if (lookup.isStopped()) return false;
        if (CandidatePicker(lookup, result, query).pick(std::move(attempt))) return true;
    }
    return false;
}

} // namespace lorimel
