/*
 * Picks the next link for a status bar and remembers how often and when each was shown and
 * clicked. A choice goes from the registered keywords to the configured links that want them,
 * drops those still in a hiding period, and takes the one shown least. Showing and clicking both
 * write to one store that all status bars share, and that is how a click or a display in one hides
 * the link in another. The keywords and the link on display belong to each status bar alone.
 */
#include "appinfo/StatusBarLinks.h"

#include <algorithm>
#include <tuple>

#include "appinfo/RemoteConfiguration.h"
#include "net/ObjectStore.h"
#include "platform/Clock.h"
#include "text/Characters.h"
#include "text/ChunkFormat.h"

namespace lorimel {

namespace {

constexpr int tagBase = 17'000;

// What is remembered of a link. Times are in seconds since 1970.
struct LinkState {
    // A time of 0 means never, which isVisible() relies on.
    std::int32_t lastShown = 0, showCount = 0, lastClick = 0, clickCount = 0;

    std::string serialize() const {
        VQChunkWriter writer;
        writer.writeInt32(1, lastShown);
        writer.writeInt32(2, showCount);
        writer.writeInt32(3, lastClick);
        writer.writeInt32(4, clickCount);
        return writer.finish();
    }
    static std::optional<LinkState> deserialize(std::string_view document) {
        VQChunkReader reader(document);
        LinkState state;
        // All four numbers must be there; a document with fewer gives no state at all rather than
        // a partial one.
        if (reader.readInt32(1, state.lastShown) && reader.readInt32(2, state.showCount) &&
            reader.readInt32(3, state.lastClick) && reader.readInt32(4, state.clickCount))
            return state;
        return std::nullopt;
    }
};

VQTagLibNetworkObjectCacheT<LinkState>& states() {
    constexpr std::uint32_t hundredDays = 8'640'000;
    static auto* const store = new VQTagLibNetworkObjectCacheT<LinkState>("ainladveush", hundredDays, 4'096);
    return *store;
}

// Addresses that differ in their query only share one state.
std::string stateKey(std::string_view link) {
    return std::string(trimBlanks(link.substr(0, link.find('?'))));
}

LinkState stateOf(const std::string& key) {
    LinkState state;
    states().load(state, key);
    return state;
}

// Read from the configuration each time one is made, in seconds. The lower bounds keep a tiny
// setting from making links flicker: a show time of 5 becomes 10. The usual period after a click,
// 2,592,000, is 30 days.
struct Periods {
    int shown = std::max(VQBaseAppInfoNetworkGetInt("AdvLinkShowTime", 15), 10);
    int hiddenAfterClick =
        std::max(VQBaseAppInfoNetworkGetInt("AdvLinkAfterClickHiddenPeriod", 2'592'000), 60);
    int hiddenAfterShow = std::max(VQBaseAppInfoNetworkGetInt("AdvLinkAfterShowHiddenPeriod", 120), 10);

    bool isVisible(const LinkState& state, std::int64_t now) const {
        return (state.lastClick == 0 || now - state.lastClick >= hiddenAfterClick) &&
               (state.lastShown == 0 || now - state.lastShown >= hiddenAfterShow);
    }
};

// A text, or with "*" at its ends a part of one.
bool matches(std::string_view pattern, std::string_view keyword) {
    // A single character matches nothing, so a lone "*" does not stand for every keyword; nor does
    // "**", which is empty once stripped.
    if (pattern.size() < 2) return false;
    const bool anyStart = pattern.starts_with('*'), anyEnd = pattern.ends_with('*');
    while (pattern.starts_with('*')) pattern.remove_prefix(1);
    while (pattern.ends_with('*')) pattern.remove_suffix(1);
    if (pattern.empty()) return false;
    // "*lac*" and "*lac" both match "flac", and so does "fla*", while "lac" matches only itself.
    // Case counts.
    if (anyStart && anyEnd) return keyword.find(pattern) != keyword.npos;
    return anyStart ? keyword.ends_with(pattern) : anyEnd ? keyword.starts_with(pattern) : keyword == pattern;
}

bool wants(const VQAppLink& link, std::string_view keyword) {
    std::string_view rest = trimBlanks(link.keywords);
    while (!rest.empty()) {
        const std::size_t length = std::size_t(std::ranges::find_if(rest, VQIsSpaceOrControl) - rest.begin());
        if (matches(rest.substr(0, length), keyword)) return true;
        rest = trimBlanks(rest.substr(length));
    }
    return false;
}

// A field of one character stands for that of the link before.
std::vector<VQAppLink> statusBarLinks() {
    std::vector<VQAppLink> links;
    for (VQAppLink& link : VQBaseAppInfoNetworkLinkLoad(tagBase, "VQAdvLink")) {
        bool isWhole = true;
        for (const auto field : {&VQAppLink::title, &VQAppLink::keywords, &VQAppLink::link}) {
            // An empty field is filled in the same way. The copy is complete, so a whole row of
            // links can take a title from the first of them. The first link has nothing to copy
            // from and is dropped when a field is too short.
            if ((link.*field).size() >= 2) continue;
            if (links.empty())
                isWhole = false;
            else
                link.*field = links.back().*field;
        }
        if (isWhole) links.push_back(std::move(link));
    }
    return links;
}

std::int64_t now() {
    return Clock::now().toSecsSinceEpoch();
}

} // namespace

bool VQBaseAppInfoNetworkLinkAdvCtx::keywordRegister(std::string_view keyword) {
    const std::lock_guard lock(m_mutex);
    if (keyword.empty() || std::ranges::find(m_keywords, keyword) != m_keywords.end()) return false;
    m_keywords.emplace_back(keyword);
    return true;
}

std::optional<VQAppLink> VQBaseAppInfoNetworkLinkAdvCtx::select() {
    const std::int64_t time = now();
    const Periods periods;
    if (m_shown && time - m_shownSince < periods.shown) return m_shown;
    m_shown.reset();
    // Copied so that other threads can register keywords while the states are being loaded.
    std::unique_lock lock(m_mutex);
    const std::vector<std::string> keywords = m_keywords;
    lock.unlock();

    struct Candidate {
        // Points into the links above, which must stay unchanged until the choice has been copied
        // to m_shown.
        const VQAppLink* link;
        std::string key;
        LinkState state;
    };
    const std::vector<VQAppLink> links = statusBarLinks();
    std::vector<Candidate> candidates; // those of the newest keyword first
    for (auto keyword = keywords.rbegin(); keyword != keywords.rend(); ++keyword) {
        for (const VQAppLink& link : links) {
            const std::string key = stateKey(link.link);
            // Links with the same key share one state, so only the first of them becomes a
            // candidate.
            if (!wants(link, *keyword) ||
                std::ranges::find(candidates, key, &Candidate::key) != candidates.end())
                continue;
            candidates.push_back({&link, key, stateOf(key)});
        }
    }
    std::erase_if(candidates, [&](const Candidate& each) { return !periods.isVisible(each.state, time); });
    const auto next = std::ranges::min_element(candidates, {}, [](const Candidate& each) {
        const LinkState& state = each.state;
        // Compared from left to right: fewer displays win, then the display longest ago, then the
        // clicks. On a full tie min_element takes the first, so among links never shown the newest
        // keyword decides.
        return std::tuple(state.showCount, state.lastShown, state.clickCount, state.lastClick);
    });
    if (next == candidates.end()) return std::nullopt;

    ++next->state.showCount;
    next->state.lastShown = std::int32_t(time);
    states().save(next->state, next->key);
    m_shown = *next->link;
    m_shownSince = time;
    return m_shown;
}

void VQBaseAppInfoNetworkLinkAdvCtx::shortenStay(std::int64_t time) {
    const int stay = Periods().shown;
    // With a stay of 15 seconds, a click after 3 counts as 5 gone; the start moves back by 5,
    // which leaves 7 seconds instead of 12. After 8 seconds 2 * 8 is above 15 and the link goes at
    // once, as it does when the clock shows no time passed.
    const std::int64_t gone = std::max<std::int64_t>(time - m_shownSince, stay / 3);
    if (time <= m_shownSince || 2 * gone > stay)
        m_shown.reset();
    else
        m_shownSince -= gone;
}

bool VQBaseAppInfoNetworkLinkAdvCtx::clickRegister(std::string_view link) {
    const std::string key = stateKey(link);
    if (key.empty()) return false;
    const std::int64_t time = now();
    // Either address may contain the other, so a click still counts for the shown link when its
    // query was added or cut off.
    if (m_shown && (link.find(m_shown->link) != link.npos || m_shown->link.find(link) != std::string::npos))
        shortenStay(time);
    LinkState state = stateOf(key);
    ++state.clickCount;
    state.lastClick = std::int32_t(time);
    return states().save(state, key);
}

} // namespace lorimel
