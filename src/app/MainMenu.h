#pragma once

#include <QMainWindow>
#include <QMenu>

namespace lorimel {

class VQTagLibTableWindowController;

// Fills the window's menu bar from the table of menus.
void VQTagLibMainMenuSetup(VQTagLibTableWindowController& controller);

// The submenu of the item with the tag; null when there is none.
QMenu* mainMenuWithTag(const QMainWindow& window, int tag);

// The item that runs the action, in any menu of the bar; null when there is none.
QAction* mainMenuItemWithAction(const QMainWindow& window, const QString& action);

// For the empty part of a window without files. The caller shows and deletes it.
QMenu* VQTagLibAppContextMenu(const QMainWindow& window);

// Where the selected rows of the window can go: new windows and tabs, then the open ones.
void VQTagLibMoveToWindowMenuFill(QMenu* menu, VQTagLibTableWindowController& source);

} // namespace lorimel
