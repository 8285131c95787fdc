#include "loadtags/ReleasePicker.h"

#include <algorithm>

#include "services/ReleaseRanking.h"
#include "text/Characters.h"

namespace lorimel {

namespace {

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

const VQTagLibNetworkAlbumRelease* ReleasePicker::next() {
    if (m_pool.empty()) return nullptr;
    const VQTagLibNetworkAlbumRelease* const first = m_pool.front();
    auto picked = m_pool.begin();
    int largestGap = 2; // in years; less is no reason
    for (const auto& [kind, olderKind] : precedences) {
        if (!kind(first)) continue;
        const auto older = std::ranges::find_if(m_pool, olderKind);
        if (older == m_pool.end() || (*older)->year <= 0 || first->year - (*older)->year <= largestGap)
            continue;
        largestGap = first->year - (*older)->year;
        picked = older;
    }
    const VQTagLibNetworkAlbumRelease* release = *picked;
    m_pool.erase(picked);
    return release;
}

} // namespace lorimel
