/*
 * Turns the links that the remote configuration has for a keyword into menu items or a menu of
 * their own. The tag of a link holds this together: an item is set up with it, is found again by
 * it, and the link is opened by it.
 */
#include "app/AppLinkMenus.h"

#include <algorithm>

#include "appinfo/AppLinks.h"
#include "appinfo/WebPages.h"
#include "appkit/MenuItemPerformer.h"
#include "appkit/Menus.h"
#include "platform/AppInfo.h"

namespace lorimel {

bool VQNSMenuAddAppInfoNetworkMenuItems(QMenu* menu, std::string_view keyword) {
    const std::vector<VQAppLink> links = VQBaseAppInfoNetworkLinksForTag(keyword);
    if (!menu || links.empty()) return false;
    VQNSMenuAddSeparator(menu);
    for (const VQAppLink& link : links) {
        if (link.isSeparator()) {
            VQNSMenuAddSeparator(menu);
            continue;
        }
        // simplified() turns line breaks and runs of spaces in the title into single spaces.
        QAction* item = VQNSMenuItemCreate(QString::fromStdString(link.title).simplified());
        VQMenuItemPerformer::shared().setupMenuItem(item, link.tag);
        VQNSMenuAddItem(menu, item);
    }
    return true;
}

bool VQNSMenuHasAppInfoNetworkMenuItems(const QMenu* menu, std::string_view keyword) {
    // One item found is enough; separators are passed over.
    return std::ranges::any_of(VQBaseAppInfoNetworkLinksForTag(keyword), [menu](const VQAppLink& link) {
        return !link.isSeparator() && VQNSMenuFindItemWithTag(link.tag, menu);
    });
}

void VQAppInfoNetworkLinksPopUp(QWidget* view, std::string_view keyword, int x, int y) {
    std::vector<VQAppLink> links = VQBaseAppInfoNetworkLinksForTag(keyword);
    // Separators must not count as a choice: one link between two of them opens at once.
    std::erase_if(links, [](const VQAppLink& link) { return link.isSeparator(); });
    if (links.empty()) {
        openPage(VQBaseAppInfoGetSupportURL());
    } else if (links.size() == 1) {
        VQBaseAppInfoNetworkLinkOpen(links.front().tag);
    } else {
        QMenu* menu = newMenu();
        menu->setAttribute(Qt::WA_DeleteOnClose);
        // Gets the links anew by the keyword, so the menu has its separators again.
        VQNSMenuAddAppInfoNetworkMenuItems(menu, keyword);
        // WA_DeleteOnClose works only for a menu that was open, so one that did not appear is
        // deleted here.
        if (!VQNSMenuPopUp(menu, view, ControlRegular, 0, x, y)) delete menu;
    }
}

} // namespace lorimel
