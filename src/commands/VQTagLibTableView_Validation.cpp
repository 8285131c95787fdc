/*
 * Decides which commands of the table view are enabled and passes the table-driven ones on.
 * validateItem() holds the conditions common to all actions: no open sheet, records to work on,
 * and an editable selection where one is needed. The methods ending in Accessible add the
 * condition of a single command, mostly that something is selected. Commands from the command
 * table are looked up by name instead.
 */
#include <algorithm>
#include <iterator>

#include "appkit/Menus.h"
#include "commands/CommandTable.h"
#include "table/VQTagLibTableView_Private.h"
#include "windows/Responder.h"
#include "windows/SheetRegistry.h"

namespace {

// What can be done with no record at all, with none that the filter shows, and only with a cell to edit.
constexpr const char* withoutRecords[] = {"load", "openPreferences"};
constexpr const char* withoutArrangedRecords[] = {
    "load",
    "save",
    "saveForce",
    "cut",
    "copy",
    "paste",
    "undo",
    "deleteSelectedContent",
    "performTextFinderActionShowFindInterface",
    "performTextFinderActionShowReplaceInterface",
    "openPreferences",
};
constexpr const char* withEditableSelection[] = {
    "editCurrentCell",   "fixEncoding",       "removeExtraSpaces",   "removeExtraCharacters", "changeCase",
    "loadTagsFromPaths", "loadTagsFromTunes", "loadTagsFromNetwork", "loadTagsAdvanced",
};

template <size_t Count>
bool contains(const char* const (&actions)[Count], const QString& action) {
    return std::any_of(std::begin(actions), std::end(actions),
                       [&](const char* known) { return action == QLatin1String(known); });
}

} // namespace

// What holds for all commands; each has its own condition besides.
bool VQTagLibTableView::validateItem(QAction* item) const {
    // The tests build on each other. An open sheet blocks every action, even "load". With no
    // records at all a name has to pass both lists if the arranged count is 0 too, so
    // "openPreferences" stands in both. "save" stands only in the second: it is refused without
    // records, but allowed when the filter merely hides them all.
    const QString action = Responder::action(item);
    if (SheetRegistry::sheetOf(pageWindow())) return false;
    if (d->recordController->unarrangedCount() == 0 && !contains(withoutRecords, action)) return false;
    if (d->recordController->arrangedCount() == 0 && !contains(withoutArrangedRecords, action)) return false;
    return !contains(withEditableSelection, action) || hasEditableSelection();
}

// ---- Commands that are rows of the table of commands

bool VQTagLibTableView::answersCommand(const QString& name) const {
    return lorimel::findCommand(name);
}

// The result of the lookup is dereferenced without a test, here and in runCommand(), so the name
// must be one for which answersCommand() returns true.
bool VQTagLibTableView::isCommandPossible(const QString& name) const {
    return lorimel::isPossible(*d->table, *lorimel::findCommand(name));
}

void VQTagLibTableView::runCommand(const QString& name, QObject* sender) {
    // A sender that is not a QAction becomes null in the cast, and the tag is then asked of null.
    lorimel::run(*d->table, *lorimel::findCommand(name), VQNSMenuItemTag(qobject_cast<QAction*>(sender)));
}

namespace {

bool hasSelection(const VQTagLibTableView& table) {
    return table.tableView()->hasSelection();
}

} // namespace

bool VQTagLibTableView::stripTagsOfSelectedRowsAccessible() const {
    return hasSelection(*this);
}
bool VQTagLibTableView::showFileInFinderAccessible() const {
    // Depends on a file path being there, not just on a selection.
    return !lastSelectedObjectFilePath().empty();
}
bool VQTagLibTableView::cutAccessible() const {
    return hasSelection(*this);
}
bool VQTagLibTableView::copyAccessible() const {
    return hasSelection(*this);
}
bool VQTagLibTableView::copyFileAccessible() const {
    return hasSelection(*this);
}
bool VQTagLibTableView::deleteSelectedContentAccessible() const {
    return hasSelection(*this);
}
bool VQTagLibTableView::editCurrentCellAccessible() const {
    return isCurrentCellEditable();
}
bool VQTagLibTableView::removeSelectedRowsAccessible() const {
    return hasSelection(*this);
}
bool VQTagLibTableView::removeSelectedRowsAndMoveToTrashAccessible() const {
    return hasSelection(*this);
}

bool VQTagLibTableView::moveRowUpAccessible() const {
    return hasSelection(*this) && d->tableView->selectedStartRow() > 0;
}

bool VQTagLibTableView::moveRowDownAccessible() const {
    // The end row is itself part of the selection: with 10 rows, end row 8 gives 9 < 10 and may
    // move down, while end row 9 is the last and may not.
    return hasSelection(*this) && d->tableView->selectedEndRow() + 1 < d->tableView->numberOfRows();
}
