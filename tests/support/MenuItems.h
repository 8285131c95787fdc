/*
 * Finds a menu item whose title, as menuItemTitle gives it, matches exactly.
 */
#pragma once

#include "appkit/Menus.h"

namespace lorimel {

inline QAction* itemWithTitle(const QString& title, const QMenu* menu) {
    return VQNSMenuFindMenuItem(menu, [&](const QAction* item) { return menuItemTitle(item) == title; });
}

} // namespace lorimel
