/*
 * Hands out an artist's albums one at a time, best fit first. The constructor collects the
 * candidates and sorts them; each call of next takes one out of the pool. Among candidates of
 * equal fit, a much older release of certain kinds may go before the first one, which then stays
 * in the pool for a later call.
 */
#include "loadtags/ReleasePicker.h"

#include <algorithm>

#include "services/ReleaseRanking.h"
#include "text/Characters.h"

namespace lorimel {

namespace {

// Serves as a predicate: status and both types have to match, the types regardless of case. An
// empty secondary type accepts only releases without one.
struct Kind {
    bool isOfficial;
    const char *secondaryType, *primaryType;

    bool operator()(const VQTagLibNetworkAlbumRelease* release) const {
        return VQTagLibNetworkReleaseIsOfficial(*release) == isOfficial &&
               equalsIgnoringCase(release->secondaryType, secondaryType) &&
               equalsIgnoringCase(release->primaryType, primaryType);
    }
};

constexpr Kind album{true, "", "album"}, compilation{true, "compilation", "album"},
    remixes{true, "remix", "album"}, unofficialAlbum{false, "", "album"}, ep{true, "", "ep"},
    single{true, "", "single"};

constexpr struct {
    Kind first, muchOlder; // the second goes before the first
} precedences[] = {{album, ep},
                   {album, compilation},
                   {album, single},
                   {compilation, unofficialAlbum},
                   {remixes, compilation}};

} // namespace

ReleasePicker::ReleasePicker(const VQTagLibNetworkAlbum& artist, const std::vector<std::string>& names,
                             const VQTagLibImportNetworkQuery& song) {
    for (const auto* release : artist.collectReleases(names))
        m_pool.push_back({release, fitOfBestEdition(song, *release)});
    // Lower fits come first. next relies on this order for its front and for equal_range, and
    // stability keeps the order of collectReleases among equals.
    std::ranges::stable_sort(m_pool, {}, &Album::fit);
}

const VQTagLibNetworkAlbumRelease* ReleasePicker::next() {
    if (m_pool.empty()) return nullptr;
    const auto [first, fit] = m_pool.front();
    const auto equals = std::ranges::equal_range(m_pool, fit, {}, &Album::fit);
    auto picked = m_pool.begin();
    int largestGap = 2; // in years; less is no reason
    // Each rule is tested against the first album, even after an older one was picked. For an
    // album of 1999, an EP of 1996 is picked with a gap of 3, and then a single of 1994 with a gap
    // of 5. One of 1997 would fail, as its gap of 2 isn't above the limit.
    for (const auto& [kind, olderKind] : precedences) {
        if (!kind(first)) continue;
        const auto older = std::ranges::find_if(equals, olderKind, &Album::release);
        // An unknown year would look like a gap of some two thousand years, so such releases are
        // passed by.
        if (older == equals.end() || older->release->year <= 0 ||
            first->year - older->release->year <= largestGap)
            continue;
        largestGap = first->year - older->release->year;
        picked = older;
    }
    // Read before erasing, which invalidates the iterator. Erasing one element leaves the rest
    // sorted.
    const VQTagLibNetworkAlbumRelease* release = picked->release;
    m_pool.erase(picked);
    return release;
}

} // namespace lorimel
