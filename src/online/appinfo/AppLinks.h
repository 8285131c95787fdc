#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace lorimel {

// Links that the remote configuration offers, as records like
//
//   VQAppLink0=keywords:main helpmenu | title:Support | link:appsupport
//
// A title or link "-" makes a separator, which never comes first.
struct VQAppLink {
    std::string keywords, title, link;
    int tag = 0;

    bool isSeparator() const { return title == "-" || link == "-"; }
    bool operator==(const VQAppLink&) const = default;
};

// The records whose names begin so, numbered from 0 to 255. Their tags count on from the base.
std::vector<VQAppLink> VQBaseAppInfoNetworkLinkLoad(int tagBase, std::string_view recordName);

// The links for menus whose keywords contain the keyword; all of them for "all" and for none.
std::vector<VQAppLink> VQBaseAppInfoNetworkLinksForTag(std::string_view keyword);

// Opens the page of a menu link. False when there is no such link.
bool VQBaseAppInfoNetworkLinkOpen(int tag);

// When the user last opened a link, in seconds since 1970; 0 is never.
int VQBaseAppInfoNetworkLinkOpenTime();
void VQBaseAppInfoNetworkLinkOpenTimeSet();

} // namespace lorimel
