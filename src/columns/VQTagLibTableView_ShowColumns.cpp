/*
 * Carries out the commands that show, hide and toggle columns. The slots turn their sender into
 * plain values, a category, a column range or an identifier, and pass these to methods that do the
 * work. Changes to the table view mostly run inside performOperationAndRestoreSelection, followed
 * by a report and a save of the configuration, which also sorts d->columns. Commands that need
 * audio properties first ask for them to be loaded and are repeated by a block when that is done.
 * Most hiding goes through removeTableColumnRegularSafe, which refuses to take the last useful
 * column.
 */
#include <QAction>
#include <QApplication>
#include <algorithm>

#include "appkit/Menus.h"
#include "commands/Reports.h"
#include "core/Settings.h"
#include "core/UsageEvents.h"
#include "table/VQTagLibTableView_Private.h"

using namespace Qt::StringLiterals;
using Description = VQTagLibTableColumnDescription;

namespace {

// What the items of the column menus carry: a category, or the column on which the menu was opened.
int numberOfSender(QObject* sender) {
    // A sender that is no action, or an action without data, gives 0, which stands for no
    // category.
    const auto* item = qobject_cast<QAction*>(sender);
    return item ? item->data().toInt() : 0;
}

constexpr unsigned columnsGoOrCome = VQTagLibTableContentView::ColumnsChange |
                                     VQTagLibTableContentView::DoNotScrollRow |
                                     VQTagLibTableContentView::DoNotScrollColumn;

} // namespace

// ---- Inserting and removing

void VQTagLibTableView::insertColumn(Description& description, int toIndex) {
    VQTagLibTableColumn* column = description.column();
    d->tableView->addTableColumn(column);
    const int from = d->tableView->columnWithIdentifier(column->identifier());
    // A toIndex of 0 means no wish, as that place belongs to the row numbers; the column then goes
    // to the index of its description. The current position is asked for after adding, since the
    // move needs it.
    d->tableView->moveColumn(from, d->tableView->adjustColumnIndex(toIndex ? toIndex : description.index()));
}

void VQTagLibTableView::insertColumnAndShowIt(Description& description, int toIndex) {
    performOperationAndRestoreSelection([&] { insertColumn(description, toIndex); }, columnsGoOrCome);
    // Looked up again because the column may have ended up elsewhere than toIndex, which
    // insertColumn adjusts.
    const int position = d->tableView->columnWithIdentifier(description.column()->identifier());
    d->tableView->scrollColumnToVisibleSafe(position);
    report(lorimel::aboutColumnVisibility(description.column()->title, false));
    saveAndSyncColumnsConfiguration();
}

// The last column in which something can be found stays, and so does the last column at all.
bool VQTagLibTableView::removeTableColumnRegularSafe(const Description& description) {
    // Two columns are the row numbers and one other, which must stay. False covers a column that
    // is not visible as well as one that is refused.
    if (!hasVisibleColumnWithIdentifier(description.column()->identifier()) ||
        d->tableView->numberOfColumns() <= 2)
        return false;
    if (description.searchable() && numberOfVisibleSearchableColumns() == 1) return false;
    d->tableView->removeTableColumn(description.column());
    return true;
}

QList<VQTagLibTableColumn*> VQTagLibTableView::columnsInDefaultOrder(const ColumnTest& test) const {
    std::vector<const Description*> passing;
    for (const auto& description : d->columns)
        if (test(*description)) passing.push_back(description.get());
    // d->columns follows the user's order, so the default order has to be restored here.
    std::ranges::sort(passing, {}, &Description::indexDefault);
    QList<VQTagLibTableColumn*> columns;
    for (const Description* description : passing) columns.append(description->column());
    return columns;
}

// The removal here is unconditional, unlike in removeTableColumnRegularSafe, so the caller's list
// decides alone what remains. Adding comes first, so the wanted columns are in place before the
// others go.
void VQTagLibTableView::showExactlyTheColumns(const QList<VQTagLibTableColumn*>& columns) {
    for (VQTagLibTableColumn* column : columns) d->tableView->addTableColumn(column);
    for (const auto& description : d->columns)
        if (!columns.contains(description->column())) d->tableView->removeTableColumn(description->column());
    // Filling the places from the left leaves those already set untouched. For A, B, C standing as
    // C, A, B, moving A to 1 gives A, C, B, and moving B to 2 gives A, B, C.
    int target = 1;
    for (const VQTagLibTableColumn* column : columns)
        d->tableView->moveColumn(d->tableView->columnWithIdentifier(column->identifier()), target++);
    if (VQTableSettingAdjustColumnWidthsAtOpening()) autoSizeColumns(columns, 0);
}

void VQTagLibTableView::showColumnWithIdentifier(const QString& identifier, const QString& afterIdentifier) {
    Description* description = findColumnDescriptionWithIdentifier(identifier);
    if (!description || hasVisibleColumnWithIdentifier(identifier)) return;
    const int after = d->tableView->columnWithIdentifier(afterIdentifier);
    // Goes right behind the named column. If that one is not visible, 0 leaves the place to
    // insertColumn.
    insertColumnAndShowIt(*description, after > 0 ? after + 1 : 0);
}

// Columns already visible stay where they are. Unlike insertColumnAndShowIt, this neither scrolls
// nor reports, and it saves once for all of them.
void VQTagLibTableView::showColumnsWithIdentifiers(const QStringList& identifiers, int toIndex) {
    std::vector<Description*> missing;
    for (const auto& description : d->columns) {
        const QString& identifier = description->column()->identifier();
        if (identifiers.contains(identifier) && !hasVisibleColumnWithIdentifier(identifier))
            missing.push_back(description.get());
    }
    if (missing.empty()) return;
    d->tableView->changeColumnsTogether([&] {
        for (Description* description : missing) insertColumn(*description, toIndex);
    });
    saveAndSyncColumnsConfiguration();
}

// ---- All columns, the default ones, or those of a category

void VQTagLibTableView::showAllColumns(QObject*) {
    VQUsageEventRecord("ae_lr_menu_view_column_show_all");
    showAllColumnsImpl();
}

// Separate from the slot so that the repetition after loading does not record the usage event
// again.
void VQTagLibTableView::showAllColumnsImpl() {
    if (loadAudioPropertiesWithCompletionBlock([this] { showAllColumnsImpl(); })) return;
    showColumnsPassingTest([](const Description&) { return true; });
    report(lorimel::aboutAllColumns());
}

void VQTagLibTableView::showDefaultColumns(QObject*) {
    VQUsageEventRecord("ae_lr_menu_view_column_show_default");
    showColumnsPassingTest(&Description::defaultVisible);
    report(lorimel::aboutDefaultColumns());
}

void VQTagLibTableView::showColumnsPassingTest(const ColumnTest& test) {
    // The old selection is given up, as its range would cover different columns after the
    // reordering; the current cell is left.
    d->tableView->deselectAllWithLeavingCurrentCell();
    performOperationAndRestoreSelection(
        [&] { showExactlyTheColumns(columnsInDefaultOrder(test)); },
        VQTagLibTableContentView::DoNotScrollRow | VQTagLibTableContentView::DoNotScrollColumn);
    saveAndSyncColumnsConfiguration();
}

void VQTagLibTableView::showAllCategoryColumns(QObject* sender) {
    showCategory(numberOfSender(sender));
}

// Takes the category by value because the block may run long after the menu item has gone.
// Category 0 matches no column and ends at the empty list.
void VQTagLibTableView::showCategory(unsigned category) {
    if (category == AudioPropertiesCategory &&
        loadAudioPropertiesWithCompletionBlock([this, category] { showCategory(category); }))
        return;
    const QList<VQTagLibTableColumn*> columns = columnsInDefaultOrder(
        [category](const Description& description) { return description.category() & category; });
    if (columns.isEmpty()) return;
    performOperationAndRestoreSelection([&] { showColumnsSideBySide(columns); });
    if (VQTableSettingAdjustColumnWidthsAtOpening()) autoSizeColumns(columns, 0);
    // showColumnsSideBySide has left the columns adjacent and in the order of the list, so the
    // last index follows from the first: 3 columns from index 4 end at 6.
    const int first = d->tableView->columnWithIdentifier(columns.first()->identifier()),
              last = first + int(columns.size()) - 1;
    if (first < last) {
        // Selects the shown columns over all rows, which marks them for the user, and hands back
        // the last selected row and column. A single column is not selected.
        d->tableView->setupSelectionSafe(0, d->tableView->numberOfRows() - 1, first, last,
                                         d->tableView->lastSelectedRowIndex(),
                                         d->tableView->lastSelectedColumnIndex());
        d->tableView->scrollColumnToVisibleSafeFromIndex(first, last);
    }
    const QString name = VQTagLibTableColumnCategoryName(category);
    report(lorimel::aboutShownCategory(name));
    saveAndSyncColumnsConfiguration();
    VQUsageEventRecordWithSuffix("ae_lr_menu_view_column_cat", name.toStdString());
}

// Where those that are shown stand together already, or else at the right end of the table.
void VQTagLibTableView::showColumnsSideBySide(const QList<VQTagLibTableColumn*>& columns) {
    const auto placeOf = [this](const VQTagLibTableColumn* column) {
        return d->tableView->columnWithIdentifier(column->identifier());
    };
    int first = VQNotFound, last = 0, shown = 0;
    for (const VQTagLibTableColumn* column : columns) {
        if (placeOf(column) < 0) continue;
        first = std::min(first, placeOf(column));
        last = std::max(last, placeOf(column));
        ++shown;
    }
    // Columns at 3 and 4 stand together, as 4 - 3 + 1 is 2. At 3 and 5 the span is 3 for 2
    // columns, so they all go to the end.
    const bool standTogether = shown > 0 && last - first + 1 == shown;
    for (VQTagLibTableColumn* column : columns) d->tableView->addTableColumn(column);
    // Both ways leave the columns in the order of the list. In a block they take the places from
    // first upward; at the end each goes to the last place and pushes the earlier ones one to the
    // left.
    for (const VQTagLibTableColumn* column : columns)
        d->tableView->moveColumn(placeOf(column),
                                 standTogether ? first++ : d->tableView->numberOfColumns() - 1);
}

// ---- Hiding

void VQTagLibTableView::hideAllCategoryColumns(QObject* sender) {
    const unsigned category = numberOfSender(sender);
    if (!category) return;
    QStringList refused;
    performOperationAndRestoreSelection(
        [&] {
            // Those of this category alone go first, so that one of several can stay as the last.
            for (const bool exactly : {true, false})
                for (const auto& description : d->columns) {
                    const bool isMeant =
                        exactly ? description->category() == category : description->category() & category;
                    if (!isMeant || !hasVisibleColumnWithIdentifier(description->column()->identifier()))
                        continue;
                    // The removal is tried in both passes, but a refusal is noted only in the
                    // second. A column refused in the first is still visible and matches again, so
                    // its title would otherwise be listed twice.
                    if (!removeTableColumnRegularSafe(*description) && !exactly)
                        refused.append(description->column()->title);
                }
        },
        columnsGoOrCome);
    const QString name = VQTagLibTableColumnCategoryName(category);
    if (refused.isEmpty())
        report(lorimel::aboutHiddenCategory(name));
    else
        reportHiddenColumns("Hide All: "_L1 + name, {}, refused);
    saveAndSyncColumnsConfiguration();
}

// The selected columns, or the column of a menu that was opened beside them.
bool VQTagLibTableView::columnIndexFromSender(QObject* sender, int& fromIndex, int& toIndex) const {
    fromIndex = d->tableView->selectedStartColumn();
    toIndex = d->tableView->selectedEndColumn();
    const auto* item = qobject_cast<QAction*>(sender);
    // This tag is a column index, unlike that of the toggle items, which is a position in
    // d->columns.
    const int column = item ? VQNSMenuItemTag(item) : 0;
    // A menu opened inside the selection acts on the whole selection. With 2 to 4 selected, tag 3
    // gives 2 to 4 and tag 6 gives 6 to 6.
    if (d->tableView->isColumnIndexRegularValid(column) && (column < fromIndex || column > toIndex))
        fromIndex = toIndex = column;
    return d->tableView->isColumnIndexRegularValid(fromIndex) &&
           d->tableView->isColumnIndexRegularValid(toIndex);
}

void VQTagLibTableView::hideColumn(QObject* sender) {
    int from, to;
    if (!columnIndexFromSender(sender, from, to)) return;
    // A list of its own, so removals do not disturb it. It runs from right to left, so if the
    // range holds all searchable columns, the leftmost of them is the one that stays.
    QList<VQTagLibTableColumn*> columns = d->tableView->tableColumns().mid(from, to - from + 1);
    std::reverse(columns.begin(), columns.end());
    hideColumns(u"Hide Column"_s, columns);
}

void VQTagLibTableView::hideOtherColumns(QObject* sender) {
    int from, to;
    if (!columnIndexFromSender(sender, from, to)) return;
    const QString title = u"Hide Other Columns"_s;
    QList<VQTagLibTableColumn*> others;
    bool canFindInKept = false;
    for (const auto& description : d->columns) {
        // Hidden columns have a negative index and fall through both branches. The range itself
        // starts above 0, so the row numbers are not counted as kept.
        const int index = d->tableView->columnWithIdentifier(description->column()->identifier());
        if (index >= from && index <= to)
            canFindInKept |= description->searchable();
        else if (index > 0)
            others.append(description->column());
    }
    // With a searchable column kept, removeTableColumnRegularSafe finds no reason to refuse any of
    // the others. Otherwise nothing is hidden: a single column gets a report, a range just a beep.
    if (canFindInKept) return hideColumns(title, others);
    if (from == to)
        reportHiddenColumns(title, {}, {});
    else
        QApplication::beep();
}

void VQTagLibTableView::reportHiddenColumns(const QString& title, const QStringList& hidden,
                                            const QStringList& notHidden) {
    const lorimel::Report about = lorimel::aboutHiddenColumns(title, hidden, notHidden);
    if (about.where == lorimel::Report::Bubble) QApplication::beep();
    report(about);
}

// Each column must have a description, as the result of the lookup is used without a test; the row
// number column must therefore not be in the list. Titles are sorted into hidden and refused by
// the outcome of the removal, and the configuration is saved only if something went.
void VQTagLibTableView::hideColumns(const QString& title, const QList<VQTagLibTableColumn*>& columns) {
    QStringList hidden, notHidden;
    performOperationAndRestoreSelection(
        [&] {
            for (const VQTagLibTableColumn* column : columns) {
                const Description* description = findColumnDescriptionWithIdentifier(column->identifier());
                (removeTableColumnRegularSafe(*description) ? hidden : notHidden).append(column->title);
            }
        },
        columnsGoOrCome);
    reportHiddenColumns(title, hidden, notHidden);
    if (!hidden.isEmpty()) saveAndSyncColumnsConfiguration();
}

// ---- One column on or off

void VQTagLibTableView::toggleColumn(QObject* sender) {
    const auto* item = qobject_cast<QAction*>(sender);
    // The position is valid only for the current order of d->columns, so it is exchanged for the
    // identifier at once, which survives a later sort.
    const int index = item ? VQNSMenuItemTag(item) : -1;
    if (index >= 0 && index < int(d->columns.size()))
        toggleColumnAfter(d->columns[index]->column()->identifier(), std::max(numberOfSender(sender), 0));
}

// The menu and its items are gone when the audio properties have been loaded: only values are kept.
void VQTagLibTableView::toggleColumnAfter(const QString& identifier, int column) {
    Description& description = *findColumnDescriptionWithIdentifier(identifier);
    if (hasVisibleColumnWithIdentifier(identifier)) {
        // Hiding needs no audio properties and ends here. The removal is direct; the menu item is
        // disabled when this is the last searchable column.
        report(lorimel::aboutColumnVisibility(description.column()->title, true));
        performOperationAndRestoreSelection([&] { d->tableView->removeTableColumn(description.column()); },
                                            columnsGoOrCome);
        saveAndSyncColumnsConfiguration();
        return;
    }
    // Only columns showing audio properties wait for the loading; the block then runs this method
    // from the top and looks the description up again.
    if (audioPropertyColumnIdentifiers().contains(identifier) &&
        loadAudioPropertiesWithCompletionBlock([=, this] { toggleColumnAfter(identifier, column); }))
        return;
    // Sized before it is inserted, so it appears with its final width.
    if (VQTableSettingAdjustColumnWidthsAtOpening()) autoSizeColumns({description.column()}, 0);
    VQUsageEventRecordWithSuffix("ae_lr_menu_view_column", identifier.toStdString());
    // One place to the right of the column whose menu was opened: 3 gives 4. A column of 0 gives
    // 1, the first place after the row numbers.
    insertColumnAndShowIt(description, column + 1);
}
