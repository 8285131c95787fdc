/*
 * Reads and sets the enabled state of toolbar items, where the state of a group follows from its
 * subitems, and finds items by their object name.
 */
#include "agreed/Toolbar.h"

#include <algorithm>

namespace lorimel {

bool VQNSToolbarItemIsEnabled(const QAction* item) {
    const auto* group = qobject_cast<const ToolbarItemGroup*>(item);
    if (!group) return item && item->isEnabled();
    // One enabled subitem is enough; an empty group counts as disabled.
    return std::ranges::any_of(group->subitems(), &QAction::isEnabled);
}

bool VQNSToolbarEnableItem(QAction* item, bool enable, int index) {
    if (!item) return false;
    if (const auto* group = qobject_cast<ToolbarItemGroup*>(item)) {
        const QList<QAction*>& subitems = group->subitems();
        const bool isOne = index >= 0 && index < subitems.size();
        for (QAction* subitem : isOne ? subitems.mid(index, 1) : subitems) subitem->setEnabled(enable);
        // The group takes the state of its subitems, not the one asked for: disabling one of three
        // enabled commands leaves the group enabled and answers true.
        enable = VQNSToolbarItemIsEnabled(group);
    }
    item->setEnabled(enable);
    return enable;
}

QAction* VQNSToolbarFindItemWithIdentifier(const QString& identifier, const QToolBar* toolbar) {
    const auto items = toolbar ? toolbar->actions() : QList<QAction*>();
    const auto found = std::ranges::find_if(items, [&](const QAction* item) {
        // Case is ignored and the first match wins; without a toolbar the list is empty and the
        // answer null.
        return item->objectName().compare(identifier, Qt::CaseInsensitive) == 0;
    });
    return found == items.end() ? nullptr : *found;
}

} // namespace lorimel
