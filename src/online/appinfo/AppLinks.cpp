/*
 * Reads links for menus from the remote configuration and opens them by tag. The list is not
 * stored: each call parses the records again and numbers the links the same way, which is how a
 * tag taken from a menu finds its link later. Until the configuration is loaded there are no
 * links.
 */
#include "appinfo/AppLinks.h"

#include <algorithm>

#include "appinfo/RemoteConfiguration.h"
#include "appinfo/WebPages.h"
#include "files/Settings.h"
#include "platform/AppInfo.h"
#include "platform/Clock.h"
#include "text/Characters.h"
#include "text/KeyValues.h"

namespace lorimel {

namespace {

constexpr int mostRecords = 256, menuTagBase = 16'000;
constexpr std::size_t shortestLink = 6;
constexpr char domain[] = "VQSetting", openTimeKey[] = "VQMenuItemOpenTimeStamp";

VQAppLink linkFrom(const std::string& record) {
    VQKeyValueText pairs(':', '|');
    pairs.Parse(record);
    const auto value = [&](std::string_view key) {
        const VQKeyValueEntry* entry = pairs.Find(key);
        return entry ? entry->value : std::string();
    };
    return {value("keywords"), value("title"), value("link")};
}

std::vector<VQAppLink> menuLinks() {
    return VQBaseAppInfoNetworkLinkLoad(menuTagBase, "VQAppLink");
}

} // namespace

std::vector<VQAppLink> VQBaseAppInfoNetworkLinkLoad(int tagBase, std::string_view recordName) {
    std::vector<VQAppLink> links;
    if (!VQBaseAppInfoNetworkIsLoadFinished()) return links;
    for (int number = 0; number < mostRecords; ++number) {
        VQAppLink link =
            linkFrom(VQBaseAppInfoNetworkGetString(std::string(recordName) + std::to_string(number)));
        // Gaps are skipped and do not end the search. A separator, too, needs all three values.
        if (link.keywords.empty() || link.title.empty() || link.link.empty()) continue;
        if (link.isSeparator() && links.empty()) continue;
        if (equalsIgnoringCase(link.link, "appsupport"))
            link.link = VQBaseAppInfoGetSupportURL();
        else if (equalsIgnoringCase(link.link, "apphome"))
            link.link = VQBaseAppInfoGetHomeURL();
        // Counts accepted links, not records: with base 16000 and only records 0 and 2 in use, the
        // tags are 16001 and 16002.
        link.tag = tagBase + int(links.size()) + 1;
        links.push_back(std::move(link));
    }
    return links;
}

std::vector<VQAppLink> VQBaseAppInfoNetworkLinksForTag(std::string_view keyword) {
    std::vector<VQAppLink> links = menuLinks();
    // Filters after the tags are given, so that they still match the full list in which
    // VQBaseAppInfoNetworkLinkOpen looks them up.
    if (!keyword.empty() && !equalsIgnoringCase(keyword, "all"))
        std::erase_if(
            links, [&](const VQAppLink& link) { return link.keywords.find(keyword) == std::string::npos; });
    return links;
}

bool VQBaseAppInfoNetworkLinkOpen(int tag) {
    const std::vector<VQAppLink> links = menuLinks();
    const auto found = std::ranges::find(links, tag, &VQAppLink::tag);
    // The shortest length also stops separators, whose link may be a single "-".
    if (found == links.end() || found->link.size() < shortestLink) return false;
    VQBaseAppInfoNetworkLinkOpenTimeSet();
    openPage(found->link);
    return true;
}

int VQBaseAppInfoNetworkLinkOpenTime() {
    return VQSettingGetInt(domain, openTimeKey, 0);
}

void VQBaseAppInfoNetworkLinkOpenTimeSet() {
    VQSettingSet(domain, openTimeKey, std::to_string(Clock::now().toSecsSinceEpoch()));
}

} // namespace lorimel
