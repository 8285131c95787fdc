#pragma once

#include <QAction>
#include <QKeySequence>
#include <QMenu>
#include <functional>

namespace lorimel {

// Menus whose items are found by what they do. An item is a QAction that carries the name of a command (see
// Responder) and a tag. A menu owns the items and submenus that are added to it here. Every function takes a
// null menu or item for an empty one.

// Titles are plain text: a "&" in them underlines nothing.
QString menuItemTitle(const QAction* item);
void setMenuItemTitle(QAction* item, const QString& title);

void setKeyboardLetters(const QWidget* menu); // each item without one gets one

int menuItemTag(const QAction* item); // 0 is none
void setMenuItemTag(QAction* item, int tag);

// Without a target the command goes to whoever answers it when the item is chosen.
QAction* VQNSMenuItemCreate(const QString& title, QObject* target = nullptr, const QString& action = {},
                            const QKeySequence& key = {}, int tag = 0);

// "Find (Ctrl+F)". The title stands in place of the item's own unless it is empty.
QString VQNSMenuItemTitleWithShortcut(const QAction* item, const QString& title = {});

void setMenuItemSubmenu(QAction* item, QMenu* submenu);

// A menu finds out which of its items are possible each time it opens, unless that is switched off.
QMenu* newMenu(const QString& title = {});
void setMenuValidatesItems(QMenu* menu, bool autoenables);
bool menuValidatesItems(const QMenu* menu);

// What fills the menu each time it opens, before its items find out whether they are possible.
using MenuCall = std::function<void(QMenu* menu)>;
void setMenuFiller(QMenu* menu, QObject* receiver, MenuCall fill);

void popUpTextFieldMenu(const QPoint& place); // Cut, Copy, Paste, Select All

// In all windows, as on keyboards that have a key of its own for them.
void letShiftF10OpenContextMenus();

// Not at the top, and not after another one.
bool VQNSMenuAddSeparator(QMenu* menu);
QMenu* VQNSMenuAddItem(QMenu* menu, QAction* item);
void VQNSMenuAddItems(QMenu* menu, const QList<QAction*>& items);

// The first item that is accepted, each asked before those of its submenu.
QAction* VQNSMenuFindMenuItem(const QMenu* menu, const std::function<bool(QAction* item)>& accept);
QAction* VQNSMenuFindItemWithTag(int tag, const QMenu* menu);

bool VQNSMenuHighlightMenuItem(QMenu* menu, QAction* item);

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
