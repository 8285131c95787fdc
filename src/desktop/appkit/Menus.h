#pragma once

#include <QAction>
#include <QKeySequence>
#include <QMap>
#include <QMenu>
#include <functional>

namespace lorimel {

// Menus whose items are found, copied and kept in step by what they do. An item is a QAction that carries the
// name of a command (see Responder) and a tag. A menu owns the items and submenus that are added to it here.
// Every function takes a null menu or item for an empty one.

// Titles are plain text: a "&" in them underlines nothing.
QString menuItemTitle(const QAction* item);
void setMenuItemTitle(QAction* item, const QString& title);

void setKeyboardLetters(const QWidget* menu); // each item without one gets one

int menuItemTag(const QAction* item); // 0 is none
void setMenuItemTag(QAction* item, int tag);

// Without a target the command goes to whoever answers it when the item is chosen.
QAction* VQNSMenuItemCreate(const QString& title, QObject* target = nullptr, const QString& action = {},
                            const QKeySequence& key = {}, int tag = 0);

// With its submenu. A copy shows the shortcut but does not listen to it: two items with one shortcut would
// both stop working.
QAction* VQNSMenuItemCopy(const QAction* item);

// "Find (Ctrl+F)". The title stands in place of the item's own unless it is empty.
QString VQNSMenuItemTitleWithShortcut(const QAction* item, const QString& title = {});

void setMenuItemSubmenu(QAction* item, QMenu* submenu);

// A menu finds out which of its items are possible each time it opens, unless that is switched off.
QMenu* newMenu(const QString& title = {});
void setMenuValidatesItems(QMenu* menu, bool autoenables);

void popUpTextFieldMenu(const QPoint& place); // Cut, Copy, Paste, Select All

// An item for each title, tagged 0, 1, 2 and so on; an empty title makes a separator.
QMenu* VQNSMenuCreate(const QStringList& titles, QObject* target = nullptr, const QString& action = {});

// Not at the top, and not after another one.
bool VQNSMenuAddSeparator(QMenu* menu);
QMenu* VQNSMenuAddItem(QMenu* menu, QAction* item);
void VQNSMenuAddItems(QMenu* menu, const QList<QAction*>& items);
void VQNSMenuAddItems(QMenu* menu, QMenu* source); // the items move over

// Walks the items, each before those of its submenu, until `stop` is set.
void VQNSMenuTraverse(const QMenu* menu, const std::function<void(QAction* item, bool& stop)>& visit);
QAction* VQNSMenuFindMenuItem(const QMenu* menu, const std::function<bool(QAction* item)>& accept);
QAction* VQNSMenuFindItemWithAction(const QString& action, const QMenu* menu);
QAction* VQNSMenuFindItemWithTag(int tag, const QMenu* menu);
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
bool VQNSMenuHighlightMenuItem(QMenu* menu, QAction* item);

// One object at a time may follow the opening and closing of a menu; adding the same kind again replaces the
// call, another object is refused. What fills a menu when it opens belongs here.
using MenuCall = std::function<void(QMenu* menu)>;
void VQNSMenuObserverAddMenuWillOpen(QMenu* menu, QObject* target, MenuCall call);
void VQNSMenuObserverAddMenuDidClose(QMenu* menu, QObject* target, MenuCall call);
void VQNSMenuObserverRemoveMenu(QMenu* menu);

enum ControlSize { ControlRegular = 0, ControlSmall = 1, ControlMini = 2 };
enum MenuPopUpOptions : unsigned {
    VQNSMenuPopUpKeepFont = 0x1,   // otherwise a small control gets a small menu
    VQNSMenuPopUpAlignRight = 0x2, // with the right edge of the view, where there is room
    VQNSMenuPopUpAsync = 0x4,      // a moment later, when the click that asked for it is over
};

// Opens the menu below the view, or below a part of it, moved by x and y. Returns at once: a menu made for
// this alone takes WA_DeleteOnClose. False when there is nothing to open or the view is in no window.
bool VQNSMenuPopUp(QMenu* menu, QWidget* view, ControlSize size, unsigned options, int x = 0, int y = 0);
bool VQNSMenuPopUp(QMenu* menu, QWidget* view, const QRect& part, ControlSize size, unsigned options,
                   int x = 0, int y = 0);

} // namespace lorimel
