/*
 * Opens links from menu items: setupMenuItem gives an item its tag and a command, the command
 * comes back to menuItemAction with the item as sender, and the tag goes to the opener.
 */
#include "appkit/MenuItemPerformer.h"

#include "appinfo/UsageEvents.h"
#include "appkit/Menus.h"
#include "windows/Responder.h"

using namespace Qt::StringLiterals;

namespace lorimel {

VQMenuItemPerformer& VQMenuItemPerformer::shared() {
    static auto* const performer = new VQMenuItemPerformer;
    return *performer;
}

void VQMenuItemPerformer::setupMenuItem(QAction* item, int linkTag) {
    Responder::setAction(item, u"menuItemAction"_s, this);
    setMenuItemTag(item, linkTag);
}

void VQMenuItemPerformer::menuItemAction(QObject* sender) {
    if (!m_usageEventName.empty()) VQUsageEventRecord(m_usageEventName);
    const int tag = menuItemTag(qobject_cast<QAction*>(sender));
    // An item without a tag opens nothing, though its event is recorded by then.
    if (tag != 0 && m_opener) m_opener(tag);
}

void VQMenuItemPerformerSetUsageEventName(std::string name) {
    VQMenuItemPerformer::shared().m_usageEventName = std::move(name);
}

} // namespace lorimel
