/*
 * Builds the popup menus of the table, writes the window caption, and runs operations that may
 * first ask whether to take all cells. Such an operation enters through
 * performWithSelectionPrompt, which goes on at once or waits for the answer in a box; both ways
 * lead to runPromptedOperation. That method collects the columns and rows, hands them to the
 * operation and gets the number of changes back through a callback. The box and the operation may
 * answer after the view has gone, so their callbacks hold it in a QPointer and test that first.
 */
#include <QMainWindow>
#include <QMenuBar>

#include "appkit/Menus.h"
#include "cells/VQTagLibTableCellView.h"
#include "core/AppInfo.h"
#include "core/Settings.h"
#include "msgbox/MessageBox.h"
#include "table/core/VQTagLibTableView_Private.h"

using namespace Qt::StringLiterals;

// ---- Context menus
// --------------------------------------------------------------------------------------------

QMenu* VQTagLibTableView::menuForColumnHeaderWithIndex(int column) {
    QMenu* menu = VQNSMenuNew();
    // Whether a column has anything to offer is known only after filling the menu. An unused menu
    // is deleted here, since nobody else gets to hold it, and callers must be ready for null.
    if (populateColumnMenu(menu, column, false)) return menu;
    delete menu;
    return nullptr;
}

// The shortcuts are given here as Qt's standard keys, because this menu isn't matched against the
// menu bar as the cell menu is.
QMenu* VQTagLibTableView::menuForFieldEditor() {
    QMenu* menu = VQNSMenuNew();
    VQNSMenuAddItem(menu, VQNSMenuItemCreate(u"Cut"_s, nullptr, u"cut"_s, QKeySequence::Cut));
    VQNSMenuAddItem(menu, VQNSMenuItemCreate(u"Copy"_s, nullptr, u"copy"_s, QKeySequence::Copy));
    VQNSMenuAddItem(menu, VQNSMenuItemCreate(u"Paste"_s, nullptr, u"paste"_s, QKeySequence::Paste));
    VQNSMenuAddSeparator(menu);
    VQNSMenuAddItem(menu,
                    VQNSMenuItemCreate(u"Select All"_s, nullptr, u"selectAll"_s, QKeySequence::SelectAll));
    return menu;
}

namespace {

struct CellMenuItem {
    const char* action; // null: a separator
    const char* title;  // unless the menu bar knows the command
};
// The order here is the order in the menu. The strings pass through QLatin1String, so they must
// stay within Latin-1.
constexpr CellMenuItem cellMenuItems[] = {
    {"showFileInFinder", "Show in Finder"},
    {nullptr, nullptr},
    {"undo", "Revert"},
    {nullptr, nullptr},
    {"moveRowUp", "Move Up"},
    {"moveRowDown", "Move Down"},
    {nullptr, nullptr},
    {"cut", "Cut"},
    {"copy", "Copy"},
    {"paste", "Paste"},
    {nullptr, nullptr},
    {"selectAll", "Select All"},
    {"selectAllCellsOfActiveColumn", "Select Column"},
    {"selectAllCellsOfSelectedRows", "Select Row"},
};

// Must equal the tag that the menu bar gives to the item whose submenu is repeated in the cell
// menu; otherwise that submenu is left out.
constexpr int tagOfGroupInCellMenu = 19;

// The separator comes with the items, so an empty group leaves no stray line behind.
void addGroup(QMenu* menu, const QList<QAction*>& items) {
    if (items.isEmpty()) return;
    VQNSMenuAddSeparator(menu);
    VQNSMenuAddItems(menu, items);
}

} // namespace

// An invalid column or row still gets the general menu; only the items of the cell itself are left
// out. The result is null if the view doesn't stand in a QMainWindow.
QMenu* VQTagLibTableView::cellContextMenuForColumn(int column, int row) {
    const auto* page = qobject_cast<QMainWindow*>(pageWindow());
    if (!page || !page->menuBar()) return nullptr;
    QMenu* menu = VQNSMenuNew();
    for (const CellMenuItem& item : cellMenuItems) {
        if (item.action)
            VQNSMenuAddItem(
                menu, VQNSMenuItemCreate(QLatin1String(item.title), nullptr, QLatin1String(item.action)));
        else
            VQNSMenuAddSeparator(menu);
    }

    // Titles and shortcuts are those of the menu bar, and one of its submenus stands here again.
    const auto menus = page->menuBar()->actions();
    // Each menu of the bar is matched against the whole cell menu, since a command may stand in
    // any of them. The loop doesn't stop at the first tagged item: every top menu with a filled
    // one adds its copy.
    for (const QAction* top : menus) {
        if (!top->menu()) continue;
        VQNSMenuSyncItemsByAction(menu, top->menu());
        const QAction* group = VQNSMenuFindItemWithTag(tagOfGroupInCellMenu, top->menu());
        if (!group || !group->menu() || group->menu()->isEmpty()) continue;
        VQNSMenuAddSeparator(menu);
        VQNSMenuAddItem(menu, VQNSMenuItemCopy(group));
    }

    // Only a selected, editable cell adds items of its own.
    if (d->tableView->isColumnIndexRegularValid(column) && d->tableView->isRowIndexValid(row)) {
        if (VQTagLibTableCellView* cellView = d->tableView->selectedEditableCellWithColumn(column, row)) {
            addGroup(menu, cellView->contextMenuSpecialItemsBottom(menu));
            addGroup(menu, cellView->contextMenuSpecialItemsTop(menu));
        }
    }
    return menu;
}

// ---- Caption
// --------------------------------------------------------------------------------------------------

void VQTagLibTableView::updateWindowCaption() {
    QWidget* page = pageWindow();
    if (!page) return;
    const QString name = QString::fromStdString(VQBaseAppInfoGetAppName());
    const auto summary = d->recordController->folderSummary();
    QString title = name;
    // With 3 unarranged files and the summary "Jazz" the title becomes "Jazz (3 files)"; without a
    // summary the program's name takes its place, and with no files the name stands alone.
    if (d->recordController->unarrangedCount() > 0) {
        const int count = d->recordController->unarrangedCount();
        title = (summary.summary.isEmpty() ? name : summary.summary) + " ("_L1 + QString::number(count) +
                (count > 1 ? " files)"_L1 : " file)"_L1);
    }
    // Qt shows its mark for unsaved changes where "[*]" stands, so the title must contain it
    // before setWindowModified is called.
    page->setWindowTitle(title + "[*]"_L1);
    page->setWindowModified(d->recordController->isModifiedUnarranged());
}

// ---- The question whether to take all cells
// -------------------------------------------------------------------

void VQTagLibTableView::performWithSelectionPrompt(const QString& title, unsigned flags,
                                                   PromptedOperation operation) {
    // In a table of 10 rows a selection from row 4 to row 4 may be extended, one from 4 to 6 may
    // not. A table with a single row has nothing to add, so it raises no question.
    const bool hasOneRow = d->tableView->selectedStartRow() >= d->tableView->selectedEndRow() &&
                           d->tableView->numberOfRows() > 1;
    const bool mayExtend = flags & RowMode ? hasOneRow : d->tableView->isSingleSelection();
    // The last argument is true only with NoPrompt: such a call extends without asking, while the
    // other two cases take the selection as it is.
    if (flags & NoPrompt || !mayExtend || !VQTableSettingShowConfirmationAboutExtendingSelection()) {
        runPromptedOperation(title, flags, operation, flags & NoPrompt);
        return;
    }
    const QString cells = flags & RowMode ? u"rows"_s : u"cells"_s;
    const QString message =
        u"This action could be applied to several selected %1. %2 can be selected by mouse or by pressing "
        u"Shift and "
        u"Arrows.\n\nWould you like to select all (%3) %1 and apply this action?"_s.arg(
            cells, flags & RowMode ? u"Rows"_s : u"Cells"_s,
            QKeySequence(QKeySequence::SelectAll).toString(QKeySequence::NativeText));
    // The lambda copies title, flags and operation, because the box may answer after this method
    // has returned.
    VQMessageBoxYesNoCancel(pageWindow(), title, message, VQMessageBoxFlagSuppressionButton,
                            [=, self = QPointer(this)](int answer, bool suppressed) {
                                // Stored before the test for Cancel, so the check box counts
                                // whatever the answer is.
                                if (suppressed) VQTableSettingShowConfirmationAboutExtendingSelection(false);
                                if (!self || answer == VQMessageBoxAnswerCancel) return;
                                const bool extend = answer == VQMessageBoxAnswerYes;
                                // Yes also selects all cells on the screen, so that the user sees
                                // what the operation works on. No runs it on the present
                                // selection.
                                if (extend) self->d->tableView->selectAllCells();
                                self->runPromptedOperation(title, flags, operation, extend);
                            });
}

void VQTagLibTableView::runPromptedOperation(const QString& title, unsigned flags,
                                             const PromptedOperation& operation, bool extend) {
    QStringList identifiers;
    int startRow = 0, endRow = 0;
    // With NoColumns the operation gets an empty list and rows 0 to 0, and has to find its cells
    // itself.
    if (!(flags & NoColumns)) {
        identifiers = selectionIdentifiersAmong(flags & AllEditableColumns
                                                    ? identifiersOfVisibleEditableColumns()
                                                    : identifiersOfVisibleEditableSearchableColumns(),
                                                startRow, endRow, extend);
        // Without a usable column the operation isn't called and the user reads that no tags
        // changed. EmptyIsNoError lets it run with the empty list.
        if (identifiers.isEmpty() && !(flags & EmptyIsNoError)) {
            showMessageAboutChangedTags(title, 0, true);
            return;
        }
    }
    operation(identifiers, startRow, endRow, [=, self = QPointer(this)](int changed) {
        // NoReport drops the refresh and the notification along with the message, so such an
        // operation must see to them itself.
        if (!self || flags & NoReport) return;
        if (changed > 0) {
            self->d->tableView->refreshAllCellViews();
            self->notifyContentChanged();
        }
        self->showMessageAboutChangedTags(title, changed, true);
    });
}
