#pragma once

#include <QMenu>
#include <string_view>

namespace lorimel {

// Adds the links that the remote configuration offers for the keyword, behind a separator. False when there
// are none.
bool VQNSMenuAddAppInfoNetworkMenuItems(QMenu* menu, std::string_view keyword);

// Whether the menu has got them already.
bool VQNSMenuHasAppInfoNetworkMenuItems(const QMenu* menu, std::string_view keyword);

// Lets the user choose one of them at the view. A single one opens at once; without any it is the support
// page.
void VQAppInfoNetworkLinksPopUp(QWidget* view, std::string_view keyword, int x = 0, int y = 0);

} // namespace lorimel
