#pragma once

#include <QMainWindow>
#include <QMenu>

#include "app/MenuTable.h"

namespace lorimel {

class VQTagLibTableWindowController;

// Fills the window's menu bar from the table of menus.
void VQTagLibMainMenuSetup(VQTagLibTableWindowController& controller);

// The items that this table has for a menu, wherever it is shown.
void addItemsOfMenu(QMenu* to, Menu menu, VQTagLibTableWindowController& controller);
void addSubmenu(QMenu* to, Menu submenu, VQTagLibTableWindowController& controller);

// The item of a command on the table or the window.
QAction* newCommandItem(const QString& name);

// For the empty part of a window without files. The caller shows and deletes it; null without a controller.
QMenu* VQTagLibAppContextMenu(const QMainWindow& window);

// Where the selected rows of the window can go: new windows and tabs, then the open ones.
void VQTagLibMoveToWindowMenuFill(QMenu* menu, VQTagLibTableWindowController& source);

} // namespace lorimel
