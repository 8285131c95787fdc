/*
 * Gives a text cell its button: where it lies, how it is drawn and hit, the menu it opens, the box
 * that edits the menu's list, and the items it adds to the table's context menu. A press on the
 * button ends in accessoryButtonAction(), which opens the column's popover if it has one and the
 * menu otherwise. A title chosen from the menu goes to commitText(), while an item for a part of
 * the path hands the key of that part to the column's customCommitBlock. The settings of all this
 * are read from tableColumnText().
 */
#include <QMainWindow>
#include <QMenu>
#include <QMouseEvent>

#include "appkit/Menus.h"
#include "appkit/Views.h"
#include "cells/AccessoryMenuTitles.h"
#include "cells/VQTagLibTableCellViewPopoverController.h"
#include "cells/VQTagLibTableCellViewText.h"
#include "cells/VQTagLibTableCellViewTextAccessoryButtonMenuEditListView.h"
#include "core/UsageEvents.h"
#include "loadtags/PathTags.h"
#include "msgbox/MessageBox.h"
#include "table/VQTagLibTableContentView.h"

using namespace Qt::StringLiterals;

namespace {

constexpr int buttonSize = 14, buttonMargin = 6;
// Bounds the part numbers that are looked up for each group, so keys run from file0 to file24 and
// from folder0 to folder24.
constexpr int mostParts = 25;

} // namespace

// ---- The button

bool VQTagLibTableCellViewText::hasAccessoryButton() const {
    return tableColumnText()->accessoryButtonEnabled;
}

bool VQTagLibTableCellViewText::accessoryButtonVisible() const {
    // An open in-place editor hides the button, and with it the hit test, the tool tip and the
    // popover's anchor at the button, since these ask here first.
    return hasAccessoryButton() && lastSelected() && !readOnly() && !m_editor;
}

QRect VQTagLibTableCellViewText::accessoryButtonRect() const {
    const QRect cell = rect();
    // QRect::right() is the last pixel inside, hence the + 1. A cell with x 100, width 80 and
    // height 20 has right() 179, so the button starts at 160, ends at 173 and leaves 6 pixels
    // free; its top is 3 below the cell's.
    return {cell.right() - buttonMargin - buttonSize + 1, cell.top() + (cell.height() - buttonSize) / 2,
            buttonSize, buttonSize};
}

void VQTagLibTableCellViewText::drawAccessoryButton(QPainter& painter) const {
    const QRectF button = accessoryButtonRect();
    painter.save();
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    painter.setBrush(QColor(50, 100, 210));
    painter.drawRoundedRect(button, 3, 3);
    painter.setPen(QPen(Qt::white, 1.6, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
    // The arrow points down from the middle. For a button at (160, 3) the centre is (167, 10), the
    // tip (167, 12), and the arms start at (163.5, 8.5) and (170.5, 8.5).
    const QPointF tip = button.center() + QPointF(0, 2);
    painter.drawPolyline(QPolygonF({tip + QPointF(-3.5, -3.5), tip, tip + QPointF(3.5, -3.5)}));
    painter.restore();
}

// The place of the button belongs to it up to the edges of the cell.
bool VQTagLibTableCellViewText::isOnAccessoryButton(const QPoint& position) const {
    return accessoryButtonVisible() && rect().contains(position) && position.x() >= accessoryButtonRect().x();
}

bool VQTagLibTableCellViewText::mousePress(const QPoint& position, Qt::KeyboardModifiers) {
    if (!isOnAccessoryButton(position)) return false;
    // The press that closes a popover may land on the button as well. It is swallowed here, as
    // otherwise it would open the popover again at once.
    if (!popoverHasJustClosed()) accessoryButtonAction();
    return true;
}

QString VQTagLibTableCellViewText::toolTip(const QPoint& position) const {
    return isOnAccessoryButton(position) ? tableColumnText()->accessoryButtonTooltip : QString();
}

bool VQTagLibTableCellViewText::isAccessoryButtonActionToInvoke(const QInputEvent* event) const {
    if (!hasAccessoryButton()) return false;
    // Such a column has no use for in-place editing, so any start counts, even one without an
    // event.
    if (tableColumnText()->accessoryButtonOnly) return true;
    if (!event) return false;
    // Only these four modifiers count. The Enter key of the keypad carries Qt::KeypadModifier,
    // which must not pass for a modifier that the user holds.
    const bool hasModifier =
        event->modifiers() & (Qt::ShiftModifier | Qt::ControlModifier | Qt::AltModifier | Qt::MetaModifier);
    if (const auto* mouse = dynamic_cast<const QMouseEvent*>(event))
        return hasModifier || isOnAccessoryButton(mouse->position().toPoint());
    const auto* key = dynamic_cast<const QKeyEvent*>(event);
    // Return alone edits in place, while Shift+Return, for example, asks for the button.
    return key && hasModifier && (key->key() == Qt::Key_Return || key->key() == Qt::Key_Enter);
}

void VQTagLibTableCellViewText::accessoryButtonAction() {
    // Checked again although a read only cell shows no button, because the action can also be
    // called without a press on it.
    if (readOnly()) {
        showCannotEditMessage(u"edit"_s);
        return;
    }
    if (const auto& makePopover = tableColumnText()->accessoryButtonPopover)
        popoverShow(makePopover(*this));
    else
        accessoryButtonMenuShow();
}

QRect VQTagLibTableCellViewText::popoverAnchor() const {
    // Without a visible button the popover points at the whole cell.
    return accessoryButtonVisible() ? accessoryButtonRect() : rect();
}

// ---- Its menu

QAction* VQTagLibTableCellViewText::makeItem(const QString& title, QObject* parent,
                                             const std::function<void()>& action) {
    QAction* item = VQNSMenuItemCreate(title);
    item->setParent(parent);
    // With the item as context the connection ends when the item is destroyed, and the item goes
    // with its parent.
    connect(item, &QAction::triggered, item, forThisRecord(action));
    return item;
}

QStringList VQTagLibTableCellViewText::accessoryButtonMenuTitles() const {
    const VQTagLibTableColumnText* column = tableColumnText();
    const QStringList titles = VQAccessoryMenuTitles(column->accessoryButtonMenuIdentifier);
    // An empty list counts as none, so the column's defaults take its place.
    return titles.isEmpty() ? column->accessoryButtonMenuDefaultTitles : titles;
}

QStringList VQTagLibTableCellViewText::accessoryButtonTitlesForAutoCompletion(const QString& typed,
                                                                              const QStringList& more) const {
    // The defaults are passed on even if the user has a list of his own, so a title that he
    // removed is still a candidate. Without such a list they are in here twice.
    return VQAccessoryMenuCandidates(
        typed, accessoryButtonMenuTitles() + tableColumnText()->accessoryButtonMenuDefaultTitles + more);
}

void VQTagLibTableCellViewText::accessoryButtonMenuShow() {
    // The menu deletes itself on closing, which sets the QPointer to null, so each opening builds
    // a new menu with the titles of that moment.
    if (m_menu) return;
    const QStringList titles = accessoryButtonMenuTitles();
    // Without titles nothing opens, not even for the item that edits the list.
    if (titles.isEmpty()) return;
    m_menu = VQNSMenuNew();
    m_menu->setAttribute(Qt::WA_DeleteOnClose);
    m_menu->setStyleSheet(u"QMenu { menu-scrollable: 1 }"_s); // a long list stays one column
    for (const QString& title : titles)
        VQNSMenuAddItem(m_menu, makeItem(title, m_menu, [this, title] { commitText(title); }));
    const QList<QAction*> more = contextMenuSpecialItemsBottom(m_menu);
    if (!more.isEmpty()) VQNSMenuAddSeparator(m_menu);
    VQNSMenuAddItems(m_menu, more);

    // The value that the cell has now lies over the button. A long menu scrolls to it once it is open.
    int y = 0;
    if (QAction* current = VQNSMenuFindItemWithTitle(m_text, m_menu)) {
        current->setCheckable(true);
        current->setChecked(true);
        // Moves the menu up by the bottom edge of the current item: if that edge is at 66, y is
        // -66. If no title equals the shown text, y stays 0.
        y = -m_menu->actionGeometry(current).bottom();
        const auto highlight = [menu = m_menu.get(), current] { VQNSMenuHighlightMenuItem(menu, current); };
        // aboutToShow comes before the menu is on the screen. The queued call runs from the event
        // loop afterwards, and not at all if the menu is gone by then.
        connect(m_menu, &QMenu::aboutToShow, m_menu, highlight, Qt::QueuedConnection);
    }
    VQUsageEventRecordWithSuffix("ae_lr_cell_menu", identifier().toStdString());
    VQNSMenuPopUp(m_menu, tableView()->viewport(), accessoryButtonRect(), VQControlRegular,
                  VQNSMenuPopUpAlignRight | VQNSMenuPopUpAsync, 0, y);
}

void VQTagLibTableCellViewText::accessoryButtonMenuEditList() {
    const VQTagLibTableColumnText* column = tableColumnText();
    VQUsageEventRecordWithSuffix("ae_lr_cell_edit_list", identifier().toStdString());
    using View = VQTagLibTableCellViewTextAccessoryButtonMenuEditListView;
    const QPointer<View> view = new View(accessoryButtonMenuTitles());

    VQMessageBoxOptions options;
    // The dots belong to a menu item, not to a heading: "Edit List..." becomes "Edit List".
    options.title = QString(column->accessoryButtonMenuItemEditListTitle).remove("..."_L1);
    options.message = u"Edit the list and press Save button when finished."_s;
    options.defaultButton = u"Save"_s;
    options.defaultButtonHint = u"Press this button to finish editing and save the list."_s;
    options.otherButton = u"Cancel"_s;
    options.otherButtonHint = u"Press this button to cancel editing and close the window."_s;
    options.alternateButton = u"Reset List"_s;
    options.alternateButtonHint = u"Press this button to set default content of the list."_s;
    // Resetting only fills the view with the defaults. They are stored when the user goes on to
    // press Save.
    options.altButtonAction = [view, titles = column->accessoryButtonMenuDefaultTitles](QPushButton*) {
        view->setTitles(titles);
        return false;
    };
    options.flags = VQMessageBoxFlagNoKeyboardNavigation;
    options.accessoryView = view;
    options.initBlock = [view](VQAlert&, VQKeyboardNavigator*) { view->setFocus(); };
    VQMessageBoxRun(VQNSViewFindSuperviewOfClass<QMainWindow>(tableView()), options,
                    [view, menu = column->accessoryButtonMenuIdentifier](int answer, bool) {
                        if (answer == VQAlertResultDefault && view)
                            VQAccessoryMenuSetTitles(menu, view->titles());
                    });
}

// ---- The table's context menu

QList<QAction*> VQTagLibTableCellViewText::contextMenuSpecialItemsTop(QObject* parent) {
    const VQTagLibTableColumnText* column = tableColumnText();
    QList<QAction*> items;
    if (hasAccessoryButton() && !column->accessoryButtonContextMenuItemTitle.isEmpty()) {
        items.append(makeItem(column->accessoryButtonContextMenuItemTitle, parent,
                              [this] { accessoryButtonAction(); }));
        // The item stays in the menu of a read only cell, but disabled.
        items.last()->setEnabled(!readOnly());
    }
    if (column->contextMenuHasLoadTagsFromPathsItems)
        if (QAction* item = loadTagsFromPathMenuItem(parent)) items.append(item);
    return items;
}

QList<QAction*> VQTagLibTableCellViewText::contextMenuSpecialItemsBottom(QObject* parent) {
    const QString title = tableColumnText()->accessoryButtonMenuItemEditListTitle;
    if (title.isEmpty()) return {};
    return {makeItem(title, parent, [this] { accessoryButtonMenuEditList(); })};
}

// The names on the song's path, in parts. What is chosen is the part, not its text: every selected song takes
// it from its own path.
QAction* VQTagLibTableCellViewText::loadTagsFromPathMenuItem(QObject* parent) {
    if (!objectValue()) return nullptr;
    const VQTagDictionary parts = VQTagLibImportTagsFromPath(objectValue()->path());
    QMenu* menu = VQNSMenuNew();
    const auto addParts = [&](const std::string& name, const QString& label) {
        VQNSMenuAddSeparator(menu);
        // Duplicates are dropped within one group only, so a file and a folder may offer the same
        // text.
        QStringList texts;
        for (int number = 0; number < mostParts; ++number) {
            const std::string key = name + std::to_string(number);
            const auto part = parts.find(key);
            const QString text = part == parts.end() ? QString() : QString::fromStdString(part->second);
            // A gap in the numbers does not end the search. If file1 and file3 both hold "Live",
            // only file1 is offered, and that key is what gets loaded.
            if (text.isEmpty() || texts.contains(text)) continue;
            texts.append(text);
            VQNSMenuAddItem(menu, makeItem(label + text, menu,
                                           [this, key] { loadTagsFromPath(QString::fromStdString(key)); }));
        }
    };
    addParts("file", u"File: "_s);
    addParts("folder", u"Folder: "_s);
    QAction* item = VQNSMenuItemCreate("Load "_L1 + tableColumn()->title + " From Path"_L1);
    item->setParent(parent);
    VQNSMenuItemSetSubmenu(item, menu);
    return item;
}

// The part is a key such as "folder1". Without a customCommitBlock the call changes nothing.
void VQTagLibTableCellViewText::loadTagsFromPath(const QString& part) {
    VQUsageEventRecordWithSuffix("ae_lr_cell_menu_load_tags_paths", identifier().toStdString());
    if (readOnly()) {
        showCannotEditMessage(u"edit"_s);
        return;
    }
    if (const auto& commit = tableColumnText()->customCommitBlock)
        commit(*this, u"loadTagsFromPaths"_s, part);
}

// ---- Tag formats

QStringList VQTagLibTableCellViewTextTagFormat::accessoryButtonMenuTitles() const {
    // The formats come from the record and not from a list that the user edits; the column's
    // defaults serve if the record names none.
    const QStringList formats = objectValue()->valueForKey(u"tagFormatList"_s).toStringList();
    return formats.isEmpty() ? tableColumnText()->accessoryButtonMenuDefaultTitles : formats;
}
