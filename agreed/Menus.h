#pragma once

#include <QMap>

#include "appkit/Menus.h"

namespace lorimel {

// Menus that are copied from others and kept in step with them.

// An item for each title, tagged 0, 1, 2 and so on; an empty title makes a separator.
QMenu* VQNSMenuCreate(const QStringList& titles, QObject* target = nullptr, const QString& action = {});

// With its submenu. A copy shows the shortcut but does not listen to it: two items with one shortcut would
// both stop working.
QAction* VQNSMenuItemCopy(const QAction* item);

void VQNSMenuAddItems(QMenu* menu, QMenu* source); // the items move over

// Walks the items, each before those of its submenu, until `stop` is set.
void VQNSMenuTraverse(const QMenu* menu, const std::function<void(QAction* item, bool& stop)>& visit);
QAction* VQNSMenuFindItemWithAction(const QString& action, const QMenu* menu);
QAction* VQNSMenuFindItemWithTitle(const QString& title, const QMenu* menu); // in any letter case

// Gives the menu's own items the titles and shortcuts that the source's items of the same command have.
void VQNSMenuSyncItemsByAction(QMenu* menu, const QMenu* source);

// Replace all items of the destination by copies; `VQNSMenuCopy` copies the menu's title as well.
void VQNSMenuCopyItems(QMenu* destination, const QMenu* source);
void VQNSMenuCopy(QMenu* destination, const QMenu* source);

// The same for the submenus of the items that carry the tag in both menus.
void VQNSMenuCopyItemsWithMenuTag(int tag, QMenu* destination, const QMenu* source);

void VQNSMenuReplaceInTitles(QMenu* menu, const QMap<QString, QString>& replacements);
void VQNSMenuClearKeyEquivalents(QMenu* menu);

// One object at a time may follow the opening and closing of a menu; adding the same kind again replaces the
// call, another object is refused. What fills a menu when it opens belongs here.
void VQNSMenuObserverAddMenuWillOpen(QMenu* menu, QObject* target, MenuCall call);
void VQNSMenuObserverAddMenuDidClose(QMenu* menu, QObject* target, MenuCall call);
void VQNSMenuObserverRemoveMenu(QMenu* menu);

} // namespace lorimel
