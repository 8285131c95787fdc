#pragma once

#include "appkit/Toolbar.h"

namespace lorimel {

// Items of a toolbar, and groups of them.

bool VQNSToolbarItemIsEnabled(const QAction* item);

// Enables one command of a group, or all when there is none at the index. Answers whether the item is enabled
// afterwards.
bool VQNSToolbarEnableItem(QAction* item, bool enable, int index = -1);

QAction* VQNSToolbarFindItemWithIdentifier(const QString& identifier, const QToolBar* toolbar);

} // namespace lorimel
