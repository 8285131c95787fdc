/*
 * Fills the menu from which table columns are shown, hidden and sized. populateColumnMenu settles
 * which column the menu is about, then adds the sizing commands, the category submenus, the main
 * columns and the hiding commands. Submenus and main part both get their entries from
 * populateColumnMenuItems, which makes a checkable item for each matching column description. The
 * items carry plain numbers, a tag and a data value, which the slots read back when triggered.
 * What is enabled is decided while the menu is built, so it must be filled anew after columns or
 * records change.
 */
#include <algorithm>

#include "appkit/Menus.h"
#include "table/VQTagLibTableView_Private.h"
#include "windows/SheetRegistry.h"

using namespace Qt::StringLiterals;

namespace {

// The submenus appear in the order written here; nothing sorts them at run time. Main, network and
// music are absent because populateColumnMenu places them separately.
constexpr unsigned categoriesByTitle[] = {
    AudioPropertiesCategory, FilePropertiesCategory, ArtworkCategory,
    ClassicalCategory,       CommerceCategory,       MoodCategory,
    PeopleCategory,          PodcastCategory,        SortingCategory,
};

// The sort is stable, so titles that differ only in case keep the order they have in d->columns.
void sortByTitle(QList<QAction*>& items) {
    std::stable_sort(items.begin(), items.end(), [](const QAction* a, const QAction* b) {
        return VQNSMenuItemTitle(a).compare(VQNSMenuItemTitle(b), Qt::CaseInsensitive) < 0;
    });
}

} // namespace

// The menu of a column header, or (`useSelectedColumn`) the one in the menu bar, which alone carries
// shortcuts.
QMenu* VQTagLibTableView::populateColumnMenu(QMenu* menu, int column, bool useSelectedColumn) {
    menu->clear();
    VQNSMenuSetAutoenablesItems(menu, false);
    const bool wasValid = d->tableView->isColumnIndexValid(column);
    // Without a usable column the menu is given up, already cleared, and the result is nullptr. A
    // column found by this fallback still serves for sizing and placing, but wasValid stays false
    // and disables the two commands that would hide by it.
    if (!wasValid) {
        if (useSelectedColumn) column = d->tableView->lastSelectedColumnIndex();
        column = d->tableView->adjustColumnIndexRegular(column);
        if (!d->tableView->isColumnIndexRegularValid(column)) return nullptr;
    }
    const VQTagLibTableColumn* tableColumn = d->tableView->tableColumnAtIndexSafe(column);
    const bool isDescribed = column > 0 && findColumnDescriptionWithIdentifier(tableColumn->identifier());
    // Has to come before the items are made: it sorts d->columns, and populateColumnMenuItems
    // stores positions in that list as tags.
    saveAndSyncColumnsConfiguration();

    const bool hasRecords = d->recordController->unarrangedCount() > 0;
    const int tag = useSelectedColumn ? 0 : column;
    const auto add = [&](const QString& title, const char* action, bool isEnabled,
                         const char* shortcut = "") {
        const QKeySequence key = useSelectedColumn ? QKeySequence(QLatin1String(shortcut)) : QKeySequence();
        QAction* item = VQNSMenuItemCreate(title, this, QLatin1String(action), key, tag);
        item->setEnabled(isEnabled);
        VQNSMenuAddItem(menu, item);
    };
    const auto addCategory = [&](unsigned category) {
        if (QAction* item = createCategoryMenuItem(column, category)) VQNSMenuAddItem(menu, item);
    };

    // The row number column at index 0 is not described, so it gets neither this item nor the hide
    // commands. Equal minimum and maximum widths leave nothing to size.
    if (isDescribed)
        add(u"Auto Size Column"_s, "autoSizeColumn",
            hasRecords && tableColumn->minWidth != tableColumn->maxWidth, "Ctrl+Right");
    add(u"Auto Size All Columns"_s, "autoSizeAllColumns", hasRecords, "Ctrl+Meta+Right");
    VQNSMenuAddSeparator(menu);
    for (const unsigned category : categoriesByTitle) addCategory(category);
    VQNSMenuAddSeparator(menu);
    addCategory(NetworkCategory);
    addCategory(MusicCategory);
    VQNSMenuAddSeparator(menu);
    populateColumnMenuItems(menu, column, MainCategory);
    if (isDescribed) {
        bool canHide, canHideOthers;
        testHidingColumn(column, canHide, canHideOthers);
        VQNSMenuAddSeparator(menu);
        add(u"Hide Column"_s, "hideColumn", hasRecords && wasValid && canHide, "Ctrl+Meta+Down");
        add(u"Hide Other Columns"_s, "hideOtherColumns", hasRecords && wasValid && canHideOthers);
    }
    VQNSMenuAddSeparator(menu);
    add(u"Hide Empty Columns"_s, "hideEmptyColumns", canHideEmptyColumns());
    add(u"Show Non-Empty Columns"_s, "showNonEmptyColumns", canShowNonEmptyColumns());
    VQNSMenuAddSeparator(menu);
    add(u"Show Default Columns"_s, "showDefaultColumns", hasRecords);

    // While a sheet is open the menu can be looked at but not used. Disabling the top-level items
    // is enough, as a disabled category item does not open its submenu.
    if (SheetRegistry::sheetOf(pageWindow())) {
        const auto items = menu->actions();
        for (QAction* item : items) item->setEnabled(false);
    }
    return menu;
}

// A column in which something can be found must remain, whether the range goes or everything else does.
void VQTagLibTableView::testHidingColumn(int column, bool& canHide, bool& canHideOthers) const {
    // The selected range counts only if the column lies in it. With columns 2 to 4 selected,
    // column 3 tests the whole range, while column 6 tests just itself.
    int from = d->tableView->selectedStartColumn(), to = d->tableView->selectedEndColumn();
    if (column < from || column > to) from = to = column;
    bool hasOutside = false, hasSearchableOutside = false, hasSearchableInside = false;
    // Starts at 1 because the row number column is not up for hiding.
    for (int index = 1; index < d->tableView->numberOfColumns(); ++index) {
        const auto* description =
            findColumnDescriptionWithIdentifier(d->tableView->tableColumns()[index]->identifier());
        const bool isSearchable = description && description->searchable();
        const bool isInside = index >= from && index <= to;
        hasOutside |= !isInside;
        (isInside ? hasSearchableInside : hasSearchableOutside) |= isSearchable;
    }
    // Hiding the range needs a searchable column outside it. Hiding the rest needs a searchable
    // one inside, and something outside to hide.
    canHide = hasSearchableOutside;
    canHideOthers = hasOutside && hasSearchableInside;
}

// Fills the submenu first and then judges it by its items: none gives nullptr, and two or more add
// Show All and Hide All around them.
QAction* VQTagLibTableView::createCategoryMenuItem(int column, unsigned category) {
    QMenu* submenu = VQNSMenuNew(VQTagLibTableColumnCategoryName(category));
    VQNSMenuSetAutoenablesItems(submenu, false);
    populateColumnMenuItems(submenu, column, category);
    int total = 0, shown = 0, disabled = 0;
    // This list is taken before Show All is inserted, so items.first() remains the first column
    // item. Both insertions below go before it, giving Show All, separator, columns.
    const auto items = submenu->actions();
    for (const QAction* item : items) {
        if (item->isSeparator()) continue;
        ++total;
        shown += item->isChecked();
        disabled += !item->isEnabled();
    }
    if (total == 0) {
        delete submenu;
        return nullptr;
    }
    if (total > 1) {
        const auto make = [&](const QString& title, const QString& action) {
            QAction* item = VQNSMenuItemCreate(title, this, action);
            // showAllCategoryColumns and hideAllCategoryColumns read the category from the data.
            // The submenu becomes the parent because inserting an action in a QMenu does not
            // transfer ownership.
            item->setData(category);
            item->setParent(submenu);
            return item;
        };
        submenu->insertAction(items.first(), make(u"Show All"_s, u"showAllCategoryColumns"_s));
        submenu->insertSeparator(items.first());
        VQNSMenuAddSeparator(submenu);
        QAction* hideAll = make(u"Hide All"_s, u"hideAllCategoryColumns"_s);
        // The 1 taken off is the row number column. With 4 columns in the table and 3 shown here,
        // all searchable and the only searchable ones, Hide All is disabled.
        const bool isAllThatIsShown =
            shown == numberOfVisibleSearchableColumns() && shown >= d->tableView->numberOfColumns() - 1;
        // The last condition covers a category whose single shown column is the last searchable
        // one, which populateColumnMenuItems has disabled.
        hideAll->setEnabled(shown > 0 && !isAllThatIsShown && !(shown == 1 && disabled == 1));
        submenu->addAction(hideAll);
    }
    QAction* item = VQNSMenuItemCreate(VQTagLibTableColumnCategoryName(category));
    VQNSMenuItemSetSubmenu(item, submenu);
    item->setCheckable(true);
    // A check mark means the whole category is shown; 3 of 5 leaves it unchecked.
    item->setChecked(shown == total);
    return item;
}

// The tag of each item is the position of its description in d->columns, and its data is the
// column after which a newly shown one is placed. Categories are bits, so a column with two of
// them is listed under both.
void VQTagLibTableView::populateColumnMenuItems(QMenu* menu, int column, unsigned category) {
    const bool hasRecords = d->recordController->unarrangedCount() > 0;
    const bool isLastSearchable = numberOfVisibleSearchableColumns() <= 1;
    QList<QAction*> first, others;
    for (size_t i = 0; i < d->columns.size(); ++i) {
        const VQTagLibTableColumnDescription& description = *d->columns[i];
        if (!(description.category() & category)) continue;
        const bool isVisible = hasVisibleColumnWithIdentifier(description.column()->identifier());
        QAction* item = VQNSMenuItemCreate(description.column()->title, this, u"toggleColumn"_s, {}, int(i));
        item->setData(column);
        item->setCheckable(true);
        item->setChecked(isVisible);
        // toggleColumnAfter removes a visible column without counting the searchable ones, so it
        // relies on this item being disabled for the last of them.
        item->setEnabled(hasRecords && !(isVisible && description.searchable() && isLastSearchable));
        // The main list is not split and ignores the ListedFirst bit.
        const bool standsFirst = category != MainCategory && description.category() & ListedFirst;
        (standsFirst ? first : others).append(item);
    }
    sortByTitle(first);
    sortByTitle(others);
    VQNSMenuAddItems(menu, first);
    if (!first.isEmpty() && !others.isEmpty()) VQNSMenuAddSeparator(menu);
    VQNSMenuAddItems(menu, others);
}
