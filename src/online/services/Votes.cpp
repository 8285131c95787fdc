/*
 * Lets the tracks or artists of a lookup vote for a name and draws conclusions from the result.
 * Flags decide what has a vote, how much it weighs and how clear the lead must be; a Ballot adds
 * up the votes under a key that brings different spellings together. The choice of an artist is
 * built on this count, first with stricter flags and then with looser ones. Whether an artist is
 * mostly live is worked out separately, from the releases and their match values.
 */
#include "services/Votes.h"

#include <algorithm>
#include <cmath>
#include <unordered_map>
#include <unordered_set>

#include "matching/NameMatch.h"
#include "services/ReleaseRanking.h"
#include "text/Characters.h"

namespace lorimel {

namespace {

// m_places gives the index of a key in m_candidates. Candidates are never removed or moved, so the
// indexes stay valid, and the vector keeps the order of arrival, which settles ties.
class Ballot {
  public:
    void vote(const std::string& key, const std::string& artist, const std::string& title, double votes) {
        // Without a key there is nothing to vote for, so answers without a usable name drop out.
        if (key.empty()) return;
        // The size before push_back is the index of the new candidate. For a known key try_emplace
        // changes nothing, and the names of its first vote stay.
        const auto [place, isNew] = m_places.try_emplace(key, m_candidates.size());
        if (isNew) m_candidates.push_back({{artist, title}, 0});
        m_candidates[place->second].votes += votes;
    }

    std::optional<VoteWinner> winner(bool needsMajority) const {
        if (m_candidates.empty()) return std::nullopt;
        // The first of those with the most votes.
        const auto first = std::ranges::max_element(m_candidates, {}, &Candidate::votes);
        // The winner needs one and a half times the votes of any other: 3 to 2 is enough, 4 to 3
        // is not.
        const auto isClose = [&](const Candidate& other) {
            // In single precision, so that 0.6 to 0.4 is enough.
            return &other != &*first && static_cast<float>(first->votes / other.votes) < 1.5F;
        };
        if (needsMajority && std::ranges::any_of(m_candidates, isClose)) return std::nullopt;
        return first->names;
    }

  private:
    struct Candidate {
        VoteWinner names;
        double votes;
    };
    std::vector<Candidate> m_candidates; // in the order in which they came
    std::unordered_map<std::string, std::size_t> m_places;
};

// Names of signs alone, such as "+/-", leave no form to compare.
std::string keyOf(const std::string& artist, const std::string& title = {}) {
    const std::string artistKey = VQStringMatchKey({artist});
    // Such names are compared as written, apart from case: "+/-" with the title "Home" gives
    // "+/-|home". Without this they would get an empty key and lose their votes.
    if (artistKey.empty() && !hasNoValue(artist)) return asLowerCase(artist + '|' + title);
    return title.empty() ? artistKey : VQStringMatchKey({artist, title});
}

// How well the tracks of a release fit the file.
double meanMatchValue(const VQTagLibNetworkRelease& release) {
    if (release.tracks.empty()) return 1;
    double sum = 0;
    for (const VQTagLibNetworkTrack& track : release.tracks) sum += VQTagLibNetworkTrackMatchValue(track);
    return sum / static_cast<double>(release.tracks.size());
}

} // namespace

std::optional<VoteWinner> VQTagLibNetworkCountVotes(const VQTagLibNetworkAlbumList& list,
                                                    unsigned voteFlags) {
    Ballot ballot;
    std::unordered_set<std::string> countedRecordings;
    const auto countTrack = [&](const std::string& artist, const VQTagLibNetworkTrack& track) {
        // With this flag a track without an id has no vote, and a recording listed under several
        // artists counts for the first of them alone.
        if (voteFlags & VoteOncePerRecording &&
            (!track.hasId() || !countedRecordings.insert(asLowerCase(track.id)).second))
            return;
        const std::string key = keyOf(artist, voteFlags & VoteForArtist ? std::string() : track.name);
        ballot.vote(key, artist, track.name,
                    voteFlags & VoteByMatchValue ? VQTagLibNetworkTrackMatchValue(track) : 1);
    };
    // The entries of the list stand for artists here. With VoteOncePerArtist an entry has one
    // vote, however many releases it has, and entries with the same key add up.
    for (const VQTagLibNetworkAlbum& artist : list.albums)
        if (voteFlags & VoteOncePerArtist)
            ballot.vote(keyOf(artist.name), artist.name, {}, 1);
        else
            for (const VQTagLibNetworkAlbumRelease& release : artist.releases)
                for (const VQTagLibNetworkTrack& track : release.tracks) countTrack(artist.name, track);
    return ballot.winner(!(voteFlags & VoteWithoutMajority));
}

std::string VQTagLibNetworkSelectRecordings(const VQTagLibNetworkAlbumList& list, unsigned voteFlags) {
    // A single artist needs no vote and wins even without tracks.
    if (list.albums.size() == 1) return list.albums.front().name;
    const auto winner = VQTagLibNetworkCountVotes(list, voteFlags | VoteForArtist);
    return winner ? winner->artist : std::string();
}

std::string VQTagLibNetworkSelectArtist(const VQTagLibNetworkAlbumList& list) {
    // First a recording counts once, so that one found on many releases does not outweigh the
    // others. If a special artist is in the list, or this gives no clear winner, all tracks count.
    if (std::ranges::none_of(list.albums, VQTagLibNetworkArtistIsSpecial)) {
        const std::string artist =
            VQTagLibNetworkSelectRecordings(list, VoteOncePerRecording | VoteByMatchValue);
        if (!artist.empty()) return artist;
    }
    return VQTagLibNetworkSelectRecordings(list, VoteByMatchValue);
}

bool VQTagLibNetworkArtistIsSpecial(const VQTagLibNetworkAlbum& artist) {
    return VQIsVariousArtistsName(artist.name) || VQMusicBrainzIsSpecialArtistId(artist.id);
}

int VQTagLibNetworkAlbumIsLive(const VQTagLibNetworkAlbum& artist) {
    const auto compilations = std::ranges::count_if(artist.releases, VQReleaseIsCompilation);
    // When less than half are compilations, those and the unofficial releases are left out below:
    // 2 of 5 gives 4 < 5. With 3 of 6 all dated releases count.
    const bool onlyOfficial = 2 * compilations < std::ssize(artist.releases);
    struct Kind {
        double count = 0, matchValues = 0;
        double mean() const { return matchValues / count; }
    };
    Kind live, other;
    for (const VQTagLibNetworkAlbumRelease& release : artist.releases) {
        if (release.year <= 0) continue;
        if (onlyOfficial && (VQReleaseIsCompilation(release) || !VQTagLibNetworkReleaseIsOfficial(release)))
            continue;
        Kind& kind = VQReleaseIsLive(release) ? live : other;
        kind.count += 1;
        kind.matchValues += meanMatchValue(release);
    }
    constexpr double alike = 50;
    // These three cases also keep mean() from dividing by zero below.
    if (live.count + other.count == 0) return 0;
    if (live.count == 0) return -1;
    if (other.count == 0) return 1;
    // Live needs twice as many releases and a fit that is about the same: 6 to 3 with means of
    // 2400 and 2370 gives 1, with 2400 and 2300 it gives 0. For the opposite, twice as many are
    // enough.
    if (live.count >= 2 * other.count && std::abs(live.mean() - other.mean()) < alike) return 1;
    return 2 * live.count <= other.count ? -1 : 0;
}

} // namespace lorimel
